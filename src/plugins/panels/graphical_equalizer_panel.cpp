/*
 * Configures the curve graph and the axis texts for a frequency response, while the base class
 * supplies the graph and its editor. A curve value of 1 is the neutral level, so the baseline lies
 * there.
 */
#include "plugins/panels/graphical_equalizer_panel.h"

#include "audio/envelope/envelope_hint.h"
#include "data/values/unit_text.h"

void VoGraphicalEqualizerPanel::CreateControls(VoControl& parent) {
    GetCurveGraph().formatPoint = VoResponsePointHint;
    GetCurveGraph().baseline = 1; // higher values amplify, lower ones attenuate
    VoGraphEditor& editor = AddCurveEditor(parent, "frequencyresponse",
                                           "<name>Frequency response graph</name> defines how much certain "
                                           "frequencies are affected by the effect.");
    editor.SetFormatter(VoAxis::kHorizontal, VoFrequencyLogText);
    editor.SetFormatter(VoAxis::kVertical, VoGraphTextPowerVolume);
}

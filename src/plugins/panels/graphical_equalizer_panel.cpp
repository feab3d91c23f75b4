#include "plugins/panels/graphical_equalizer_panel.h"

#include "audio/envelope/envelope_hint.h"
#include "data/values/unit_text.h"

void VoGraphicalEqualizerPanel::Build(VoControl& parent) {
    GetCurve().getPointText = VoResponsePointHint;
    GetCurve().baseline = 1; // what is above gets louder, what is below softer
    VoGraphEditor& editor = AddEditor(parent, "frequencyresponse",
                                      "<name>Frequency response graph</name> defines how much are certain "
                                      "frequencies affected by the effect.");
    editor.SetFormatter(VoAxis::kHorizontal, VoFrequencyLogText);
    editor.SetFormatter(VoAxis::kVertical, VoGraphTextPowerVolume);
}

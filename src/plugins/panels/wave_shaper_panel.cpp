/*
 * Sets up the curve editor of a wave shaper, with volume texts and a decibel scale on both axes.
 */
#include "plugins/panels/wave_shaper_panel.h"

#include "audio/envelope/envelope_hint.h"
#include "data/values/unit_text.h"

void VoWaveShaperPanel::CreateControls(VoControl& parent) {
    GetCurveGraph().formatPoint = VoTransferPointHint;
    VoGraphEditor& editor =
        AddCurveEditor(parent, "shapeeditor",
                       "<name>Signal graph</name> defines the wave shaping envelope. The X axis shows source "
                       "signal values, the Y axis the results. Note that even very quiet noise becomes loud "
                       "if you raise the first point.");
    // The curve maps signal levels to signal levels, so both axes get the same formatter and share
    // one renderer.
    for (const VoAxis axis : {VoAxis::kHorizontal, VoAxis::kVertical}) {
        editor.SetFormatter(axis, VoGraphTextPowerVolume);
        editor.SetAxisRenderer(axis, decibelAxis_);
    }
}

/*
 * Adds a position curve, drawn over the waveform, to the sample controls and the volume curve. The
 * curve is copied from the plug-in when settings are read, and edits go back through the callback
 * connected in the constructor. Changes of the sound or of parameters end in UpdateSoundGraphs,
 * which adapts the position graph to the sound.
 */
#include "plugins/panels/scratcher_panel.h"

#include "audio/envelope/envelope_hint.h"
#include "data/values/unit_text.h"
#include "gui/layout/stack.h"

VoScratcherPanel::VoScratcherPanel(VoScratcherAudioStreamPlugin& plugin)
    : VoSamplePanel(plugin), plugin_(plugin) {
    // The lengths are queried on each call, so the hint stays correct after another sound has been
    // loaded.
    positionGraph_.formatPoint = [this](const VoEnvelopePoint& point) {
        return VoEnvelopeHintTimePosition(point, GetNoteLength(), GetSoundLength());
    };
    ConnectCurveGraph(positionGraph_,
                      [this](const VoEnvelopeData& position) { plugin_.SetPositionCurve(position); });
}

void VoScratcherPanel::ReadSettings() {
    VoSamplePanel::ReadSettings();
    positionGraph_.SetData(GetCurveOrLine(plugin_.GetPositionCurve(), 0.5));
}

void VoScratcherPanel::CreateControls(VoControl& parent) {
    VoSamplePanel::CreateControls(parent);
    auto& curves = parent.Add<VoContainer>("curves");
    parent.SetClientControl(&curves);
    VoLayout& column = curves.AddLayout<VoLayoutClient>(VoAxis::kVertical);
    auto& position =
        AddGraphEditor(curves, "positionenvelope", "Scratch position envelope",
                       "<name>Scratch position envelope graph</name> defines the scratch shape. The X "
                       "axis shows output time, the Y axis the position in the source sample.",
                       190, VoCaptionType::kSmall);
    positionEditor_ = &position;
    AddWaveform(position, true);
    position.AddGraph(positionGraph_);
    // Both axes show times, output time and position in the sample, so they share a formatter.
    position.SetFormatter(VoAxis::kHorizontal, VoGraphTextMilliseconds);
    position.SetFormatter(VoAxis::kVertical, VoGraphTextMilliseconds);
    VoGraphEditor& volume = AddVolumeEditor(curves, "envelope", 140, VoCaptionType::kSmall);
    for (VoGraphEditor* const editor : {&position, &volume}) {
        editor->GetOptions().isCollapsible = true;
        column.Place(*editor);
    }
    LoadInitialFile();
}

void VoScratcherPanel::UpdateSoundGraphs() {
    VoSamplePanel::UpdateSoundGraphs();
    // The link is null before CreateControls has run and after the host has destroyed the
    // controls.
    if (positionEditor_)
        UpdateGraphEditor(*positionEditor_, GetSoundLength());
}

#include "plugins/panels/scratcher_panel.h"

#include "audio/envelope/envelope_hint.h"
#include "data/values/unit_text.h"
#include "gui/layout/stack.h"

VoScratcherPanel::VoScratcherPanel(VoScratcherAudioStreamPlugin& plugin)
    : VoSamplePanel(plugin), plugin_(plugin) {
    position_.getPointText = [this](const VoEnvelopePoint& point) {
        return VoEnvelopeHintTimePosition(point, GetNoteLength(), GetSoundLength());
    };
    PassOn(position_, [this](const VoEnvelopeData& position) { plugin_.SetPosition(position); });
}

void VoScratcherPanel::ReadSettings() {
    VoSamplePanel::ReadSettings();
    position_.SetData(WithLine(plugin_.GetPosition(), 0.5));
}

void VoScratcherPanel::Build(VoControl& parent) {
    VoSamplePanel::Build(parent);
    auto& curves = parent.Add<VoContainer>("curves");
    parent.SetClientControl(&curves);
    VoLayout& column = curves.AddLayout<VoLayoutClient>(VoAxis::kVertical);
    auto& position =
        AddGraphEditor(curves, "positionenvelope", "Scratch position envelope",
                       "<name>Scratch position envelope graph</name> editor defines the scratch shape. On "
                       "the X axis you can see output time, on the Y there is source sample position.",
                       190, VoCaptionType::kSmall);
    positionEditor_ = &position;
    AddWaveform(position, true);
    position.AddGraph(position_);
    position.SetFormatter(VoAxis::kHorizontal, VoGraphTextMilliseconds);
    position.SetFormatter(VoAxis::kVertical, VoGraphTextMilliseconds);
    VoGraphEditor& volume = AddVolumeEditor(curves, "envelope", 140, VoCaptionType::kSmall);
    for (VoGraphEditor* const editor : {&position, &volume}) {
        editor->Options().isCollapsable = true;
        column.Place(*editor);
    }
    ReadFileOnOpening();
}

void VoScratcherPanel::ShowSound() {
    VoSamplePanel::ShowSound();
    if (positionEditor_)
        ShowRanges(*positionEditor_, GetSoundLength());
}

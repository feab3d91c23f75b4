#pragma once

#include "plugins/editors/sample_editor.h"
#include "plugins/editors/sound_background.h"
#include "plugins/instruments/scratcher/scratcher_plugin.h"

/// The sample, the way through it, and the volume.
class VoScratcherEditor final : public VoSampleEditor {
public:
    explicit VoScratcherEditor(VoScratcherAudioStreamPlugin& plugin)
        : VoSampleEditor(plugin), plugin_(plugin) {}

protected:
    void ReadSettings() override;
    void Build(VoControl& parent) override;
    void ShowSettings() override;

private:
    VoScratcherAudioStreamPlugin& plugin_;
    VoSoundBackground waveform_;
};

#pragma once

#include "plugins/instruments/scratcher/scratcher_plugin.h"
#include "plugins/panels/sample_panel.h"

/// The sample, the way through it, and the volume.
class VoScratcherPanel final : public VoSamplePanel {
public:
    explicit VoScratcherPanel(VoScratcherAudioStreamPlugin& plugin);

protected:
    void ReadSettings() override;
    void Build(VoControl& parent) override;
    void ShowSound() override;
    void ShowParameters() override { ShowSound(); }
    double GetNoteLength() const override { return plugin_.GetLength(); }
    double GetEmptyVolume() const override { return 0.5; }

private:
    VoScratcherAudioStreamPlugin& plugin_;
    VoEnvelopeGraph position_;
    VoLink<VoGraphEditor> positionEditor_;
};

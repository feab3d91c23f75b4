#pragma once

#include "plugins/instruments/scratcher/scratcher_plugin.h"
#include "plugins/panels/sample_panel.h"

/// The panel of the scratcher, with its sample, the position curve and the volume curve.
class VoScratcherPanel final : public VoSamplePanel {
public:
    explicit VoScratcherPanel(VoScratcherAudioStreamPlugin& plugin);

protected:
    void ReadSettings() override;
    void CreateControls(VoControl& parent) override;
    void UpdateSoundGraphs() override;
    void UpdateAfterParameterChange() override { UpdateSoundGraphs(); }
    double GetNoteLength() const override { return plugin_.GetNoteLength(); }
    double GetDefaultVolume() const override { return 0.5; }

private:
    VoScratcherAudioStreamPlugin& plugin_;
    VoEnvelopeGraph positionGraph_;
    VoLink<VoGraphEditor> positionEditor_;
};

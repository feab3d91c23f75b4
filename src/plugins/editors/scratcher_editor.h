/*
 * Declares the scratcher's panel, which treats a parameter change like newly loaded settings and
 * takes the note length from the plug-in.
 */
#pragma once

#include "plugins/editors/sample_editor.h"
#include "plugins/instruments/scratcher/scratcher_plugin.h"

/// The sample, the way through it, and the volume.
class VoScratcherEditor final : public VoSampleEditor {
public:
    explicit VoScratcherEditor(VoScratcherAudioStreamPlugin& plugin);

protected:
    void ReadSettings() override;
    void Build(VoControl& parent) override;
    void ShowSettings() override;
    void ShowParameters() override { ShowSettings(); }
    double GetNoteLength() const override { return plugin_.GetLength(); }
    double GetEmptyVolume() const override { return 0.5; }

private:
    // The base class keeps its own reference private and typed as `VoSampleInstrument`; this one
    // gives access to `GetLength`.
    VoScratcherAudioStreamPlugin& plugin_;
    VoEnvelopeGraph position_;
    VoLink<VoGraphEditor> positionEditor_;
};

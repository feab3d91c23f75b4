#pragma once

#include "audio/dsp/channels.h"
#include "audio/plugin/plugin.h"

/// Base of the effects: plug-ins that process blocks of sound.
///
/// The operations below run under the plug-in lock, `SetFormat` under both locks.
class VoAudioEffectPlugin : public VoPlugin {
public:
    using VoPlugin::VoPlugin;

    std::intptr_t Dispatch(std::int32_t command, VoServiceArgs* args) override;

protected:
    void SetFormat() override {
        UpdateParameters();
        Clear();
    }
    /// Goes on from silence, with settings that count from the first sample.
    virtual void Clear() {}
    /// `input` and `output` have the same number of channels, at most eight, and frames, at least one. They
    /// may be the same buffers.
    virtual void Process(const VoChannels& input, VoChannels output) = 0;
    /// True when nothing would sound on after the input has ended.
    virtual bool IsSilent() const { return true; }
    /// Frames by which the output comes later than the input.
    virtual int GetLatency() const { return 0; }
    /// The host leaves out that many frames of silence.
    virtual void Skip(int) { Clear(); }

private:
    void ProcessBlock(float* const* input, float* const* output, int frames);
};

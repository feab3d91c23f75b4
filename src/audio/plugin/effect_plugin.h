#pragma once

#include "audio/dsp/channels.h"
#include "audio/plugin/plugin.h"

/// The base class of effects: plug-ins that process blocks of sound.
///
/// The protected functions are called under the plug-in lock, and `SetFormat` also under the edit lock.
class VoAudioEffectPlugin : public VoPlugin {
public:
    using VoPlugin::VoPlugin;

    std::intptr_t Dispatch(std::int32_t command, VoServiceArgs* args) override;

protected:
    void SetFormat() override {
        UpdateParameters();
        Clear();
    }
    /// Clears all sound in the effect, such as delay lines and filter states. Afterwards, the current
    /// settings apply without a crossfade.
    virtual void Clear() {}
    /// Processes a block. `input` and `output` have the same number of channels (at most eight) and the same
    /// length (at least one frame). They may be the same buffers.
    virtual void Process(const VoChannels& input, VoChannels output) = 0;
    /// Returns whether the effect's tail has ended. The output then stays silent until the next sound
    /// arrives.
    virtual bool IsSilent() const { return true; }
    /// Returns the latency in frames.
    virtual int GetLatency() const { return 0; }
    /// Handles a silence that the host skips instead of calling `Process`. The argument is the length of the
    /// silence, in frames.
    virtual void Skip(int) { Clear(); }

private:
    void ProcessBlock(float* const* input, float* const* output, int frames);
};

#pragma once

#include "audio/dsp/channels.h"
#include "audio/plugin/plugin.h"

/// Base of the effects: plug-ins that process blocks of sound.
///
/// The operations below run under the plug-in lock.
class VoAudioEffectPlugin : public VoPlugin {
public:
    using VoPlugin::VoPlugin;

    std::intptr_t Dispatch(std::int32_t command, VoServiceArgs* args) override;

protected:
    /// A new format was stored: drops what sounded and prepares everything for it. Ends with
    /// `UpdateParameters` unless an effect says otherwise.
    virtual void SetFormat() { UpdateParameters(); }
    /// `input` and `output` have the same number of channels, at most eight, and frames, at least one. They
    /// may be the same buffers.
    virtual void Process(const VoChannels& input, VoChannels output) = 0;
    /// True when nothing would sound on after the input has ended.
    virtual bool IsSilent() const { return true; }
    /// Frames by which the output comes later than the input.
    virtual int GetLatency() const { return 0; }
    /// The host leaves out that many frames.
    virtual void Skip(int) {}

    /// 0 before the host has set a format.
    int GetChannelCount() const { return channels_; }
    /// Hz, at least 1.
    int GetSampleRate() const { return sampleRate_; }

private:
    void ProcessBlock(float* const* input, float* const* output, int frames);

    std::int32_t hostChannels_ = 0; ///< as many as the host's blocks have
    std::int32_t channels_ = 0;     ///< as many as are processed
    std::int32_t sampleRate_ = 1;
};

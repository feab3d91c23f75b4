#pragma once

#include "audio/plugin/plugin.h"
#include "audio/plugin/voice.h"

#include <memory>

/// The host's request for a new voice.
struct VoStreamRequest {
    /// The number of frames from the start of the first rendered block to the start of the voice. Blocks that
    /// end before the voice starts aren't written at all.
    std::int32_t startDelay = 0;
    std::int32_t reserved[3] = {};
    /// Two values that only the multisampler uses, instead of `gain`: the linear gain, and the velocity from
    /// 0 to 1.
    double layerGain[2];
    double gain;
    double pitch;  ///< playback rate; 1 keeps the pitch of the recording
    void** stream; ///< receives the handle of the new voice; unchanged if no voice is created
};
static_assert(sizeof(VoStreamRequest) == 56);

/// The base class of instruments: plug-ins that play voices.
///
/// `SetFormat` and `CreateVoice` are called under the plug-in lock, but not under the edit lock. They may be
/// called on the audio thread, which must not wait while another thread reads a file under the edit lock.
class VoAudioStreamPlugin : public VoPlugin {
public:
    using VoPlugin::VoPlugin;

    std::intptr_t Dispatch(std::int32_t command, VoServiceArgs* args) override;

protected:
    /// Creates a voice, or returns null if there is nothing to play. The pitch in `request` is always valid.
    virtual std::unique_ptr<VoVoice> CreateVoice(const VoStreamRequest& request) = 0;
    /// Adds the file of the current sample to the host's `VoImportedFileList`. Called under the edit lock,
    /// but not under the plug-in lock.
    virtual void ImportCurrentSample(void*) {}

private:
    enum VoiceResult : std::intptr_t { kPlaying = 0, kEnded = 1, kWaiting = 2 };

    std::intptr_t CreateStream(const VoStreamRequest& request);
    VoiceResult RenderVoice(float* const* output, int frames, VoVoice* voice);
};

#pragma once

#include "audio/plugin/plugin.h"
#include "audio/plugin/voice.h"

#include <memory>

/// How the host asks for a voice.
struct VoStreamRequest {
    std::int32_t startDelay; ///< frames after the start of the first block rendered
    std::int32_t reserved[3];
    double layerGain[2]; ///< loudness and velocity: the multisampler has them in place of `gain`
    double gain;
    double pitch;  ///< 1 keeps the pitch of the recording
    void** stream; ///< receives the handle of the new voice; without one it stays as it is
};
static_assert(sizeof(VoStreamRequest) == 56);

/// Base of the instruments: plug-ins that play voices.
///
/// The operations below run under the plug-in lock unless they say otherwise, and so does `SetFormat`: files
/// are read under the edit lock, and the audio thread, which may bring a new format, waits for none.
class VoAudioStreamPlugin : public VoPlugin {
public:
    using VoPlugin::VoPlugin;

    std::intptr_t Dispatch(std::int32_t command, VoServiceArgs* args) override;

protected:
    /// Null when there is nothing to play. The pitch is one that can be played.
    virtual std::unique_ptr<VoVoice> CreateVoice(const VoStreamRequest& request) = 0;
    /// Adds the sample that plays now to the host's record. Runs under the edit lock, not the plug-in lock.
    virtual void ImportCurrentSample(void*) {}

private:
    enum StreamResult : std::intptr_t { kPlaying = 0, kEnded = 1, kWaiting = 2 };

    std::intptr_t CreateStream(const VoStreamRequest& request);
    StreamResult RenderStream(float* const* output, int frames, VoVoice* voice);
};

#pragma once

#include "audio/dsp/channels.h"
#include "core/memory/memory_hooks.h"

/// A sounding note. It holds everything that it plays.
class VoVoice : public VoObject {
public:
    /// Writes every sample of the block. False once the voice has ended.
    virtual bool Render(VoChannels output) = 0;

private:
    friend class VoAudioStreamPlugin;

    int startDelay_ = 0; ///< frames that are left before the first sound
};

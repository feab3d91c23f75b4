#pragma once

#include "audio/dsp/channels.h"
#include "core/memory/memory_hooks.h"

/// A playing note. It shares ownership of its sounds, so that they remain valid when the plug-in loads other
/// sounds.
class VoVoice : public VoObject {
public:
    /// Renders the next block and fills it completely. Returns false when the voice has ended.
    virtual bool Render(VoChannels output) = 0;

private:
    friend class VoAudioStreamPlugin;

    int startDelay_ = 0; ///< frames until the voice starts
};

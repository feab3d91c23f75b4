#pragma once

#include "host/sound/sound_loop.h"

#include <atomic>

/// Notes of an instrument, one after the other. When it plays another file by now, the note makes way for the next.
class VoHostNoteLoop final : public VoHostSoundLoop, public VoEventTarget {
public:
    explicit VoHostNoteLoop(VoHostPlugin& plugin);
    ~VoHostNoteLoop() override;

    using VoHostSoundLoop::Play;
    void Play(VoChannels block) override;

private:
    void FollowSettings();

    void* voice_ = nullptr;
    VoString file_; ///< that the instrument plays
    VoByteBuffer settings_;
    // When something happened, by the number of things that the plug-in had told until then.
    int voiceStart_ = 0, followed_ = -1;
    std::atomic<int> fileChange_ = 0; ///< notes from before play another file than the next will
};

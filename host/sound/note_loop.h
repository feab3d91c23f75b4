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
    // Notes are as old as what the plug-in has told by then, counted.
    int voiceAge_ = 0;
    std::atomic<int> oldestAge_ = 0; ///< older notes play another file than the next will
};

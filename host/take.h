#pragma once

#include "host/collected_sound.h"
#include "host/live_input.h"
#include "host/sound_reader.h"
#include "host/wave_writer.h"

#include <atomic>
#include <chrono>
#include <cstdint>
#include <functional>
#include <optional>
#include <string>

class VoException;

/// A sound on its way into another file. Nobody can send again what a pipe brings: when it isn't whole, here is decided what
/// of it is kept, and what the user is told.
class VoTake {
public:
    /// From now on Ctrl-C ends not the program, but the sound that a pipe brings.
    VoTake(std::string from, std::string to)
        : from_(std::move(from)), to_(std::move(to)), live_(from_, [this] { KeepAtOnce(); }) {}

    bool IsLive() const { return live_.IsPipe(); }
    /// Raises what is wrong with the sound.
    VoSoundReader& Open();
    /// Puts the new file in its place. `send` writes it, and answers how many frames there are; so does this. Where only a
    /// part is kept, `saveSettings` adds the settings that the user wants with it, and answers where they are.
    std::int64_t Save(std::optional<std::int64_t> length,
                      const std::function<std::int64_t(VoWaveWriter&)>& send,
                      std::function<std::string()> saveSettings);

private:
    using Clock = std::chrono::steady_clock;

    /// Whether somebody may have recorded by now what was collected. Who had it at once has it still.
    bool MayBeRecorded() const;
    /// Ends with the failure in any case.
    [[noreturn]] void Keep(const VoException& failure);
    /// Answers a sentence on them.
    VoString SaveSettings();
    /// Before a signal ends the program, whatever its other threads are at.
    void KeepAtOnce();

    const std::string from_, to_;
    const Clock::time_point start_ = Clock::now();
    VoCollectedSound collected_;
    std::optional<VoSoundReader> input_;
    std::optional<VoWaveWriter> output_;
    std::function<std::string()> saveSettings_;
    std::atomic<VoWaveWriter*> begun_ = nullptr; ///< the output, as soon as it is there
    std::atomic<bool> isWritten_ = false;        ///< all of it
    VoLiveInput live_;                           ///< uses the others
};

#pragma once

#include "host/library.h"
#include "host/sound/sound.h"
#include "plugins/plugin_table.h"

#include <functional>
#include <optional>
#include <string_view>

/// Finds a plug-in by its short name, its registered name, or the name in its caption. Ignores case and
/// accents. Throws if there is no such plug-in.
const VoPluginDescriptor& VoFindPlugin(std::string_view name);
std::unique_ptr<VoHostPlugin> VoCreatePlugin(const VoHostLibrary& library,
                                             const VoPluginDescriptor& descriptor);

/// Returns whether the user can set the parameter. Headings can't be set, even if they store a value.
bool VoIsSettable(const VoParameterDescriptor& parameter);

inline constexpr int kVoDefaultBlockSize = 512; ///< frames
inline constexpr int kVoMaxBlockSize = 1 << 20;
inline constexpr double kVoMaxDuration = 24.0 * 60.0 * 60.0; ///< seconds

/// A processor that sends a sound through an effect, one buffer after the other. A buffer contains several
/// blocks, and the effect processes one block in each call.
class VoEffectProcessor {
public:
    struct Options {
        int blockSize = kVoDefaultBlockSize; ///< frames in each call of the effect
        std::int64_t tail = 0;               ///< frames of silence to process after the sound
        /// Whether the result starts late by the latency of the effect. If false, this delay is removed, and
        /// the effect processes more silence after the sound, so that the end isn't cut off.
        bool keepsLatency = false;
    };

    VoEffectProcessor(VoHostPlugin& effect, int channels, int sampleRate, const Options& options);

    /// Returns a good buffer length for `Process`, in frames. It is a multiple of the block size.
    int GetPreferredBufferLength() const;
    /// Processes the next buffer of the sound in place, and returns false when the output is complete.
    /// `buffer` must contain `maxFrames` frames, except at the end of the sound. After the end, pass empty
    /// buffers: this function fills them with the rest of the output.
    bool Process(VoSound& buffer, int maxFrames);
    /// Returns whether the effect is still audible after the end of the result. Call this function only at
    /// the end, because it changes the state of the effect.
    bool HasAudibleTail();

private:
    VoHostPlugin& effect_;
    const int channels_, sampleRate_;
    const int blockSize_;
    int remainingLatency_;          ///< frames that still have to be removed from the start
    std::int64_t remainingSilence_; ///< frames of silence that still have to be added to the end
};

/// Processes a whole sound with an effect, in place.
void VoProcessSound(VoHostPlugin& effect, VoSound& sound, const VoEffectProcessor::Options& options = {});

/// A note for an instrument to play, and the format of the rendered sound.
struct VoNote {
    int sampleRate = 44100; ///< Hz
    int channels = 2;
    int blockSize = kVoDefaultBlockSize;
    double gain = 1.0;
    double velocity = 1.0;
    double pitch = 1.0;
    int startFrame = 0; ///< frames of silence before the note
    double maxSeconds = 10.0;
};

enum class VoNoteResult {
    kNothingToPlay,
    kFinished,
    kTimedOut, ///< `VoNote::maxSeconds` have passed
};

/// Renders a note and passes each block to `writeBlock`, until the sound ends or `VoNote::maxSeconds` have
/// passed. The last block can be shorter than the others.
///
/// If `isRealTime` is true, doesn't render faster than the sound would play. The multisampler needs this for
/// long recordings: it preloads only their first seconds, and loads the rest while the note plays.
VoNoteResult VoRenderNote(VoHostPlugin& instrument, const VoNote& note,
                          const std::function<void(VoSound& block)>& writeBlock, bool isRealTime = false);
/// Renders a whole note. Returns nothing if the instrument has nothing to play, for example no sound file.
std::optional<VoSampleBuffer> VoRenderNote(VoHostPlugin& instrument, const VoNote& note);

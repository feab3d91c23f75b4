#pragma once

#include "host/library.h"
#include "host/sound/sound.h"
#include "plugins/plugin_table.h"

#include <functional>
#include <optional>
#include <string_view>

/// The plug-in of that registered or short name, in any letter case. Raises for an unknown one.
const VoPluginListing& VoFindPlugin(std::string_view name);
/// A new instance of it.
std::unique_ptr<VoHostPlugin> VoCreatePlugin(const VoHostLibrary& library, const VoPluginListing& listing);

/// Whether one can set it: headings only stand between parameters.
bool VoHoldsValue(const VoParameterDescriptor& parameter);

inline constexpr int kVoBlock = 512; ///< frames
inline constexpr int kVoLongestBlock = 1 << 20;
inline constexpr double kVoLongestSound = 24.0 * 60.0 * 60.0; ///< seconds

/// Sends a sound through an effect, part by part and in place.
class VoEffectRun {
public:
    struct Options {
        int block = kVoBlock;  ///< frames that the effect gets at once
        std::int64_t tail = 0; ///< silent frames behind the sound
        /// The result comes as late as the effect gives it. Else what it holds back is left out at the start and
        /// rendered at the end.
        bool isRaw = false;
    };

    VoEffectRun(VoHostPlugin& effect, int channels, int sampleRate, const Options& options);

    /// Parts of about this length are handled best. They hold whole blocks.
    int GetPartLength() const;
    /// Puts the result in the place of the sound's next part, which has `room` frames, and less only at its end. False
    /// after the last part of the result.
    bool Process(VoSound& part, int room);
    /// Whether one would hear more of the effect behind the last part. Ask only then: the effect goes on.
    bool SoundsOn();

private:
    VoHostPlugin& effect_;
    const int channels_, sampleRate_;
    const int block_;
    int latency_;          ///< frames that are still to be left out
    std::int64_t silence_; ///< frames that are still to follow the sound
};

/// The same for a sound that is there as a whole.
void VoProcessSound(VoHostPlugin& effect, VoSound& sound, const VoEffectRun::Options& options = {});

/// A voice that a host asks for, and the format in which it wants it.
struct VoNote {
    int rate = 44100; ///< Hz
    int channels = 2;
    int block = kVoBlock;
    double gain = 1.0;
    double velocity = 1.0;
    double pitch = 1.0;
    int start = 0; ///< frames
    double seconds = 10.0;
};

enum class VoNoteEnd {
    kNothingToPlay,
    kByItself,
    kByTime, ///< the note's seconds are over
};

/// Lets an instrument play one voice, up to and including the block that ends it. `write` gets the blocks.
///
/// `isInTime` renders no faster than one would listen. The multisampler needs that: it loads the rest of long
/// recordings while their first seconds sound.
VoNoteEnd VoPlayNote(VoHostPlugin& instrument, const VoNote& note,
                     const std::function<void(VoSound& block)>& write, bool isInTime = false);
/// All of the voice at once, or nothing.
std::optional<VoSampleBuffer> VoPlayNote(VoHostPlugin& instrument, const VoNote& note);

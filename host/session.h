#pragma once

#include "audio/dsp/sample_buffer.h"
#include "host/library.h"
#include "host/sound.h"

#include "plugins/plugin_table.h"
#include <optional>

/// The plug-in of that registered or short name, in any letter case. Raises for an unknown one.
const VoPluginListing& VoFindPlugin(const std::string& name);
/// A new instance of it.
std::unique_ptr<VoHostPlugin> VoCreatePlugin(const VoHostLibrary& library, const VoPluginListing& listing);

/// Whether one can set it: headings only stand between parameters.
bool VoHoldsValue(const VoParameterDescriptor& parameter);

inline constexpr int kVoBlock = 512; ///< frames
inline constexpr int kVoLongestBlock = 1 << 20;
inline constexpr double kVoLongestSound = 24.0 * 60.0 * 60.0; ///< seconds

/// Sends a sound through an effect, in blocks and in place. By so many frames as the effect says, the result comes
/// late: they are left out at its start and rendered at its end, unless it is to stay as the effect gave it.
void VoProcessSound(VoHostPlugin& effect, VoSound& sound, int block, bool isRaw = false);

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

struct VoPlayedNote {
    VoSampleBuffer sound;
    bool hasEnded = false; ///< by itself, not by the note's seconds
};

/// Lets an instrument play one voice, up to and including the block that ends it. Answers nothing when it has
/// nothing to play.
///
/// `isInTime` renders no faster than one would listen. The multisampler needs that: it loads the rest of long
/// recordings while their first seconds sound.
std::optional<VoPlayedNote> VoPlayNote(VoHostPlugin& instrument, const VoNote& note, bool isInTime = false);

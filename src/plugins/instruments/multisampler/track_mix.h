#pragma once

#include "audio/samples/multisample.h"

#include <array>
#include <optional>

/// The mixer settings for the tracks of a multisample. Each track contains the sound of one microphone.
struct VoTrackMix {
    struct Track {
        double volume = 1.0; ///< linear gain
        double pan = 0.0;    ///< from -1 (left) to 1 (right)
        bool isEnabled = true;
    };

    /// Returns whether a track is audible. Ignores a solo track that doesn't exist, and always plays the only
    /// track of a file. Otherwise, settings that were made for another file could silence the instrument with
    /// values that the panel doesn't show.
    bool IsAudible(int track) const {
        if (trackCount == 1)
            return true;
        return soloTrack < 0 || soloTrack >= trackCount ? tracks[track].isEnabled : soloTrack == track;
    }

    std::array<Track, VoMultiSample::kMaxTracks> tracks;
    int trackCount = VoMultiSample::kMaxTracks;
    int soloTrack = -1; ///< index of the track that plays alone, or negative
};

/// The saved settings of a track. If the volume or the pan is missing, the value from the multisample's file
/// applies. Without `isEnabled`, the track is enabled.
struct VoTrackSettings {
    std::optional<double> volume, pan;
    std::optional<bool> isEnabled;
};
using VoTrackMixSettings = std::array<VoTrackSettings, VoMultiSample::kMaxTracks>;

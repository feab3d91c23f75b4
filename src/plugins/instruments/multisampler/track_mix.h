#pragma once

#include "audio/samples/multisample.h"

#include <array>
#include <optional>

/// How the tracks of a multisample sound together.
struct VoTrackMix {
    struct Track {
        double volume = 1.0; ///< linear gain
        double pan = 0.0;    ///< -1 to 1
        bool isEnabled = true;
    };

    bool IsAudible(int track) const { return solo < 0 ? tracks[track].isEnabled : solo == track; }

    std::array<Track, VoMultiSample::kMaxTracks> tracks;
    int solo = -1; ///< the only track that sounds; negative when there is none
};

/// What settings say of the tracks. The file knows what they leave out.
struct VoTrackSettings {
    std::optional<double> volume, pan;
    std::optional<bool> isEnabled;
};
using VoTrackMixSettings = std::array<VoTrackSettings, VoMultiSample::kMaxTracks>;

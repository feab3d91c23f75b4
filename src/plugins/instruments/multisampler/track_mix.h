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

    /// A multisample with fewer tracks may have taken the place of another one. Nobody could lift what silences it then: a
    /// solo of a track that it doesn't have, or the switch of its only one.
    bool IsAudible(int track) const {
        if (trackCount == 1)
            return true;
        return solo < 0 || solo >= trackCount ? tracks[track].isEnabled : solo == track;
    }

    std::array<Track, VoMultiSample::kMaxTracks> tracks;
    int trackCount = VoMultiSample::kMaxTracks;
    int solo = -1; ///< the only track that sounds; negative when there is none
};

/// What settings say of the tracks. The file knows what they leave out.
struct VoTrackSettings {
    std::optional<double> volume, pan;
    std::optional<bool> isEnabled;
};
using VoTrackMixSettings = std::array<VoTrackSettings, VoMultiSample::kMaxTracks>;

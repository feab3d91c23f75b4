#pragma once

#include "gui/layout/axis.h"

#include <vector>

/// The use of the machine's screens. Raises when there are none that show windows where they are put.
class VoHostVideo {
public:
    VoHostVideo();
    ~VoHostVideo();
    VoHostVideo(const VoHostVideo&) = delete;
    VoHostVideo& operator=(const VoHostVideo&) = delete;

    /// The part of each screen that panels of the desktop leave free, the main one first.
    std::vector<VoRect> GetWorkAreas() const;
    /// How many times larger than designed things have to be: 1, 1.5, 2 and so on.
    double GetScale() const;
};

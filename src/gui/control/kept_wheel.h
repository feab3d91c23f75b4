#pragma once

#include "gui/control/input_event.h"

#include <optional>

/// Who scrolls or zooms by the wheel goes on to do so while the mouse rests: what comes under it isn't meant.
class VoKeptWheel {
public:
    void Keep(const VoInputEvent& wheel) { place_ = wheel.point; }

    /// Whether this is such a turn. Sees all that the mouse does, for it may go away and come back, or press.
    bool Follow(const VoInputEvent& event) {
        constexpr int kStill = 8; // pixels
        const bool isStill = !place_ || VoIsNear(event.point, *place_, kStill);
        if (event.IsMouse() && (event.IsPress() || !isStill))
            place_.reset();
        return event.kind == VoInputKind::kWheel && place_;
    }

private:
    std::optional<VoPoint> place_; ///< where it was turned last
};

#pragma once

#include "gui/control/input_event.h"

#include <optional>

/// Latches the mouse wheel to a control: once the control has scrolled or zoomed, it gets all wheel events
/// until the mouse moves. Otherwise another control that scrolls under the mouse pointer would get them.
class VoWheelLatch {
public:
    void Start(const VoInputEvent& event) { position_ = event.point; }

    /// Returns whether the event is a wheel event for the latched control. Call it for every mouse event,
    /// because moving or pressing the mouse ends the latch.
    bool ConsumesWheel(const VoInputEvent& event) {
        constexpr int kMaxMovement = 8; // pixels; ignores accidental movements
        const bool isResting = !position_ || VoIsNear(event.point, *position_, kMaxMovement);
        if (event.IsMouseEvent() && (event.IsPress() || !isResting))
            position_.reset();
        return event.kind == VoInputKind::kWheel && position_;
    }

private:
    std::optional<VoPoint> position_; ///< mouse position at the latest `Start`; empty if there is no latch
};

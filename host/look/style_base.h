#pragma once

#include "graphics/bitmap.h"
#include "gui/control/control.h"
#include "gui/control/enumerations.h"
#include "host/window/desktop.h"

#include <vector>

/// Something in a caption that can be clicked.
struct VoCaptionPart {
    enum class Action { kClick, kHelp, kCollapse, kMinimize, kMaximize, kClose };

    Action action = Action::kClick;
    VoRect rectangle = {};             ///< in the control
    VoCaptionButton* button = nullptr; ///< of `kClick`
};

/// What all looks of the host have in common: captions whose buttons work, and drawers to measure with.
class VoHostStyleBase : public VoStyle {
public:
    /// The clickable parts of a control's caption as they lie now, from left to right.
    virtual std::vector<VoCaptionPart> GetCaptionParts(const VoControl& control) = 0;

    bool FilterEvent(VoControl& control, const VoInputEvent& event) override;
    ControlState& GetControlState(const VoControl&) override { return drawers_; }

protected:
    /// The part under the mouse, while nothing else is pressed; nothing of other controls.
    const VoCaptionPart* GetHoveredPart(const VoControl& control) const {
        return hoveredControl_ == &control ? &hovered_ : nullptr;
    }
    /// Whether the part under the mouse is held.
    bool IsPartHeld() const { return isHeld_; }

private:
    /// Drawers to measure with, which nothing is ever drawn with.
    class Drawers final : public ControlState {
    public:
        explicit Drawers(VoStyle& style) : style_(style) {}
        VoDrawer& AcquireDrawer(const VoControl& control) override;
        void ReleaseDrawer(const VoControl&, VoDrawer& drawer) override { delete &drawer; }

    private:
        VoStyle& style_;
        VoBitmap nothing_;
    };

    void Hover(VoControl* control, const VoCaptionPart& part);

    Drawers drawers_{*this};
    VoLink<VoControl> hoveredControl_;
    VoCaptionPart hovered_;
    bool isHeld_ = false;
};

/// Along which a scroll bar lies.
inline VoAxis VoGetBarAxis(const VoControl& scrollBar) {
    return scrollBar.GetControlType() == VoControlType::kHorizontalScrollBar ? VoAxis::kHorizontal
                                                                             : VoAxis::kVertical;
}

/// Of the host's windows.
VoHostDesktop& VoGetDesktop();

/// Fills the work area with a window, or gives it its former place back.
void VoToggleMaximized(VoControl& window);

/// Does what may make a window larger, and fetches what lies beside the screen then.
void VoGrowOnScreen(VoControl& window, const std::function<void()>& grow);

/// Where a caption button lies in its control; empty in a look that isn't the host's.
VoRect VoGetCaptionButtonRect(const VoControl& control, const VoCaptionButton& button);

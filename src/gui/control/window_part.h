#pragma once

#include "gui/control/control.h"

/// What only a control without a parent has.
struct VoControl::WindowPart {
    /// Keeps the window from layouts and painting for a scope. What fails leaves it as live as it was.
    class Pause {
    public:
        explicit Pause(WindowPart& window)
            : isLive_(window.isLive), wasLive_(std::exchange(isLive_, false)) {}
        ~Pause() { isLive_ = isLive_ || wasLive_; }
        Pause(const Pause&) = delete;
        Pause& operator=(const Pause&) = delete;

    private:
        bool& isLive_;
        const bool wasLive_;
    };

    VoStyle* style = nullptr; ///< null: the default one
    VoVector<VoLink<VoControl>> defaultControls;
    VoLink<VoControl> focused;
    VoLink<VoControl> owner;
    VoVector<VoControl*> ownedWindows; ///< those that end take themselves out
    std::shared_ptr<const VoBitmap> background;

    int modalResult = 0;
    bool isLive = false; ///< laid out: changes are painted
    bool isShown = false;
    bool isModal = false;
    bool hasLoop = false; ///< a modal one runs, if only to its end
    bool isActive = false;
    bool isCaptured = false; ///< the mouse, by the window itself
    bool hasNativeWindow = false;

    // What the first layout does once.
    bool isAdapted = true;
    bool hasStyleSizes = false;
    bool hasReadState = false;
    bool hasRestoredPlace = false;

    // A drag of the border, or of the whole window when no edge is grabbed.
    bool isDragged = false;
    int grabbedEdges = 0;
    VoPoint grabPoint; ///< from the left and top edge, or from the right and bottom one that is grabbed
};

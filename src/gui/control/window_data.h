#pragma once

#include "gui/control/control.h"

/// The data of a window, that is, of a control without a parent.
struct VoControl::WindowData {
    /// Blocks layouts and repaints of the window until the end of the scope.
    class UpdatePause {
    public:
        explicit UpdatePause(WindowData& window)
            : areUpdatesEnabled_(window.areUpdatesEnabled),
              wereUpdatesEnabled_(std::exchange(areUpdatesEnabled_, false)) {}
        ~UpdatePause() { areUpdatesEnabled_ = areUpdatesEnabled_ || wereUpdatesEnabled_; }
        UpdatePause(const UpdatePause&) = delete;
        UpdatePause& operator=(const UpdatePause&) = delete;

    private:
        bool& areUpdatesEnabled_;
        const bool wereUpdatesEnabled_;
    };

    VoStyle* style = nullptr; ///< null means the default style
    VoVector<VoLink<VoControl>> defaultControls;
    VoLink<VoControl> focused;
    VoLink<VoControl> owner;
    VoVector<VoControl*> ownedWindows; ///< a window removes itself when it is destroyed
    std::shared_ptr<const VoBitmap> background;

    int modalResult = 0;
    bool areUpdatesEnabled = false; ///< false until the window is first laid out, and during `UpdatePause`
    bool isOpen = false;
    bool isModal = false;
    bool hasModalLoop = false; ///< also true while the loop is ending
    bool isActive = false;
    bool hasMouseCapture = false; ///< false while a child has captured the mouse
    bool hasNativeWindow = false;

    // Steps of `LayoutWindow` that have been done. Later calls skip them, unless they are requested again.
    bool hasAdaptedSizes = true;
    bool hasStyleSizes = false;
    bool hasLoadedState = false;
    bool hasRestoredBounds = false;

    // A drag of the border. If `draggedEdges` is 0, the whole window is moved.
    bool isDragged = false;
    int draggedEdges = 0;
    /// The point at which the drag started. It is relative to the top left corner, or to the right or bottom
    /// edge if the user drags this edge.
    VoPoint grabPoint;
};

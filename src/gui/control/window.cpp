/*
 * Runs the life of a top-level window: creation, ownership, showing, modal loops, layout and
 * dragging by the border. The state lives in the `WindowData` of the window, which child controls
 * reach through `window_`. `InitializeWindow` creates the native window that `Show` and
 * `ShowModal` later lay out and display. Moves and resizes are requested from the window manager,
 * and the stored bounds follow when `SyncWithNativeWindow` reads them back. A border drag runs
 * from `OnBorderMouseDown` through `OnBorderDragMove` to `EndBorderDrag`.
 */
#include "graphics/alpha_mask.h"
#include "gui/control/window_data.h"

namespace {

constexpr int kClosedResult = static_cast<int>(VoModalValue::kCancel);

} // namespace

// The middle of the control's window picks the screen, so a window that spans two screens counts
// for the one that holds its centre: edges at 100 and 300 give 200. Without a control, the main
// screen is used.
VoRect VoGetControlScreenWorkArea(const VoControl* control) {
    if (!control)
        return VoGetWindowManager().GetScreenWorkArea(nullptr);
    const VoRect rectangle = control->GetWindow().GetRect();
    const VoPoint middle = {(rectangle.left + rectangle.right) / 2, (rectangle.top + rectangle.bottom) / 2};
    return VoGetWindowManager().GetScreenWorkArea(&middle);
}

void VoControl::InitializeWindow(VoControl* owner, const VoString& caption, VoPoint position, VoPoint size) {
    VoWindowsConfiguration* const windows = VoGetWindowsConfiguration();
    if (!windows || !windows->GetWindowManager() || !windows->GetDefaultStyle())
        VoThrow("A window needs a window manager and a style: the host's VoWindowsConfiguration must have "
                "both before.");
    const VoGuiLock lock;
    if (owner && owner->window_->windowData_->style)
        SetStyle(owner->window_->windowData_->style);
    if (type_ == VoControlType::kEmpty || type_ == VoControlType::kNoBackground ||
        type_ == VoControlType::kControl)
        type_ = VoControlType::kWindow;
    if (captionType_ == VoCaptionType::kNone)
        captionType_ = VoCaptionType::kLarge;
    position_ = position;
    size_ = VoMax({1, 1}, {ScaleWidth(size.x), ScaleHeight(size.y)});
    options_.isTabStop = false;
    caption_ = caption;
    VoGetWindowManager().CreateNativeWindow(*this, position_, size_);
    windowData_->hasNativeWindow = true;
    // `hasNativeWindow` must already be set, because `SetOwner` passes the owner to the window
    // manager only then.
    SetOwner(owner);
    windows->GetWindows().push_back(this);
    // Default controls get the events that no control has handled. The window needs these events to start a
    // drag of its border.
    AddDefaultControl(*this);
}

void VoControl::SetOwner(VoControl* owner) {
    const VoGuiLock lock;
    WindowData& windowData = *window_->windowData_;
    VoControl* const newOwner = owner ? owner->window_ : nullptr;
    if (windowData.owner == newOwner)
        return;
    // The walk starts at the new owner itself, so a window can't own itself either. If A owns B,
    // making B the owner of A goes from B up to A and changes nothing. A cycle could keep loops
    // that climb the owners from ending.
    for (const VoControl* ancestor = newOwner; ancestor; ancestor = ancestor->GetOwner())
        if (ancestor == window_)
            return; // a window can't own its owner
    if (windowData.owner)
        std::erase(windowData.owner->windowData_->ownedWindows, window_);
    windowData.owner = newOwner;
    if (newOwner) {
        newOwner->windowData_->ownedWindows.push_back(window_);
        UseStyleOf(*newOwner);
    }
    if (windowData.hasNativeWindow)
        VoGetWindowManager().SetWindowOwner(*window_, newOwner);
}

VoControl* VoControl::GetOwner() const {
    return window_->windowData_->owner;
}

// Returns a copy, so `Show`, `Hide` and `Close` can loop over it while the original list changes.
VoVector<VoControl*> VoControl::GetOwnedWindows() const {
    return window_->windowData_->ownedWindows;
}

void VoControl::AddDefaultControl(VoControl& control) {
    window_->windowData_->defaultControls.push_back(&control);
}

VoControl* VoControl::GetFocusedControl() const {
    return window_->windowData_->focused;
}

bool VoControl::AreUpdatesEnabled() const {
    return window_->windowData_->areUpdatesEnabled;
}

bool VoControl::IsActive() const {
    return window_->windowData_->isActive;
}

bool VoControl::IsModal() const {
    return window_->windowData_->isModal;
}

int VoControl::GetModalResult() const {
    return window_->windowData_->modalResult;
}

void VoControl::SetModalResult(int result) {
    window_->windowData_->modalResult = result;
}

// Showing, hiding and closing

void VoControl::Show() {
    if (!IsWindow())
        return window_->Show();
    const VoGuiLock lock;
    windowData_->isOpen = true;
    LayoutWindow();
    if (!windowData_->focused)
        FocusNext();
    VoGetWindowManager().ShowWindow(*this);
    // Before the window was visible, even a hidden control could take the focus. Move the focus if necessary.
    if (windowData_->focused && !windowData_->focused->CanTakeFocus())
        FocusNext();
    // `Hide` leaves `isOpen` set and `Close` clears it. Owned windows that were hidden together
    // with this one therefore come back, and closed ones don't.
    for (VoControl* owned : GetOwnedWindows())
        if (owned->windowData_->isOpen)
            owned->Show();
}

void VoControl::Hide() {
    if (!IsWindow())
        return window_->Hide();
    const VoGuiLock lock;
    EndModal(kClosedResult); // otherwise the modal loop would wait forever for the hidden window
    windowData_->isModal = false;
    if (options_.autoSaveState && (!options_.savesOnlyIfAccepted || windowData_->modalResult <= 1))
        SaveWindowState();
    for (VoControl* owned : GetOwnedWindows())
        owned->Hide();
    VoGetWindowManager().HideWindow(*this);
}

void VoControl::Close() {
    if (!IsWindow())
        return window_->Close();
    const VoGuiLock lock;
    for (VoControl* owned : GetOwnedWindows())
        owned->Close();
    // A modal window is not hidden here. Ending the loop lets `RunModalLoop` return in
    // `ShowModal`, which then hides the window and activates the owner.
    if (windowData_->isModal) {
        EndModal(kClosedResult);
        return;
    }
    const bool wasVisible = IsWindowVisible();
    if (VoControl* owner = GetOwner())
        owner->ActivateWindow();
    Hide();
    windowData_->isOpen = false;
    const auto& windows = VoGetWindowsConfiguration()->GetWindows();
    if (wasVisible &&
        std::ranges::none_of(windows, [](const VoControl* window) { return window->IsWindowVisible(); }))
        VoGetWindowManager().NoWindowVisible();
}

int VoControl::ShowModal(VoControl* owner) {
    if (!IsWindow())
        return window_->ShowModal(owner);
    const VoGuiLock lock;
    if (windowData_->hasModalLoop) { // the window is already shown modally
        ActivateWindow();
        return 0;
    }
    SetOwner(owner);
    // The loop releases the GUI lock and handles events, so this window may be destroyed before
    // the loop returns. The link is then null, and no member may be touched.
    const VoLink<VoControl> self(this);
    const auto endLoop = [&] {
        if (!self)
            return;
        // The flags are cleared before `Hide`, so its call of `EndModal` does nothing and can't
        // replace the result with `kClosedResult`. Clearing `isModal` also keeps the later
        // activation of the owner from being redirected to this window.
        windowData_->hasModalLoop = windowData_->isModal = windowData_->isOpen = false;
        Hide();
    };
    try {
        windowData_->hasModalLoop = windowData_->isModal = true;
        Show();
        ActivateWindow();
        windowData_->modalResult = 0;
        VoGetWindowManager().RunModalLoop(*this);
    } catch (...) {
        endLoop();
        throw;
    }
    const int result = self ? windowData_->modalResult : kClosedResult;
    endLoop();
    // Only activate the owner, and don't reset its modal result. The owner's modal loop may have ended
    // already, and the owner's `ShowModal` must still return this result.
    if (VoControl* activated = self ? GetOwner() : nullptr)
        activated->ActivateWindow();
    return result;
}

void VoControl::EndModal(int result) {
    const VoGuiLock lock;
    if (IsModal())
        VoGetWindowManager().EndModalLoop(*window_, result);
}

void VoControl::ActivateWindow() {
    const VoGuiLock lock;
    VoControl* const modal = GetActiveModalWindow();
    VoGetWindowManager().ActivateWindow(modal ? *modal : *window_);
}

VoControl* VoControl::FindShownModalWindow() {
    for (VoControl* owned : GetOwnedWindows()) {
        if (owned->windowData_->isModal && owned->IsShowing())
            return owned;
        if (VoControl* found = owned->FindShownModalWindow())
            return found;
    }
    return nullptr;
}

// Climbs to the nearest modal window, or else to the topmost owner, and searches below it. A
// window owned by an open dialog stops at the dialog and can be activated, while activating the
// dialog's owner leads to the dialog.
VoControl* VoControl::GetActiveModalWindow() {
    VoControl* top = window_;
    while (!top->IsModal() && top->GetOwner())
        top = top->GetOwner();
    return top->FindShownModalWindow();
}

bool VoControl::IsWindowVisible() const {
    return window_->windowData_->hasNativeWindow && VoGetWindowManager().IsWindowVisible(*window_);
}

bool VoControl::IsWindowMaximized() const {
    return window_->windowData_->hasNativeWindow && VoGetWindowManager().IsWindowMaximized(*window_);
}

// Layout of the whole window

void VoControl::LayoutWindow() {
    const VoGuiLock lock;
    WindowData& windowData = *windowData_;
    const WindowData::UpdatePause pause(windowData); // blocks layouts and repaints until all sizes are known

    if (options_.autoSaveState && !windowData.hasLoadedState) {
        windowData.hasLoadedState = true;
        LoadWindowState();
    }
    UpdateCollapsedSize();
    if (!windowData.hasAdaptedSizes) {
        AdaptSizeRecursive();
        windowData.hasAdaptedSizes = true;
    }
    if (options_.autoDetectMinimalSize && !windowData.hasStyleSizes) {
        ApplyStyleSizeRecursive();
        UpdateMinimalSize();
        windowData.hasStyleSizes = true;
        // From here on, the plasticity decides which axes are resizable: with only
        // `kVoStretchWidth` set, only the left and right edges can be dragged.
        const std::uint8_t plasticity = GetPlasticity();
        options_.isResizableX = (plasticity & kVoStretchWidth) != 0;
        options_.isResizableY = (plasticity & kVoStretchHeight) != 0;
    }
    // `pause` has set this to false. Setting it to true here allows the layout and repaint below,
    // and the destructor of `pause` keeps it, because it never clears the flag.
    windowData.areUpdatesEnabled = true;
    if (windowData.hasNativeWindow && !windowData.background) {
        VoAlphaMask shape;
        GetStyle().GetWindowShape(*this, shape);
        if (shape.GetWidth() > 0)
            VoGetWindowManager().SetWindowShape(*this, std::move(shape));
    }
    LayoutRecursive();
    if (!windowData.hasNativeWindow)
        return;
    // `std::exchange` uses up the request, so later layouts leave the window where the user has
    // put it.
    if (std::exchange(options_.startsCentered, false))
        windowData.hasRestoredBounds ? MoveOntoScreen() : MoveToScreenCenter();
    VoGetWindowManager().WindowLaidOut(*this);
    Repaint();
    UpdateCursorAtMouse();
}

void VoControl::MoveToScreenCenter() {
    const VoRect area = VoGetControlScreenWorkArea(GetOwner());
    const VoPoint size = GetCurrentSize();
    VoPoint middle = {(area.left + area.right) / 2, (area.top + area.bottom) / 2};
    if (GetOwner()) {
        const VoRect ownerRect = GetOwner()->GetRect();
        // For an owner that starts at 100 and is 400 wide, the middle is 300, so a window 200 wide
        // starts at 200, before it is moved into the work area.
        middle = {ownerRect.left + ownerRect.GetWidth() / 2, ownerRect.top + ownerRect.GetHeight() / 2};
    }
    // Keeps the top left corner of a window on the screen if the window is larger than the screen.
    const VoRect bounds = VoMoveInto(VoMakeRectAt(middle - VoPoint{size.x / 2, size.y / 2}, size), area);
    SetWindowPosition({bounds.left, bounds.top});
}

void VoControl::MoveOntoScreen() {
    if (IsWindowMaximized())
        return;
    const VoRect window = VoGetWindowManager().GetWindowRect(*window_);
    // The middle of the top edge picks the screen, so a window whose lower part hangs into another
    // screen stays with the one that holds its top.
    const VoPoint topCenter = {window.left + window.GetWidth() / 2, window.top};
    const VoRect bounds = VoMoveInto(window, VoGetWindowManager().GetScreenWorkArea(&topCenter));
    if (bounds != window)
        SetWindowPosition({bounds.left, bounds.top});
}

void VoControl::SetWindowPosition(VoPoint position) {
    const VoGuiLock lock;
    VoGetWindowManager().MoveWindow(*window_, position);
}

void VoControl::SetWindowRect(const VoRect& rectangle) {
    const VoGuiLock lock;
    VoGetWindowManager().SetWindowRect(*window_, rectangle);
}

void VoControl::SyncWithNativeWindow() {
    const VoGuiLock lock;
    const VoRect rectangle = VoGetWindowManager().GetWindowRect(*this);
    const VoPoint size = rectangle.GetSize();
    position_ = {rectangle.left, rectangle.top};
    // A collapsed window records only its collapsed size and leaves `size_` untouched, so the full
    // size is still known.
    if (isCollapsed_) {
        if (collapsedSize_ == size)
            return;
        collapsedSize_ = size;
    } else if (size_ == VoMax(minimalSize_, size)) {
        return; // the window was only moved
    } else {
        // `SetSize` runs while updates are paused, and the pause ends before `UpdateLayout`, so
        // the layout sees the final size. A native width of 50 with a minimum of 80 is stored as
        // 80.
        const WindowData::UpdatePause pause(*windowData_);
        SetSize(VoMax(minimalSize_, size));
    }
    UpdateLayout();
}

void VoControl::Maximize() {
    if (!IsWindow())
        return window_->Maximize();
    const VoGuiLock lock;
    if (!options_.isResizableX && !options_.isResizableY)
        return;
    VoGetWindowManager().MaximizeWindow(*window_);
    // Ends a drag in progress. Otherwise the next mouse move would move or resize the maximized
    // window.
    windowData_->draggedEdges = 0;
    windowData_->isDragged = false;
}

// Dragging the border

bool VoControl::HasResizeBorder() const {
    return !isCollapsed_ && !options_.hasFixedBounds && !windowData_->background &&
           (options_.isResizableX || options_.isResizableY);
}

int VoControl::HitTestBorder(VoPoint point) const {
    if (!windowData_ || !HasResizeBorder() || IsWindowMaximized())
        return 0;
    const VoPoint size = GetCurrentSize();
    // With a border width of 5, a corner reaches 20 pixels. In a window of 200 by 100, the point
    // (12, 3) is near a corner and gives the left and top edges. Away from the corners the grip is
    // 5, so (100, 3) gives only the top edge and (12, 50) gives none.
    const int cornerSize = 4 * options_.resizeBorderWidth;
    const bool isNearCorner = std::min(point.x, size.x - point.x) <= cornerSize &&
                              std::min(point.y, size.y - point.y) <= cornerSize;
    const int gripSize = isNearCorner ? cornerSize : options_.resizeBorderWidth;
    const auto edgesAt = [gripSize](int position, int extent, int firstEdge, int lastEdge) {
        // The last edge is tested first, so right and bottom win where the two grips overlap in a
        // tiny window.
        return position > extent - gripSize ? lastEdge : position < gripSize ? firstEdge : 0;
    };
    int edges = 0;
    if (options_.isResizableX)
        edges |= edgesAt(point.x, size.x, kVoLeftEdge, kVoRightEdge);
    if (options_.isResizableY)
        edges |= edgesAt(point.y, size.y, kVoTopEdge, kVoBottomEdge);
    return edges;
}

std::optional<int> VoControl::GetDraggedEdges() const {
    const WindowData& windowData = *window_->windowData_;
    return windowData.isDragged ? std::optional(windowData.draggedEdges) : std::nullopt;
}

bool VoControl::OnBorderMouseDown(const VoInputEvent& event) {
    if (!windowData_ || event.kind != VoInputKind::kLeftPress)
        return false;
    // Near a corner, the area for resizing is larger than the border and covers controls in the window. A
    // click on such a control must not resize the window.
    const VoControl& controlAtPoint = DescendantAt(event.point);
    const int edges =
        &controlAtPoint == this || controlAtPoint.options_.isPassive ? HitTestBorder(event.point) : 0;
    const bool moves = options_.isMovable && !options_.hasFixedBounds &&
                       (!options_.movesByCaptionOnly || GetStyle().IsPointOnCaption(*this, event.point));
    if (edges == 0 && !moves)
        return false;
    CancelMouseCapture(); // a child may have captured the mouse
    StartBorderDrag(event.point, edges);
    return true;
}

void VoControl::StartBorderDrag(VoPoint point, int edges) {
    const VoGuiLock lock;
    if (IsWindowMaximized())
        return;
    const VoPoint size = GetCurrentSize();
    // For the right and bottom edges, the grab point is relative to that edge, so the distance in
    // `ComputeDragRect` is directly the new extent. A window 200 wide, grabbed at 198, stores -2,
    // and the pointer at 250 then gives 250 + 2 = 252.
    windowData_->grabPoint = {(edges & kVoRightEdge) != 0 ? point.x - size.x : point.x,
                              (edges & kVoBottomEdge) != 0 ? point.y - size.y : point.y};
    windowData_->draggedEdges = edges;
    windowData_->isDragged = true;
    pressedButtons_[static_cast<std::size_t>(VoClick::kLeft)] = true;
    if (edges != 0) {
        const VoRect frame = ComputeDragRect(point);
        VoGetWindowManager().DrawTrackingFrame(*this, &frame);
    }
    SetMouseCapture();
}

VoRect VoControl::ComputeDragRect(VoPoint point) const {
    const int edges = windowData_->draggedEdges;
    const auto computeRange = [&](VoAxis axis, int firstEdge, int lastEdge, bool isResizable) {
        const int distance = VoGetComponent(point, axis) - VoGetComponent(windowData_->grabPoint, axis);
        const int start = VoGetComponent(position_, axis), oldExtent = VoGetComponent(size_, axis);
        const int minExtent = VoGetComponent(minimalSize_, axis);
        // At the left or top edge, the distance is a change, not an extent. Grabbed at 3 and
        // dragged to -7, a width of 200 becomes 200 + 10 = 210, and the window starts 10 further
        // left.
        int extent = (edges & firstEdge) != 0  ? oldExtent - distance
                     : (edges & lastEdge) != 0 ? distance
                                               : oldExtent;
        // The minimum is applied last, so it wins over a smaller maximum. An axis that isn't
        // resizable gets its minimal extent.
        extent = isResizable ? std::max(std::min(extent, VoGetComponent(maximalSize_, axis)), minExtent)
                             : minExtent;
        // If the user drags the left or top edge, the opposite edge stays where it is.
        const int newStart = (edges & firstEdge) != 0 ? start + oldExtent - extent : start;
        return VoRange{newStart, newStart + extent - 1};
    };
    return VoMakeRect(VoAxis::kHorizontal,
                      computeRange(VoAxis::kHorizontal, kVoLeftEdge, kVoRightEdge, options_.isResizableX),
                      computeRange(VoAxis::kVertical, kVoTopEdge, kVoBottomEdge, options_.isResizableY));
}

bool VoControl::OnBorderDragMove(VoPoint point) {
    if (!windowData_->isDragged)
        return false;
    if (windowData_->draggedEdges == 0) {
        // The point is relative to the window, so its offset from the grab point is the step still
        // to move: position 300, grab 40 and pointer 45 give 305. Once `position_` is 305, the
        // resting pointer is at 40 and nothing changes.
        SetWindowPosition(position_ + point - windowData_->grabPoint);
    } else {
        const VoRect frame = ComputeDragRect(point);
        if (VoGetWindowManager().ResizesDuringDrag())
            SetWindowRect(frame);
        else
            VoGetWindowManager().DrawTrackingFrame(*this, &frame);
    }
    return true;
}

bool VoControl::EndBorderDrag(VoPoint point) {
    if (!windowData_->isDragged)
        return false;
    const VoGuiLock lock;
    // Must run before `draggedEdges` is reset, because `ComputeDragRect` reads it. This also
    // applies the final bounds when only a frame was drawn during the drag. A plain move was
    // already applied step by step.
    if (windowData_->draggedEdges != 0) {
        VoGetWindowManager().DrawTrackingFrame(*this, nullptr);
        SetWindowRect(ComputeDragRect(point));
    }
    windowData_->draggedEdges = 0;
    windowData_->isDragged = false;
    // The window doesn't get the release event, so update its pressed buttons here.
    pressedButtons_[static_cast<std::size_t>(VoClick::kLeft)] = false;
    ReleaseMouseCapture();
    return true;
}

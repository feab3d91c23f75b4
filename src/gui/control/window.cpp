#include "graphics/alpha_mask.h"
#include "gui/control/window_part.h"

namespace {

constexpr int kClosed = static_cast<int>(VoModalValue::kCancel);

} // namespace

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
    if (owner && owner->window_->windowPart_->style)
        SetStyle(owner->window_->windowPart_->style);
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
    windowPart_->hasNativeWindow = true;
    SetOwner(owner);
    windows->GetWindows().push_back(this);
    // A window offers itself what nobody in it used: drags of its border.
    AddDefaultControl(*this);
}

void VoControl::SetOwner(VoControl* owner) {
    const VoGuiLock lock;
    WindowPart& part = *window_->windowPart_;
    VoControl* const newOwner = owner ? owner->window_ : nullptr;
    if (part.owner == newOwner)
        return;
    for (const VoControl* above = newOwner; above; above = above->GetOwner())
        if (above == window_)
            return; // nobody owns its owner
    if (part.owner)
        std::erase(part.owner->windowPart_->ownedWindows, window_);
    part.owner = newOwner;
    if (newOwner) {
        newOwner->windowPart_->ownedWindows.push_back(window_);
        UseStyleOf(*newOwner);
    }
    if (part.hasNativeWindow)
        VoGetWindowManager().SetWindowOwner(*window_, newOwner);
}

VoControl* VoControl::GetOwner() const {
    return window_->windowPart_->owner;
}

VoVector<VoControl*> VoControl::GetOwnedWindows() const {
    return window_->windowPart_->ownedWindows;
}

void VoControl::AddDefaultControl(VoControl& control) {
    window_->windowPart_->defaultControls.push_back(&control);
}

VoControl* VoControl::GetFocusedControl() const {
    return window_->windowPart_->focused;
}

bool VoControl::IsLive() const {
    return window_->windowPart_->isLive;
}

bool VoControl::IsActive() const {
    return window_->windowPart_->isActive;
}

bool VoControl::IsModal() const {
    return window_->windowPart_->isModal;
}

int VoControl::GetModalResult() const {
    return window_->windowPart_->modalResult;
}

void VoControl::SetModalResult(int result) {
    window_->windowPart_->modalResult = result;
}

// Show, hide, close

void VoControl::Show() {
    if (!IsWindow())
        return window_->Show();
    const VoGuiLock lock;
    windowPart_->isShown = true;
    LayoutWindow();
    if (!windowPart_->focused)
        FocusNext();
    VoGetWindowManager().ShowWindow(*this);
    // Who is hidden keeps the focus until it appears, if nobody else can take it.
    if (windowPart_->focused && !windowPart_->focused->CanTakeFocus())
        FocusNext();
    for (VoControl* owned : GetOwnedWindows())
        if (owned->windowPart_->isShown)
            owned->Show();
}

void VoControl::Hide() {
    if (!IsWindow())
        return window_->Hide();
    const VoGuiLock lock;
    EndModal(kClosed); // nobody can answer it any more
    windowPart_->isModal = false;
    if (options_.autoSaveState && (!options_.saveOnlyAccepted || windowPart_->modalResult <= 1))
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
    if (windowPart_->isModal) {
        EndModal(kClosed);
        return;
    }
    const bool wasVisible = IsWindowVisible();
    if (VoControl* owner = GetOwner())
        owner->ActivateWindow();
    Hide();
    windowPart_->isShown = false;
    const auto& windows = VoGetWindowsConfiguration()->GetWindows();
    if (wasVisible &&
        std::ranges::none_of(windows, [](const VoControl* window) { return window->IsWindowVisible(); }))
        VoGetWindowManager().NoWindowVisible();
}

int VoControl::ShowModal(VoControl* owner) {
    if (!IsWindow())
        return window_->ShowModal(owner);
    const VoGuiLock lock;
    if (windowPart_->hasLoop) { // and waits for its answer
        ActivateWindow();
        return 0;
    }
    SetOwner(owner);
    const VoLink<VoControl> self(this);
    const auto end = [&] {
        if (!self)
            return;
        windowPart_->hasLoop = windowPart_->isModal = windowPart_->isShown = false;
        Hide();
    };
    try {
        windowPart_->hasLoop = windowPart_->isModal = true;
        Show();
        ActivateWindow();
        windowPart_->modalResult = 0;
        VoGetWindowManager().RunModalLoop(*this);
    } catch (...) {
        end();
        throw;
    }
    const int result = self ? windowPart_->modalResult : kClosed;
    end();
    // The owner's own result stays: its loop may have been ended meanwhile.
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
        if (owned->windowPart_->isModal && owned->IsShowing())
            return owned;
        if (VoControl* found = owned->FindShownModalWindow())
            return found;
    }
    return nullptr;
}

VoControl* VoControl::GetActiveModalWindow() {
    VoControl* top = window_;
    while (!top->IsModal() && top->GetOwner())
        top = top->GetOwner();
    return top->FindShownModalWindow();
}

bool VoControl::IsWindowVisible() const {
    return window_->windowPart_->hasNativeWindow && VoGetWindowManager().IsWindowVisible(*window_);
}

bool VoControl::IsWindowMaximized() const {
    return window_->windowPart_->hasNativeWindow && VoGetWindowManager().IsWindowMaximized(*window_);
}

// Layout of the whole

void VoControl::LayoutWindow() {
    const VoGuiLock lock;
    WindowPart& part = *windowPart_;
    const WindowPart::Pause pause(part); // until all has its size

    if (options_.autoSaveState && !part.hasReadState) {
        part.hasReadState = true;
        LoadWindowState();
    }
    UpdateCollapsedSize();
    if (!part.isAdapted) {
        AdaptSizeRecursive();
        part.isAdapted = true;
    }
    if (options_.autoDetectMinimalSize && !part.hasStyleSizes) {
        ApplyStyleSizeRecursive();
        UpdateMinimalSize();
        part.hasStyleSizes = true;
        const std::uint8_t plasticity = GetPlasticity();
        options_.isResizableX = (plasticity & kVoPlasticWidth) != 0;
        options_.isResizableY = (plasticity & kVoPlasticHeight) != 0;
    }
    part.isLive = true;
    if (part.hasNativeWindow && !part.background) {
        VoAlphaMask shape;
        GetStyle().GetWindowShape(*this, shape);
        if (shape.GetWidth() > 0)
            VoGetWindowManager().SetWindowShape(*this, std::move(shape));
    }
    LayoutRecursive();
    if (!part.hasNativeWindow)
        return;
    if (std::exchange(options_.moveToScreenCenter, false))
        part.hasRestoredPlace ? MoveOntoScreen() : MoveToScreenCenter();
    VoGetWindowManager().WindowLaidOut(*this);
    Repaint();
    UpdateCursorAtMouse();
}

void VoControl::MoveToScreenCenter() {
    const VoRect area = VoGetControlScreenWorkArea(GetOwner());
    const VoPoint size = GetShownSize();
    VoPoint middle = {(area.left + area.right) / 2, (area.top + area.bottom) / 2};
    if (GetOwner()) {
        const VoRect below = GetOwner()->GetRect();
        middle = {below.left + below.GetWidth() / 2, below.top + below.GetHeight() / 2};
    }
    // Of a larger one, the caption stays in reach.
    const VoRect place = VoMoveInto(VoRectAt(middle - VoPoint{size.x / 2, size.y / 2}, size), area);
    SetWindowPosition({place.left, place.top});
}

void VoControl::MoveOntoScreen() {
    if (IsWindowMaximized())
        return;
    const VoRect window = VoGetWindowManager().GetWindowRect(*window_);
    const VoPoint top = {window.left + window.GetWidth() / 2, window.top};
    const VoRect place = VoMoveInto(window, VoGetWindowManager().GetScreenWorkArea(&top));
    if (place != window)
        SetWindowPosition({place.left, place.top});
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
    if (isCollapsed_) {
        if (collapsedSize_ == size)
            return;
        collapsedSize_ = size;
    } else if (size_ == VoMax(minimalSize_, size)) {
        return; // a mere move
    } else {
        const WindowPart::Pause pause(*windowPart_);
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
    windowPart_->grabbedEdges = 0;
    windowPart_->isDragged = false;
}

// Drags of the border

bool VoControl::HasBorder() const {
    return !isCollapsed_ && !options_.isFixed && !windowPart_->background &&
           (options_.isResizableX || options_.isResizableY);
}

int VoControl::HitTestBorder(VoPoint point) const {
    if (!windowPart_ || !HasBorder() || IsWindowMaximized())
        return 0;
    const VoPoint size = GetShownSize();
    const int corner = 4 * options_.borderGrip;
    const bool isNearCorner =
        std::min(point.x, size.x - point.x) <= corner && std::min(point.y, size.y - point.y) <= corner;
    const int zone = isNearCorner ? corner : options_.borderGrip;
    const auto edgesAt = [zone](int place, int extent, int first, int last) {
        return place > extent - zone ? last : place < zone ? first : 0;
    };
    int edges = 0;
    if (options_.isResizableX)
        edges |= edgesAt(point.x, size.x, kVoLeftEdge, kVoRightEdge);
    if (options_.isResizableY)
        edges |= edgesAt(point.y, size.y, kVoTopEdge, kVoBottomEdge);
    return edges;
}

std::optional<int> VoControl::GetDraggedEdges() const {
    const WindowPart& part = *window_->windowPart_;
    return part.isDragged ? std::optional(part.grabbedEdges) : std::nullopt;
}

bool VoControl::OnBorderMouseDown(const VoInputEvent& event) {
    if (!windowPart_ || event.kind != VoInputKind::kPress)
        return false;
    // Near a corner, the border reaches below controls, which keep their clicks.
    const VoControl& under = DescendantAt(event.point);
    const int edges = &under == this || under.options_.isPassive ? HitTestBorder(event.point) : 0;
    const bool moves = options_.isMovable && !options_.isFixed &&
                       (!options_.movesByCaptionOnly || GetStyle().IsPointOnCaption(*this, event.point));
    if (edges == 0 && !moves)
        return false;
    LetGoOfMouse(); // a child may have taken it
    StartBorderDrag(event.point, edges);
    return true;
}

void VoControl::StartBorderDrag(VoPoint point, int edges) {
    const VoGuiLock lock;
    if (IsWindowMaximized())
        return;
    const VoPoint size = GetShownSize();
    windowPart_->grabPoint = {(edges & kVoRightEdge) != 0 ? point.x - size.x : point.x,
                              (edges & kVoBottomEdge) != 0 ? point.y - size.y : point.y};
    windowPart_->grabbedEdges = edges;
    windowPart_->isDragged = true;
    pressed_[static_cast<std::size_t>(VoClick::kLeft)] = true;
    if (edges != 0) {
        const VoRect frame = ComputeDragRect(point);
        VoGetWindowManager().DrawTrackingFrame(*this, &frame);
    }
    SetMouseCapture();
}

VoRect VoControl::ComputeDragRect(VoPoint point) const {
    const int edges = windowPart_->grabbedEdges;
    const auto drag = [&](VoAxis axis, int first, int last, bool isResizable) {
        const int way = VoAlong(point, axis) - VoAlong(windowPart_->grabPoint, axis);
        const int start = VoAlong(position_, axis), old = VoAlong(size_, axis);
        const int least = VoAlong(minimalSize_, axis);
        int extent = (edges & first) != 0 ? old - way : (edges & last) != 0 ? way : old;
        extent = isResizable ? std::max(std::min(extent, VoAlong(maximalSize_, axis)), least) : least;
        // The other edge stays where it is.
        const int moved = (edges & first) != 0 ? start + old - extent : start;
        return VoRange{moved, moved + extent - 1};
    };
    return VoMakeRect(VoAxis::kHorizontal,
                      drag(VoAxis::kHorizontal, kVoLeftEdge, kVoRightEdge, options_.isResizableX),
                      drag(VoAxis::kVertical, kVoTopEdge, kVoBottomEdge, options_.isResizableY));
}

bool VoControl::OnBorderDragMove(VoPoint point) {
    if (!windowPart_->isDragged)
        return false;
    if (windowPart_->grabbedEdges == 0) {
        SetWindowPosition(position_ + point - windowPart_->grabPoint);
    } else {
        const VoRect frame = ComputeDragRect(point);
        if (VoGetWindowManager().ResizesLive())
            SetWindowRect(frame);
        else
            VoGetWindowManager().DrawTrackingFrame(*this, &frame);
    }
    return true;
}

bool VoControl::EndBorderDrag(VoPoint point) {
    if (!windowPart_->isDragged)
        return false;
    const VoGuiLock lock;
    if (windowPart_->grabbedEdges != 0) {
        VoGetWindowManager().DrawTrackingFrame(*this, nullptr);
        SetWindowRect(ComputeDragRect(point));
    }
    windowPart_->grabbedEdges = 0;
    windowPart_->isDragged = false;
    pressed_[static_cast<std::size_t>(VoClick::kLeft)] = false; // the release ends here
    ReleaseMouseCapture();
    return true;
}

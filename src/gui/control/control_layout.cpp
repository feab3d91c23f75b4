/*
 * Computes the sizes and positions of controls and finds the control at a point. Sizes are
 * determined from the children upwards, because the required size of a control depends on the
 * sizes of its children. Positions are assigned from the parent downwards: `Layout` lets the
 * layouts of a control divide its client area, and `LayoutRecursive` then visits the children,
 * which read the position and visible area of their parent. Most entry points do nothing or only
 * store a size while updates are paused. The hit tests use the positions from the last layout.
 */
#include "gui/control/window_data.h"
#include "gui/layout/layout.h"

#include <cmath>

// Takes ownership of the layout. Being first, it takes its share of the client area before the
// others in `ArrangeChildren`. The reference stays valid when the vector grows, because only the
// pointers move.
VoLayout& VoControl::PrependLayout(std::unique_ptr<VoLayout> layout) {
    return **layouts_.insert(layouts_.begin(), std::move(layout));
}

void VoControl::SetContainingLayout(VoLayout* layout) {
    containingLayout_ = layout;
}

// Sizes

VoPoint VoControl::GetCurrentSize() const {
    return {isCollapsed_ && collapsedSize_.x != 0 ? collapsedSize_.x : size_.x,
            isCollapsed_ && collapsedSize_.y != 0 ? collapsedSize_.y : size_.y};
}

void VoControl::SetSize(VoPoint size) {
    // Clamping before the comparison avoids a new layout if the limited size is the one the
    // control already has.
    size = VoClampSize(size);
    if (size_ == size)
        return;
    const VoGuiLock lock;
    size_ = size;
    if (windowData_) {
        UpdateLayout();
        if (windowData_->hasNativeWindow)
            VoGetWindowManager().ResizeWindow(*this, size);
    } else if (IsPlacedByLayout()) {
        // A new size can move the siblings, so the parent is laid out again. During a pause only
        // `size_` changes.
        if (AreUpdatesEnabled()) {
            parent_->LayoutRecursive();
            parent_->Invalidate();
        }
    } else {
        Invalidate();
    }
}

void VoControl::Resize(VoPoint size) {
    if (size_ == size)
        return;
    const VoGuiLock lock;
    // A collapsed control keeps `size_`, which it needs when it expands. Otherwise the minimal
    // size limits each axis: 40 x 80 with a minimum of 50 x 30 becomes 50 x 80. The pause must end
    // before `UpdateLayout`, which does nothing while updates are paused.
    if (!isCollapsed_) {
        // Prevents a layout for each change. `UpdateLayout` below lays out the window once.
        const WindowData::UpdatePause pause(*window_->windowData_);
        SetSize(VoMax(minimalSize_, size));
    }
    UpdateLayout();
}

void VoControl::ApplyStyleSize() {
    size_ = GetStyle().GetDefaultSize(*this);
    minimalSize_ = {};
}

void VoControl::UpdateCollapsedSize() {
    if (isCollapsed_)
        collapsedSize_ = GetStyle().GetCollapsedSize(*this);
}

// Combines the axes on which the client control or a layout can stretch. If one stretches in width
// and another in height, the result contains both, and further layouts aren't asked.
std::uint8_t VoControl::GetPlasticity() const {
    std::uint8_t plasticity = 0;
    if (clientControl_ && clientControl_->isVisible_)
        plasticity = clientControl_->GetPlasticity();
    for (const auto& layout : layouts_)
        if (plasticity != kVoStretchBoth)
            plasticity |= layout->GetPlasticity();
    return plasticity;
}

// Throws here, so `ComputeAutoSize` and `ComputeAdaptedSize` work only for controls that supply
// their own computation. `axis` is the axis of the given extent, and the result belongs to the
// other axis.
int VoControl::ComputePlasticSize(VoAxis, int) {
    VoThrowNotImplemented("compute plastic control size");
}

// Takes and returns outer extents but computes with client extents. Given a width, it returns the
// height that the content needs, and the reverse.
int VoControl::ComputeAutoSize(VoAxis axis, int extent) {
    VoStyle& style = GetStyle();
    const int client = ComputePlasticSize(axis, style.OuterToClientExtent(*this, axis, extent));
    return VoClampExtent(style.ClientToOuterExtent(*this, VoGetOtherAxis(axis), client));
}

/// Returns the outer size that the layouts, the children and the content of the control need (`kMinimal`) or
/// prefer (`kCurrent`).
VoPoint VoControl::ComputeRequiredSize(VoSizeKind kind) {
    const bool isMinimal = kind == VoSizeKind::kMinimal;
    VoStyle& style = GetStyle();
    VoLayoutRequirement requirement;
    for (const auto& layout : layouts_)
        layout->ComputeSize(*this, requirement, kind);
    VoPoint& required = requirement.innerSize;
    // A component of 0 sets no limit on that axis.
    if (minimalClientSize_.x != 0)
        required.x = std::max(required.x, style.ScaleWidth(minimalClientSize_.x));
    if (minimalClientSize_.y != 0)
        required.y = std::max(required.y, style.ScaleHeight(minimalClientSize_.y));

    bool isInnerAreaEmpty = true;
    if (clientControl_ && clientControl_->isVisible_) {
        VoControl& client = *clientControl_;
        if (client.options_.wrapsContent) {
            // Makes the area wider or higher for the wrapped content, whichever adds fewer pixels.
            const VoPoint minimal = client.minimalSize_;
            // With 100 x 50 required, a result of 180 x 50 by height adds 80 pixels and 100 x 90
            // by width adds 40, so the second is used. If both add the same, the size by width is
            // used.
            VoPoint byHeight = {0, std::max(required.y, minimal.y)};
            byHeight.x = std::max(required.x, client.ComputeAutoSize(VoAxis::kVertical, byHeight.y));
            VoPoint byWidth = {std::max(required.x, minimal.x), 0};
            byWidth.y = std::max(required.y, client.ComputeAutoSize(VoAxis::kHorizontal, byWidth.x));
            const auto growth = [&](VoPoint size) { return size.x - required.x + size.y - required.y; };
            required = growth(byHeight) < growth(byWidth) ? byHeight : byWidth;
        } else {
            required = VoMax(required, isMinimal ? client.minimalSize_ : client.GetCurrentSize());
        }
        // Added twice for the margins on both sides.
        required = required + client.hints_.margin + client.hints_.margin;
        isInnerAreaEmpty = false;
    }
    for (const auto& child : children_)
        if (child->isVisible_ && child->IsManuallyPlaced() && !PlacesChildrenItself()) {
            required = VoMax(required, child->position_ + child->GetCurrentSize());
            isInnerAreaEmpty = false;
        }
    // Without inner content, the spacing between the strips and the inner area isn't needed.
    if (isInnerAreaEmpty)
        requirement.stripSize = requirement.stripSize - requirement.trailingSpacingTopLeft -
                                requirement.trailingSpacingBottomRight;
    if (options_.adaptsToScreenShape)
        required = VoMax(required, ComputeAdaptedSize(required));
    else
        required = VoMax(required, isMinimal ? ComputeMinimalSize() : ComputePreferredSize());

    const VoPoint client = VoMax(requirement.stripSize + required, style.GetMinimalClientSize(*this));
    return VoClampSize(style.ComputeOuterSize(*this, VoClampSize(client)));
}

void VoControl::UpdateMinimalSize() {
    UpdateCollapsedSize();
    // Has to precede `ComputeRequiredSize`, which reads the minimal sizes of the children.
    for (const auto& child : children_)
        child->UpdateMinimalSize();
    const VoPoint fitting = ComputeRequiredSize(VoSizeKind::kMinimal);
    if (options_.autoDetectMinimalSize)
        minimalSize_ = fitting;
    if (!options_.isAutoSized || options_.isOverlay)
        return;
    // Auto-sized controls grow but don't shrink here, except for windows. A window of 500 x 400
    // with content of 300 x 200 that stretches only in width becomes 500 x 200.
    VoPoint size = VoMax(size_, fitting);
    if (windowData_) {
        // A window whose content can't stretch is exactly as large as its content.
        const std::uint8_t plasticity = GetPlasticity();
        if ((plasticity & kVoStretchWidth) == 0)
            size.x = fitting.x;
        if ((plasticity & kVoStretchHeight) == 0)
            size.y = fitting.y;
    }
    SetSize(size);
}

// Unlike `UpdateMinimalSize`, measures the children at their current sizes and makes the result
// the new minimum.
void VoControl::AdaptSize() {
    const VoPoint fitting = ComputeRequiredSize(VoSizeKind::kCurrent);
    SetSize(VoMax(size_, fitting));
    minimalSize_ = fitting;
}

/// Returns a size at which wrapped content has about the aspect ratio of the screen, but at least `size`.
/// Uses a binary search.
VoPoint VoControl::ComputeAdaptedSize(VoPoint size) {
    const VoGuiLock lock;
    struct ScopedWrapping { // resets the option to false even if it was true before
        bool& wrapsContent;
        ~ScopedWrapping() { wrapsContent = false; }
    } scope{options_.wrapsContent};
    options_.wrapsContent = true;

    const auto getHeight = [this](int width) { return ComputePlasticSize(VoAxis::kHorizontal, width); };
    const auto getWidth = [this](int height) { return ComputePlasticSize(VoAxis::kVertical, height); };
    // The search starts with two bounds: the narrowest content with its height, and content as
    // wide as the screen, reduced to the width that its height really needs.
    VoPoint narrow = ComputeMinimalSize();
    narrow.y = getHeight(narrow.x);

    const VoRect screen = VoGetControlScreenWorkArea(window_);
    const double targetRatio =
        static_cast<double>(screen.GetWidth()) / screen.GetHeight() * options_.screenShapeFactor;
    VoPoint wide;
    wide.y = getHeight(GetStyle().OuterToClientExtent(*this, VoAxis::kHorizontal, screen.GetWidth()));
    wide.x = getWidth(wide.y);

    // Returns 1 for the target ratio and the same larger value for deviations in both directions.
    // For a target of 1.6, 320 x 200 gives 1, while 160 x 200 and 640 x 200 both give 2.
    const auto deviation = [targetRatio](VoPoint candidate) {
        const double ratio = targetRatio * candidate.y / std::max(candidate.x, 1);
        return ratio < 1 ? 1 / ratio : ratio;
    };
    // Each step tries the width that suits the average height of the bounds and replaces the bound
    // that deviates more. For a target of 1.6 and heights of 300 and 100, the width is 1.6 * 400 /
    // 2 = 320.
    for (int step = 0; step < 4; ++step) {
        int width =
            VoClampExtent(static_cast<std::int64_t>(std::floor(targetRatio * (narrow.y + wide.y) + 0.5))) / 2;
        VoPoint middle = {0, getHeight(width)};
        middle.x = getWidth(middle.y);
        // The trial has only reproduced a bound, so the step uses the middle of the two widths
        // instead.
        if (middle.x == narrow.x || middle.x == wide.x) {
            width = (narrow.x + wide.x) / 2;
            middle.y = getHeight(width);
            middle.x = getWidth(middle.y);
        }
        (deviation(wide) >= deviation(narrow) ? wide : narrow) = middle;
    }
    return VoMax(size, wide);
}

void VoControl::AdaptWindowOnNextLayout() {
    window_->windowData_->hasAdaptedSizes = false;
}

void VoControl::AdaptSizeRecursive() {
    // Children come first, because `AdaptSize` measures their current sizes.
    for (const auto& child : children_)
        child->AdaptSizeRecursive();
    if (options_.adaptSize)
        AdaptSize();
}

void VoControl::ApplyStyleSizeRecursive() {
    if (IsPlacedByLayout() && options_.isAutoSized)
        size_ = GetStyle().GetDefaultSize(*this);
    for (const auto& child : children_)
        child->ApplyStyleSizeRecursive();
}

// Positions

VoPoint VoControl::GetPosition() const {
    if (options_.isOverlay || IsPlacedByLayout() || !parent_)
        return position_;
    // Positions of manually placed children are relative to the area that the layouts of the
    // parent leave free. If it starts at (0, 30), the position (10, 5) becomes (10, 35).
    return position_ + VoPoint{parent_->freeArea_.left, parent_->freeArea_.top};
}

// Reads `positionInWindow_` of the parent, which must be up to date already.
void VoControl::UpdateWindowPosition() {
    positionInWindow_ = parent_ ? parent_->positionInWindow_ + GetPosition() : VoPoint();
}

VoRect VoControl::GetClientRect() const {
    return GetStyle().GetClientRect(*this, controlRect_);
}

void VoControl::UpdateClientArea() {
    controlRect_ = GetOwnRect();
    clientArea_ = GetStyle().ComputeClientArea(*this, controlRect_);
    AdjustClientArea(controlRect_, clientArea_);
    freeArea_ = clientArea_;
}

void VoControl::ArrangeChildren() {
    const VoGuiLock lock;
    UpdateClientArea();
    UpdateWindowPosition();
    // Must precede the layouts, because `PlaceInCell` reads the collapsed size through
    // `GetCurrentSize`.
    for (const auto& child : children_)
        child->UpdateCollapsedSize();
    VoRect area = clientArea_;
    // Each layout gets the area that the previous one has left, so the order of `layouts_`
    // matters. The client control gets the rest.
    for (const auto& layout : layouts_)
        area = layout->Arrange(*this, area);
    freeArea_ = area;
    controlRect_ = controlRect_.Intersect(area);
    if (clientControl_)
        clientControl_->PlaceInCell(area);
}

void VoControl::Layout() {
    if (captionType_ != VoCaptionType::kNone && showsHelpButton_ && !options_.usesParentHelp)
        UpdateHelpButtonFlag();
    VoStyle& style = GetStyle();
    style.LayoutControl(*this);
    style.GetControlState(*this).ControlLaidOut(*this);
    hasStyleState_ = true;
    ArrangeChildren();

    visibleRect_ = GetOwnRect();
    if (!parent_)
        return;
    // Stored relative to the control itself. If a control starts at column 10 and the visible area
    // of the parent ends at column 79, the visible columns are 0 to 69. An overlay is limited only
    // by the visible area of the parent, not by its client area.
    VoRect visibleArea = parent_->visibleRect_;
    if (!options_.isOverlay)
        visibleArea = visibleArea.Intersect(IsPlacedByLayout() ? parent_->clientArea_ : parent_->freeArea_);
    visibleRect_ = GetRect().Intersect(visibleArea) - GetPosition();
}

void VoControl::LayoutRecursive() {
    if (!AreUpdatesEnabled())
        return;
    const VoGuiLock lock;
    Layout();
    // Visited after the parent's own layout, whose results they need. Hidden children are skipped.
    for (const auto& child : children_)
        if (child->isVisible_)
            child->LayoutRecursive();
}

void VoControl::UpdateLayout() {
    if (!AreUpdatesEnabled())
        return;
    const VoGuiLock lock;
    if (windowData_) {
        LayoutWindow();
        return;
    }
    // Layout can change the visible area, so the control is repainted both before and after it.
    Repaint();
    LayoutRecursive();
    Repaint();
}

namespace {

/// Aligns a control on one axis of its cell and returns its position. If `isStretched` is true, also changes
/// `extent` so that the control fills the cell.
int PlaceInRange(bool isStretched, int margin, VoRange range, bool isAtStart, bool isAtEnd, int& extent) {
    if (isStretched) {
        // The range includes its last pixel: 0 to 99 with a margin of 5 gives an extent of 90.
        // Margins larger than the cell give 0 instead of a negative extent.
        extent = std::max(range.last - range.first + 1 - 2 * margin, 0);
        return range.first + margin;
    }
    if (isAtStart)
        return range.first + margin;
    if (isAtEnd)
        return range.last - extent - margin;
    // Centers the control and ignores the margin. An extent of 20 in the range 10 to 109 starts at
    // 80 / 2 + 10 = 50.
    return (range.last - extent - range.first + 1) / 2 + range.first;
}

} // namespace

void VoControl::PlaceInCell(const VoRect& cell) {
    // The bits 1 and 2 align to the left and right, 4 and 8 to the top and bottom. An axis with no
    // bit set is centered.
    const int alignment = static_cast<int>(hints_.alignment);
    const auto stretches = [this](VoAxis axis) {
        return options_.wrapsContent || VoGetComponent(hints_.stretchFactor, axis) != 0;
    };
    VoPoint size = GetCurrentSize();
    position_.x = PlaceInRange(stretches(VoAxis::kHorizontal), hints_.margin.x, cell.GetColumns(),
                               (alignment & 1) != 0, (alignment & 2) != 0, size.x);
    position_.y = PlaceInRange(stretches(VoAxis::kVertical), hints_.margin.y, cell.GetRows(),
                               (alignment & 4) != 0, (alignment & 8) != 0, size.y);
    // Written directly, because `SetSize` would lay out the parent again, which is being laid out
    // already.
    size_.x = size.x;
    // While collapsed, `size.y` can be the collapsed height, which must not replace the height for
    // expanding.
    if (!isCollapsed_)
        size_.y = size.y;
    UpdateWindowPosition();
}

// Hit tests

VoPoint VoControl::MapPointTo(VoPoint point, const VoControl& target) const {
    return point + positionInWindow_ + window_->position_ - target.positionInWindow_ -
           target.window_->position_;
}

bool VoControl::IsPointOnControl(VoPoint point) const {
    return GetStyle().IsPointOnControl(*this, point) && GetHitTestRect().Contains(point);
}

// If children overlap, the first one in `children_` wins. Returns null if no visible child is at
// the point.
VoControl* VoControl::ChildAt(VoPoint point) const {
    for (const auto& child : children_)
        if (child->isVisible_ && child->IsPointOnControl(MapPointTo(point, *child)))
            return child.get();
    return nullptr;
}

// Descends until no child is at the point, so the result is the innermost control, or this control
// itself.
VoControl& VoControl::DescendantAt(VoPoint point) {
    VoControl* const child = ChildAt(point);
    return child ? child->DescendantAt(MapPointTo(point, *child)) : *this;
}

#include "gui/control/window_part.h"
#include "gui/layout/layout.h"

#include <cmath>

VoLayout& VoControl::AddOuterLayout(std::unique_ptr<VoLayout> layout) {
    return **layouts_.insert(layouts_.begin(), std::move(layout));
}

void VoControl::SetPlacingLayout(VoLayout* layout) {
    placingLayout_ = layout;
}

// Sizes

VoPoint VoControl::GetShownSize() const {
    return {isCollapsed_ && collapsedSize_.x != 0 ? collapsedSize_.x : size_.x,
            isCollapsed_ && collapsedSize_.y != 0 ? collapsedSize_.y : size_.y};
}

void VoControl::SetSize(VoPoint size) {
    size = VoLimitSize(size);
    if (size_ == size)
        return;
    const VoGuiLock lock;
    size_ = size;
    if (windowPart_) {
        UpdateLayout();
        if (windowPart_->hasNativeWindow)
            VoGetWindowManager().ResizeWindow(*this, size);
    } else if (IsPlaced()) {
        if (IsLive()) {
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
    if (!isCollapsed_) {
        const WindowPart::Pause pause(*window_->windowPart_); // one layout, at the end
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

std::uint8_t VoControl::GetPlasticity() const {
    std::uint8_t plasticity = 0;
    if (clientControl_ && clientControl_->isVisible_)
        plasticity = clientControl_->GetPlasticity();
    for (const auto& layout : layouts_)
        if (plasticity != kVoPlasticBoth)
            plasticity |= layout->GetPlasticity();
    return plasticity;
}

int VoControl::ComputePlasticSize(VoAxis, int) {
    VoThrowNotImplemented("compute plastic control size");
}

int VoControl::ComputeAutoSize(VoAxis axis, int extent) {
    VoStyle& style = GetStyle();
    const int client = ComputePlasticSize(axis, style.OuterToClientExtent(*this, axis, extent));
    return VoLimitExtent(style.ClientToOuterExtent(*this, VoAcross(axis), client));
}

/// The outer size that the control's layouts, children and own content need, or would like best.
VoPoint VoControl::FitContent(VoSizeKind kind) {
    const bool isMinimal = kind == VoSizeKind::kMinimal;
    VoStyle& style = GetStyle();
    VoLayoutNeed need;
    for (const auto& layout : layouts_)
        layout->ComputeSize(*this, need, kind);
    VoPoint& required = need.required;
    if (minimalClientSize_.x != 0)
        required.x = std::max(required.x, style.ScaleWidth(minimalClientSize_.x));
    if (minimalClientSize_.y != 0)
        required.y = std::max(required.y, style.ScaleHeight(minimalClientSize_.y));

    bool isRestEmpty = true;
    if (clientControl_ && clientControl_->isVisible_) {
        VoControl& client = *clientControl_;
        if (client.options_.isPlastic) {
            // Wider or higher, whichever adds less.
            const VoPoint minimal = client.minimalSize_;
            VoPoint byHeight = {0, std::max(required.y, minimal.y)};
            byHeight.x = std::max(required.x, client.ComputeAutoSize(VoAxis::kVertical, byHeight.y));
            VoPoint byWidth = {std::max(required.x, minimal.x), 0};
            byWidth.y = std::max(required.y, client.ComputeAutoSize(VoAxis::kHorizontal, byWidth.x));
            const auto growth = [&](VoPoint size) { return size.x - required.x + size.y - required.y; };
            required = growth(byHeight) < growth(byWidth) ? byHeight : byWidth;
        } else {
            required = VoMax(required, isMinimal ? client.minimalSize_ : client.GetShownSize());
        }
        required = required + client.hints_.border + client.hints_.border;
        isRestEmpty = false;
    }
    for (const auto& child : children_)
        if (child->isVisible_ && child->IsFreeChild() && !PlacesFreeChildren()) {
            required = VoMax(required, child->position_ + child->GetShownSize());
            isRestEmpty = false;
        }
    if (isRestEmpty)
        need.taken = need.taken - need.trailingFirst - need.trailingLast;
    if (options_.plasticAdaptSize)
        required = VoMax(required, ComputeAdaptedSize(required));
    else
        required = VoMax(required, isMinimal ? ComputeMinimalSize() : ComputePreferredSize());

    const VoPoint client = VoMax(need.taken + required, style.GetMinimalClientSize(*this));
    return VoLimitSize(style.ComputeOuterSize(*this, VoLimitSize(client)));
}

void VoControl::UpdateMinimalSize() {
    UpdateCollapsedSize();
    for (const auto& child : children_)
        child->UpdateMinimalSize();
    const VoPoint fitting = FitContent(VoSizeKind::kMinimal);
    if (options_.autoDetectMinimalSize)
        minimalSize_ = fitting;
    if (!options_.isAutoSized || options_.isOverlay)
        return;
    VoPoint size = VoMax(size_, fitting);
    if (windowPart_) {
        // A window whose content can't stretch has exactly the size of that.
        const std::uint8_t plasticity = GetPlasticity();
        if ((plasticity & kVoPlasticWidth) == 0)
            size.x = fitting.x;
        if ((plasticity & kVoPlasticHeight) == 0)
            size.y = fitting.y;
    }
    SetSize(size);
}

void VoControl::AdaptSize() {
    const VoPoint fitting = FitContent(VoSizeKind::kCurrent);
    SetSize(VoMax(size_, fitting));
    minimalSize_ = fitting;
}

/// The size of a plastic content whose shape is closest to that of the screen, found by halving.
VoPoint VoControl::ComputeAdaptedSize(VoPoint size) {
    const VoGuiLock lock;
    struct PlasticScope { // afterwards the control is none, whatever it was
        bool& isPlastic;
        ~PlasticScope() { isPlastic = false; }
    } scope{options_.isPlastic};
    options_.isPlastic = true;

    const auto heightOf = [this](int width) { return ComputePlasticSize(VoAxis::kHorizontal, width); };
    const auto widthOf = [this](int height) { return ComputePlasticSize(VoAxis::kVertical, height); };
    VoPoint low = ComputeMinimalSize();
    low.y = heightOf(low.x);

    const VoRect screen = VoGetControlScreenWorkArea(window_);
    const double shape = static_cast<double>(screen.GetWidth()) / screen.GetHeight() * options_.layoutFactor;
    VoPoint high;
    high.y = heightOf(GetStyle().OuterToClientExtent(*this, VoAxis::kHorizontal, screen.GetWidth()));
    high.x = widthOf(high.y);

    const auto deviation = [shape](VoPoint end) {
        const double ratio = shape * end.y / std::max(end.x, 1);
        return ratio < 1 ? 1 / ratio : ratio;
    };
    for (int step = 0; step < 4; ++step) {
        int width = VoLimitExtent(static_cast<std::int64_t>(std::floor(shape * (low.y + high.y) + 0.5))) / 2;
        VoPoint middle = {0, heightOf(width)};
        middle.x = widthOf(middle.y);
        if (middle.x == low.x || middle.x == high.x) {
            width = (low.x + high.x) / 2;
            middle.y = heightOf(width);
            middle.x = widthOf(middle.y);
        }
        (deviation(high) >= deviation(low) ? high : low) = middle;
    }
    return VoMax(size, high);
}

void VoControl::AdaptWindowToContent() {
    window_->windowPart_->isAdapted = false;
}

void VoControl::AdaptSizeRecursive() {
    for (const auto& child : children_)
        child->AdaptSizeRecursive();
    if (options_.adaptSize)
        AdaptSize();
}

void VoControl::ApplyStyleSizeRecursive() {
    if (IsPlaced() && options_.isAutoSized)
        size_ = GetStyle().GetDefaultSize(*this);
    for (const auto& child : children_)
        child->ApplyStyleSizeRecursive();
}

// Places

VoPoint VoControl::GetPosition() const {
    if (options_.isOverlay || IsPlaced() || !parent_)
        return position_;
    return position_ + VoPoint{parent_->freeArea_.left, parent_->freeArea_.top};
}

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
    for (const auto& child : children_)
        child->UpdateCollapsedSize();
    VoRect area = clientArea_;
    for (const auto& layout : layouts_)
        area = layout->Arrange(*this, area);
    freeArea_ = area;
    controlRect_ = controlRect_.Intersect(area);
    if (clientControl_)
        clientControl_->PlaceInCell(area);
}

void VoControl::Layout() {
    if (captionType_ != VoCaptionType::kNone && showsHelpButton_ && !options_.useParentHelp)
        UpdateHelpButtonFlag();
    VoStyle& style = GetStyle();
    style.LayoutControl(*this);
    style.GetControlState(*this).ControlLaidOut(*this);
    isLaidOut_ = true;
    ArrangeChildren();

    visibleRect_ = GetOwnRect();
    if (!parent_)
        return;
    VoRect room = parent_->visibleRect_;
    if (!options_.isOverlay)
        room = room.Intersect(IsPlaced() ? parent_->clientArea_ : parent_->freeArea_);
    visibleRect_ = GetRect().Intersect(room) - GetPosition();
}

void VoControl::LayoutRecursive() {
    if (!IsLive())
        return;
    const VoGuiLock lock;
    Layout();
    for (const auto& child : children_)
        if (child->isVisible_)
            child->LayoutRecursive();
}

void VoControl::UpdateLayout() {
    if (!IsLive())
        return;
    const VoGuiLock lock;
    if (windowPart_) {
        LayoutWindow();
        return;
    }
    Repaint();
    LayoutRecursive();
    Repaint();
}

namespace {

/// Places an extent in a range, and stretches it if it may.
int PlaceInRange(bool isStretched, int border, VoRange range, bool isFirst, bool isLast, int& extent) {
    if (isStretched) {
        extent = std::max(range.last - range.first + 1 - 2 * border, 0);
        return range.first + border;
    }
    if (isFirst)
        return range.first + border;
    if (isLast)
        return range.last - extent - border;
    return (range.last - extent - range.first + 1) / 2 + range.first;
}

} // namespace

void VoControl::PlaceInCell(const VoRect& cell) {
    const int alignment = static_cast<int>(hints_.alignment);
    const auto stretches = [this](VoAxis axis) {
        return options_.isPlastic || VoAlong(hints_.ratio, axis) != 0;
    };
    VoPoint size = GetShownSize();
    position_.x = PlaceInRange(stretches(VoAxis::kHorizontal), hints_.border.x, cell.GetColumns(),
                               (alignment & 1) != 0, (alignment & 2) != 0, size.x);
    position_.y = PlaceInRange(stretches(VoAxis::kVertical), hints_.border.y, cell.GetRows(),
                               (alignment & 4) != 0, (alignment & 8) != 0, size.y);
    size_.x = size.x;
    if (!isCollapsed_)
        size_.y = size.y;
    UpdateWindowPosition();
}

// Hit tests

VoPoint VoControl::MapPoint(VoPoint point, const VoControl& target) const {
    return point + positionInWindow_ + window_->position_ - target.positionInWindow_ -
           target.window_->position_;
}

bool VoControl::IsPointOnControl(VoPoint point) const {
    return GetStyle().IsPointOnControl(*this, point) && GetMouseRect().Contains(point);
}

VoControl* VoControl::ChildAt(VoPoint point) const {
    for (const auto& child : children_)
        if (child->isVisible_ && child->IsPointOnControl(MapPoint(point, *child)))
            return child.get();
    return nullptr;
}

VoControl& VoControl::DescendantAt(VoPoint point) {
    VoControl* const child = ChildAt(point);
    return child ? child->DescendantAt(MapPoint(point, *child)) : *this;
}

/*
 * Places a window's contents in a column that follows a scroll bar, and decides which input
 * scrolls instead of reaching the controls. ComputeSize limits the height and must run before
 * Arrange, which turns the bar's position into an offset of the contents. ConsumesWheel and
 * ConsumesKey get input before the controls, OnUnhandledEvent after them. The latch that
 * OnUnhandledEvent starts is what ConsumesWheel asks later.
 */
#include "host/window/scrolling_column_layout.h"

#include "host/look/style_base.h"

void VoScrollingColumnLayout::AddScrollBar(VoControl& window) {
    constexpr int kNotch = 66; // pixels at scale 1; each notch of the wheel scrolls by three rows of controls
    scrollBar_ =
        &window.Add<VoScrollBar>("scroller", VoAxis::kVertical, 0, 0, 0, 1, window.ScaleHeight(kNotch));
    scrollBar_->GetOptions().isOverlay = true; // the bar doesn't scroll with the contents
    scrollBar_->GetChangeEvent().Connect(window, [&window] { window.UpdateLayout(); });
}

void VoScrollingColumnLayout::ComputeSize(VoControl& window, VoLayoutRequirement& requirement,
                                          VoSizeKind kind) {
    VoLayoutClient::ComputeSize(window, requirement, kind);
    requirement.stripSize.x -= GetSpacing(); // no spacing at the right edge
    contentHeight_ = requirement.innerSize.y;
    const int availableHeight = window.GetStyle().OuterToClientExtent(
        window, VoAxis::kVertical, VoGetControlScreenWorkArea(&window).GetHeight());
    if (contentHeight_ <= availableHeight)
        return;
    if (!scrollBar_)
        AddScrollBar(window);
    // Brings back the spacing subtracted above, because it now separates the contents from the
    // bar.
    requirement.stripSize.x += GetSpacing() + scrollBar_->GetSize().x;
    requirement.innerSize.y = availableHeight;
}

VoRect VoScrollingColumnLayout::Arrange(VoControl& window, VoRect area) {
    visibleRows_ = area.GetRows();
    const int visibleHeight = area.GetHeight();
    if (scrollBar_) {
        // Once made, the bar is kept, and only hidden while the contents fit.
        scrollBar_->SetVisible(visibleHeight < contentHeight_);
        // A notification would request another layout in the middle of this one.
        scrollBar_->SetRange(0, contentHeight_ - 1, scrollBar_->GetRange().position, visibleHeight,
                             VoNotify::kNo);
    }
    if (scrollBar_ && scrollBar_->IsVisible()) {
        const int width = scrollBar_->GetSize().x;
        scrollBar_->SetManualPosition({area.right - width + 1, area.top});
        scrollBar_->SetSize({width, visibleHeight});
        area.right -= width + GetSpacing();
        area.top -= scrollBar_->GetRange().position;
        area.bottom = area.top + contentHeight_ - 1;
    }
    return VoLayoutClient::Arrange(window, area);
}

bool VoScrollingColumnLayout::ScrollIntoView(VoRange pixelRows) {
    if (!scrollBar_ || !scrollBar_->IsVisible())
        return false;
    const int hiddenHeightBelow = std::max(pixelRows.last - visibleRows_.last, 0);
    const int distance = std::min(hiddenHeightBelow, pixelRows.first - visibleRows_.first);
    const int oldPosition = scrollBar_->GetRange().position;
    scrollBar_->SetPosition(oldPosition + distance, VoNotify::kYes);
    // Compares the real position, because the bar may not have moved by the whole distance.
    return scrollBar_->GetRange().position != oldPosition;
}

bool VoScrollingColumnLayout::OnUnhandledEvent(const VoInputEvent& event) {
    const bool scrolls =
        event.kind == VoInputKind::kWheel || event.IsKeyDown(kVoKeyPageUp) || event.IsKeyDown(kVoKeyPageDown);
    if (!scrolls || !scrollBar_ || !scrollBar_->IsVisible())
        return false;
    if (event.kind == VoInputKind::kWheel)
        wheelLatch_.Start(event);
    return scrollBar_->OnInputEvent(event);
}

bool VoScrollingColumnLayout::ConsumesWheel(const VoInputEvent& event) {
    return wheelLatch_.ConsumesWheel(event) && scrollBar_->IsVisible();
}

bool VoScrollingColumnLayout::ConsumesKey(const VoInputEvent& event) {
    const VoControl* const focused = scrollBar_ ? scrollBar_->GetWindow().GetFocusedControl() : nullptr;
    if (!focused)
        return false;
    // Half is rounded down: of a control 31 pixels high, 15 visible rows count as out of sight, 16
    // don't.
    const bool isOutOfSight = focused->GetVisibleRect().GetHeight() <= focused->GetOwnRect().GetHeight() / 2;
    const bool isPress = event.kind == VoInputKind::kKeyDown;
    const bool canChangeValue = event.key != kVoKeyTab && event.key != kVoKeyEscape && event.key != kVoKeyF1;
    // A new press ends the hold on the previous key. Repeats keep it, even when the control is
    // back in sight by then.
    if (isPress && !event.isRepeat)
        scrollingKey_ = 0;
    // Page keys scroll in OnUnhandledEvent. For other keys it returns false, and the control with
    // the focus is scrolled back instead. If both calls return false, the key isn't recorded here
    // and the control can get it.
    if (isPress && canChangeValue && (isOutOfSight || event.key == scrollingKey_) &&
        (OnUnhandledEvent(event) || VoScrollIntoView(*focused)))
        scrollingKey_ = event.key;
    // The recorded key outlasts its release, so this also covers repeats that scroll nothing more
    // and the release itself.
    return event.IsKeyDown(scrollingKey_) || event.IsKeyUp(scrollingKey_);
}

bool VoScrollIntoView(const VoControl& control, VoRange pixelRows) {
    if (!control.IsWindow())
        for (const auto& layout : control.GetWindow().GetLayouts())
            if (auto* const scrollingLayout = dynamic_cast<VoScrollingColumnLayout*>(layout.get()))
                return scrollingLayout->ScrollIntoView(pixelRows);
    return false;
}

bool VoScrollIntoView(const VoControl& control) {
    // Moves the control's own rectangle to window coordinates, in which the visible rows are kept
    // too.
    return VoScrollIntoView(control, (control.GetOwnRect() + control.GetPositionInWindow()).GetRows());
}

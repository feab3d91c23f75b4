/*
 * Stacks the contents of a window and scrolls them when they are higher than the screen's work
 * area. ComputeSize measures the contents and makes the bar on first need, so it has to run before
 * Arrange, which shows or hides the bar and shifts the contents by its position. Show and the
 * input methods only move the bar; its change event then asks for a new layout.
 */
#include "host/window/scrolled_column.h"

#include "host/look/style_base.h"

void VoScrolledColumn::MakeBar(VoControl& window) {
    constexpr int kNotch = 66; // three rows of controls
    bar_ = &window.Add<VoScrollBar>("scroller", VoAxis::kVertical, 0, 0, 0, 1, window.ScaleHeight(kNotch));
    bar_->Options().isOverlay = true; // it isn't scrolled itself
    bar_->GetChangeEvent().Connect(window, [&window] { window.UpdateLayout(); });
}

void VoScrolledColumn::ComputeSize(VoControl& window, VoLayoutNeed& need, VoSizeKind kind) {
    VoLayoutClient::ComputeSize(window, need, kind);
    need.taken.x -= GetSpacing(); // nothing follows
    height_ = need.required.y;
    const int room = window.GetStyle().OuterToClientExtent(window, VoAxis::kVertical,
                                                           VoGetControlScreenWorkArea(&window).GetHeight());
    if (height_ <= room)
        return;
    if (!bar_)
        MakeBar(window);
    need.taken.x += GetSpacing() + bar_->GetSize().x;
    need.required.y = room;
}

VoRect VoScrolledColumn::Arrange(VoControl& window, VoRect area) {
    view_ = area.GetRows();
    const int page = area.GetHeight();
    if (bar_) {
        bar_->SetVisible(page < height_);
        bar_->SetRange(0, height_ - 1, bar_->GetRange().position, page, VoNotify::kNo);
    }
    if (bar_ && bar_->IsVisible()) {
        const int width = bar_->GetSize().x;
        bar_->SetFreePosition({area.right - width + 1, area.top});
        bar_->SetSize({width, page});
        area.right -= width + GetSpacing();
        // The contents keep their full height and may start above the window: with top 0, position
        // 250 and height 1000 they span rows -250 to 749.
        area.top -= bar_->GetRange().position;
        area.bottom = area.top + height_ - 1;
    }
    return VoLayoutClient::Arrange(window, area);
}

bool VoScrolledColumn::Show(VoRange rows) {
    if (!bar_ || !bar_->IsVisible())
        return false;
    const int below = std::max(rows.last - view_.last, 0);
    // With rows 0 to 599 in view, rows 700 to 749 need a way of 150. Rows 700 to 1399 would need
    // 800, but 700 already brings their first row to the top. Rows above the view give a negative
    // way.
    const int way = std::min(below, rows.first - view_.first);
    const int old = bar_->GetRange().position;
    bar_->SetPosition(old + way, VoNotify::kYes);
    return bar_->GetRange().position != old;
}

bool VoScrolledColumn::OnUnusedEvent(const VoInputEvent& event) {
    const bool scrolls =
        event.kind == VoInputKind::kWheel || event.IsKeyDown(kVoKeyPageUp) || event.IsKeyDown(kVoKeyPageDown);
    if (!scrolls || !bar_ || !bar_->IsVisible())
        return false;
    if (event.kind == VoInputKind::kWheel)
        wheel_.Keep(event);
    return bar_->OnInputEvent(event);
}

bool VoScrolledColumn::KeepsWheel(const VoInputEvent& event) {
    // Follow comes first so that it gets each event, even while the bar is hidden.
    return wheel_.Follow(event) && bar_->IsVisible();
}

bool VoScrollIntoView(const VoControl& control, VoRange rows) {
    if (!control.IsWindow())
        for (const auto& layout : control.GetWindow().GetLayouts())
            if (auto* const column = dynamic_cast<VoScrolledColumn*>(layout.get()))
                return column->Show(rows);
    return false;
}

/*
 * Shows a row of tabs and makes the page of the selected tab visible while it hides the others.
 * The row either shares its width among all tabs or keeps their own widths and scrolls. GetTabRect
 * turns this mode and scrollOffset_ into rectangles, on which painting, hit testing and scrolling
 * rely. Changes to the tabs, the selection, the mode or the size end in Invalidate, which updates
 * the pages, then the scroll offset, then the scroll buttons. Read the selection through
 * GetSelectedIndex, since the stored index can lie outside the tabs.
 */
#include "gui/controls/tab_set.h"

#include "graphics/icons.h"
#include "graphics/scoped_clip_rect.h"
#include "graphics/style_metric.h"
#include "gui/content/content_layout.h"
#include "gui/controls/button.h"
#include "gui/controls/menu.h"
#include "gui/description/attribute_bindings.h"
#include "gui/layout/stack.h"

namespace {

/// The space around the contents of tabs, as defined by the style.
struct TabMetrics {
    explicit TabMetrics(VoStyle& style)
        : left(style.GetMetric(VoStyleMetric::kTabSetLeftSize)),
          right(style.GetMetric(VoStyleMetric::kTabSetRightSize)),
          overlap(style.GetMetric(VoStyleMetric::kTabSetOverlapSize)) {}
    /// Returns the distance between the contents of two adjacent tabs.
    int GetStep() const { return right - overlap + left; }

    int left;
    int right;
    int overlap;
};

} // namespace

VoTabSet::VoTabSet(VoControl* parent, const VoString& name, bool fitsAllTabs)
    : VoControl(parent, name), fitsAllTabs_(fitsAllTabs),
      scrollBackButton_(AddScrollButton("Down", VoStdIcon::kLeft, VoSide::kLeft, &VoTabSet::ScrollBack)),
      scrollForwardButton_(
          AddScrollButton("Up", VoStdIcon::kRight, VoSide::kRight, &VoTabSet::ScrollForward)) {
    SetControlType(VoControlType::kTabSet);
    GetOptions().showsHover = true;
    GetLayoutHints().stretchFactor.y = 0;
    ApplyStyleSize();
}

VoRepeaterButton& VoTabSet::AddScrollButton(const VoString& name, VoStdIcon icon, VoSide side,
                                            void (VoTabSet::*onClick)()) {
    VoRepeaterButton& button = Add<VoRepeaterButton>(name, icon);
    button.SetControlType(VoControlType::kNoBackground);
    button.GetOptions().usesParentHelp = true;
    button.GetOptions().isTabStop = false;
    button.AdaptSize();
    button.SetVisible(false);
    button.GetClickEvent().Connect(*this, [this, onClick] { (this->*onClick)(); });
    AddLayout<VoLayoutSide>(side).Place(button);
    return button;
}

void VoTabSet::AddTab(const VoContentDataRef& content, VoControl* page, int width) {
    const VoGuiLock lock;
    // A width of 0 or less asks for the measured width of the content. The space around the
    // content is not part of `width`; GetTabRect adds it.
    if (width <= 0)
        width = VoMeasureContent(*content, *VoScopedDrawer(*this)).x;
    tabs_.push_back({content, page, VoClampExtent(width)});
    Invalidate();
}

void VoTabSet::ClearTabs() {
    tabs_.clear();
    // The old index could point past the tabs added next. The stored selection stays, and
    // GetSelectedIndex limits it.
    hoveredTab_ = -1;
    Invalidate();
}

void VoTabSet::SetFitAllButtons(bool fitsAllTabs) {
    if (std::exchange(fitsAllTabs_, fitsAllTabs) != fitsAllTabs)
        Invalidate();
}

int VoTabSet::GetSelectedIndex() const {
    // The stored index can come from a bound variable or from a longer list of tabs: with 3 tabs,
    // 7 reads as 2. Without tabs the result is 0, so test tabs_ before using it as an index.
    return std::clamp(*selectedIndex_, 0, std::max(GetTabCount() - 1, 0));
}

void VoTabSet::SetSelected(int index, VoNotify notify) {
    const VoGuiLock lock;
    index = std::clamp(index, 0, std::max(GetTabCount() - 1, 0));
    if (*selectedIndex_ == index)
        return;
    *selectedIndex_ = index;
    Invalidate();
    NotifyChange(notify);
}

void VoTabSet::BindSelected(int& variable) {
    selectedIndex_ = VoValueSource<int>::FromVariable(variable);
    Invalidate();
}

void VoTabSet::Invalidate() {
    const VoGuiLock lock;
    const VoLink<VoControl> page = tabs_.empty() ? VoLink<VoControl>() : tabs_[GetSelectedIndex()].page;
    // Pages are compared, not indices, so a page shared by several tabs is not hidden when one of
    // them is selected.
    for (const Tab& tab : tabs_)
        if (tab.page && tab.page != page)
            tab.page->SetVisible(false);
    if (page)
        page->SetVisible(true);
    EnsureTabVisible(GetSelectedIndex());
    UpdateScrollButtons();
    Repaint();
}

// Layout

VoRect VoTabSet::GetTabRect(int index) const {
    const VoRect row = GetControlRect();
    if (tabs_.empty())
        return row;
    const TabMetrics metrics(GetStyle());
    const int step = metrics.GetStep(), count = GetTabCount();
    int left = row.left, right = 0;
    if (fitsAllTabs_) {
        // Each tab gets its margins plus an equal part of the remaining width. With a row of 300,
        // 3 tabs and metrics of left 10, right 12 and overlap 4, the step is 18 and 300 - 36 - 22
        // = 242 pixels remain. The tabs cover 0 to 102, 98 to 201 and 197 to 300. Dividing the
        // running product keeps rounding errors from adding up.
        const std::int64_t availableWidth =
            row.GetWidth() - (count - 1) * step - metrics.right - metrics.left;
        left += index * step + static_cast<int>(index * availableWidth / count);
        right = row.left + index * step + static_cast<int>((index + 1) * availableWidth / count) +
                metrics.left + metrics.right;
    } else {
        for (int i = 0; i < index; ++i)
            left += tabs_[i].width + step;
        // Scrolling can put the rectangle partly or fully outside the row. With widths of 50 and
        // 70, a step of 18 and an offset of 30, tab 1 starts 38 pixels after row.left.
        left -= scrollOffset_;
        right = left + tabs_[index].width + metrics.right + metrics.left - 1;
    }
    return {left, row.top, right, row.bottom};
}

int VoTabSet::HitTestTab(VoPoint point) const {
    // Where two tabs overlap, the left one wins.
    for (int i = 0; i < GetTabCount(); ++i)
        if (GetTabRect(i).Contains(point))
            return i;
    return -1;
}

VoPoint VoTabSet::ComputeMinimalSize() {
    if (tabs_.empty())
        return {};
    const TabMetrics metrics(GetStyle());
    const VoScopedDrawer drawer(*this);
    VoPoint size;
    for (const Tab& tab : tabs_)
        size = VoMax(size, VoMeasureContent(*tab.content, *drawer));
    size.x += metrics.left + metrics.right;
    // Every tab needs room for the widest content: a widest tab of 72 pixels, 3 tabs and an
    // overlap of 4 need 216 - 8 = 208. The 64-bit product avoids an overflow before the clamp. In
    // scrolling mode, room for the widest tab is enough.
    if (fitsAllTabs_)
        size.x = VoClampExtent(std::int64_t{size.x} * GetTabCount() -
                               std::int64_t{GetTabCount() - 1} * metrics.overlap);
    return size;
}

void VoTabSet::Layout() {
    VoControl::Layout();
    Invalidate();
}

// Scrolling

void VoTabSet::EnsureTabVisible(int index) {
    const int oldOffset = scrollOffset_;
    if (GetTabCount() < 2)
        scrollOffset_ = 0;
    if (GetTabCount() >= 2 && !fitsAllTabs_) {
        const VoRect row = GetControlRect();
        // Closes a gap after the last tab, such as after the row has grown: if that tab ends 40
        // pixels early, the offset drops by 40. The clamp below removes a negative result.
        scrollOffset_ -= std::max(row.right - GetTabRect(GetTabCount() - 1).right, 0);
        const VoRect tab = GetTabRect(index);
        // A tab cut off at the right is aligned at its right edge: one from 150 to 240 in a row
        // from 0 to 200 adds 40 to the offset. A tab that starts before the row, or is at least as
        // wide as the row, is aligned at its left edge.
        if (tab.left < row.left || tab.right > row.right)
            scrollOffset_ += row.GetWidth() > tab.GetWidth() && tab.left >= row.left ? tab.right - row.right
                                                                                     : tab.left - row.left;
        scrollOffset_ = std::max(scrollOffset_, 0);
    }
    if (scrollOffset_ == oldOffset)
        return;
    Repaint();
    UpdateScrollButtons();
}

void VoTabSet::UpdateScrollButtons() {
    scrollBackButton_.SetEnabled(scrollOffset_ > 0);
    scrollForwardButton_.SetEnabled(!tabs_.empty() &&
                                    GetTabRect(GetTabCount() - 1).right > GetControlRect().right);
    for (VoRepeaterButton* button : {&scrollBackButton_, &scrollForwardButton_})
        button->SetVisible(!fitsAllTabs_ && !tabs_.empty());
}

void VoTabSet::ScrollBack() {
    const VoRect row = GetControlRect();
    // Brings the tab before the one at the left edge into view without selecting it. A hit on tab
    // 0, or no hit, gives 0.
    if (scrollOffset_ > 0)
        EnsureTabVisible(std::max(HitTestTab({row.left, row.top}) - 1, 0));
}

void VoTabSet::ScrollForward() {
    const VoRect row = GetControlRect();
    if (!tabs_.empty())
        EnsureTabVisible(std::clamp(HitTestTab({row.right, row.bottom}) + 1, 0, GetTabCount() - 1));
}

// Painting

void VoTabSet::PaintTab(VoDrawer& drawer, int index) const {
    const VoRect tab = GetTabRect(index);
    const VoScopedClipRect clip(drawer, tab.Intersect(GetControlRect()), true);
    if (drawer.GetClipRect().IsEmpty())
        return;
    const std::uint8_t state = drawer.GetVisualState();
    // The hover state covers the whole control, so it is removed here and given back to the
    // hovered tab only. The old state is restored at the end for whatever is painted next.
    const int tabState = (state & ~kVoStateHovered) | (index == hoveredTab_ ? kVoStateHovered : 0);
    drawer.SetVisualState(static_cast<std::uint8_t>(tabState));
    GetStyle().DrawTab(*this, drawer, tab, index == GetSelectedIndex());
    const TabMetrics metrics(GetStyle());
    VoDrawContent(*tabs_[index].content, drawer,
                  {tab.left + metrics.left, tab.top, tab.right - metrics.right, tab.bottom});
    drawer.SetVisualState(state);
}

void VoTabSet::PaintContent(VoDrawer& drawer) const {
    if (tabs_.empty())
        return;
    for (int i = 0; i < GetTabCount(); ++i)
        if (i != GetSelectedIndex())
            PaintTab(drawer, i);
    // Painted last, so that it lies on top of its neighbours where they overlap.
    PaintTab(drawer, GetSelectedIndex());
}

VoVector<VoControlRow> VoTabSet::GetVisibleRows() const {
    VoVector<VoControlRow> rows;
    for (int i = 0; i < GetTabCount(); ++i)
        if (const VoRect tab = GetTabRect(i); !tab.Intersect(GetControlRect()).IsEmpty())
            rows.push_back({.index = i,
                            .rectangle = tab,
                            .text = tabs_[i].content->GetText(),
                            .state = {.isSelected = i == GetSelectedIndex()}});
    return rows;
}

// Input

void VoTabSet::ShowItemMenu() {
    const VoLink<VoTabSet> self(this);
    VoMenu menu(this);
    for (int i = 0; i < GetTabCount(); ++i)
        menu.AddItem(tabs_[i].content, i);
    menu.SetSelected(GetSelectedIndex(), VoNotify::kNo);
    menu.ShowModal(this);
    if (!self || menu.GetChosenCommand() < 0)
        return;
    // Selecting silently and notifying afterwards also reports a choice of the tab that is already
    // selected, and reports a new one just once.
    SetSelected(menu.GetChosenCommand(), VoNotify::kNo);
    NotifyChange();
}

bool VoTabSet::PreviewEvent(VoControl*, const VoInputEvent& event) {
    VoControl* const page = tabs_.empty() ? nullptr : tabs_[GetSelectedIndex()].page.Get();
    // Shortcuts go to the selected page only, with the event mapped to that page. A tab without a
    // page leaves the event unhandled.
    return page && page->HandleShortcut(MapEventTo(event, *page));
}

bool VoTabSet::OnInputEvent(const VoInputEvent& event) {
    switch (event.kind) {
    case VoInputKind::kLeftPress:
    case VoInputKind::kLeftDoubleClick:
        // A tab can reach beyond the row, so the point must also lie inside the control's
        // rectangle.
        if (const int tab = HitTestTab(event.point); tab >= 0 && GetControlRect().Contains(event.point))
            SetSelected(tab, VoNotify::kYes);
        return true;
    case VoInputKind::kMouseMove:
    case VoInputKind::kMouseLeave: {
        const int hovered = event.kind == VoInputKind::kMouseMove ? HitTestTab(event.point) : -1;
        if (std::exchange(hoveredTab_, hovered) != hovered)
            Repaint();
        return VoControl::OnInputEvent(event);
    }
    case VoInputKind::kRightRelease:
        if (!fitsAllTabs_)
            ShowItemMenu();
        return true;
    case VoInputKind::kKeyDown:
        if (event.key != kVoKeyLeft && event.key != kVoKeyRight)
            return VoControl::OnInputEvent(event);
        // SetSelected clamps the index, so the selection stops at both ends instead of wrapping
        // around.
        SetSelected(GetSelectedIndex() + (event.key == kVoKeyLeft ? -1 : 1), VoNotify::kYes);
        return true;
    default:
        return VoControl::OnInputEvent(event);
    }
}

VoCursor VoTabSet::GetCursor(VoPoint point) const {
    return HitTestTab(point) >= 0 ? VoCursor(VoStdCursor::kLink) : VoControl::GetCursor(point);
}

// XML attributes and saved state

void VoTabSet::LoadXmlAttributes(const VoXMLItem& element) {
    VoControl::LoadXmlAttributes(element);
    SetFitAllButtons(element.GetInteger("fitallbuttons", fitsAllTabs_) != 0);
    if (const VoXMLItem* items = element.FindSubItem("items"))
        for (const VoXMLItem* item : items->GetSubItems())
            if (VoNamesMatch(item->GetName(), "item")) {
                VoContentDataRef content;
                VoLoadContent(content, *item);
                // Tabs from XML have no page, and a missing size gives 0, which makes AddTab
                // measure the content.
                AddTab(content, nullptr, item->GetInteger("size", 0));
            }
}

bool VoTabSet::SaveState(VoXMLItem& state) const {
    VoControl::SaveState(state);
    state.SetInteger("selected", GetSelectedIndex());
    return true;
}

void VoTabSet::LoadState(const VoXMLItem& state) {
    VoControl::LoadState(state);
    // The tabs must exist already: SetSelected limits the index to them, so a saved 4 becomes 0 if
    // there are none yet.
    SetSelected(state.GetInteger("selected", GetSelectedIndex()), VoNotify::kNo);
}

void VoTabSet::GetHelpText(VoXMLItem& hint) const {
    VoControl::GetHelpText(hint);
    VoFillHelpText(
        hint,
        "Tabset is typically used wherever there is too much to edit, but not enough space to fit. It can "
        "also be used to switch between possible alternatives.",
        {"Click on a tab using <control>left mouse button</control> to select a tab.",
         "Click using <control>right mouse button</control> to get menu containing all of the tabs. This can "
         "be useful when there are too many of them to fit in the control.",
         "Use <control>left and right arrows</control> to select neighbouring tab.",
         "Click on one of the buttons on the border to scroll in the control and show currently invisible "
         "tabs."});
}

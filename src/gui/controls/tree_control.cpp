/*
 * Displays a tree of items as rows of equal height, and lets the user select, open and check them.
 * `VoTreeRows` supplies the order of the rows, and `ForEachVisibleRow` gives them their
 * rectangles, which painting, hit testing and repainting share. Changes to the set of rows end in
 * `Invalidate`, where `UpdateRows` brings the selection, the first visible row and the scroll bar
 * in line with the tree. Before children are released, the selection and the first visible row
 * must be moved away from them. The saved state identifies items by their names along the path
 * from the root.
 */
#include "gui/controls/tree_control.h"

#include "graphics/scoped_clip_rect.h"
#include "graphics/style_metric.h"
#include "gui/content/content_layout.h"
#include "gui/controls/name_index.h"
#include "gui/description/attribute_bindings.h"
#include "gui/layout/stack.h"

// Places all parts relative to `left`, the column where the check box or the content starts. For
// example, with a scale of 1, a content space of 3 and a row starting at 0, level 2 gives 0 + 2 +
// 3 + 28 = 33. The expander then reacts from 19 to 33, its lines meet at 24, it is drawn from 20
// to 29, and the horizontal line ends at 29.
VoTreeRowLayout VoLayOutTreeRow(const VoRect& row, int indentLevel, int checkBoxSize, VoStyle& style) {
    const int indentWidth = style.ScaleWidth(14), expanderSize = style.ScaleWidth(9);
    // As in lists, leave space for the border with which the style highlights the selected row.
    const int left = row.left + style.ScaleWidth(2) + style.GetMetric(VoStyleMetric::kContentSpaceX) +
                     indentLevel * indentWidth;

    VoTreeRowLayout layout;
    // The clickable range is a full indent wide, so it is larger than the drawn expander.
    // `PaintLines` also uses its width as the distance between two levels, so both must stay
    // equal.
    layout.expanderHitRange = {left - indentWidth, left};
    layout.lineJunction = {left - indentWidth + style.ScaleWidth(5), (row.top + row.bottom) / 2};
    layout.lineEndX = left - style.ScaleWidth(4);
    const VoPoint expanderCorner = layout.lineJunction - VoPoint{expanderSize / 2, expanderSize / 2};
    layout.expanderRect = {expanderCorner.x, expanderCorner.y, expanderCorner.x + expanderSize,
                           expanderCorner.y + expanderSize};
    layout.contentLeft = left;
    // With a size of 0, the check box keeps its default rectangle, which `PaintRow` takes as a
    // sign not to draw it, and the content starts at `left`.
    if (checkBoxSize > 0) {
        layout.checkBoxHitRange = {left, left + checkBoxSize};
        layout.checkBoxRect = VoMakeRectAt({left, row.top + row.GetHeight() / 2 - checkBoxSize / 2},
                                           {checkBoxSize, checkBoxSize});
        layout.contentLeft = layout.checkBoxRect.right + style.ScaleWidth(4);
    }
    return layout;
}

// A nested struct has access to the private members that the table binds. The item height goes
// through its setter, which clamps it. The fields are written directly, so the caller must update
// the rows afterwards, as `LoadItems` does through `SetRoot`.
struct VoTreeControl::Members {
    static constexpr VoAttributeBinding<VoTreeControl> kAttributes[] = {
        {"showroot", &VoTreeControl::showsRoot_},
        {"itemchecks", &VoTreeControl::hasCheckBoxes_},
        {"itemheight", &VoTreeControl::SetItemHeight},
        {"minvisiblerows", &VoTreeControl::minimalRowCount_},
    };
};

// The item height is at least 1, because `UpdateRows` divides by it.
VoTreeControl::VoTreeControl(VoControl* parent, const VoString& name)
    : VoControl(parent, name), itemHeight_(std::max(GetStyle().GetMetric(VoStyleMetric::kTreeItemHeight), 1)),
      scrollBar_(Add<VoScrollBar>("VScrollBar")) {
    SetControlType(VoControlType::kTreeControl);
    AddLayout<VoLayoutSide>(VoSide::kRight).Place(scrollBar_);
    // The position of the scroll bar is a row index, which is translated to the item in that row.
    scrollBar_.GetChangeEvent().Connect(
        *this, [this] { SetFirstVisible(GetTreeRows().GetRowAt(scrollBar_.GetRange().position)); });
    ApplyStyleSize();
}

// Items

void VoTreeControl::SetRoot(std::unique_ptr<VoTreeItem> root) {
    const VoGuiLock lock;
    root_ = std::move(root);
    Invalidate();
}

// `item` must belong to this tree, because an item without a parent is taken for the root, and the
// whole tree is dropped.
void VoTreeControl::RemoveItem(VoTreeItem& item, VoNotify notify) {
    const VoGuiLock lock;
    VoTreeItem* const parent = item.GetParent();
    // The selection moves to the row above while `item` is still in the tree, since its neighbours
    // can't be found afterwards. This also applies if the selected item is somewhere below `item`.
    // If the root is removed, nothing stays selected.
    if (selectedItem_ && (selectedItem_ == &item || selectedItem_->IsDescendantOf(item)))
        SetSelected(parent ? GetTreeRows().GetPreviousRow(item) : nullptr, notify);
    if (parent)
        parent->RemoveChild(item);
    else
        root_ = nullptr;
    Invalidate();
}

// Selecting the same item again does nothing and fires no event. The view doesn't scroll;
// `SelectAndScrollTo` does both.
void VoTreeControl::SetSelected(VoTreeItem* item, VoNotify notify) {
    if (selectedItem_ == item)
        return;
    const VoGuiLock lock;
    // Repaints the old row to remove its highlight, and the new row after the change to show it.
    RepaintItem(selectedItem_);
    selectedItem_ = item;
    RepaintItem(selectedItem_);
    if (notify == VoNotify::kYes)
        selectionChangedEvent_.Fire(*VoGetWindowsConfiguration(), {nullptr, this});
}

// Opens or closes the ancestors of `item`, but not `item` itself. The loop goes upwards, so it has
// already left an ancestor when the parent of that ancestor releases its children.
void VoTreeControl::SetItemsOpen(VoTreeItem& item, bool isOpen) {
    for (VoTreeItem* ancestor = item.GetParent(); ancestor; ancestor = ancestor->GetParent()) {
        ancestor->isOpen = isOpen;
        if (!isOpen)
            ancestor->ReleaseChildren();
    }
    Invalidate();
}

// Items without children are ignored and fire no event.
void VoTreeControl::ToggleOpen(VoTreeItem& item) {
    if (!item.HasChildren())
        return;
    const VoGuiLock lock;
    item.isOpen = !item.isOpen;
    if (!item.isOpen) {
        // The closed item takes over the selection of a descendant that is about to disappear.
        // This is silent: no selection event is fired. Both pointers must be changed before
        // `ReleaseChildren`.
        if (selectedItem_ && selectedItem_->IsDescendantOf(item))
            selectedItem_ = &item;
        if (firstVisible_ && firstVisible_->IsDescendantOf(item))
            firstVisible_ = nullptr;
        item.ReleaseChildren();
    }
    Invalidate();
    // Fired last, so that listeners find the rows and the scroll bar already updated.
    itemOpenedEvent_.Fire(*VoGetWindowsConfiguration(), {nullptr, this, &item});
}

void VoTreeControl::ToggleCheck(VoTreeItem& item) {
    if (!item.isEnabled)
        return;
    const VoGuiLock lock;
    // Only `kOff` turns into `kOn`. Any other state turns into `kOff`.
    item.checkState = item.checkState == VoCheckBoxState::kOff ? VoCheckBoxState::kOn : VoCheckBoxState::kOff;
    RepaintItem(&item);
    itemCheckedEvent_.Fire(*VoGetWindowsConfiguration(), {nullptr, this, &item});
}

// Rows

void VoTreeControl::SetItemHeight(int height) {
    // The lower limit keeps the division by the item height in `UpdateRows` valid.
    height = std::clamp(height, 1, kVoMaxExtent);
    if (itemHeight_ == height)
        return;
    const VoGuiLock lock;
    itemHeight_ = height;
    // The view doesn't keep its scroll position; `UpdateRows` chooses the first visible row anew.
    firstVisible_ = nullptr;
    Invalidate();
}

void VoTreeControl::SetRootVisible(bool isVisible) {
    showsRoot_ = isVisible;
    Invalidate();
}

void VoTreeControl::SetHasCheckBoxes(bool hasCheckBoxes) {
    hasCheckBoxes_ = hasCheckBoxes;
    // Check boxes change only the contents of the rows and not their number, so a repaint is
    // enough here, unlike in `SetRootVisible`.
    Repaint();
}

VoPoint VoTreeControl::ComputeMinimalSize() {
    // Multiplies in 64 bits, so that a large row count can't overflow before the result is
    // clamped.
    return {0, VoClampExtent(std::int64_t{minimalRowCount_} * itemHeight_)};
}

void VoTreeControl::Layout() {
    VoControl::Layout();
    // Comes after the base class, because the number of rows that fit depends on the size of the
    // client area.
    UpdateRows();
}

void VoTreeControl::Invalidate() {
    UpdateRows();
    Repaint();
}

/// Counts the rows and updates the scroll bar. Scrolls back if there is empty space after the last row.
/// Selects the first row if no item is selected.
void VoTreeControl::UpdateRows() {
    const VoTreeRows rows = GetTreeRows();
    // Remembered before the selection is filled in, because the scrolling at the end needs it. The
    // first row is selected without an event.
    const bool selectsFirst = !selectedItem_;
    if (selectsFirst)
        selectedItem_ = rows.GetFirstRow();
    // Only whole rows count: a height of 105 with rows of 20 gives 5, although a part of a sixth
    // row is visible. If not even one row fits, the previous scroll position and row count stay as
    // they are.
    const int fittingRowCount = GetClientRect().GetHeight() / itemHeight_;
    if (fittingRowCount <= 0)
        return;
    visibleRowCount_ = fittingRowCount;
    const int count = rows.GetRowCount();
    // With 12 rows of which 5 fit, the first index can be at most 7, so a view that started at row
    // 9 moves back to 7. If all rows fit, the upper limit is 0. The lower limit also covers a
    // first visible item that has no row.
    const int first = std::clamp(rows.FindRowIndex(firstVisible_), 0, std::max(count - fittingRowCount, 0));
    firstVisible_ = rows.GetRowAt(first);
    // Without a notification, because the change came from here and the handler of the scroll bar
    // would only set the first row again.
    scrollBar_.SetRange(0, count - 1, first, fittingRowCount, VoNotify::kNo);
    if (selectsFirst && selectedItem_)
        EnsureVisible(*selectedItem_);
}

void VoTreeControl::SetFirstVisible(VoTreeItem* item) {
    // A hidden root has no row, so the view can't start with it.
    if (!item || item == firstVisible_ || GetTreeRows().IsHiddenRoot(*item))
        return;
    const VoGuiLock lock;
    firstVisible_ = item;
    // Opens the ancestors so that `item` has a row. This also calls `Invalidate`, which moves the
    // scroll bar and may move the first row back near the end of the tree, so the event must come
    // afterwards.
    SetItemsOpen(*item, true);
    scrolledEvent_.Fire(*VoGetWindowsConfiguration(), {nullptr, this});
}

// Scrolls only as far as needed. If the view starts at row 3 with 5 rows and the item is in row
// 10, the distance is 7, and the view moves by 7 - 5 + 1 = 3 to start at row 6. The item is then
// the last full row. An item above the view becomes the first row.
void VoTreeControl::EnsureVisible(VoTreeItem& item) {
    const VoTreeRows rows = GetTreeRows();
    const int distance = rows.FindRowIndex(&item) - std::max(rows.FindRowIndex(firstVisible_), 0);
    if (distance < 0)
        SetFirstVisible(&item);
    else if (distance >= visibleRowCount_)
        SetFirstVisible(rows.GetRowBelow(*GetFirstVisible(), distance - visibleRowCount_ + 1));
}

// Calls `visit` with each item and its rectangle from top to bottom, until `visit` returns false.
// The last row may be only partly inside the client area.
template <class Visit>
void VoTreeControl::ForEachVisibleRow(Visit visit) const {
    const VoTreeRows rows = GetTreeRows();
    const VoRect area = GetClientRect();
    // The bottom edge belongs to the row. With a height of 20, the first row covers 0 to 19 and
    // the next starts at 20.
    VoRect row = {area.left, area.top, area.right, area.top + itemHeight_ - 1};
    for (VoTreeItem* item = GetFirstVisible(); item && row.top <= area.bottom;
         item = rows.GetNextRow(*item)) {
        if (!visit(*item, row))
            return;
        row = row + VoPoint{0, itemHeight_};
    }
}

// Does nothing if `item` is null or outside the view, because no visible row matches. The search
// stops at the matching row.
void VoTreeControl::RepaintItem(const VoTreeItem* item) {
    ForEachVisibleRow([&](const VoTreeItem& visibleItem, const VoRect& row) {
        if (&visibleItem == item)
            RepaintRect(row);
        return &visibleItem != item;
    });
}

// A disabled item can be the current one, but it isn't reported as selected. An item without a
// visible check box is reported as unchecked, whatever state it holds.
VoRowState VoTreeControl::GetRowState(const VoTreeItem& item) const {
    return {.checkState = HasVisibleCheckBox(item) ? item.checkState : VoCheckBoxState::kOff,
            .isEnabled = item.isEnabled,
            .isSelected = item.isEnabled && selectedItem_ == &item,
            .isCurrent = selectedItem_ == &item};
}

VoVector<VoControlRow> VoTreeControl::GetVisibleRows() const {
    VoVector<VoControlRow> result;
    // The index counts from the first row of the whole tree, not from the first row in view.
    int index = std::max(GetTreeRows().FindRowIndex(GetFirstVisible()), 0);
    ForEachVisibleRow([&](const VoTreeItem& item, const VoRect& row) {
        result.push_back({.index = index++,
                          .rectangle = row,
                          .text = VoGetDisplayText(*item.GetContent()),
                          .state = GetRowState(item),
                          .isExpanded = item.isOpen && item.HasChildren()});
        return true;
    });
    return result;
}

VoTreeRowLayout VoTreeControl::LayOutRow(const VoTreeItem& item, const VoRect& row) const {
    const int checkBoxSize =
        HasVisibleCheckBox(item) ? GetStyle().GetMetric(VoStyleMetric::kTreeItemCheckBoxSize) : 0;
    return VoLayOutTreeRow(row, GetTreeRows().GetIndentLevel(item), checkBoxSize, GetStyle());
}

// Only the row under the point is examined, and its parts are told apart by x alone. The check box
// and the expander therefore react over the full height of the row. The expander counts only if
// the item has children. Below the last row, the item stays null.
VoTreeControl::HitTestResult VoTreeControl::HitTest(VoPoint point) const {
    const auto contains = [&](VoRange columns) { return columns.Contains(point.x); };
    HitTestResult hit;
    ForEachVisibleRow([&](VoTreeItem& item, const VoRect& row) {
        if (!row.Contains(point))
            return true;
        const VoTreeRowLayout layout = LayOutRow(item, row);
        hit.item = &item;
        if (contains(layout.checkBoxHitRange))
            hit.part = RowPart::kCheckBox;
        else if (item.HasChildren() && contains(layout.expanderHitRange))
            hit.part = RowPart::kExpander;
        return false;
    });
    return hit;
}

// Painting

void VoTreeControl::PaintContent(VoDrawer& drawer) const {
    const VoRect visible = drawer.GetClipRect().Intersect(GetClientRect());
    ForEachVisibleRow([&](VoTreeItem& item, const VoRect& row) {
        const VoRect visiblePart = row.Intersect(visible);
        if (!visiblePart.IsEmpty()) {
            // Each row is clipped to its own visible part, so that long content can't paint over
            // its neighbours or the scroll bar.
            const VoScopedClipRect clip(drawer, visiblePart, true);
            PaintRow(drawer, item, row);
        }
        // Rows below the clip area needn't be visited.
        return row.bottom < visible.bottom;
    });
}

void VoTreeControl::PaintRow(VoDrawer& drawer, VoTreeItem& item, const VoRect& row) const {
    constexpr int kSideSpace = 2;
    VoStyle& style = GetStyle();
    // The drawer is shared by all rows, so the state is saved here and restored at the end.
    // Otherwise all rows after a disabled item would look disabled, too.
    const std::uint8_t visualState = drawer.GetVisualState();
    if (!item.isEnabled)
        drawer.SetVisualState(static_cast<std::uint8_t>(visualState & ~kVoStateEnabled));

    const VoRect inner = {row.left + kSideSpace, row.top, row.right - kSideSpace, row.bottom};
    const VoRowState state = GetRowState(item);
    const VoTreeRowLayout layout = LayOutRow(item, row);
    // The background must come first, because everything else is drawn on top of it.
    style.DrawListItemBackground(*this, drawer, inner, state);
    PaintLines(drawer, item, row, layout);
    VoDrawContent(*item.GetContent(), drawer, {layout.contentLeft, row.top, inner.right, row.bottom});
    if (!layout.checkBoxRect.IsEmpty())
        style.DrawListItemCheckBox(*this, drawer, layout.checkBoxRect, state);
    drawer.SetVisualState(visualState);
}

/// Draws the expander and the lines that connect the item with its parent and its next sibling. Also draws
/// the lines that pass through this row, because they connect an ancestor with its next sibling.
void VoTreeControl::PaintLines(VoDrawer& drawer, const VoTreeItem& item, const VoRect& row,
                               const VoTreeRowLayout& layout) const {
    VoStyle& style = GetStyle();
    VoPoint line = layout.lineJunction;
    // The vertical line reaches the bottom of the row only if a sibling follows. For the last
    // child it ends at the junction, which forms a corner.
    style.DrawTreeLine(*this, drawer, {line.x, row.top},
                       {line.x, item.GetNextSibling() ? row.bottom : line.y});
    style.DrawTreeLine(*this, drawer, line, {layout.lineEndX, line.y});
    // Drawn after the lines, because it lies over their junction.
    if (item.HasChildren())
        style.DrawTreeExpander(*this, drawer, layout.expanderRect, item.isOpen);
    // Moves one indent to the left for each ancestor. With an indent of 14 and the junction at 38,
    // the line of the parent is at 24 and that of the grandparent at 10. The root is left out,
    // because it has no siblings to connect.
    for (const VoTreeItem* ancestor = item.GetParent(); ancestor && ancestor->GetParent();
         ancestor = ancestor->GetParent()) {
        line.x -= layout.expanderHitRange.last - layout.expanderHitRange.first;
        if (ancestor->GetNextSibling())
            style.DrawTreeLine(*this, drawer, {line.x, row.top}, {line.x, row.bottom});
    }
}

// Input

bool VoTreeControl::OnInputEvent(const VoInputEvent& event) {
    if (!root_)
        return VoControl::OnInputEvent(event);
    switch (event.kind) {
    case VoInputKind::kLeftPress:
    case VoInputKind::kLeftDoubleClick:
        // Presses outside the client area are left to the base class.
        if (!GetClientRect().Contains(event.point))
            break;
        OnMousePress(event);
        return true;
    case VoInputKind::kWheel:
        // Move by a single row, no matter how far the wheel was turned.
        if (selectedItem_ && event.GetWheelNotches() < 0)
            SelectAndScrollTo(GetTreeRows().GetNextRow(*selectedItem_));
        else if (selectedItem_ && event.GetWheelNotches() > 0)
            SelectAndScrollTo(GetTreeRows().GetPreviousRow(*selectedItem_));
        return true;
    case VoInputKind::kKeyDown:
        if (OnKeyDown(event))
            return true;
        break;
    default:
        break;
    }
    return VoControl::OnInputEvent(event);
}

void VoTreeControl::OnMousePress(const VoInputEvent& event) {
    const HitTestResult hit = HitTest(event.point);
    if (!hit.item)
        return;
    if (hit.part == RowPart::kCheckBox) {
        ToggleCheck(*hit.item);
        // Returns early, so that a click on the check box doesn't change the selection, and a
        // double-click there checks twice instead of opening the item.
        return;
    }
    // `SetSelected` ignores an item that is already selected, so such a click has an event of its
    // own. The second press of a double-click is excluded, because it opens or closes the item
    // instead.
    if (hit.part == RowPart::kRow && hit.item == selectedItem_ && event.kind == VoInputKind::kLeftPress)
        selectedItemClickedEvent_.Fire(*VoGetWindowsConfiguration(), {nullptr, this});
    else if (hit.part == RowPart::kRow)
        SetSelected(hit.item, VoNotify::kYes);
    if (hit.part == RowPart::kExpander || event.kind == VoInputKind::kLeftDoubleClick)
        ToggleOpen(*hit.item);
}

bool VoTreeControl::OnKeyDown(const VoInputEvent& event) {
    const VoTreeRows rows = GetTreeRows();
    switch (event.key) {
    case kVoKeyEnter:
    case kVoKeySpace:
        // A held key is consumed without effect, so the item doesn't keep opening and closing.
        if (event.isRepeat)
            return true;
        // Space prefers the check box if there is one. On a disabled item `ToggleCheck` does
        // nothing, but the item isn't opened instead.
        if (selectedItem_ && event.key == kVoKeySpace && HasVisibleCheckBox(*selectedItem_))
            ToggleCheck(*selectedItem_);
        else if (selectedItem_)
            ToggleOpen(*selectedItem_);
        return true;
    case kVoKeyPageUp:
        MoveSelectionByPage(&VoTreeRows::GetPreviousRow);
        return true;
    case kVoKeyPageDown:
        MoveSelectionByPage(&VoTreeRows::GetNextRow);
        return true;
    case kVoKeyHome:
        SelectAndScrollTo(rows.GetFirstRow());
        return true;
    case kVoKeyEnd:
        SelectAndScrollTo(rows.GetLastRow());
        return true;
    case kVoKeyUp:
        SelectAndScrollTo(selectedItem_ ? rows.GetPreviousRow(*selectedItem_) : nullptr);
        return true;
    case kVoKeyDown:
        SelectAndScrollTo(selectedItem_ ? rows.GetNextRow(*selectedItem_) : nullptr);
        return true;
    default:
        return false;
    }
}

// Null means that there is no row to go to, and leaves the selection as it is. Callers rely on
// this at the ends of the tree.
void VoTreeControl::SelectAndScrollTo(VoTreeItem* item) {
    if (!item)
        return;
    SetSelected(item, VoNotify::kYes);
    EnsureVisible(*item);
}

// Walks one row at a time in the direction given by `getNextRow`, and stops early at the end of
// the tree. From row 2 with 5 visible rows and a last row of 5, it selects row 5. A hidden root is
// never selected.
void VoTreeControl::MoveSelectionByPage(VoTreeItem* (VoTreeRows::*getNextRow)(VoTreeItem&) const) {
    const VoTreeRows rows = GetTreeRows();
    VoTreeItem* target = selectedItem_;
    for (int row = 0; target && row < visibleRowCount_; ++row) {
        VoTreeItem* const next = (rows.*getNextRow)(*target);
        if (!next || rows.IsHiddenRoot(*next))
            break;
        target = next;
    }
    SelectAndScrollTo(target);
}

VoCursor VoTreeControl::GetCursor(VoPoint point) const {
    // Shows the link cursor over check boxes and expanders, where a click does more than select.
    return HitTest(point).part == RowPart::kRow ? VoControl::GetCursor(point) : VoStdCursor::kLink;
}

void VoTreeControl::GetHelpText(VoXMLItem& hint) const {
    VoControl::GetHelpText(hint);
    VoAddUsageHints(
        hint,
        {"Click using <control>left mouse button</control> to select an item. If you click on a checkbox, "
         "the item will be checked/unchecked.",
         "Use <control>mouse-wheel</control> to move the selection.",
         "Use <control>up</control> and <control>down</control> arrow keys to move the selection.",
         "Press <control>Enter</control> to open/close selected item.",
         "Press <control>Space</control> to check or uncheck selected item. If there is no checkbox near the "
         "item, it will be opened/closed instead.",
         "Use <control>Page-up</control> and <control>Page-down</control> keys to move the selection faster.",
         "Use <control>Home</control> key to select the topmost item, <control>End</control> to select the "
         "last one."});
}

// XML attributes and saved state

void VoTreeControl::LoadXmlAttributes(const VoXMLItem& element) {
    // The attributes must be read before the items, so that the rows are counted with the final
    // item height and root visibility.
    VoControl::LoadXmlAttributes(element);
    VoReadAttributes(*this, element, Members::kAttributes);
    LoadItems(element);
}

void VoTreeControl::LoadItems(const VoXMLItem& element) {
    auto root = std::make_unique<VoTreeControlItem>();
    const VoXMLItem* const item = element.FindSubItem("item");
    // The root exists even if the element has no items. Loading returns the item to select, if
    // there is one.
    VoTreeItem* const selected = item ? root->LoadFromXml(*item) : nullptr;
    SetRoot(std::move(root));
    // Must follow `SetRoot`, so that the item is already part of the tree. Loading isn't a choice
    // by the user, so no event is fired.
    if (selected)
        SetSelected(selected, VoNotify::kNo);
}

namespace {

/// Saves the names of all items on the path from the root to `item`, but not the name of the root.
void SaveItemPath(const VoTreeItem* item, VoXMLItem& path) {
    if (!item || !item->GetParent())
        return;
    // The recursion comes before the append, so the outermost name is written first, which is the
    // order that `FindItemByPath` follows. An item B inside A below the root is saved as A, B.
    SaveItemPath(item->GetParent(), path);
    const VoString name = item->GetName();
    if (!name.IsEmpty())
        path.AppendSubItem("item").SetAttribute("id", name);
}

/// Follows a saved path as long as its items exist, and returns the last item that was found.
VoTreeItem* FindItemByPath(VoTreeItem& root, const VoXMLItem* path) {
    VoTreeItem* found = &root;
    // Without a saved path, the result is the root, so it is never null.
    if (!path)
        return found;
    VoXMLItemIterator items(*path, "item");
    while (const VoXMLItem* item = items.Next()) {
        VoTreeItem* const child = found->FindChild(item->GetAttribute("id"));
        if (!child)
            break;
        found = child;
    }
    return found;
}

void CloseAndUncheckAll(VoTreeItem& item) {
    item.checkState = VoCheckBoxState::kOff;
    item.isOpen = false;
    // Released before the loop, which then visits only the children that remain.
    item.ReleaseChildren();
    for (const auto& child : item.GetChildren())
        CloseAndUncheckAll(*child);
}

} // namespace

bool VoTreeControl::SaveState(VoXMLItem& state) const {
    // Old contents are removed before the base class writes its part, so that saving twice into
    // the same element doesn't duplicate entries.
    state.ClearAttributes();
    state.ClearSubItems();
    const bool hasState = VoControl::SaveState(state);
    if (!root_)
        return hasState;
    if (selectedItem_)
        SaveItemPath(selectedItem_, state.AppendSubItem("selected"));
    if (const VoTreeItem* first = GetFirstVisible())
        SaveItemPath(first, state.AppendSubItem("firstvisible"));
    // The state of the root is written directly into `state`, without an item element of its own.
    // `LoadState` reads it from there.
    SaveItemState(*root_, state);
    return true;
}

// Tells whether an item needs an entry in the saved state. With check boxes, a closed and
// unchecked item still needs one if a named descendant is checked or open, because the entry leads
// to that descendant. Without check boxes, a closed item needs none. Unnamed children don't count,
// since they couldn't be found again.
bool VoTreeControl::HasStateToSave(const VoTreeItem& item) const {
    const auto isWorthSaving = [this](const auto& child) {
        return !child->GetName().IsEmpty() && HasStateToSave(*child);
    };
    return item.isOpen || (hasCheckBoxes_ && (item.checkState != VoCheckBoxState::kOff ||
                                              std::ranges::any_of(item.GetChildren(), isWorthSaving)));
}

void VoTreeControl::SaveItemState(const VoTreeItem& item, VoXMLItem& state) const {
    // The children of a hidden root have rows of their own, so it is saved as open.
    const bool isOpen = item.isOpen || GetTreeRows().IsHiddenRoot(item);
    if (hasCheckBoxes_ && item.checkState != VoCheckBoxState::kOff)
        state.SetAttribute("check", "1");
    if (isOpen)
        state.SetAttribute("open", "1");
    else if (!hasCheckBoxes_)
        return;
    for (const auto& child : item.GetChildren()) {
        const VoString name = child->GetName();
        if (name.IsEmpty() || !HasStateToSave(*child))
            continue;
        VoXMLItem& childState = state.AppendSubItem("item");
        childState.SetAttribute("id", name);
        SaveItemState(*child, childState);
    }
}

void VoTreeControl::LoadState(const VoXMLItem& state) {
    const VoGuiLock lock;
    VoControl::LoadState(state);
    if (!root_)
        return;
    // Both must be cleared before `CloseAndUncheckAll` releases the children they may belong to.
    // The empty selection also makes `SetSelected` below fire its event even if the same item is
    // selected again.
    selectedItem_ = nullptr;
    firstVisible_ = nullptr;
    CloseAndUncheckAll(*root_);
    LoadItemState(*root_, state);
    // The paths can be followed only after `LoadItemState` has created the children along them. If
    // an item no longer exists, its nearest ancestor that was found takes its place.
    SetSelected(FindItemByPath(*root_, state.FindSubItem("selected")), VoNotify::kYes);
    firstVisible_ = FindItemByPath(*root_, state.FindSubItem("firstvisible"));
    // Corrects the first visible row if it has no row or would leave empty space at the end.
    Invalidate();
}

// Missing attributes mean unchecked and closed, because `SaveItemState` writes only the other
// states.
void VoTreeControl::LoadItemState(VoTreeItem& item, const VoXMLItem& state) {
    if (hasCheckBoxes_)
        item.checkState = VoToCheckState(state.GetInteger("check", 0));
    item.isOpen = state.GetInteger("open", 0) != 0;
    if (!state.FindSubItem("item"))
        return;
    // Children are created only if there is saved state for them. This must happen before the
    // index below is built, because it reads their names.
    item.CreateChildrenIfNeeded();
    const auto& children = item.GetChildren();
    const VoNameIndex names(static_cast<int>(children.size()),
                            [&](int position) { return children[position]->GetName(); });
    VoXMLItemIterator items(state, "item");
    // Entries whose name matches no child are skipped, so a state saved from a different tree
    // restores whatever still fits.
    while (const VoXMLItem* childState = items.Next())
        if (const int position = names.Find(childState->GetAttribute("id")); position >= 0)
            LoadItemState(*children[position], *childState);
}

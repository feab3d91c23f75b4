/*
 * Shows items in rows and columns and lets the user select, check and reorder them. Items can be
 * created on first access, so a long list costs little until its items are needed. The items, the
 * selection and the geometry go by the same indices, so adding, removing or rearranging items
 * updates the selection and then calls Invalidate, which brings the current item, the geometry and
 * the scroll bar back in line. Input that moves the selection is turned into a target index, which
 * SelectByInput checks and applies.
 */
#include "gui/controls/list_box.h"

#include "graphics/scoped_clip_rect.h"
#include "graphics/style_metric.h"
#include "gui/content/content_layout.h"
#include "gui/controls/name_index.h"
#include "gui/description/attribute_bindings.h"
#include "gui/layout/stack.h"

// Nested in the list box, so that the attribute table can reach its private members. ReadFlag is
// instantiated once per option and treats any integer other than 0 as true.
struct VoListBox::Members {
    template <bool VoListOptions::*kOption>
    static void ReadFlag(VoListBox& list, const VoString& text) {
        list.listOptions_.*kOption = text.ToInteger64() != 0;
    }

    static constexpr VoAttributeBinding<VoListBox> kAttributes[] = {
        {"multiselect", ReadFlag<&VoListOptions::isMultiSelect>},
        {"selectonmove", ReadFlag<&VoListOptions::selectsOnHover>},
        {"itemchecks", ReadFlag<&VoListOptions::hasCheckBoxes>},
        {"itemmovable", ReadFlag<&VoListOptions::areItemsMovable>},
        {"itemheight", &VoListBox::SetItemHeight},
        {"columncount", &VoListBox::SetColumnCount},
        {"columnwidth", &VoListBox::SetColumnWidth},
        {"computecolumncount", ReadFlag<&VoListOptions::computesColumnCount>},
        {"minvisiblerows",
         [](VoListBox& list, const VoString& text) {
             list.listOptions_.minimalRowCount = static_cast<int>(text.ToInteger64());
         }},
    };
};

VoListBox::VoListBox(VoControl* parent, const VoString& name)
    : VoControl(parent, name), scrollBar_(Add<VoScrollBar>("VScrollBar")) {
    geometry_.SetItemHeight(GetStyle().GetMetric(VoStyleMetric::kListBoxItemHeight));
    SetControlType(VoControlType::kListBox);
    AddLayout<VoLayoutSide>(VoSide::kRight).Place(scrollBar_);
    // The link works both ways: the bar scrolls the list here, and UpdateScrollBar sets the bar
    // with VoNotify::kNo, which keeps the two from calling each other endlessly.
    scrollBar_.GetChangeEvent().Connect(*this, [this] { SetFirstVisible(scrollBar_.GetRange().position); });
    ApplyStyleSize();
}

void VoListBox::FireEvent(VoNotifyEvent& event, VoNotify notify) {
    if (notify == VoNotify::kYes)
        event.Fire(*VoGetWindowsConfiguration(), {nullptr, this});
}

// Items

VoListItem& VoListBox::GetItem(int index) const {
    // Binds to the slot itself, so a created item is stored and found again by the next call. The
    // index must be valid, and createItem_ must be set as long as a slot is empty.
    auto& item = items_[index];
    if (!item)
        item = createItem_(index);
    return *item;
}

void VoListBox::AppendItem(std::unique_ptr<VoListItem> item) {
    const VoGuiLock lock;
    items_.push_back(std::move(item));
    selection_.SetItemCount(GetItemCount());
    Invalidate();
}

void VoListBox::SetItems(int count, ItemFactory createItem) {
    const VoGuiLock lock;
    // Pending notifications refer to items by address, so they must go before the items are
    // destroyed.
    itemCheckedEvent_.CancelPending();
    items_.clear();
    items_.resize(static_cast<std::size_t>(count));
    createItem_ = std::move(createItem);
    // Going through 0 makes the selection start afresh, because the new items have nothing to do
    // with the old ones at the same indices.
    selection_.SetItemCount(0);
    selection_.SetItemCount(count);
    Invalidate();
}

// Each entry of oldIndices names the old place of the item at that new place; a negative entry
// leaves a slot that createItem fills later, by its new index. With three items, the entries 2,
// -1, 0 swap the outer two, leave the middle slot empty and drop old item 1. An old index should
// occur only once, because its item is moved out.
void VoListBox::RearrangeItems(const VoVector<int>& oldIndices, ItemFactory createItem) {
    const VoGuiLock lock;
    VoVector<std::unique_ptr<VoListItem>> items(oldIndices.size());
    for (std::size_t newIndex = 0; newIndex < oldIndices.size(); ++newIndex)
        if (oldIndices[newIndex] >= 0)
            items[newIndex] = std::move(items_[oldIndices[newIndex]]);
    // What is still in items_ wasn't taken over and is destroyed below, so its pending
    // notifications have to be cancelled first.
    for (const auto& item : items_)
        if (item)
            itemCheckedEvent_.CancelNotificationsReferringTo(*item);
    selection_.RearrangeItems(oldIndices);
    items_ = std::move(items);
    createItem_ = std::move(createItem);
    Invalidate();
}

/// Creates the items that don't exist yet. This must happen before items move, because `createItem_`
/// identifies an item by its original index.
void VoListBox::CreateAllItems() {
    if (!createItem_)
        return;
    for (int index = 0; index < GetItemCount(); ++index)
        GetItem(index);
    createItem_ = nullptr;
}

void VoListBox::RemoveItemAt(int index) {
    if (!IsValidIndex(index))
        return;
    const VoGuiLock lock;
    // Must come before erase, which shifts the later items away from the indices that createItem_
    // knows.
    CreateAllItems();
    itemCheckedEvent_.CancelNotificationsReferringTo(GetItem(index));
    items_.erase(items_.begin() + index);
    selection_.RemoveItem(index);
    Invalidate();
}

int VoListBox::FindItem(const VoString& name) const {
    // Items without a name must not be found by an empty name. Otherwise the first item with the
    // name wins. The search also creates the items that it passes.
    if (name.IsEmpty())
        return -1;
    for (int index = 0; index < GetItemCount(); ++index)
        if (GetItem(index).GetName() == name)
            return index;
    return -1;
}

// Selection and checks

VoListItem* VoListBox::GetSelectedItem() const {
    return IsValidIndex(GetSelectedIndex()) ? &GetItem(GetSelectedIndex()) : nullptr;
}

void VoListBox::SetSelected(int index, VoNotify notify) {
    // An invalid index such as -1 is ignored, so callers can pass the result of FindItem
    // unchecked. Choosing the current item again fires no event.
    if (!IsValidIndex(index) || index == GetSelectedIndex())
        return;
    const VoGuiLock lock;
    RepaintItem(GetSelectedIndex());
    // If only the current item is selected, select the new item instead. Otherwise an item that `Invalidate`
    // has selected automatically would stay selected.
    if (listOptions_.isMultiSelect && IsLaidOut() && selection_.IsOnlySelected(GetSelectedIndex())) {
        selection_.SetSelected(GetSelectedIndex(), false);
        selection_.SetSelected(index, true);
    }
    selection_.SetCurrentIndex(index);
    RepaintItem(index);
    EnsureVisible(index);
    FireEvent(selectionChangedEvent_, notify);
}

bool VoListBox::IsItemSelected(int index) const {
    return IsValidIndex(index) && selection_.IsSelected(index);
}

void VoListBox::SetItemSelected(int index, bool isSelected, VoNotify notify) {
    if (!IsValidIndex(index) || selection_.IsSelected(index) == isSelected)
        return;
    const VoGuiLock lock;
    selection_.SetSelected(index, isSelected);
    RepaintItem(index);
    // The highlight of the current item depends on whether other items are selected.
    RepaintItem(GetSelectedIndex());
    FireEvent(selectionChangedEvent_, notify);
}

void VoListBox::SelectAll(bool isSelected, VoNotify notify) {
    if (!listOptions_.isMultiSelect)
        return;
    const VoGuiLock lock;
    selection_.SetAllSelected(isSelected);
    Repaint();
    FireEvent(selectionChangedEvent_, notify);
}

void VoListBox::SetItemCheck(int index, VoCheckBoxState check, VoNotify notify) {
    if (!IsValidIndex(index) || GetItem(index).checkState == check)
        return;
    const VoGuiLock lock;
    VoListItem& item = GetItem(index);
    item.checkState = check;
    RepaintItem(index);
    if (notify == VoNotify::kYes)
        itemCheckedEvent_.Fire(*VoGetWindowsConfiguration(), {nullptr, this, &item});
}

void VoListBox::ToggleItemCheck(int index, VoNotify notify) {
    if (!IsValidIndex(index))
        return;
    // Any state but off becomes off. If the item is selected in a multi-select list, all selected
    // and enabled items get this one state instead of each being toggled: a click on an unchecked
    // item among checked ones checks them all.
    const VoCheckBoxState check =
        GetItem(index).checkState == VoCheckBoxState::kOff ? VoCheckBoxState::kOn : VoCheckBoxState::kOff;
    if (listOptions_.isMultiSelect && IsItemSelected(index))
        SetCheckOfSelected(check, notify);
    else if (GetItem(index).isEnabled)
        SetItemCheck(index, check, notify);
}

void VoListBox::SetCheckOfSelected(VoCheckBoxState check, VoNotify notify) {
    if (!listOptions_.isMultiSelect)
        return;
    const VoGuiLock lock;
    for (int index = 0; index < GetItemCount(); ++index)
        if (IsItemSelected(index) && GetItem(index).isEnabled)
            SetItemCheck(index, check, notify);
}

// Layout and scrolling

void VoListBox::SetItemHeight(int height) {
    geometry_.SetItemHeight(height);
    Invalidate();
}

void VoListBox::SetColumnCount(int count) {
    geometry_.SetColumnCount(count);
    Invalidate();
}

void VoListBox::SetColumnWidth(int width) {
    geometry_.SetColumnWidth(width);
    Invalidate();
}

VoPoint VoListBox::ComputeMinimalSize() {
    // The products are formed in 64 bits, because counts and sizes can come from XML attributes
    // and could overflow an int.
    return {VoClampExtent(std::int64_t{GetCheckBoxColumnWidth()} * GetColumnCount()),
            VoClampExtent(std::int64_t{listOptions_.minimalRowCount} * GetItemHeight())};
}

void VoListBox::Layout() {
    VoControl::Layout();
    Invalidate();
}

// The order matters: the current item is corrected first, then the geometry gets the new area and
// item count, and only then can the scroll bar read its range from the geometry. Corrections of
// the selection made here fire no event.
void VoListBox::Invalidate() {
    const VoGuiLock lock;
    const int count = GetItemCount();
    int current = std::max(GetSelectedIndex(), 0);
    // Moves on to the next enabled item. If none follows, the clamp below ends at the last item.
    // In an empty list it gives 0, and the inner std::max keeps its upper limit from falling below
    // the lower one.
    while (listOptions_.skipsDisabledItems && current < count && !GetItem(current).isEnabled)
        ++current;
    selection_.AdjustCurrentIndex(std::clamp(current, 0, std::max(count - 1, 0)), count);
    geometry_.SetView(GetClientRect(), count, listOptions_.computesColumnCount);
    UpdateScrollBar();
    // Make sure that at least one item is selected. Wait until the list has a size, because the program may
    // select items before that.
    if (IsLaidOut() && listOptions_.isMultiSelect && count > 0 && GetFirstSelected() < 0)
        selection_.SetSelected(GetSelectedIndex(), true);
    Repaint();
}

void VoListBox::UpdateScrollBar() {
    const int pageSize = items_.empty() ? 1 : geometry_.GetFullyVisibleItemCount();
    scrollBar_.SetRange(0, geometry_.GetScrollBarMaximum(), geometry_.GetFirstVisibleIndex(), pageSize,
                        VoNotify::kNo);
}

// Runs a scroll operation and compares the first visible index before and after. Only a real
// change updates the bar, repaints and fires the event, so asking for an item that is already in
// view has no effect.
template <class Scroll>
void VoListBox::ScrollAndNotify(Scroll scroll) {
    const VoGuiLock lock;
    const int oldFirstIndex = geometry_.GetFirstVisibleIndex();
    scroll();
    if (geometry_.GetFirstVisibleIndex() == oldFirstIndex)
        return;
    UpdateScrollBar();
    Repaint();
    FireEvent(scrolledEvent_, VoNotify::kYes);
}

void VoListBox::SetFirstVisible(int index) {
    ScrollAndNotify([&] { geometry_.ScrollTo(index); });
}

void VoListBox::EnsureVisible(int index) {
    ScrollAndNotify([&] { geometry_.ScrollItemIntoView(index); });
}

// Centers the box vertically: for an item with top 100 and height 20 and a box of 13, the top is
// 100 + 10 - 6 = 104. An empty rectangle is returned as it is, so no box is made up for an item
// without a place.
VoRect VoListBox::GetCheckBoxRect(const VoRect& item) const {
    if (item.IsEmpty())
        return item;
    const int size = GetStyle().GetMetric(VoStyleMetric::kListBoxItemCheckBoxSize);
    return VoMakeRectAt(
        {item.left + GetRowBorderWidth() + kCheckBoxSpace, item.top + item.GetHeight() / 2 - size / 2},
        {size, size});
}

int VoListBox::MeasureItemHeight(int index) const {
    const VoListItem& item = GetItem(index);
    int width = GetClientRect().GetWidth();
    if (HasVisibleCheckBox(item))
        width -= GetCheckBoxColumnWidth();
    const VoScopedDrawer drawer(*this);
    const VoContentDataRef content = item.GetContent();
    // If the check box leaves no width, or the list has no size yet, the content is measured
    // without a limit.
    return width > 0 ? VoMeasureContentSizeForWidth(*content, *drawer, width).y
                     : VoMeasureContent(*content, *drawer).y;
}

// Painting

VoRowState VoListBox::GetRowState(int index) const {
    const VoListItem& item = GetItem(index);
    const bool isCurrent = index == GetSelectedIndex(),
               isInSelection = listOptions_.isMultiSelect && selection_.IsSelected(index);
    // In a multi-select list the current item and the selected items are separate things, so an
    // item can be current without being selected. A selected item counts as part of a multiple
    // selection only if it isn't the only one.
    return {.checkState = HasVisibleCheckBox(item) ? item.checkState : VoCheckBoxState::kOff,
            .isEnabled = item.isEnabled,
            .isSelected = listOptions_.isMultiSelect ? isInSelection : isCurrent,
            .isCurrent = isCurrent,
            .isInMultiSelection = isInSelection && !selection_.IsOnlySelected(index)};
}

VoVector<VoControlRow> VoListBox::GetVisibleRows() const {
    VoVector<VoControlRow> rows;
    geometry_.ForEachVisibleItem([&](int index, const VoRect& item) {
        if (item.top <= geometry_.GetArea().bottom)
            rows.push_back({.index = index,
                            .rectangle = item,
                            .text = VoGetDisplayText(*GetItem(index).GetContent()),
                            .state = GetRowState(index)});
        return true;
    });
    return rows;
}

void VoListBox::PaintContent(VoDrawer& drawer) const {
    const VoRect visible = drawer.GetClipRect().Intersect(geometry_.GetArea());
    geometry_.ForEachVisibleItem([&](int index, const VoRect& item) {
        // Items outside the part to be painted are skipped before PaintItem could create them.
        const VoRect visiblePart = item.Intersect(visible);
        if (!visiblePart.IsEmpty()) {
            const VoScopedClipRect clip(drawer, visiblePart, false);
            PaintItem(drawer, item, index);
        }
        return true;
    });
}

void VoListBox::PaintItem(VoDrawer& drawer, const VoRect& rectangle, int index) const {
    const VoListItem& item = GetItem(index);
    const VoRowState state = GetRowState(index);
    const std::uint8_t visualState = drawer.GetVisualState();
    // The visual state belongs to the drawer, which also paints the next items, so it is restored
    // at the end.
    if (!item.isEnabled)
        drawer.SetVisualState(static_cast<std::uint8_t>(visualState & ~kVoStateEnabled));
    GetStyle().DrawListItemBackground(*this, drawer, rectangle, state);
    VoRect content = rectangle;
    if (HasVisibleCheckBox(item)) {
        const VoRect box = GetCheckBoxRect(rectangle);
        GetStyle().DrawListItemCheckBox(*this, drawer, box, state);
        content.left = box.right + kCheckBoxSpace;
    }
    PaintItemContent(drawer, content, index);
    drawer.SetVisualState(visualState);
}

void VoListBox::PaintItemContent(VoDrawer& drawer, const VoRect& rectangle, int index) const {
    const int space = GetRowBorderWidth() + 2;
    VoDrawContent(*GetItem(index).GetContent(), drawer,
                  {rectangle.left + space, rectangle.top, rectangle.right - space, rectangle.bottom});
}

// Input

bool VoListBox::OnInputEvent(const VoInputEvent& event) {
    // The code below relies on a current item that exists, which an empty list doesn't have.
    if (items_.empty())
        return VoControl::OnInputEvent(event);
    const bool isInside = geometry_.GetArea().Contains(event.point);
    const auto isOnItem = [&] { return isInside && geometry_.HasItemAt(event.point); };
    switch (event.kind) {
    case VoInputKind::kLeftPress:
    case VoInputKind::kLeftDoubleClick:
        if (isOnItem())
            OnMousePress(event);
        return true;
    case VoInputKind::kMouseMove:
        // With selectsOnHover, a movement counts as a press. Otherwise the mouse has to leave the
        // click distance around the point of the press before a drag starts, so a shaky click
        // moves nothing. Once dragStart_ is cleared, the distance no longer matters.
        if (listOptions_.selectsOnHover && isOnItem())
            OnMousePress(event);
        else if (!listOptions_.selectsOnHover && isItemPressed_ && listOptions_.areItemsMovable &&
                 !(dragStart_ && VoIsNear(event.point, *dragStart_, kVoMaxClickDistance)))
            DragSelectedItemsTo(HitTest(event.point));
        return true;
    case VoInputKind::kLeftRelease:
        isItemPressed_ = false;
        if (!isInside)
            break;
        if (isOnItem() && HitTest(event.point) == GetSelectedIndex())
            SelectByInput(event, GetSelectedIndex());
        return true;
    case VoInputKind::kMouseLeave:
        // If a dialog has opened, it receives the release of the mouse button instead of this list.
        isItemPressed_ = false;
        break;
    case VoInputKind::kWheel:
        // Positive notches lead to smaller indices, in steps of GetVerticalIndexStep. Three
        // notches at index 1 give -2 in a single column, which SelectByInput ignores.
        if (!listOptions_.selectsOnHover)
            SelectByInput(event, GetSelectedIndex() - event.GetWheelNotches() * GetVerticalIndexStep());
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

// A press on a check box toggles the check and leaves the selection alone. Mere movements don't
// count as such a press, or a hovering mouse would toggle checks.
void VoListBox::OnMousePress(const VoInputEvent& event) {
    const int index = HitTest(event.point);
    const VoListItem& item = GetItem(index);
    const bool isOnCheckBox = event.kind != VoInputKind::kMouseMove && HasVisibleCheckBox(item) &&
                              GetCheckBoxRect(index).Contains(event.point);
    isItemPressed_ = !isOnCheckBox; // a click on a check box must not start a drag
    dragStart_ = event.point;
    if (isOnCheckBox)
        ToggleItemCheck(index, VoNotify::kYes);
    else if (item.isEnabled || !listOptions_.skipsDisabledItems)
        SelectByInput(event, index);
}

void VoListBox::SelectByInput(const VoInputEvent& event, int index) {
    // OnInputEvent passes releases too, but the press has already made the selection. Targets
    // outside the list are dropped here, so callers may compute them without checking.
    if (event.kind == VoInputKind::kLeftRelease || !IsValidIndex(index))
        return;
    if (!listOptions_.isMultiSelect) {
        SetSelected(index, VoNotify::kYes);
        return;
    }
    const VoGuiLock lock;
    const bool selectsRange = event.IsHeld(kVoShiftHeld);
    selection_.Select(index, event.IsHeld(kVoControlHeld), selectsRange);
    Repaint();
    if (!selectsRange)
        EnsureVisible(index);
    FireEvent(selectionChangedEvent_, VoNotify::kYes);
}

/// Moves the current item to `index` and all other selected items by the same distance. The items keep their
/// order and stop at the ends of the list.
void VoListBox::DragSelectedItemsTo(int index) {
    const int current = GetSelectedIndex(), lastIndex = GetItemCount() - 1;
    if (index == current)
        return;
    const VoGuiLock lock;
    CreateAllItems();
    dragStart_.reset(); // from now on, every movement of the mouse can move the items
    const int distance = index - current;
    if (!listOptions_.isMultiSelect) {
        MoveItem(current, index);
    } else if (distance < 0) {
        // Goes from the top, because moving an item up shifts only the items between its new and
        // old place, which the loop has already visited. With items 1 and 3 selected and a
        // distance of -2, item 1 would go to -1 and stops at 0, and item 3 goes to 1. The next
        // free index keeps selected items from overtaking each other at the edge.
        for (int item = 0, nextFreeIndex = 0; item <= lastIndex; ++item)
            if (selection_.IsSelected(item)) {
                const int target = std::max(item + distance, nextFreeIndex);
                MoveItem(item, target);
                nextFreeIndex = target + 1;
            }
    } else {
        // The mirror case runs from the end. Of five items, 1 and 3 are selected and move by 2:
        // item 3 would go to 5 and stops at 4, then item 1 goes to 3.
        for (int item = lastIndex, nextFreeIndex = lastIndex; item >= 0; --item)
            if (selection_.IsSelected(item)) {
                const int target = std::min(item + distance, nextFreeIndex);
                MoveItem(item, target);
                nextFreeIndex = target - 1;
            }
    }
    selection_.SetCurrentIndex(index);
    EnsureVisible(index);
    Repaint();
    FireEvent(reorderedEvent_, VoNotify::kYes);
}

void VoListBox::MoveItem(int from, int to) {
    // Both must move alike, as they share their indices. All items must exist by now.
    VoMoveElement(items_, from, to);
    selection_.MoveItem(from, to);
}

/// Returns the difference between the indices of an item and of the item below it.
int VoListBox::GetVerticalIndexStep() const {
    // With a fixed item height, indices run along the rows, so with three columns the item below
    // index 4 is 7. Without one, they run down the columns and the next index is below.
    return GetItemHeight() > 0 ? GetColumnCount() : 1;
}

/// Returns the index of the item in the next column, or in the previous column if `direction` is -1.
int VoListBox::GetHorizontalNeighbor(int direction) const {
    if (GetColumnCount() == 1)
        return GetSelectedIndex();
    if (GetItemHeight() > 0)
        return GetSelectedIndex() + direction;
    // Without a fixed height, the neighbor is found by position: the middle of the item, shifted
    // by a column width, at the item's upper edge. An item from 100 to 199 with columns 100 wide
    // is probed at 149 + 100 = 249 for the right neighbor.
    const VoRect item = GetItemRect(GetSelectedIndex()), area = geometry_.GetArea();
    const int width = geometry_.GetColumnWidth();
    // No full column is visible to the left, so the first visible item is taken. To the right, it
    // is the last visible one in the same way.
    if (direction < 0 && item.left < area.left + width)
        return GetFirstVisible();
    if (direction > 0 && item.right > area.right - width)
        return GetFirstVisible() + geometry_.GetVisibleItemCount() - 1;
    return HitTest({(item.left + item.right) / 2 + direction * width, item.top});
}

// Keys that move the selection only compute a target and leave the range check to SelectByInput.
// Up in the first row, for example, gives a negative index and changes nothing.
bool VoListBox::OnKeyDown(const VoInputEvent& event) {
    const int current = GetSelectedIndex();
    int target = current;
    switch (event.key) {
    case kVoKeyEnter:
    case kVoKeySpace: {
        const bool togglesSelection = event.key == kVoKeyEnter && listOptions_.isMultiSelect;
        // Without something to toggle, the key isn't consumed and goes to the base class.
        if (!togglesSelection && !HasVisibleCheckBox(GetItem(current)))
            return false;
        // A held key must not toggle back and forth, but it is still consumed.
        if (!event.isRepeat)
            togglesSelection ? SetItemSelected(current, !IsItemSelected(current), VoNotify::kYes)
                             : ToggleItemCheck(current, VoNotify::kYes);
        return true;
    }
    case u'A':
        if (!listOptions_.isMultiSelect || !event.IsHeld(kVoControlHeld))
            return false;
        SelectAll(true, VoNotify::kYes);
        return true;
    case kVoKeyPageUp: // like the up key, does nothing if the first item is selected
        target = current > 0 ? std::max(current - geometry_.GetVisibleItemCount(), 0) : -1;
        break;
    case kVoKeyPageDown: {
        const int last = GetItemCount() - 1;
        // At the last item the target lies outside the list, so nothing happens. Clamping it to
        // the last item would run a multi-select list through Select again and fire an event.
        target = current < last ? std::min(current + geometry_.GetVisibleItemCount(), last) : last + 1;
        break;
    }
    case kVoKeyHome:
        target = 0;
        break;
    case kVoKeyEnd:
        target = GetItemCount() - 1;
        break;
    case kVoKeyLeft:
    case kVoKeyRight:
        if (GetColumnCount() == 1)
            return true;
        target = GetHorizontalNeighbor(event.key == kVoKeyLeft ? -1 : 1);
        break;
    case kVoKeyUp:
        target = current - GetVerticalIndexStep();
        break;
    case kVoKeyDown:
        target = current + GetVerticalIndexStep();
        break;
    default:
        return false;
    }
    SelectByInput(event, target);
    return true;
}

VoCursor VoListBox::GetCursor(VoPoint point) const {
    const int index = HitTest(point);
    if (index < 0 || !HasVisibleCheckBox(GetItem(index)) || !GetCheckBoxRect(index).Contains(point))
        return VoControl::GetCursor(point);
    return GetItem(index).isEnabled ? VoStdCursor::kLink : VoStdCursor::kNo;
}

void VoListBox::GetHelpText(VoXMLItem& hint) const {
    VoControl::GetHelpText(hint);
    VoAddUsageHints(hint,
                    {"Click using <control>left mouse button</control> to select an item. If you click on a "
                     "checkbox, the item will be checked/unchecked."});
    if (listOptions_.areItemsMovable)
        VoAddUsageHints(hint,
                        {"Drag an item using <control>left mouse button</control> to change the order."});
    VoAddUsageHints(
        hint,
        {"Use <control>mouse-wheel</control> to move the selection.",
         "Use <control>arrow keys</control> to move the selection.",
         "Press <control>Space</control> to check or uncheck selected item.",
         "Use <control>Page-up</control> and <control>Page-down</control> keys to move the selection faster.",
         "Use <control>Home</control> key to select the topmost item, <control>End</control> to select the "
         "last one."});
    if (listOptions_.isMultiSelect)
        VoAddUsageHints(
            hint, {"Click on an item while holding <control>Ctrl</control> to switch its selection state.",
                   "Click on an item while holding <control>Shift</control> to select all items between it "
                   "and the selected one."});
}

// XML attributes and saved state

void VoListBox::LoadXmlAttributes(const VoXMLItem& element) {
    VoControl::LoadXmlAttributes(element);
    // Options come first, then the items, then the selected index, which needs the items to exist.
    // Without the attribute, the current index is passed and SetSelected returns at once.
    VoReadAttributes(*this, element, Members::kAttributes);
    LoadItems(element);
    SetSelected(element.GetInteger("selected", GetSelectedIndex()), VoNotify::kNo);
}

void VoListBox::LoadItems(const VoXMLItem& element) {
    VoXMLItemIterator items(element, "item");
    while (const VoXMLItem* itemElement = items.Next()) {
        VoContentDataRef content({.textFlags = kVoTextSingleLine, .alignment = VoAlignment::kLeftCenter});
        VoLoadContent(content, *itemElement);
        VoListItem& item = AddItem<VoListBoxItem>(content);
        item.checkState = VoToCheckState(itemElement->GetInteger("check", 0));
        item.hasCheckBox = itemElement->GetInteger("hascheckbox", 1) != 0;
        item.isEnabled = itemElement->GetInteger("enabled", 1) != 0;
        SetItemSelected(GetItemCount() - 1, itemElement->GetInteger("selected", 0) != 0, VoNotify::kNo);
    }
}

bool VoListBox::SaveState(VoXMLItem& state) const {
    bool hasState = VoControl::SaveState(state);
    // The element may still contain entries of an earlier state, which would mix with the new
    // ones.
    state.RemoveSubItems("item");
    const VoListItem* const selected = GetSelectedItem();
    if (selected && !selected->GetName().IsEmpty()) {
        // Names are stored instead of indices, so that a state still fits after items have been
        // added or moved. Items without a name can't be found again and are left out.
        state.SetAttribute("selected", selected->GetName());
        hasState = true;
    }
    if (!listOptions_.hasCheckBoxes && !listOptions_.isMultiSelect)
        return hasState;
    for (int index = 0; index < GetItemCount(); ++index) {
        const VoListItem& item = GetItem(index);
        const bool isChecked = listOptions_.hasCheckBoxes && item.checkState != VoCheckBoxState::kOff;
        const bool isSelected = listOptions_.isMultiSelect && IsItemSelected(index);
        const VoString name = item.GetName();
        if (name.IsEmpty() || (!isChecked && !isSelected))
            continue;
        VoXMLItem& itemState = state.AppendSubItem("item");
        itemState.SetAttribute("id", name);
        if (isChecked)
            itemState.SetInteger("check", static_cast<int>(item.checkState));
        if (isSelected)
            itemState.SetAttribute("selected", "1");
        hasState = true;
    }
    return hasState;
}

void VoListBox::LoadState(const VoXMLItem& state) {
    const VoGuiLock lock;
    VoControl::LoadState(state);
    // Goes through the slots directly, so no items are created just to be reset.
    for (const auto& item : items_)
        if (item)
            item->checkState = VoCheckBoxState::kOff;
    selection_.SetAllSelected(false);
    SetSelected(FindItem(state.GetAttribute("selected")), VoNotify::kYes);
    if (listOptions_.hasCheckBoxes || listOptions_.isMultiSelect) {
        // Built once for all saved entries, instead of calling FindItem for each. It asks for
        // names through GetItem, which creates items that don't exist yet.
        const VoNameIndex names(GetItemCount(), [this](int index) { return GetItem(index).GetName(); });
        VoXMLItemIterator items(state, "item");
        while (const VoXMLItem* itemState = items.Next()) {
            const int index = names.Find(itemState->GetAttribute("id"));
            // Unlike loading from XML, restoring a state fires events, so the program learns of
            // the restored checks and selections.
            SetItemCheck(index, VoToCheckState(itemState->GetInteger("check", 0)), VoNotify::kYes);
            SetItemSelected(index, itemState->GetInteger("selected", 0) != 0, VoNotify::kYes);
        }
    }
    Invalidate(); // the saved state of the scroll bar may contain an outdated range
}

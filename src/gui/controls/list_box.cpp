#include "gui/controls/list_box.h"

#include "graphics/scoped_clip_rect.h"
#include "graphics/style_metric.h"
#include "gui/content/content_layout.h"
#include "gui/controls/name_index.h"
#include "gui/description/members.h"
#include "gui/layout/stack.h"

struct VoListBox::Members {
    template <bool VoListOptions::*kOption>
    static void ReadFlag(VoListBox& list, const VoString& text) {
        list.listOptions_.*kOption = text.ToInteger64() != 0;
    }

    static constexpr VoMember<VoListBox> kAttributes[] = {
        {"multiselect", ReadFlag<&VoListOptions::isMultiSelect>},
        {"selectonmove", ReadFlag<&VoListOptions::selectsOnMove>},
        {"itemchecks", ReadFlag<&VoListOptions::hasItemChecks>},
        {"itemmovable", ReadFlag<&VoListOptions::isItemMovable>},
        {"itemheight", &VoListBox::SetItemHeight},
        {"columncount", &VoListBox::SetColumnCount},
        {"columnwidth", &VoListBox::SetColumnWidth},
        {"computecolumncount", ReadFlag<&VoListOptions::fitsColumns>},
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
    scrollBar_.GetChangeEvent().Connect(*this, [this] { SetFirstVisible(scrollBar_.GetRange().position); });
    ApplyStyleSize();
}

void VoListBox::Notify(VoNotifyEvent& event, VoNotify notify) {
    if (notify == VoNotify::kYes)
        event.Fire(*VoGetWindowsConfiguration(), {nullptr, this});
}

// Items

VoListItem& VoListBox::GetItem(int index) const {
    auto& item = items_[index];
    if (!item)
        item = makeItem_(index);
    return *item;
}

void VoListBox::AppendItem(std::unique_ptr<VoListItem> item) {
    const VoGuiLock lock;
    items_.push_back(std::move(item));
    selection_.SetCount(GetItemCount());
    Invalidate();
}

void VoListBox::SetItems(int count, MakeItem make) {
    const VoGuiLock lock;
    itemChecked_.CancelPending();
    items_.clear();
    items_.resize(static_cast<std::size_t>(count));
    makeItem_ = std::move(make);
    selection_.SetCount(0);
    selection_.SetCount(count);
    Invalidate();
}

void VoListBox::RearrangeItems(const VoVector<int>& origins, MakeItem make) {
    const VoGuiLock lock;
    VoVector<std::unique_ptr<VoListItem>> items(origins.size());
    for (std::size_t place = 0; place < origins.size(); ++place)
        if (origins[place] >= 0)
            items[place] = std::move(items_[origins[place]]);
    for (const auto& item : items_)
        if (item)
            itemChecked_.Withdraw(*item);
    selection_.Rearrange(origins);
    items_ = std::move(items);
    makeItem_ = std::move(make);
    Invalidate();
}

/// Before items change their places, by which those that aren't there yet would be made.
void VoListBox::MakeAllItems() {
    if (!makeItem_)
        return;
    for (int index = 0; index < GetItemCount(); ++index)
        GetItem(index);
    makeItem_ = nullptr;
}

void VoListBox::RemoveItemAt(int index) {
    if (!HasItem(index))
        return;
    const VoGuiLock lock;
    MakeAllItems();
    itemChecked_.Withdraw(GetItem(index));
    items_.erase(items_.begin() + index);
    selection_.Remove(index);
    Invalidate();
}

int VoListBox::FindItem(const VoString& name) const {
    if (name.IsEmpty())
        return -1;
    for (int index = 0; index < GetItemCount(); ++index)
        if (GetItem(index).GetName() == name)
            return index;
    return -1;
}

// Selection and checks

VoListItem* VoListBox::GetSelectedItem() const {
    return HasItem(GetSelected()) ? &GetItem(GetSelected()) : nullptr;
}

void VoListBox::SetSelected(int index, VoNotify notify) {
    if (!HasItem(index) || index == GetSelected())
        return;
    const VoGuiLock lock;
    RepaintItem(GetSelected());
    // A lone mark goes along. Where nothing else is selected, the list itself has set it.
    if (listOptions_.isMultiSelect && IsLaidOut() && selection_.IsOnlyMarked(GetSelected())) {
        selection_.SetMarked(GetSelected(), false);
        selection_.SetMarked(index, true);
    }
    selection_.SetCurrent(index);
    RepaintItem(index);
    EnsureVisible(index);
    Notify(selectionChanged_, notify);
}

bool VoListBox::IsItemSelected(int index) const {
    return HasItem(index) && selection_.IsMarked(index);
}

void VoListBox::SetItemSelected(int index, bool isSelected, VoNotify notify) {
    if (!HasItem(index) || selection_.IsMarked(index) == isSelected)
        return;
    const VoGuiLock lock;
    selection_.SetMarked(index, isSelected);
    RepaintItem(index);
    RepaintItem(GetSelected()); // marked where it is one of several
    Notify(selectionChanged_, notify);
}

void VoListBox::SelectAll(bool isSelected, VoNotify notify) {
    if (!listOptions_.isMultiSelect)
        return;
    const VoGuiLock lock;
    selection_.SetAllMarked(isSelected);
    Repaint();
    Notify(selectionChanged_, notify);
}

void VoListBox::SetItemCheck(int index, VoCheckBoxState check, VoNotify notify) {
    if (!HasItem(index) || GetItem(index).check == check)
        return;
    const VoGuiLock lock;
    VoListItem& item = GetItem(index);
    item.check = check;
    RepaintItem(index);
    if (notify == VoNotify::kYes)
        itemChecked_.Fire(*VoGetWindowsConfiguration(), {nullptr, this, &item});
}

void VoListBox::ToggleItemCheck(int index, VoNotify notify) {
    if (!HasItem(index))
        return;
    const VoCheckBoxState check =
        GetItem(index).check == VoCheckBoxState::kOff ? VoCheckBoxState::kOn : VoCheckBoxState::kOff;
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

// Places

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
    return {VoLimitExtent(std::int64_t{GetCheckBoxRoom()} * GetColumnCount()),
            VoLimitExtent(std::int64_t{listOptions_.minimalRowCount} * GetItemHeight())};
}

void VoListBox::Layout() {
    VoControl::Layout();
    Invalidate();
}

void VoListBox::Invalidate() {
    const VoGuiLock lock;
    const int count = GetItemCount();
    int current = std::max(GetSelected(), 0);
    while (listOptions_.skipsDisabled && current < count && !GetItem(current).isEnabled)
        ++current;
    selection_.KeepCurrent(std::clamp(current, 0, std::max(count - 1, 0)), count);
    geometry_.SetView(GetClientRect(), count, listOptions_.fitsColumns);
    UpdateScrollBar();
    // Not before the list is shown: the items to be selected may still come.
    if (IsLaidOut() && listOptions_.isMultiSelect && count > 0 && GetFirstSelected() < 0)
        selection_.SetMarked(GetSelected(), true);
    Repaint();
}

void VoListBox::UpdateScrollBar() {
    const int page = items_.empty() ? 1 : geometry_.GetPageCount();
    scrollBar_.SetRange(0, geometry_.GetLastPosition(), geometry_.GetFirst(), page, VoNotify::kNo);
}

template <class Scroll>
void VoListBox::ScrollBy(Scroll scroll) {
    const VoGuiLock lock;
    const int before = geometry_.GetFirst();
    scroll();
    if (geometry_.GetFirst() == before)
        return;
    UpdateScrollBar();
    Repaint();
    Notify(scrolled_, VoNotify::kYes);
}

void VoListBox::SetFirstVisible(int index) {
    ScrollBy([&] { geometry_.ScrollTo(index); });
}

void VoListBox::EnsureVisible(int index) {
    ScrollBy([&] { geometry_.ScrollIntoView(index); });
}

VoRect VoListBox::GetCheckBoxRect(const VoRect& item) const {
    if (item.IsEmpty())
        return item;
    const int size = GetStyle().GetMetric(VoStyleMetric::kListBoxItemCheckBoxSize);
    return VoRectAt({item.left + GetMarkSpace() + kCheckBoxSpace, item.top + item.GetHeight() / 2 - size / 2},
                    {size, size});
}

int VoListBox::MeasureItem(int index) const {
    const VoListItem& item = GetItem(index);
    int width = GetClientRect().GetWidth();
    if (ShowsCheckBox(item))
        width -= GetCheckBoxRoom();
    const VoScopedDrawer drawer(*this);
    const VoContentDataRef content = item.GetContent();
    return width > 0 ? VoFitContentHeight(*content, *drawer, width).y : VoMeasureContent(*content, *drawer).y;
}

// Painting

VoRowState VoListBox::GetRowState(int index) const {
    const VoListItem& item = GetItem(index);
    const bool isCurrent = index == GetSelected(),
               isMarked = listOptions_.isMultiSelect && selection_.IsMarked(index);
    return {.check = ShowsCheckBox(item) ? item.check : VoCheckBoxState::kOff,
            .isEnabled = item.isEnabled,
            .isSelected = listOptions_.isMultiSelect ? isMarked : isCurrent,
            .isCurrent = isCurrent,
            .isOneOfSeveral = isMarked && !selection_.IsOnlyMarked(index)};
}

VoVector<VoControlRow> VoListBox::GetRows() const {
    VoVector<VoControlRow> rows;
    geometry_.ForEachVisible([&](int index, const VoRect& item) {
        if (item.top <= geometry_.GetArea().bottom)
            rows.push_back({.index = index,
                            .rectangle = item,
                            .text = VoGetShownText(*GetItem(index).GetContent()),
                            .state = GetRowState(index)});
        return true;
    });
    return rows;
}

void VoListBox::PaintContent(VoDrawer& drawer) const {
    const VoRect visible = drawer.GetClipRect().Intersect(geometry_.GetArea());
    geometry_.ForEachVisible([&](int index, const VoRect& item) {
        const VoRect part = item.Intersect(visible);
        if (!part.IsEmpty()) {
            const VoScopedClipRect clip(drawer, part, false);
            PaintItem(drawer, item, index);
        }
        return true;
    });
}

void VoListBox::PaintItem(VoDrawer& drawer, const VoRect& rectangle, int index) const {
    const VoListItem& item = GetItem(index);
    const VoRowState state = GetRowState(index);
    const std::uint8_t visualState = drawer.GetVisualState();
    if (!item.isEnabled)
        drawer.SetVisualState(static_cast<std::uint8_t>(visualState & ~kVoStateEnabled));
    GetStyle().DrawListItemBackground(*this, drawer, rectangle, state);
    VoRect content = rectangle;
    if (ShowsCheckBox(item)) {
        const VoRect box = GetCheckBoxRect(rectangle);
        GetStyle().DrawListItemCheckBox(*this, drawer, box, state);
        content.left = box.right + kCheckBoxSpace;
    }
    PaintItemContent(drawer, content, index);
    drawer.SetVisualState(visualState);
}

void VoListBox::PaintItemContent(VoDrawer& drawer, const VoRect& rectangle, int index) const {
    const int space = GetMarkSpace() + 2;
    VoDrawContent(*GetItem(index).GetContent(), drawer,
                  {rectangle.left + space, rectangle.top, rectangle.right - space, rectangle.bottom});
}

// Input

bool VoListBox::OnInputEvent(const VoInputEvent& event) {
    if (items_.empty())
        return VoControl::OnInputEvent(event);
    const bool isInside = geometry_.GetArea().Contains(event.point);
    const auto isOnItem = [&] { return isInside && geometry_.HasItemAt(event.point); };
    switch (event.kind) {
    case VoInputKind::kPress:
    case VoInputKind::kDoubleClick:
        if (isOnItem())
            Press(event);
        return true;
    case VoInputKind::kMove:
        if (listOptions_.selectsOnMove && isOnItem())
            Press(event);
        else if (!listOptions_.selectsOnMove && isPressed_ && listOptions_.isItemMovable &&
                 !(pressedAt_ && VoIsNear(event.point, *pressedAt_, kVoClickWay)))
            DragSelectedTo(HitTest(event.point));
        return true;
    case VoInputKind::kRelease:
        isPressed_ = false;
        if (!isInside)
            break;
        if (isOnItem() && HitTest(event.point) == GetSelected())
            SelectByInput(event, GetSelected());
        return true;
    case VoInputKind::kLeave: // a dialog gets the release
        isPressed_ = false;
        break;
    case VoInputKind::kWheel:
        if (!listOptions_.selectsOnMove)
            SelectByInput(event, GetSelected() - event.GetNotches() * GetRowStep());
        return true;
    case VoInputKind::kKeyDown:
        if (PressKey(event))
            return true;
        break;
    default:
        break;
    }
    return VoControl::OnInputEvent(event);
}

void VoListBox::Press(const VoInputEvent& event) {
    const int index = HitTest(event.point);
    const VoListItem& item = GetItem(index);
    const bool isCheck = event.kind != VoInputKind::kMove && ShowsCheckBox(item) &&
                         GetCheckBoxRect(index).Contains(event.point);
    isPressed_ = !isCheck; // a hand that trembles while it checks an item drags none
    pressedAt_ = event.point;
    if (isCheck)
        ToggleItemCheck(index, VoNotify::kYes);
    else if (item.isEnabled || !listOptions_.skipsDisabled)
        SelectByInput(event, index);
}

void VoListBox::SelectByInput(const VoInputEvent& event, int index) {
    if (event.kind == VoInputKind::kRelease || !HasItem(index))
        return;
    if (!listOptions_.isMultiSelect) {
        SetSelected(index, VoNotify::kYes);
        return;
    }
    const VoGuiLock lock;
    const bool selectsRange = event.IsHeld(kVoShiftHeld);
    selection_.Choose(index, event.IsHeld(kVoControlHeld), selectsRange);
    Repaint();
    if (!selectsRange)
        EnsureVisible(index);
    Notify(selectionChanged_, VoNotify::kYes);
}

/// The selected items move by as much as the one under the mouse, in their order and not past the ends.
void VoListBox::DragSelectedTo(int index) {
    const int current = GetSelected(), last = GetItemCount() - 1;
    if (index == current)
        return;
    const VoGuiLock lock;
    MakeAllItems();
    pressedAt_.reset(); // it may go back there
    const int distance = index - current;
    if (!listOptions_.isMultiSelect) {
        MoveItem(current, index);
    } else if (distance < 0) {
        for (int item = 0, free = 0; item <= last; ++item)
            if (selection_.IsMarked(item)) {
                const int target = std::max(item + distance, free);
                MoveItem(item, target);
                free = target + 1;
            }
    } else {
        for (int item = last, free = last; item >= 0; --item)
            if (selection_.IsMarked(item)) {
                const int target = std::min(item + distance, free);
                MoveItem(item, target);
                free = target - 1;
            }
    }
    selection_.SetCurrent(index);
    EnsureVisible(index);
    Repaint();
    Notify(reordered_, VoNotify::kYes);
}

void VoListBox::MoveItem(int from, int to) {
    VoMoveElement(items_, from, to);
    selection_.Move(from, to);
}

/// From an item to the one below it.
int VoListBox::GetRowStep() const {
    return GetItemHeight() > 0 ? GetColumnCount() : 1;
}

/// The item in the next column, or in the one before for a `direction` of -1.
int VoListBox::GetNeighbour(int direction) const {
    if (GetColumnCount() == 1)
        return GetSelected();
    if (GetItemHeight() > 0)
        return GetSelected() + direction;
    const VoRect item = GetItemRect(GetSelected()), area = geometry_.GetArea();
    const int width = geometry_.GetColumnWidth();
    if (direction < 0 && item.left < area.left + width)
        return GetFirstVisible();
    if (direction > 0 && item.right > area.right - width)
        return GetFirstVisible() + geometry_.GetVisibleCount() - 1;
    return HitTest({(item.left + item.right) / 2 + direction * width, item.top});
}

bool VoListBox::PressKey(const VoInputEvent& event) {
    const int current = GetSelected();
    int target = current;
    switch (event.key) {
    case kVoKeyEnter:
    case kVoKeySpace: {
        const bool isMark = event.key == kVoKeyEnter && listOptions_.isMultiSelect;
        if (!isMark && !ShowsCheckBox(GetItem(current)))
            return false;
        if (!event.isRepeat)
            isMark ? SetItemSelected(current, !IsItemSelected(current), VoNotify::kYes)
                   : ToggleItemCheck(current, VoNotify::kYes);
        return true;
    }
    case u'A':
        if (!listOptions_.isMultiSelect || !event.IsHeld(kVoControlHeld))
            return false;
        SelectAll(true, VoNotify::kYes);
        return true;
    case kVoKeyPageUp: // beyond an end there is no item, as for a single row
        target = current > 0 ? std::max(current - geometry_.GetVisibleCount(), 0) : -1;
        break;
    case kVoKeyPageDown: {
        const int last = GetItemCount() - 1;
        target = current < last ? std::min(current + geometry_.GetVisibleCount(), last) : last + 1;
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
        target = GetNeighbour(event.key == kVoKeyLeft ? -1 : 1);
        break;
    case kVoKeyUp:
        target = current - GetRowStep();
        break;
    case kVoKeyDown:
        target = current + GetRowStep();
        break;
    default:
        return false;
    }
    SelectByInput(event, target);
    return true;
}

VoCursor VoListBox::GetCursor(VoPoint point) const {
    const int index = HitTest(point);
    if (index < 0 || !ShowsCheckBox(GetItem(index)) || !GetCheckBoxRect(index).Contains(point))
        return VoControl::GetCursor(point);
    return GetItem(index).isEnabled ? VoStdCursor::kLink : VoStdCursor::kNo;
}

void VoListBox::GetHelpText(VoXMLItem& hint) const {
    VoControl::GetHelpText(hint);
    VoAddHints(hint, {"Click using <control>left mouse button</control> to select an item. If you click on a "
                      "checkbox, the item will be checked/unchecked."});
    if (listOptions_.isItemMovable)
        VoAddHints(hint, {"Drag an item using <control>left mouse button</control> to change the order."});
    VoAddHints(
        hint,
        {"Use <control>mouse-wheel</control> to move the selection.",
         "Use <control>arrow keys</control> to move the selection.",
         "Press <control>Space</control> to check or uncheck selected item.",
         "Use <control>Page-up</control> and <control>Page-down</control> keys to move the selection faster.",
         "Use <control>Home</control> key to select the topmost item, <control>End</control> to select the "
         "last one."});
    if (listOptions_.isMultiSelect)
        VoAddHints(hint, {"Click on an item pressing <control>Ctrl</control> to switch its selection state.",
                          "Click on an item pressing <control>Shift</control> to select all items from that "
                          "to the selected one."});
}

// Descriptions and saved states

void VoListBox::LoadXmlAttributes(const VoXMLItem& element) {
    VoControl::LoadXmlAttributes(element);
    VoReadMembers(*this, element, Members::kAttributes);
    LoadItems(element);
    SetSelected(element.GetInteger("selected", GetSelected()), VoNotify::kNo);
}

void VoListBox::LoadItems(const VoXMLItem& element) {
    VoXMLItemIterator items(element, "item");
    while (const VoXMLItem* own = items.Next()) {
        VoContentDataRef content({.textFlags = kVoTextSingleLine, .alignment = VoAlignment::kLeftCenter});
        VoLoadContent(content, *own);
        VoListItem& item = AddItem<VoListBoxItem>(content);
        item.check = VoReadCheckState(own->GetInteger("check", 0));
        item.hasCheckBox = own->GetInteger("hascheckbox", 1) != 0;
        item.isEnabled = own->GetInteger("enabled", 1) != 0;
        SetItemSelected(GetItemCount() - 1, own->GetInteger("selected", 0) != 0, VoNotify::kNo);
    }
}

bool VoListBox::SaveState(VoXMLItem& state) const {
    bool hasState = VoControl::SaveState(state);
    state.RemoveSubItems("item");
    const VoListItem* const selected = GetSelectedItem();
    if (selected && !selected->GetName().IsEmpty()) {
        state.SetAttribute("selected", selected->GetName());
        hasState = true;
    }
    if (!listOptions_.hasItemChecks && !listOptions_.isMultiSelect)
        return hasState;
    for (int index = 0; index < GetItemCount(); ++index) {
        const VoListItem& item = GetItem(index);
        const bool isChecked = listOptions_.hasItemChecks && item.check != VoCheckBoxState::kOff;
        const bool isSelected = listOptions_.isMultiSelect && IsItemSelected(index);
        const VoString name = item.GetName();
        if (name.IsEmpty() || (!isChecked && !isSelected))
            continue;
        VoXMLItem& own = state.AppendSubItem("item");
        own.SetAttribute("id", name);
        if (isChecked)
            own.SetInteger("check", static_cast<int>(item.check));
        if (isSelected)
            own.SetAttribute("selected", "1");
        hasState = true;
    }
    return hasState;
}

void VoListBox::LoadState(const VoXMLItem& state) {
    const VoGuiLock lock;
    VoControl::LoadState(state);
    for (const auto& item : items_)
        if (item)
            item->check = VoCheckBoxState::kOff;
    selection_.SetAllMarked(false);
    SetSelected(FindItem(state.GetAttribute("selected")), VoNotify::kYes);
    if (listOptions_.hasItemChecks || listOptions_.isMultiSelect) {
        const VoNameIndex names(GetItemCount(), [this](int index) { return GetItem(index).GetName(); });
        VoXMLItemIterator items(state, "item");
        while (const VoXMLItem* own = items.Next()) {
            const int index = names.Find(own->GetAttribute("id"));
            SetItemCheck(index, VoReadCheckState(own->GetInteger("check", 0)), VoNotify::kYes);
            SetItemSelected(index, own->GetInteger("selected", 0) != 0, VoNotify::kYes);
        }
    }
    Invalidate(); // the scroll bar has loaded a range of its own
}

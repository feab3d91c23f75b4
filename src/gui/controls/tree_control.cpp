#include "gui/controls/tree_control.h"

#include "graphics/scoped_clip_rect.h"
#include "graphics/style_metric.h"
#include "gui/content/content_layout.h"
#include "gui/controls/name_index.h"
#include "gui/description/members.h"
#include "gui/layout/stack.h"

VoTreeRowLayout VoLayOutTreeRow(const VoRect& row, int column, int checkBoxSize, VoStyle& style) {
    const int indent = style.ScaleWidth(14), expanderSize = style.ScaleWidth(9);
    // Clear of what marks the selected row at its edge, as in lists.
    const int left =
        row.left + style.ScaleWidth(2) + style.GetMetric(VoStyleMetric::kContentSpaceX) + column * indent;

    VoTreeRowLayout parts;
    parts.expanderColumns = {left - indent, left};
    parts.lines = {left - indent + style.ScaleWidth(5), (row.top + row.bottom) / 2};
    parts.lineEnd = left - style.ScaleWidth(4);
    const VoPoint corner = parts.lines - VoPoint{expanderSize / 2, expanderSize / 2};
    parts.expander = {corner.x, corner.y, corner.x + expanderSize, corner.y + expanderSize};
    parts.content = left;
    if (checkBoxSize > 0) {
        parts.checkBoxColumns = {left, left + checkBoxSize};
        parts.checkBox =
            VoRectAt({left, row.top + row.GetHeight() / 2 - checkBoxSize / 2}, {checkBoxSize, checkBoxSize});
        parts.content = parts.checkBox.right + style.ScaleWidth(4);
    }
    return parts;
}

struct VoTreeControl::Members {
    static constexpr VoMember<VoTreeControl> kAttributes[] = {
        {"showroot", &VoTreeControl::showsRoot_},
        {"itemchecks", &VoTreeControl::hasItemChecks_},
        {"itemheight", &VoTreeControl::SetItemHeight},
        {"minvisiblerows", &VoTreeControl::minimalRowCount_},
    };
};

VoTreeControl::VoTreeControl(VoControl* parent, const VoString& name)
    : VoControl(parent, name), itemHeight_(std::max(GetStyle().GetMetric(VoStyleMetric::kTreeItemHeight), 1)),
      scrollBar_(Add<VoScrollBar>("VScrollBar")) {
    SetControlType(VoControlType::kTreeControl);
    AddLayout<VoLayoutSide>(VoSide::kRight).Place(scrollBar_);
    scrollBar_.GetChangeEvent().Connect(
        *this, [this] { SetFirstVisible(GetTreeRows().GetAt(scrollBar_.GetRange().position)); });
    ApplyStyleSize();
}

// Items

void VoTreeControl::SetRoot(std::unique_ptr<VoTreeItem> root) {
    const VoGuiLock lock;
    root_ = std::move(root);
    Invalidate();
}

void VoTreeControl::RemoveItem(VoTreeItem& item, VoNotify notify) {
    const VoGuiLock lock;
    VoTreeItem* const parent = item.GetParent();
    if (selected_ && (selected_ == &item || selected_->IsBelow(item)))
        SetSelected(parent ? GetTreeRows().GetPrevious(item) : nullptr, notify);
    if (parent)
        parent->Remove(item);
    else
        root_ = nullptr;
    Invalidate();
}

void VoTreeControl::SetSelected(VoTreeItem* item, VoNotify notify) {
    if (selected_ == item)
        return;
    const VoGuiLock lock;
    RepaintItem(selected_);
    selected_ = item;
    RepaintItem(selected_);
    if (notify == VoNotify::kYes)
        selectionChanged_.Fire(*VoGetWindowsConfiguration(), {nullptr, this});
}

void VoTreeControl::SetItemsOpen(VoTreeItem& item, bool isOpen) {
    for (VoTreeItem* above = item.GetParent(); above; above = above->GetParent()) {
        above->isOpen = isOpen;
        if (!isOpen)
            above->ReleaseChildren();
    }
    Invalidate();
}

void VoTreeControl::ToggleOpen(VoTreeItem& item) {
    if (!item.HasChildren())
        return;
    const VoGuiLock lock;
    item.isOpen = !item.isOpen;
    if (!item.isOpen) {
        if (selected_ && selected_->IsBelow(item))
            selected_ = &item;
        if (firstVisible_ && firstVisible_->IsBelow(item))
            firstVisible_ = nullptr;
        item.ReleaseChildren();
    }
    Invalidate();
    itemOpened_.Fire(*VoGetWindowsConfiguration(), {nullptr, this, &item});
}

void VoTreeControl::ToggleCheck(VoTreeItem& item) {
    if (!item.isEnabled)
        return;
    const VoGuiLock lock;
    item.check = item.check == VoCheckBoxState::kOff ? VoCheckBoxState::kOn : VoCheckBoxState::kOff;
    RepaintItem(&item);
    itemChecked_.Fire(*VoGetWindowsConfiguration(), {nullptr, this, &item});
}

// Rows

void VoTreeControl::SetItemHeight(int height) {
    height = std::clamp(height, 1, kVoLargestExtent);
    if (itemHeight_ == height)
        return;
    const VoGuiLock lock;
    itemHeight_ = height;
    firstVisible_ = nullptr;
    Invalidate();
}

void VoTreeControl::SetShowRoot(bool showsRoot) {
    showsRoot_ = showsRoot;
    Invalidate();
}

void VoTreeControl::SetItemChecks(bool hasItemChecks) {
    hasItemChecks_ = hasItemChecks;
    Repaint();
}

VoPoint VoTreeControl::ComputeMinimalSize() {
    return {0, VoLimitExtent(std::int64_t{minimalRowCount_} * itemHeight_)};
}

void VoTreeControl::Layout() {
    VoControl::Layout();
    UpdateRows();
}

void VoTreeControl::Invalidate() {
    UpdateRows();
    Repaint();
}

/// Counts the rows anew, and fills the view to its end.
void VoTreeControl::UpdateRows() {
    const VoTreeRows rows = GetTreeRows();
    const bool selectsFirst = !selected_;
    if (selectsFirst)
        selected_ = rows.GetFirst();
    const int fitting = GetClientRect().GetHeight() / itemHeight_;
    if (fitting <= 0)
        return;
    visibleRowCount_ = fitting;
    const int count = rows.GetCount();
    const int first = std::clamp(rows.FindIndex(firstVisible_), 0, std::max(count - fitting, 0));
    firstVisible_ = rows.GetAt(first);
    scrollBar_.SetRange(0, count - 1, first, fitting, VoNotify::kNo);
    if (selectsFirst && selected_)
        EnsureVisible(*selected_);
}

void VoTreeControl::SetFirstVisible(VoTreeItem* item) {
    if (!item || item == firstVisible_ || GetTreeRows().IsHiddenRoot(*item))
        return;
    const VoGuiLock lock;
    firstVisible_ = item;
    SetItemsOpen(*item, true);
    scrolled_.Fire(*VoGetWindowsConfiguration(), {nullptr, this});
}

void VoTreeControl::EnsureVisible(VoTreeItem& item) {
    const VoTreeRows rows = GetTreeRows();
    const int distance = rows.FindIndex(&item) - std::max(rows.FindIndex(firstVisible_), 0);
    if (distance < 0)
        SetFirstVisible(&item);
    else if (distance >= visibleRowCount_)
        SetFirstVisible(rows.Advance(*GetFirstVisible(), distance - visibleRowCount_ + 1));
}

template <class Visit>
void VoTreeControl::ForEachVisibleRow(Visit visit) const {
    const VoTreeRows rows = GetTreeRows();
    const VoRect area = GetClientRect();
    VoRect row = {area.left, area.top, area.right, area.top + itemHeight_ - 1};
    for (VoTreeItem* item = GetFirstVisible(); item && row.top <= area.bottom; item = rows.GetNext(*item)) {
        if (!visit(*item, row))
            return;
        row = row + VoPoint{0, itemHeight_};
    }
}

void VoTreeControl::RepaintItem(const VoTreeItem* item) {
    ForEachVisibleRow([&](const VoTreeItem& shown, const VoRect& row) {
        if (&shown == item)
            RepaintRect(row);
        return &shown != item;
    });
}

VoRowState VoTreeControl::GetRowState(const VoTreeItem& item) const {
    return {.check = ShowsCheckBox(item) ? item.check : VoCheckBoxState::kOff,
            .isEnabled = item.isEnabled,
            .isSelected = item.isEnabled && selected_ == &item,
            .isCurrent = selected_ == &item};
}

VoVector<VoControlRow> VoTreeControl::GetRows() const {
    VoVector<VoControlRow> result;
    int index = std::max(GetTreeRows().FindIndex(GetFirstVisible()), 0);
    ForEachVisibleRow([&](const VoTreeItem& item, const VoRect& row) {
        result.push_back({.index = index++,
                          .rectangle = row,
                          .text = VoGetShownText(*item.GetContent()),
                          .state = GetRowState(item),
                          .isOpen = item.isOpen && item.HasChildren()});
        return true;
    });
    return result;
}

VoTreeRowLayout VoTreeControl::LayOutRow(const VoTreeItem& item, const VoRect& row) const {
    const int checkBoxSize =
        ShowsCheckBox(item) ? GetStyle().GetMetric(VoStyleMetric::kTreeItemCheckBoxSize) : 0;
    return VoLayOutTreeRow(row, GetTreeRows().GetColumn(item), checkBoxSize, GetStyle());
}

VoTreeControl::Hit VoTreeControl::HitTest(VoPoint point) const {
    const auto contains = [&](VoRange columns) { return columns.Contains(point.x); };
    Hit hit;
    ForEachVisibleRow([&](VoTreeItem& item, const VoRect& row) {
        if (!row.Contains(point))
            return true;
        const VoTreeRowLayout parts = LayOutRow(item, row);
        hit.item = &item;
        if (contains(parts.checkBoxColumns))
            hit.part = Part::kCheckBox;
        else if (item.HasChildren() && contains(parts.expanderColumns))
            hit.part = Part::kExpander;
        return false;
    });
    return hit;
}

// Painting

void VoTreeControl::PaintContent(VoDrawer& drawer) const {
    const VoRect visible = drawer.GetClipRect().Intersect(GetClientRect());
    ForEachVisibleRow([&](VoTreeItem& item, const VoRect& row) {
        const VoRect part = row.Intersect(visible);
        if (!part.IsEmpty()) {
            const VoScopedClipRect clip(drawer, part, true);
            PaintRow(drawer, item, row);
        }
        return row.bottom < visible.bottom;
    });
}

void VoTreeControl::PaintRow(VoDrawer& drawer, VoTreeItem& item, const VoRect& row) const {
    constexpr int kSideSpace = 2;
    VoStyle& style = GetStyle();
    const std::uint8_t visualState = drawer.GetVisualState();
    if (!item.isEnabled)
        drawer.SetVisualState(static_cast<std::uint8_t>(visualState & ~kVoStateEnabled));

    const VoRect inner = {row.left + kSideSpace, row.top, row.right - kSideSpace, row.bottom};
    const VoRowState state = GetRowState(item);
    const VoTreeRowLayout parts = LayOutRow(item, row);
    style.DrawListItemBackground(*this, drawer, inner, state);
    PaintLines(drawer, item, row, parts);
    VoDrawContent(*item.GetContent(), drawer, {parts.content, row.top, inner.right, row.bottom});
    if (!parts.checkBox.IsEmpty())
        style.DrawListItemCheckBox(*this, drawer, parts.checkBox, state);
    drawer.SetVisualState(visualState);
}

/// From the item's parent to the item, and past it to what follows the item and those above it.
void VoTreeControl::PaintLines(VoDrawer& drawer, const VoTreeItem& item, const VoRect& row,
                               const VoTreeRowLayout& parts) const {
    VoStyle& style = GetStyle();
    VoPoint line = parts.lines;
    style.DrawTreeLine(*this, drawer, {line.x, row.top}, {line.x, item.GetNext() ? row.bottom : line.y});
    style.DrawTreeLine(*this, drawer, line, {parts.lineEnd, line.y});
    if (item.HasChildren())
        style.DrawTreeExpander(*this, drawer, parts.expander, item.isOpen);
    for (const VoTreeItem* above = item.GetParent(); above && above->GetParent();
         above = above->GetParent()) {
        line.x -= parts.expanderColumns.last - parts.expanderColumns.first;
        if (above->GetNext())
            style.DrawTreeLine(*this, drawer, {line.x, row.top}, {line.x, row.bottom});
    }
}

// Input

bool VoTreeControl::OnInputEvent(const VoInputEvent& event) {
    if (!root_)
        return VoControl::OnInputEvent(event);
    switch (event.kind) {
    case VoInputKind::kPress:
    case VoInputKind::kDoubleClick:
        if (!GetClientRect().Contains(event.point))
            break;
        Press(event);
        return true;
    case VoInputKind::kWheel:
        // One row, however far the wheel was turned.
        if (selected_ && event.GetNotches() < 0)
            SelectByHand(GetTreeRows().GetNext(*selected_));
        else if (selected_ && event.GetNotches() > 0)
            SelectByHand(GetTreeRows().GetPrevious(*selected_));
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

void VoTreeControl::Press(const VoInputEvent& event) {
    const Hit hit = HitTest(event.point);
    if (!hit.item)
        return;
    if (hit.part == Part::kCheckBox) {
        ToggleCheck(*hit.item);
        return;
    }
    if (hit.part == Part::kRow && hit.item == selected_ && event.kind == VoInputKind::kPress)
        reselected_.Fire(*VoGetWindowsConfiguration(), {nullptr, this});
    else if (hit.part == Part::kRow)
        SetSelected(hit.item, VoNotify::kYes);
    if (hit.part == Part::kExpander || event.kind == VoInputKind::kDoubleClick)
        ToggleOpen(*hit.item);
}

bool VoTreeControl::PressKey(const VoInputEvent& event) {
    const VoTreeRows rows = GetTreeRows();
    switch (event.key) {
    case kVoKeyEnter:
    case kVoKeySpace:
        if (event.isRepeat)
            return true;
        if (selected_ && event.key == kVoKeySpace && ShowsCheckBox(*selected_))
            ToggleCheck(*selected_);
        else if (selected_)
            ToggleOpen(*selected_);
        return true;
    case kVoKeyPageUp:
        SelectPage(&VoTreeRows::GetPrevious);
        return true;
    case kVoKeyPageDown:
        SelectPage(&VoTreeRows::GetNext);
        return true;
    case kVoKeyHome:
        SelectByHand(rows.GetFirst());
        return true;
    case kVoKeyEnd:
        SelectByHand(rows.GetLast());
        return true;
    case kVoKeyUp:
        SelectByHand(selected_ ? rows.GetPrevious(*selected_) : nullptr);
        return true;
    case kVoKeyDown:
        SelectByHand(selected_ ? rows.GetNext(*selected_) : nullptr);
        return true;
    default:
        return false;
    }
}

void VoTreeControl::SelectByHand(VoTreeItem* item) {
    if (!item)
        return;
    SetSelected(item, VoNotify::kYes);
    EnsureVisible(*item);
}

void VoTreeControl::SelectPage(VoTreeItem* (VoTreeRows::*step)(VoTreeItem&) const) {
    const VoTreeRows rows = GetTreeRows();
    VoTreeItem* target = selected_;
    for (int row = 0; target && row < visibleRowCount_; ++row) {
        VoTreeItem* const next = (rows.*step)(*target);
        if (!next || rows.IsHiddenRoot(*next))
            break;
        target = next;
    }
    SelectByHand(target);
}

VoCursor VoTreeControl::GetCursor(VoPoint point) const {
    return HitTest(point).part == Part::kRow ? VoControl::GetCursor(point) : VoStdCursor::kLink;
}

void VoTreeControl::GetHelpText(VoXMLItem& hint) const {
    VoControl::GetHelpText(hint);
    VoAddHints(
        hint,
        {"Click using <control>left mouse button</control> to select an item. If you click on a checkbox, "
         "the item will be checked/unchecked.",
         "Use <control>mouse-wheel</control> to move the selection.",
         "Use <control>up</control> and <control>down</control> arrow keys to move the selection.",
         "Press <control>Enter</control> to open/close selected item.",
         "Press <control>Space</control> to check or uncheck selected item. If there is no checkbox near the "
         "item, it will be open/closed instead.",
         "Use <control>Page-up</control> and <control>Page-down</control> keys to move the selection faster.",
         "Use <control>Home</control> key to select the topmost item, <control>End</control> to select the "
         "last one."});
}

// Descriptions and saved states

void VoTreeControl::LoadXmlAttributes(const VoXMLItem& element) {
    VoControl::LoadXmlAttributes(element);
    VoReadMembers(*this, element, Members::kAttributes);
    LoadItems(element);
}

void VoTreeControl::LoadItems(const VoXMLItem& element) {
    auto root = std::make_unique<VoTreeControlItem>();
    const VoXMLItem* const item = element.FindSubItem("item");
    VoTreeItem* const selected = item ? root->LoadFromXml(*item) : nullptr;
    SetRoot(std::move(root));
    if (selected)
        SetSelected(selected, VoNotify::kNo);
}

namespace {

/// The names from below the root down to an item.
void SaveItemPath(const VoTreeItem* item, VoXMLItem& path) {
    if (!item || !item->GetParent())
        return;
    SaveItemPath(item->GetParent(), path);
    const VoString name = item->GetName();
    if (!name.IsEmpty())
        path.AppendSubItem("item").SetAttribute("id", name);
}

/// As far down as there are items of those names.
VoTreeItem* FindItemByPath(VoTreeItem& root, const VoXMLItem* path) {
    VoTreeItem* found = &root;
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

void CloseAll(VoTreeItem& item) {
    item.check = VoCheckBoxState::kOff;
    item.isOpen = false;
    item.ReleaseChildren();
    for (const auto& child : item.GetChildren())
        CloseAll(*child);
}

} // namespace

bool VoTreeControl::SaveState(VoXMLItem& state) const {
    state.ClearAttributes();
    state.ClearSubItems();
    const bool hasState = VoControl::SaveState(state);
    if (!root_)
        return hasState;
    if (selected_)
        SaveItemPath(selected_, state.AppendSubItem("selected"));
    if (const VoTreeItem* first = GetFirstVisible())
        SaveItemPath(first, state.AppendSubItem("firstvisible"));
    SaveItemState(*root_, state);
    return true;
}

bool VoTreeControl::HasStateToSave(const VoTreeItem& item) const {
    const auto isWorthSaving = [this](const auto& child) {
        return !child->GetName().IsEmpty() && HasStateToSave(*child);
    };
    return item.isOpen || (hasItemChecks_ && (item.check != VoCheckBoxState::kOff ||
                                              std::ranges::any_of(item.GetChildren(), isWorthSaving)));
}

void VoTreeControl::SaveItemState(const VoTreeItem& item, VoXMLItem& state) const {
    const bool isOpen = item.isOpen || GetTreeRows().IsHiddenRoot(item);
    if (hasItemChecks_ && item.check != VoCheckBoxState::kOff)
        state.SetAttribute("check", "1");
    if (isOpen)
        state.SetAttribute("open", "1");
    else if (!hasItemChecks_)
        return;
    for (const auto& child : item.GetChildren()) {
        const VoString name = child->GetName();
        if (name.IsEmpty() || !HasStateToSave(*child))
            continue;
        VoXMLItem& own = state.AppendSubItem("item");
        own.SetAttribute("id", name);
        SaveItemState(*child, own);
    }
}

void VoTreeControl::LoadState(const VoXMLItem& state) {
    const VoGuiLock lock;
    VoControl::LoadState(state);
    if (!root_)
        return;
    selected_ = nullptr;
    firstVisible_ = nullptr;
    CloseAll(*root_);
    LoadItemState(*root_, state);
    SetSelected(FindItemByPath(*root_, state.FindSubItem("selected")), VoNotify::kYes);
    firstVisible_ = FindItemByPath(*root_, state.FindSubItem("firstvisible"));
    Invalidate();
}

void VoTreeControl::LoadItemState(VoTreeItem& item, const VoXMLItem& state) {
    if (hasItemChecks_)
        item.check = VoReadCheckState(state.GetInteger("check", 0));
    item.isOpen = state.GetInteger("open", 0) != 0;
    if (!state.FindSubItem("item"))
        return;
    item.EnsureChildren();
    const auto& children = item.GetChildren();
    const VoNameIndex names(static_cast<int>(children.size()),
                            [&](int place) { return children[place]->GetName(); });
    VoXMLItemIterator items(state, "item");
    while (const VoXMLItem* own = items.Next())
        if (const int place = names.Find(own->GetAttribute("id")); place >= 0)
            LoadItemState(*children[place], *own);
}

#include "gui/controls/menu_bar.h"

#include "graphics/scoped_clip_rect.h"
#include "graphics/style_metric.h"
#include "gui/content/content_layout.h"

VoMenuBarItem::VoMenuBarItem(const VoContentDataRef& content, std::unique_ptr<VoMenu> menu)
    : content_(content), ownMenu_(std::move(menu)), menu_(ownMenu_.get()) {
    content_.Edit().alignment = VoAlignment::kCenter;
}

VoMenuBarItem::VoMenuBarItem(const VoContentDataRef& content, VoMenu& menu) : VoMenuBarItem(content) {
    menu_ = &menu;
}

VoMenuBarItem::~VoMenuBarItem() {
    if (VoWindowsConfiguration* windows = VoGetWindowsConfiguration())
        windows->WithdrawRecordsOf(*this);
}

VoRange VoPlaceEntry(std::span<const int> widths, int index, const VoEntrySpace& space) {
    const int around = space.left + space.right;
    int first = 0;
    for (const int width : widths.first(static_cast<std::size_t>(index)))
        first += width + around - space.overlap;
    return {first, first + widths[index] + around - 1};
}

VoMenuBar::VoMenuBar(VoControl* parent, const VoString& name) : VoControl(parent, name) {
    SetControlType(VoControlType::kMenuBar);
    Hints().ratio.y = 0;
    // A click beside everything closes an open menu.
    GetWindow().AddDefaultControl(*this);
    ApplyStyleSize();
}

// Places

VoEntrySpace VoMenuBar::GetEntrySpace() const {
    VoStyle& style = GetStyle();
    return {style.GetMetric(VoStyleMetric::kMenuBarLeftSize),
            style.GetMetric(VoStyleMetric::kMenuBarRightSize),
            style.GetMetric(VoStyleMetric::kMenuBarOverlapSize)};
}

/// Answers how much room all entries need.
VoPoint VoMenuBar::MeasureItems() {
    const VoScopedDrawer drawer(*this);
    widths_.clear();
    int height = 0;
    for (const auto& item : items_) {
        const VoPoint size = VoLimitSize(VoMeasureContent(item->GetContent(), *drawer));
        widths_.push_back(size.x);
        height = std::max(height, size.y);
    }
    return items_.empty()
               ? VoPoint()
               : VoPoint{VoPlaceEntry(widths_, GetItemCount() - 1, GetEntrySpace()).last + 1, height};
}

VoPoint VoMenuBar::ComputeMinimalSize() {
    return MeasureItems();
}

void VoMenuBar::Layout() {
    VoControl::Layout();
    MeasureItems();
}

VoRect VoMenuBar::GetItemRect(int index) const {
    const VoRect area = GetClientRect();
    if (index < 0 || index >= static_cast<int>(widths_.size()))
        return {};
    const VoRange columns = VoPlaceEntry(widths_, index, GetEntrySpace());
    return {area.left + columns.first, area.top, area.left + columns.last, area.bottom};
}

int VoMenuBar::HitTest(int x) const {
    for (int index = 0; index < GetItemCount(); ++index) {
        const VoRect item = GetItemRect(index);
        if (x >= item.left && x <= item.right)
            return index;
    }
    return -1;
}

// Painting

VoVector<VoControlRow> VoMenuBar::GetRows() const {
    VoVector<VoControlRow> rows;
    for (int index = 0; index < GetItemCount(); ++index) {
        const VoMenuBarItem& item = GetItem(index);
        rows.push_back({.index = index,
                        .rectangle = GetItemRect(index),
                        .text = VoGetShownText(item.GetContent()),
                        .state = {.isEnabled = item.isEnabled, .isSelected = index == selected_},
                        .isOpen = item.GetMenu() && item.GetMenu()->IsWindowVisible()});
    }
    return rows;
}

void VoMenuBar::PaintContent(VoDrawer& drawer) const {
    for (int index = 0; index < GetItemCount(); ++index)
        if (index != selected_)
            PaintItem(drawer, index);
    // It lies over its neighbours.
    if (selected_ >= 0)
        PaintItem(drawer, selected_);
}

void VoMenuBar::PaintItem(VoDrawer& drawer, int index) const {
    const VoMenuBarItem& item = GetItem(index);
    const VoRect rectangle = GetItemRect(index);
    const VoScopedClipRect clip(drawer, rectangle.Intersect(GetClientRect()), true);
    if (drawer.GetClipRect().IsEmpty())
        return;
    const std::uint8_t visualState = drawer.GetVisualState();
    if (!item.isEnabled)
        drawer.SetVisualState(static_cast<std::uint8_t>(visualState & ~kVoStateEnabled));
    GetStyle().DrawMenuBarItem(*this, drawer, rectangle, index == selected_, item.isEnabled);
    const VoEntrySpace space = GetEntrySpace();
    VoDrawContent(
        item.GetContent(), drawer,
        {rectangle.left + space.left, rectangle.top, rectangle.right - space.right, rectangle.bottom});
    drawer.SetVisualState(visualState);
}

// Menus

VoMenu* VoMenuBar::GetMenuOf(int index) const {
    return index >= 0 && index < GetItemCount() && GetItem(index).isEnabled ? GetItem(index).GetMenu()
                                                                            : nullptr;
}

void VoMenuBar::SelectItem(int index) {
    const VoGuiLock lock;
    index = std::min(index, GetItemCount() - 1);
    VoMenu* const old = GetMenuOf(selected_);
    if ((index != selected_ || !opensMenus_) && old && old->IsWindowVisible())
        old->Close();
    if (index != selected_) {
        selected_ = index;
        Repaint();
        NotifyChange();
    }
    OpenMenu(index);
}

void VoMenuBar::OpenMenu(int index) {
    VoMenu* const menu = GetMenuOf(index);
    if (!opensMenus_ || !menu || menu->IsWindowVisible())
        return;
    const VoRect window = VoGetWindowManager().GetWindowRect(GetWindow());
    const VoRange item = GetItemRect(index).GetColumns();
    const VoRect entry = {item.first, 0, item.last, GetShownSize().y - 1};
    if (HasMouseCapture())
        ReleaseMouseCapture(); // the menu is where a held button goes on to
    menu->ShowFor(*this, entry + GetPositionInWindow() + VoPoint{window.left, window.top});
}

void VoMenuBar::EndMenu(int result) {
    opensMenus_ = false;
    VoMenu* const menu = GetMenuOf(selected_);
    if (result == static_cast<int>(VoModalValue::kCancel) || !menu) {
        SelectItem(selected_);
    } else {
        chosen_.Fire(*VoGetWindowsConfiguration(),
                     {nullptr, this, &GetItem(selected_), menu->GetChosenItem()});
        SelectItem(-1);
    }
    ActivateWindow();
}

void VoMenuBar::LeaveMenus() {
    opensMenus_ = false;
    SelectItem(-1);
}

// Input

bool VoMenuBar::OnInputEvent(const VoInputEvent& event) {
    switch (event.kind) {
    case VoInputKind::kPress:
    case VoInputKind::kDoubleClick:
        opensMenus_ = !opensMenus_;
        [[fallthrough]];
    case VoInputKind::kMove:
        PressOrMove(event);
        return true;
    case VoInputKind::kMenuResult:
        EndMenu(event.result);
        return true;
    case VoInputKind::kKeyDown:
        if (PressKey(event.key))
            return true;
        break;
    case VoInputKind::kFocusGained:
        if (selected_ < 0)
            SelectItem(0);
        break;
    case VoInputKind::kFocusLost:
        LeaveMenus();
        break;
    case VoInputKind::kLeave:
        if (!HasFocus() && !opensMenus_)
            SelectItem(-1);
        break;
    default:
        break;
    }
    return VoControl::OnInputEvent(event);
}

void VoMenuBar::PressOrMove(const VoInputEvent& event) {
    const int index = HitTest(event.point.x);
    if (event.kind == VoInputKind::kMove || !ChooseEntry(index))
        SelectItem(index);
}

/// False for an entry that isn't a command of its own.
bool VoMenuBar::ChooseEntry(int index) {
    if (index < 0 || !GetItem(index).isEnabled || GetItem(index).GetMenu())
        return false;
    VoMenuBarItem& item = GetItem(index);
    item.GetClickEvent().Fire(*VoGetWindowsConfiguration(), {nullptr, &item});
    chosen_.Fire(*VoGetWindowsConfiguration(), {nullptr, this, &item});
    LeaveMenus();
    return true;
}

bool VoMenuBar::PressKey(std::uint32_t key) {
    switch (key) {
    case kVoKeyEnter:
        if (ChooseEntry(selected_))
            return true;
        opensMenus_ = true;
        OpenMenu(selected_);
        return true;
    case kVoKeyLeft:
        SelectItem(std::max(selected_ - 1, 0));
        return true;
    case kVoKeyRight:
        SelectItem(selected_ + 1);
        return true;
    case kVoKeyEscape:
        if (!opensMenus_)
            return false;
        EndMenu(static_cast<int>(VoModalValue::kCancel));
        return true;
    default:
        if (selected_ < 0)
            SelectItem(0);
        return false;
    }
}

bool VoMenuBar::OnBorderMouseDown(const VoInputEvent& event) {
    if (event.kind == VoInputKind::kPress && opensMenus_)
        LeaveMenus();
    return false;
}

VoCursor VoMenuBar::GetCursor(VoPoint point) const {
    const int index = HitTest(point.x);
    return index >= 0 && GetItem(index).isEnabled ? VoStdCursor::kLink : VoControl::GetCursor(point);
}

void VoMenuBar::LoadXmlAttributes(const VoXMLItem& element) {
    VoControl::LoadXmlAttributes(element);
    VoXMLItemIterator items(element, "item");
    while (const VoXMLItem* own = items.Next()) {
        std::unique_ptr<VoMenu> menu;
        if (own->FindSubItem("item")) {
            menu = std::make_unique<VoMenu>();
            menu->LoadXmlAttributes(*own);
        }
        VoContentDataRef content;
        VoLoadContent(content, *own);
        AddItem(content, std::move(menu));
    }
}

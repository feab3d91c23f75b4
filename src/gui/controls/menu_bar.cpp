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
        windows->CancelEventsReferringTo(*this);
}

VoRange VoGetMenuBarItemColumns(std::span<const int> contentWidths, int index,
                                const VoMenuBarItemSpacing& spacing) {
    const int padding = spacing.left + spacing.right;
    int first = 0;
    for (const int width : contentWidths.first(static_cast<std::size_t>(index)))
        first += width + padding - spacing.overlap;
    return {first, first + contentWidths[index] + padding - 1};
}

VoMenuBar::VoMenuBar(VoControl* parent, const VoString& name) : VoControl(parent, name) {
    SetControlType(VoControlType::kMenuBar);
    GetLayoutHints().stretchFactor.y = 0;
    // A default control gets the events that no other control uses. This lets the menu bar close its menu
    // when the user clicks an empty area of the window.
    GetWindow().AddDefaultControl(*this);
    ApplyStyleSize();
}

// Layout

VoMenuBarItemSpacing VoMenuBar::GetItemSpacing() const {
    VoStyle& style = GetStyle();
    return {style.GetMetric(VoStyleMetric::kMenuBarLeftSize),
            style.GetMetric(VoStyleMetric::kMenuBarRightSize),
            style.GetMetric(VoStyleMetric::kMenuBarOverlapSize)};
}

/// Measures the contents of all items and returns the size of the menu bar.
VoPoint VoMenuBar::MeasureItems() {
    const VoScopedDrawer drawer(*this);
    contentWidths_.clear();
    int height = 0;
    for (const auto& item : items_) {
        const VoPoint size = VoClampSize(VoMeasureContent(item->GetContent(), *drawer));
        contentWidths_.push_back(size.x);
        height = std::max(height, size.y);
    }
    return items_.empty()
               ? VoPoint()
               : VoPoint{VoGetMenuBarItemColumns(contentWidths_, GetItemCount() - 1, GetItemSpacing()).last +
                             1,
                         height};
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
    if (index < 0 || index >= static_cast<int>(contentWidths_.size()))
        return {};
    const VoRange columns = VoGetMenuBarItemColumns(contentWidths_, index, GetItemSpacing());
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

VoVector<VoControlRow> VoMenuBar::GetVisibleRows() const {
    VoVector<VoControlRow> rows;
    for (int index = 0; index < GetItemCount(); ++index) {
        const VoMenuBarItem& item = GetItem(index);
        rows.push_back({.index = index,
                        .rectangle = GetItemRect(index),
                        .text = VoGetDisplayText(item.GetContent()),
                        .state = {.isEnabled = item.isEnabled, .isSelected = index == selectedIndex_},
                        .isExpanded = item.GetMenu() && item.GetMenu()->IsWindowVisible()});
    }
    return rows;
}

void VoMenuBar::PaintContent(VoDrawer& drawer) const {
    for (int index = 0; index < GetItemCount(); ++index)
        if (index != selectedIndex_)
            PaintItem(drawer, index);
    // Draw the selected item last, because it overlaps its neighbors.
    if (selectedIndex_ >= 0)
        PaintItem(drawer, selectedIndex_);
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
    GetStyle().DrawMenuBarItem(*this, drawer, rectangle, index == selectedIndex_, item.isEnabled);
    const VoMenuBarItemSpacing spacing = GetItemSpacing();
    VoDrawContent(
        item.GetContent(), drawer,
        {rectangle.left + spacing.left, rectangle.top, rectangle.right - spacing.right, rectangle.bottom});
    drawer.SetVisualState(visualState);
}

// Menus

VoMenu* VoMenuBar::GetEnabledMenu(int index) const {
    return index >= 0 && index < GetItemCount() && GetItem(index).isEnabled ? GetItem(index).GetMenu()
                                                                            : nullptr;
}

void VoMenuBar::SelectItem(int index) {
    const VoGuiLock lock;
    index = std::min(index, GetItemCount() - 1);
    VoMenu* const oldMenu = GetEnabledMenu(selectedIndex_);
    if ((index != selectedIndex_ || !opensSelectedMenu_) && oldMenu && oldMenu->IsWindowVisible())
        oldMenu->Close();
    if (index != selectedIndex_) {
        selectedIndex_ = index;
        Repaint();
        NotifyChange();
    }
    OpenMenu(index);
}

void VoMenuBar::OpenMenu(int index) {
    VoMenu* const menu = GetEnabledMenu(index);
    if (!opensSelectedMenu_ || !menu || menu->IsWindowVisible())
        return;
    const VoRect window = VoGetWindowManager().GetWindowRect(GetWindow());
    const VoRange item = GetItemRect(index).GetColumns();
    const VoRect entry = {item.first, 0, item.last, GetCurrentSize().y - 1};
    if (HasMouseCapture())
        ReleaseMouseCapture(); // the menu must get the release of the mouse button
    menu->ShowBelow(*this, entry + GetPositionInWindow() + VoPoint{window.left, window.top});
}

void VoMenuBar::CloseMenuWithResult(int result) {
    opensSelectedMenu_ = false;
    VoMenu* const menu = GetEnabledMenu(selectedIndex_);
    if (result == static_cast<int>(VoModalValue::kCancel) || !menu) {
        SelectItem(selectedIndex_);
    } else {
        menuEvent_.Fire(*VoGetWindowsConfiguration(),
                        {nullptr, this, &GetItem(selectedIndex_), menu->GetChosenItem()});
        SelectItem(-1);
    }
    ActivateWindow();
}

void VoMenuBar::CloseMenus() {
    opensSelectedMenu_ = false;
    SelectItem(-1);
}

// Input

bool VoMenuBar::OnInputEvent(const VoInputEvent& event) {
    switch (event.kind) {
    case VoInputKind::kLeftPress:
    case VoInputKind::kLeftDoubleClick:
        opensSelectedMenu_ = !opensSelectedMenu_;
        [[fallthrough]];
    case VoInputKind::kMouseMove:
        OnMousePressOrMove(event);
        return true;
    case VoInputKind::kMenuResult:
        CloseMenuWithResult(event.result);
        return true;
    case VoInputKind::kKeyDown:
        if (OnKeyDown(event.key))
            return true;
        break;
    case VoInputKind::kFocusGained:
        if (selectedIndex_ < 0)
            SelectItem(0);
        break;
    case VoInputKind::kFocusLost:
        CloseMenus();
        break;
    case VoInputKind::kMouseLeave:
        if (!HasFocus() && !opensSelectedMenu_)
            SelectItem(-1);
        break;
    default:
        break;
    }
    return VoControl::OnInputEvent(event);
}

void VoMenuBar::OnMousePressOrMove(const VoInputEvent& event) {
    const int index = HitTest(event.point.x);
    if (event.kind == VoInputKind::kMouseMove || !TriggerCommand(index))
        SelectItem(index);
}

/// Posts the events of an item that is a command. Returns false if the item is disabled or has a menu.
bool VoMenuBar::TriggerCommand(int index) {
    if (index < 0 || !GetItem(index).isEnabled || GetItem(index).GetMenu())
        return false;
    VoMenuBarItem& item = GetItem(index);
    item.GetClickEvent().Fire(*VoGetWindowsConfiguration(), {nullptr, &item});
    menuEvent_.Fire(*VoGetWindowsConfiguration(), {nullptr, this, &item});
    CloseMenus();
    return true;
}

bool VoMenuBar::OnKeyDown(std::uint32_t key) {
    switch (key) {
    case kVoKeyEnter:
        if (TriggerCommand(selectedIndex_))
            return true;
        opensSelectedMenu_ = true;
        OpenMenu(selectedIndex_);
        return true;
    case kVoKeyLeft:
        SelectItem(std::max(selectedIndex_ - 1, 0));
        return true;
    case kVoKeyRight:
        SelectItem(selectedIndex_ + 1);
        return true;
    case kVoKeyEscape:
        if (!opensSelectedMenu_)
            return false;
        CloseMenuWithResult(static_cast<int>(VoModalValue::kCancel));
        return true;
    default:
        if (selectedIndex_ < 0)
            SelectItem(0);
        return false;
    }
}

bool VoMenuBar::OnBorderMouseDown(const VoInputEvent& event) {
    if (event.kind == VoInputKind::kLeftPress && opensSelectedMenu_)
        CloseMenus();
    return false;
}

VoCursor VoMenuBar::GetCursor(VoPoint point) const {
    const int index = HitTest(point.x);
    return index >= 0 && GetItem(index).isEnabled ? VoStdCursor::kLink : VoControl::GetCursor(point);
}

void VoMenuBar::LoadXmlAttributes(const VoXMLItem& element) {
    VoControl::LoadXmlAttributes(element);
    VoXMLItemIterator items(element, "item");
    while (const VoXMLItem* itemElement = items.Next()) {
        std::unique_ptr<VoMenu> menu;
        if (itemElement->FindSubItem("item")) {
            menu = std::make_unique<VoMenu>();
            menu->LoadXmlAttributes(*itemElement);
        }
        VoContentDataRef content;
        VoLoadContent(content, *itemElement);
        AddItem(content, std::move(menu));
    }
}

#include "gui/controls/menu.h"

#include "core/text/formatter.h"
#include "graphics/bitmap.h"
#include "graphics/blend_mode.h"
#include "graphics/icons.h"
#include "gui/content/content_layout.h"
#include "gui/content/stml.h"
#include "gui/layout/popup_rect.h"

namespace {

constexpr int kChosen = static_cast<int>(VoModalValue::kOk);
constexpr int kCanceled = static_cast<int>(VoModalValue::kCancel);

} // namespace

namespace {

/// Creates the content of a menu item: the icon on a tinted background, followed by table cells in markup.
VoContentDataRef CreateRowContent(const VoString& cells, std::optional<VoStdIcon> icon) {
    const VoString image =
        icon ? VoFormat("<img icon={0} align=center valign=center>", VoGetName(*icon)) : VoString();
    VoContentData content;
    VoSetRichText(content, VoFormat("<tr padding=0 cellspaces=0 height=100%><td valign=center "
                                    "width=MaxStdIconSizeX fillalpha=50 padding=3>{0}</td>{1}</tr>",
                                    image, cells));
    content.borders = {0, 0};
    return VoContentDataRef(content);
}

} // namespace

VoMenuItem::VoMenuItem(const VoString& text, std::optional<VoStdIcon> icon, int command)
    : VoMenuItem(CreateRowContent(VoFormat("<td valign=center>{0}</td>", text), icon), command) {}

VoMenuItem::VoMenuItem(const VoString& text, const VoString& description, std::optional<VoStdIcon> icon,
                       int command)
    : VoMenuItem(CreateRowContent(VoFormat("<td valign=center autosize=1>{0}</td><td width=10></td>"
                                           "<td valign=center><i>{1}</i></td>",
                                           text, description),
                                  icon),
                 command) {}

VoMenuItem::~VoMenuItem() {
    if (VoWindowsConfiguration* windows = VoGetWindowsConfiguration())
        windows->CancelEventsReferringTo(*this);
}

void VoMenuItem::SetSubmenu(std::unique_ptr<VoMenu> submenu) {
    submenu_ = std::move(submenu);
}

VoMenu::VoMenu(VoControl* owner, const VoString& name) : VoListBox(nullptr, name) {
    GetListOptions().selectsOnHover = true;
    GetListOptions().skipsDisabledItems = true;
    GetListOptions().minimalRowCount = 1;
    GetScrollBar().SetVisible(false);
    SetControlType(VoControlType::kMenu);
    InitializeWindow(owner, {});
    SetCaptionType(VoCaptionType::kNone);
    GetOptions().hasFixedBounds = true;
    GetOptions().isResizableX = false;
    GetOptions().isResizableY = false;
    GetOptions().resizeBorderWidth = 0;
    GetOptions().autoDetectMinimalSize = false;
    GetOptions().startsCentered = false;
    GetOptions().autoSaveState = false;
    ApplyStyleSize();
}

VoMenu::~VoMenu() = default;

void VoMenu::AddSeparator() {
    VoContentData content;
    VoSetRichText(content, "<hline>");
    content.alignment = VoAlignment::kLeftCenter;
    AddItem(VoContentDataRef(content), -1).isEnabled = false;
}

void VoMenu::AddHeading(const VoString& text) {
    AddItem(VoContentDataRef({.text = text, .font = VoStdFont::kLarge1}), -1).isEnabled = false;
}

VoMenuItem* VoMenu::GetMenuItem(int index) const {
    return index >= 0 && index < GetItemCount() ? static_cast<VoMenuItem*>(&GetItem(index)) : nullptr;
}

VoMenu* VoMenu::GetEnabledSubmenu(int index) const {
    const VoMenuItem* const item = GetMenuItem(index);
    return item && item->isEnabled ? item->GetSubmenu() : nullptr;
}

VoMenu* VoMenu::GetOpenSubmenu() const {
    return submenu_ && submenu_->IsWindowVisible() ? submenu_.Get() : nullptr;
}

VoMenu& VoMenu::GetRootMenu() {
    return parentMenu_ ? parentMenu_->GetRootMenu() : *this;
}

// Layout and painting

void VoMenu::AdaptSize() {
    ApplyStyleSize();
    UpdateMinimalSize();
}

/// Returns the width of the column for submenu arrows, or 0 if no item has a submenu.
int VoMenu::GetArrowWidth(const VoDrawer& drawer) const {
    constexpr int kArrowSpace = 12;
    return hasSubmenus_ ? kArrowSpace + drawer.GetStdIcon(VoStdIcon::kRight).GetWidth() : 0;
}

VoPoint VoMenu::ComputeMinimalSize() {
    const VoPoint listSize = VoListBox::ComputeMinimalSize();
    const VoRect screen = VoGetControlScreenWorkArea(this);
    const VoScopedDrawer drawer(*this);
    const int count = GetItemCount();
    hasSubmenus_ = false;
    for (int index = 0; index < count; ++index)
        hasSubmenus_ = hasSubmenus_ || GetMenuItem(index)->GetSubmenu();
    int extraWidth = GetArrowWidth(*drawer);
    if (GetListOptions().hasCheckBoxes)
        extraWidth += GetCheckBoxColumnWidth();

    VoPoint maxItemSize = {1, 1};
    for (int index = 0; index < count; ++index) {
        const VoContentDataRef content = GetItem(index).GetContent();
        maxItemSize = VoMax(maxItemSize,
                            VoMeasureContentSizeForWidth(*content, *drawer, screen.GetWidth() - extraWidth));
    }
    maxItemSize = VoClampSize(maxItemSize + VoPoint{extraWidth + 2 * GetRowBorderWidth() + 4, 2});

    // If the items don't fit on the screen in one column, use more columns.
    SetItemHeight(std::max(GetItemHeight(), maxItemSize.y));
    const int rows = std::max(screen.GetHeight() / GetItemHeight(), 1);
    SetColumnCount(
        std::min(std::max((count + rows - 1) / rows, GetColumnCount()), screen.GetWidth() / maxItemSize.x));
    const int columns = GetColumnCount();
    return VoMax(listSize, {columns * maxItemSize.x, (count + columns - 1) / columns * GetItemHeight()});
}

void VoMenu::PaintItemContent(VoDrawer& drawer, const VoRect& rectangle, int index) const {
    VoRect content = rectangle;
    content.right -= GetArrowWidth(drawer);
    if (GetMenuItem(index)->GetSubmenu()) {
        const VoBitmap& arrow = drawer.GetStdIcon(VoStdIcon::kRight);
        drawer.DrawImage({content.right + 1, rectangle.top, rectangle.right, rectangle.bottom}, arrow,
                         arrow.GetBounds(), 0, 255, VoBlendMode::kAlphablend);
    }
    VoListBox::PaintItemContent(drawer, content, index);
}

VoVector<VoControlRow> VoMenu::GetVisibleRows() const {
    VoVector<VoControlRow> rows = VoListBox::GetVisibleRows();
    for (VoControlRow& row : rows)
        row.isExpanded = GetOpenSubmenu() && GetMenuItem(row.index)->GetSubmenu() == GetOpenSubmenu();
    return rows;
}

// Opening and closing

/// Prepares the menu for opening and moves it next to `anchor`, a rectangle in desktop coordinates. If
/// `anchor` is empty, the upper left corner of the menu is placed there. The menu always stays within the
/// screen.
void VoMenu::OpenNextTo(VoMenu* parent, VoControl* listener, const VoRect& anchor, VoAxis axis) {
    chosenItem_ = nullptr;
    chosenCommand_ = -1;
    parentMenu_ = parent;
    listener_ = listener;
    // Move the window first, because the number of columns depends on the screen on which the menu opens.
    const VoPoint corner = {anchor.left, anchor.top};
    SetWindowPosition(corner);
    SyncWithNativeWindow();
    GetScrollBar().SetVisible(false);
    AdaptSize();
    // If an item was selected before the menu had a size, the list may have scrolled. Scroll back.
    SetFirstVisible(0);
    const VoRect screen = VoGetWindowManager().GetScreenWorkArea(&corner);
    VoPoint size = GetCurrentSize();
    if (size.y > screen.GetHeight()) {
        // The screen isn't wide enough for all columns that the menu needs. So the menu scrolls.
        GetScrollBar().SetVisible(true);
        const int scrollBarWidth =
            GetScrollBar().GetSize().x + GetStyle().GetMetric(VoStyleMetric::kLayoutSpace);
        // Shows only whole rows. Otherwise the rows would scroll away from under the mouse when the user
        // points at the row that is cut off.
        const int hiddenRows = (size.y - screen.GetHeight() + GetItemHeight() - 1) / GetItemHeight();
        size = {std::min(size.x + scrollBarWidth, screen.GetWidth()), size.y - hiddenRows * GetItemHeight()};
    }
    SetWindowRect(anchor.IsEmpty() ? VoMoveInto(VoMakeRectAt(corner, size), screen)
                                   : VoComputePopupRect(anchor, size, axis, screen));
}

namespace {

/// Returns the bounds of a control in desktop coordinates.
VoRect GetDesktopRect(VoControl& control) {
    const VoRect window = VoGetWindowManager().GetWindowRect(control.GetWindow());
    return control.GetOwnRect() + control.GetPositionInWindow() + VoPoint{window.left, window.top};
}

} // namespace

int VoMenu::ShowModal(VoControl* owner) {
    const VoGuiLock lock;
    const VoPoint mouse = VoGetWindowManager().GetCursorScreenPosition();
    VoRect anchor = VoMakeRectAt(mouse, {});
    if (owner) {
        UseStyleOf(*owner);
        if (!owner->IsWindow() && !GetDesktopRect(*owner).Contains(mouse))
            anchor = GetDesktopRect(*owner);
    }
    OpenNextTo(nullptr, nullptr, anchor, VoAxis::kVertical);
    openerRect_ = VoMakeRectAt(mouse, {1, 1});
    const VoLink<VoMenu> self(this);
    VoListBox::ShowModal(owner);
    return !self || chosenCommand_ == -1 ? kCanceled : kChosen;
}

void VoMenu::ShowBelow(VoControl& listener, const VoRect& anchor) {
    const VoGuiLock lock;
    SetOwner(&listener);
    UseStyleOf(listener);
    OpenNextTo(nullptr, &listener, anchor, VoAxis::kVertical);
    openerRect_ = anchor;
    Show();
    ActivateWindow();
    RepaintNow();
}

void VoMenu::OpenSubmenu(int index) {
    VoMenu* const submenu = GetEnabledSubmenu(index);
    if (submenu == GetOpenSubmenu())
        return;
    const VoGuiLock lock;
    CloseSubmenu();
    if (!submenu)
        return;
    // Store the submenu before its window becomes active. Otherwise this menu would take it for an unrelated
    // window and close.
    submenu_ = submenu;
    submenu->SetOwner(this);
    submenu->UseStyleOf(*this);
    const VoRect window = VoGetWindowManager().GetWindowRect(*this);
    const VoRange row = GetItemRect(index).GetRows();
    submenu->OpenNextTo(this, nullptr,
                        {window.left, window.top + row.first, window.right, window.top + row.last},
                        VoAxis::kHorizontal);
    submenu->Show();
    ActivateWindow();
}

/// Closes the open submenu and all submenus that it has opened.
void VoMenu::CloseSubmenu() {
    if (VoMenu* submenu = GetOpenSubmenu())
        submenu->Close();
}

void VoMenu::ChooseSelected() {
    VoMenuItem* const item = GetMenuItem(GetSelectedIndex());
    if (!item || !item->isEnabled)
        return;
    if (item->GetSubmenu())
        return OpenSubmenu(GetSelectedIndex());
    VoMenu& root = GetRootMenu();
    root.chosenItem_ = item;
    root.chosenCommand_ = item->GetCommand();
    item->GetChosenEvent().Fire(*VoGetWindowsConfiguration(), {nullptr, item});
    root.CloseWithResult(kChosen);
}

void VoMenu::Cancel() {
    GetRootMenu().chosenCommand_ = -1;
    GetRootMenu().CloseWithResult(kCanceled);
}

void VoMenu::CloseWithResult(int result) {
    CloseSubmenu();
    if (listener_)
        listener_->DispatchEvent({.kind = VoInputKind::kMenuResult, .relatedWindow = this, .result = result});
    else
        EndModal(result);
}

// Input

void VoMenu::SelectByInput(const VoInputEvent& event, int index) {
    VoListBox::SelectByInput(event, index);
    if (event.kind == VoInputKind::kLeftRelease)
        ChooseSelected();
    else
        OpenSubmenu(GetSelectedIndex());
}

/// Returns whether a window is the root menu or one of the submenus that were opened from it.
bool VoMenu::IsInMenuChain(const VoControl* window) {
    for (const VoMenu* menu = &GetRootMenu(); menu; menu = menu->submenu_)
        if (menu == window)
            return true;
    return false;
}

/// Lets the user press the mouse button on a menu bar, drag the mouse to an item of the menu, and choose the
/// item by releasing the button.
bool VoMenu::PreviewEvent(VoControl* child, const VoInputEvent& event) {
    // If there isn't enough space beside the area from which the menu was opened, the menu covers the mouse.
    // Ignore the mouse until it leaves this area. Otherwise a small movement would select an item.
    if (event.kind == VoInputKind::kMouseMove) {
        VoMenu& root = GetRootMenu();
        if (root.openerRect_.Contains(VoGetWindowManager().GetCursorScreenPosition()))
            return true;
        root.openerRect_ = {};
        isButtonHeldFromMenuBar_ =
            root.listener_ && event.IsHeld(kVoLeftButtonHeld) && !IsPressed(VoClick::kLeft);
    } else if (event.kind == VoInputKind::kLeftRelease && std::exchange(isButtonHeldFromMenuBar_, false)) {
        return OnInputEvent(event);
    }
    return VoListBox::PreviewEvent(child, event);
}

bool VoMenu::OnInputEvent(const VoInputEvent& event) {
    // Close the menu when an unrelated window becomes active. But if the menu belongs to a menu bar, only do
    // this when the user switches to another application. Otherwise a click on the menu bar, which should
    // close the open menu, would close it and open it again.
    if (event.kind == VoInputKind::kActivation && !event.isActive && GetModalResult() == 0 &&
        !(GetRootMenu().listener_ && event.relatedWindow) && !IsInMenuChain(event.relatedWindow)) {
        Cancel();
        return true;
    }
    switch (event.kind == VoInputKind::kKeyDown ? event.key : 0) {
    case kVoKeyEnter:
    case kVoKeySpace:
    case kVoKeyEscape:
    case kVoKeyLeft:
    case kVoKeyRight:
        OnKeyDown(event);
        return true;
    default:
        return VoListBox::OnInputEvent(event);
    }
}

bool VoMenu::HasHorizontalNeighbor(int direction) const {
    const int target = GetSelectedIndex() + direction, columns = GetColumnCount();
    return target >= 0 && target < GetItemCount() && target / columns == GetSelectedIndex() / columns;
}

void VoMenu::OnKeyDown(const VoInputEvent& event) {
    const int direction = event.key == kVoKeyLeft ? -1 : 1;
    const bool isArrow = event.key == kVoKeyLeft || event.key == kVoKeyRight;
    if (event.isRepeat && !isArrow) {
        return; // the key that opened the menu is still held
    } else if (event.key == kVoKeyEscape) {
        Cancel();
    } else if (event.key == kVoKeyEnter || event.key == kVoKeySpace) {
        ChooseSelected();
    } else if (event.key == kVoKeyLeft && parentMenu_) {
        Close();
    } else if (event.key == kVoKeyRight && GetEnabledSubmenu(GetSelectedIndex())) {
        OpenSubmenu(GetSelectedIndex());
        GetOpenSubmenu()->ActivateWindow();
    } else if (HasHorizontalNeighbor(direction)) {
        SelectByInput(event, GetSelectedIndex() + direction);
    } else if (VoControl* const bar = GetRootMenu().listener_) {
        ForwardEvent(*bar, event); // the menu bar opens its next or previous menu
    }
}

VoCursor VoMenu::GetCursor(VoPoint) const {
    return GetItemCount() > 0 ? VoStdCursor::kLink : VoStdCursor::kNo;
}

void VoMenu::LoadItems(const VoXMLItem& element) {
    VoXMLItemIterator items(element, "item");
    while (const VoXMLItem* itemElement = items.Next()) {
        std::optional<VoStdIcon> icon;
        if (const VoString* name = itemElement->FindAttribute("icon"))
            icon = VoParseEnum<VoStdIcon>(*name);
        VoMenuItem& item = AddItem(itemElement->GetAttribute("text"), icon, itemElement->GetInteger("id", 0));
        if (!itemElement->FindSubItem("item"))
            continue;
        auto submenu = std::make_unique<VoMenu>();
        submenu->LoadXmlAttributes(*itemElement);
        item.SetSubmenu(std::move(submenu));
    }
}

#include "gui/controls/menu.h"

#include "core/text/formatter.h"
#include "graphics/bitmap.h"
#include "graphics/blend_mode.h"
#include "graphics/icons.h"
#include "gui/content/content_layout.h"
#include "gui/content/stml.h"
#include "gui/layout/place_beside.h"

namespace {

constexpr int kChosen = static_cast<int>(VoModalValue::kOk);
constexpr int kCancelled = static_cast<int>(VoModalValue::kCancel);

} // namespace

namespace {

/// The icon on a darker ground, and the cells beside it.
VoContentDataRef MakeRow(const VoString& cells, std::optional<VoStdIcon> icon) {
    const VoString image =
        icon ? VoFormat("<img icon={0} align=center valign=center>", VoNameOf(*icon)) : VoString();
    VoContentData content;
    VoSetMarkup(content, VoFormat("<tr padding=0 cellspaces=0 height=100%><td valign=center "
                                  "width=MaxStdIconSizeX fillalpha=50 padding=3>{0}</td>{1}</tr>",
                                  image, cells));
    content.borders = {0, 0};
    return VoContentDataRef(content);
}

} // namespace

VoMenuItem::VoMenuItem(const VoString& text, std::optional<VoStdIcon> icon, int command)
    : VoMenuItem(MakeRow(VoFormat("<td valign=center>{0}</td>", text), icon), command) {}

VoMenuItem::VoMenuItem(const VoString& text, const VoString& description, std::optional<VoStdIcon> icon,
                       int command)
    : VoMenuItem(MakeRow(VoFormat("<td valign=center autosize=1>{0}</td><td width=10></td>"
                                  "<td valign=center><i>{1}</i></td>",
                                  text, description),
                         icon),
                 command) {}

VoMenuItem::~VoMenuItem() {
    if (VoWindowsConfiguration* windows = VoGetWindowsConfiguration())
        windows->WithdrawRecordsOf(*this);
}

void VoMenuItem::SetSubmenu(std::unique_ptr<VoMenu> submenu) {
    submenu_ = std::move(submenu);
}

VoMenu::VoMenu(VoControl* owner, const VoString& name) : VoListBox(nullptr, name) {
    ListOptions().selectsOnMove = true;
    ListOptions().skipsDisabled = true;
    ListOptions().minimalRowCount = 1;
    GetScrollBar().SetVisible(false);
    SetControlType(VoControlType::kMenu);
    InitializeWindow(owner, {});
    SetCaptionType(VoCaptionType::kNone);
    Options().isFixed = true;
    Options().isResizableX = false;
    Options().isResizableY = false;
    Options().borderGrip = 0;
    Options().autoDetectMinimalSize = false;
    Options().moveToScreenCenter = false;
    Options().autoSaveState = false;
    ApplyStyleSize();
}

VoMenu::~VoMenu() = default;

void VoMenu::AddSeparator() {
    VoContentData content;
    VoSetMarkup(content, "<hline>");
    content.alignment = VoAlignment::kLeftCenter;
    AddItem(VoContentDataRef(content), -1).isEnabled = false;
}

void VoMenu::AddHeading(const VoString& text) {
    AddItem(VoContentDataRef({.text = text, .font = VoStdFont::kLarge1}), -1).isEnabled = false;
}

VoMenuItem* VoMenu::GetMenuItem(int index) const {
    return index >= 0 && index < GetItemCount() ? static_cast<VoMenuItem*>(&GetItem(index)) : nullptr;
}

VoMenu* VoMenu::GetSubmenuOf(int index) const {
    const VoMenuItem* const item = GetMenuItem(index);
    return item && item->isEnabled ? item->GetSubmenu() : nullptr;
}

VoMenu* VoMenu::GetOpenSubmenu() const {
    return submenu_ && submenu_->IsWindowVisible() ? submenu_.Get() : nullptr;
}

VoMenu& VoMenu::GetRoot() {
    return parentMenu_ ? parentMenu_->GetRoot() : *this;
}

// Sizes and drawing

void VoMenu::AdaptSize() {
    ApplyStyleSize();
    UpdateMinimalSize();
}

/// The strip at the right of all items when any has a submenu.
int VoMenu::GetArrowWidth(const VoDrawer& drawer) const {
    constexpr int kArrowSpace = 12;
    return hasSubmenus_ ? kArrowSpace + drawer.GetStdIcon(VoStdIcon::kRight).GetWidth() : 0;
}

VoPoint VoMenu::ComputeMinimalSize() {
    const VoPoint least = VoListBox::ComputeMinimalSize();
    const VoRect screen = VoGetControlScreenWorkArea(this);
    const VoScopedDrawer drawer(*this);
    const int count = GetItemCount();
    hasSubmenus_ = false;
    for (int index = 0; index < count; ++index)
        hasSubmenus_ = hasSubmenus_ || GetMenuItem(index)->GetSubmenu();
    int besides = GetArrowWidth(*drawer);
    if (ListOptions().hasItemChecks)
        besides += GetCheckBoxRoom();

    VoPoint largest = {1, 1};
    for (int index = 0; index < count; ++index) {
        const VoContentDataRef content = GetItem(index).GetContent();
        largest = VoMax(largest, VoFitContentHeight(*content, *drawer, screen.GetWidth() - besides));
    }
    largest = VoLimitSize(largest + VoPoint{besides + 2 * GetMarkSpace() + 4, 2});

    // What is higher than the screen goes on in a column beside.
    SetItemHeight(std::max(GetItemHeight(), largest.y));
    const int rows = std::max(screen.GetHeight() / GetItemHeight(), 1);
    SetColumnCount(
        std::min(std::max((count + rows - 1) / rows, GetColumnCount()), screen.GetWidth() / largest.x));
    const int columns = GetColumnCount();
    return VoMax(least, {columns * largest.x, (count + columns - 1) / columns * GetItemHeight()});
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

VoVector<VoControlRow> VoMenu::GetRows() const {
    VoVector<VoControlRow> rows = VoListBox::GetRows();
    for (VoControlRow& row : rows)
        row.isOpen = GetOpenSubmenu() && GetMenuItem(row.index)->GetSubmenu() == GetOpenSubmenu();
    return rows;
}

// Opening and closing

/// The menu opens beside a part of the desktop, or at a point of it, and stays within the screen there.
void VoMenu::Open(VoMenu* parent, VoControl* listener, const VoRect& beside, VoAxis axis) {
    chosenItem_ = nullptr;
    chosenCommand_ = -1;
    parentMenu_ = parent;
    listener_ = listener;
    // Its items take as many columns as that screen asks for.
    const VoPoint corner = {beside.left, beside.top};
    SetWindowPosition(corner);
    SyncWithNativeWindow();
    AdaptSize();
    SetFirstVisible(0); // whatever was selected before there was a size
    const VoRect screen = VoGetWindowManager().GetScreenWorkArea(&corner);
    SetWindowRect(beside.IsEmpty() ? VoMoveInto(VoRectAt(corner, GetShownSize()), screen)
                                   : VoPlaceBeside(beside, GetShownSize(), axis, screen));
}

namespace {

/// A control on the desktop.
VoRect GetDesktopRect(VoControl& control) {
    const VoRect window = VoGetWindowManager().GetWindowRect(control.GetWindow());
    return control.GetOwnRect() + control.GetPositionInWindow() + VoPoint{window.left, window.top};
}

} // namespace

int VoMenu::ShowModal(VoControl* owner) {
    const VoGuiLock lock;
    const VoPoint mouse = VoGetWindowManager().GetCursorScreenPosition();
    VoRect place = VoRectAt(mouse, {});
    if (owner) {
        UseStyleOf(*owner);
        if (!owner->IsWindow() && !GetDesktopRect(*owner).Contains(mouse))
            place = GetDesktopRect(*owner);
    }
    Open(nullptr, nullptr, place, VoAxis::kVertical);
    origin_ = VoRectAt(mouse, {1, 1});
    const VoLink<VoMenu> self(this);
    VoListBox::ShowModal(owner);
    return !self || chosenCommand_ == -1 ? kCancelled : kChosen;
}

void VoMenu::ShowFor(VoControl& listener, const VoRect& above) {
    const VoGuiLock lock;
    SetOwner(&listener);
    UseStyleOf(listener);
    Open(nullptr, &listener, above, VoAxis::kVertical);
    origin_ = above;
    Show();
    ActivateWindow();
    RepaintNow();
}

void VoMenu::OpenSubmenu(int index) {
    VoMenu* const submenu = GetSubmenuOf(index);
    if (submenu == GetOpenSubmenu())
        return;
    const VoGuiLock lock;
    CloseSubmenu();
    if (!submenu)
        return;
    // It is known as the open one before it takes the activation, which would end this menu otherwise.
    submenu_ = submenu;
    submenu->SetOwner(this);
    submenu->UseStyleOf(*this);
    const VoRect window = VoGetWindowManager().GetWindowRect(*this);
    const VoRange row = GetItemRect(index).GetRows();
    submenu->Open(this, nullptr, {window.left, window.top + row.first, window.right, window.top + row.last},
                  VoAxis::kHorizontal);
    submenu->Show();
    ActivateWindow();
}

/// With all submenus below.
void VoMenu::CloseSubmenu() {
    if (VoMenu* submenu = GetOpenSubmenu())
        submenu->Close();
}

void VoMenu::ChooseSelected() {
    VoMenuItem* const item = GetMenuItem(GetSelected());
    if (!item || !item->isEnabled)
        return;
    if (item->GetSubmenu())
        return OpenSubmenu(GetSelected());
    VoMenu& root = GetRoot();
    root.chosenItem_ = item;
    root.chosenCommand_ = item->GetCommand();
    item->GetChosenEvent().Fire(*VoGetWindowsConfiguration(), {nullptr, item});
    root.End(kChosen);
}

void VoMenu::Cancel() {
    GetRoot().chosenCommand_ = -1;
    GetRoot().End(kCancelled);
}

void VoMenu::End(int result) {
    CloseSubmenu();
    if (listener_)
        listener_->DispatchEvent({.kind = VoInputKind::kMenuResult, .other = this, .result = result});
    else
        EndModal(result);
}

// Input

void VoMenu::SelectByInput(const VoInputEvent& event, int index) {
    VoListBox::SelectByInput(event, index);
    if (event.kind == VoInputKind::kRelease)
        ChooseSelected();
    else
        OpenSubmenu(GetSelected());
}

/// Whether a window is one of the menus that belong together.
bool VoMenu::IsInChain(const VoControl* window) {
    for (const VoMenu* menu = &GetRoot(); menu; menu = menu->submenu_)
        if (menu == window)
            return true;
    return false;
}

/// The button that opened a menu of a bar may be held until it lies on an item.
bool VoMenu::PreviewEvent(VoControl* child, const VoInputEvent& event) {
    // A menu without room elsewhere lies under the mouse. A hand that trembles chooses nothing there.
    if (event.kind == VoInputKind::kMove) {
        VoMenu& root = GetRoot();
        if (root.origin_.Contains(VoGetWindowManager().GetCursorScreenPosition()))
            return true;
        root.origin_ = {};
        isReachedByDrag_ = root.listener_ && event.IsHeld(kVoLeftButtonHeld) && !IsPressed(VoClick::kLeft);
    } else if (event.kind == VoInputKind::kRelease && std::exchange(isReachedByDrag_, false)) {
        return OnInputEvent(event);
    }
    return VoListBox::PreviewEvent(child, event);
}

bool VoMenu::OnInputEvent(const VoInputEvent& event) {
    // A bar closes its menus itself, unless the person has gone to another program.
    if (event.kind == VoInputKind::kActivation && !event.isActive && GetModalResult() == 0 &&
        !(GetRoot().listener_ && event.other) && !IsInChain(event.other)) {
        Cancel();
        return true;
    }
    switch (event.kind == VoInputKind::kKeyDown ? event.key : 0) {
    case kVoKeyEnter:
    case kVoKeySpace:
    case kVoKeyEscape:
    case kVoKeyLeft:
    case kVoKeyRight:
        PressKey(event);
        return true;
    default:
        return VoListBox::OnInputEvent(event);
    }
}

bool VoMenu::HasNeighbour(int direction) const {
    const int target = GetSelected() + direction, columns = GetColumnCount();
    return target >= 0 && target < GetItemCount() && target / columns == GetSelected() / columns;
}

void VoMenu::PressKey(const VoInputEvent& event) {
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
    } else if (event.key == kVoKeyRight && GetSubmenuOf(GetSelected())) {
        OpenSubmenu(GetSelected());
        GetOpenSubmenu()->ActivateWindow();
    } else if (HasNeighbour(direction)) {
        SelectByInput(event, GetSelected() + direction);
    } else if (VoControl* const bar = GetRoot().listener_) {
        ForwardEvent(*bar, event); // the next menu
    }
}

VoCursor VoMenu::GetCursor(VoPoint) const {
    return GetItemCount() > 0 ? VoStdCursor::kLink : VoStdCursor::kNo;
}

void VoMenu::LoadItems(const VoXMLItem& element) {
    VoXMLItemIterator items(element, "item");
    while (const VoXMLItem* own = items.Next()) {
        std::optional<VoStdIcon> icon;
        if (const VoString* name = own->FindAttribute("icon"))
            icon = VoParse<VoStdIcon>(*name);
        VoMenuItem& item = AddItem(own->GetAttribute("text"), icon, own->GetInteger("id", 0));
        if (!own->FindSubItem("item"))
            continue;
        auto submenu = std::make_unique<VoMenu>();
        submenu->LoadXmlAttributes(*own);
        item.SetSubmenu(std::move(submenu));
    }
}

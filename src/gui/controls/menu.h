#pragma once

#include "graphics/icons.h"
#include "gui/controls/list_box.h"

class VoMenu;

/// An item of a menu: a command or a submenu.
class VoMenuItem final : public VoListItem, public VoLinkTarget {
public:
    /// `VoMenu::GetChosenCommand` returns `command` if the user chooses this item.
    VoMenuItem(const VoContentDataRef& content, int command) : content_(content), command_(command) {}
    /// `text` is markup. For a text that must not be parsed, such as the name of a file, pass a
    /// `VoContentDataRef` instead. The text starts at the same x position with and without an icon.
    VoMenuItem(const VoString& text, std::optional<VoStdIcon> icon, int command);
    /// Creates an item that also displays `description`, to the right of the text.
    VoMenuItem(const VoString& text, const VoString& description, std::optional<VoStdIcon> icon, int command);
    ~VoMenuItem() override;

    int GetCommand() const { return command_; }
    VoMenu* GetSubmenu() const { return submenu_.get(); }
    void SetSubmenu(std::unique_ptr<VoMenu> submenu);
    VoNotifyEvent& GetChosenEvent() { return chosenEvent_; }

    /// Returns an empty name, because menus don't save the state of their items.
    VoString GetName() const override { return {}; }
    VoContentDataRef GetContent() const override { return content_; }

private:
    VoContentDataRef content_;
    int command_;
    std::unique_ptr<VoMenu> submenu_;
    VoNotifyEvent chosenEvent_;
};

/// A popup menu, from which the user chooses one item:
///
///     VoMenu menu;
///     menu.AddItem("Delete", VoStdIcon::kDelete, kDelete);
///     menu.ShowModal(&owner);
///     switch (menu.GetChosenCommand()) {…}
///
/// While the menu is open, any control may be destroyed.
class VoMenu final : public VoListBox {
public:
    explicit VoMenu(VoControl* owner = nullptr, const VoString& name = {});
    ~VoMenu() override;

    template <class... Arguments>
    VoMenuItem& AddItem(Arguments&&... arguments) {
        return VoListBox::AddItem<VoMenuItem>(std::forward<Arguments>(arguments)...);
    }

    // These functions add items that the user can't choose: a separator line, and a heading for the items
    // that follow.
    void AddSeparator();
    void AddHeading(const VoString& text);

    /// Shows the menu and waits until it is closed. The menu opens at the mouse or, if the mouse is outside
    /// of the control `owner`, below this control. Returns `VoModalValue::kOk` as a number if the user chose
    /// a command, otherwise `VoModalValue::kCancel`. The command -1 counts as no choice.
    int ShowModal(VoControl* owner) override;
    /// Shows the menu below `anchor`, a rectangle in desktop coordinates, and returns immediately. `listener`
    /// receives the result as an input event of the kind `kMenuResult`.
    void ShowBelow(VoControl& listener, const VoRect& anchor);
    /// Returns null if the user chose nothing.
    VoMenuItem* GetChosenItem() const { return chosenItem_; }
    /// Returns -1 if the user chose nothing.
    int GetChosenCommand() const { return chosenCommand_; }

    VoVector<VoControlRow> GetVisibleRows() const override;
    VoPoint ComputeMinimalSize() override;
    void AdaptSize() override;
    bool PreviewEvent(VoControl* child, const VoInputEvent& event) override;
    bool OnInputEvent(const VoInputEvent& event) override;
    VoCursor GetCursor(VoPoint point) const override;

protected:
    void LoadItems(const VoXMLItem& element) override;
    void SelectByInput(const VoInputEvent& event, int index) override;
    void PaintItemContent(VoDrawer& drawer, const VoRect& rectangle, int index) const override;

private:
    VoMenuItem* GetMenuItem(int index) const;
    /// Returns null if the item is disabled or has no submenu.
    VoMenu* GetEnabledSubmenu(int index) const;
    VoMenu* GetOpenSubmenu() const;
    VoMenu& GetRootMenu();
    int GetArrowWidth(const VoDrawer& drawer) const;

    void OpenNextTo(VoMenu* parent, VoControl* listener, const VoRect& anchor, VoAxis axis);
    void OpenSubmenu(int index);
    void CloseSubmenu();
    void ChooseSelected();
    void CloseWithResult(int result);
    void Cancel();
    bool IsInMenuChain(const VoControl* window);
    void OnKeyDown(const VoInputEvent& event);
    /// Returns whether there is an item in the next column, or in the previous column if `direction` is -1.
    bool HasHorizontalNeighbor(int direction) const;

    bool hasSubmenus_ = false;             ///< updated by `ComputeMinimalSize`
    bool isButtonHeldFromMenuBar_ = false; ///< the mouse button was pressed on a menu bar and is still held
    /// The area from which the menu was opened, in desktop coordinates. The menu ignores movements of the
    /// mouse until the mouse leaves this area. Then the area becomes empty.
    VoRect openerRect_;
    VoLink<VoMenuItem> chosenItem_;
    int chosenCommand_ = -1;
    VoLink<VoMenu> submenu_; ///< the most recently opened submenu; it may be closed already
    VoLink<VoMenu> parentMenu_;
    VoLink<VoControl> listener_;
};

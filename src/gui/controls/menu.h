#pragma once

#include "graphics/icons.h"
#include "gui/controls/list_box.h"

class VoMenu;

/// An entry of a menu: a command, or a submenu.
class VoMenuItem final : public VoListItem, public VoLinkTarget {
public:
    /// The command is what the menu answers.
    VoMenuItem(const VoContentDataRef& content, int command) : content_(content), command_(command) {}
    /// The text is a markup: names that users gave go in as a content. Texts stand below one another whether or
    /// not they have an icon.
    VoMenuItem(const VoString& text, std::optional<VoStdIcon> icon, int command);
    /// The description stands beside the text.
    VoMenuItem(const VoString& text, const VoString& description, std::optional<VoStdIcon> icon, int command);
    ~VoMenuItem() override;

    int GetCommand() const { return command_; }
    VoMenu* GetSubmenu() const { return submenu_.get(); }
    void SetSubmenu(std::unique_ptr<VoMenu> submenu);
    /// The item was chosen.
    VoNotifyEvent& GetChosenEvent() { return chosen_; }

    /// Menus keep no state of their items.
    VoString GetName() const override { return {}; }
    VoContentDataRef GetContent() const override { return content_; }

private:
    VoContentDataRef content_;
    int command_;
    std::unique_ptr<VoMenu> submenu_;
    VoNotifyEvent chosen_;
};

/// A list of entries in a window of its own, one of which can be chosen:
///
///     VoMenu menu;
///     menu.AddItem("Delete", VoStdIcon::kDelete, kDelete);
///     menu.ShowModal(&owner);
///     switch (menu.GetChosenCommand()) {…}
///
/// Whatever was there before may have ended meanwhile.
class VoMenu final : public VoListBox {
public:
    explicit VoMenu(VoControl* owner = nullptr, const VoString& name = {});
    ~VoMenu() override;

    template <class... Arguments>
    VoMenuItem& AddItem(Arguments&&... arguments) {
        return VoListBox::AddItem<VoMenuItem>(std::forward<Arguments>(arguments)...);
    }

    // Entries that can't be chosen: a line across the menu, and a title for what follows.
    void AddSeparator();
    void AddHeading(const VoString& text);

    /// Shows the menu at the mouse, or below an owner that is used by keyboard, and waits. 1 when a command was chosen,
    /// 2 when none was; -1 counts as none.
    int ShowModal(VoControl* owner) override;
    /// Shows the menu below a part of the desktop for a control that is told the result by an input event.
    void ShowFor(VoControl& listener, const VoRect& above);
    /// Null when nothing was chosen.
    VoMenuItem* GetChosenItem() const { return chosenItem_; }
    /// -1 when nothing was chosen.
    int GetChosenCommand() const { return chosenCommand_; }

    VoVector<VoControlRow> GetRows() const override;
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
    /// Null when the item can't open any.
    VoMenu* GetSubmenuOf(int index) const;
    VoMenu* GetOpenSubmenu() const;
    VoMenu& GetRoot();
    int GetArrowWidth(const VoDrawer& drawer) const;

    void Open(VoMenu* parent, VoControl* listener, const VoRect& beside, VoAxis axis);
    void OpenSubmenu(int index);
    void CloseSubmenu();
    void ChooseSelected();
    void End(int result);
    void Cancel();
    bool IsInChain(const VoControl* window);
    void PressKey(const VoInputEvent& event);
    /// Whether there is an item in the next column, or in the one before for a `direction` of -1.
    bool HasNeighbour(int direction) const;

    bool hasSubmenus_ = false;     ///< when it was measured
    bool isReachedByDrag_ = false; ///< with a button that was pressed elsewhere
    VoRect origin_;                ///< of the desktop: what opened the menu, until the mouse has left it
    VoLink<VoMenuItem> chosenItem_;
    int chosenCommand_ = -1;
    VoLink<VoMenu> submenu_; ///< the last one that was opened
    VoLink<VoMenu> parentMenu_;
    VoLink<VoControl> listener_;
};

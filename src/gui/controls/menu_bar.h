#pragma once

#include "gui/controls/menu.h"

#include <span>

/// An item of a menu bar. It opens a menu or, if it has no menu, acts as a command.
class VoMenuBarItem final : public VoObject {
public:
    explicit VoMenuBarItem(const VoContentDataRef& content, std::unique_ptr<VoMenu> menu = nullptr);
    /// Creates an item for a menu that the caller owns. If the caller destroys the menu, the item becomes a
    /// command.
    VoMenuBarItem(const VoContentDataRef& content, VoMenu& menu);
    ~VoMenuBarItem() override;

    const VoContentData& GetContent() const { return *content_; }
    VoMenu* GetMenu() const { return menu_; }
    /// Posted when the user clicks an item without a menu.
    VoNotifyEvent& GetClickEvent() { return clickEvent_; }

    bool isEnabled = true;

private:
    VoContentDataRef content_;
    std::unique_ptr<VoMenu> ownMenu_;
    VoLink<VoMenu> menu_;
    VoNotifyEvent clickEvent_;
};

/// The parameters of the event that a menu bar posts when the user chooses a command.
struct VoOnMenuParams {
    VoEventTarget* dispatcher = nullptr;
    VoObject* sender = nullptr;
    VoMenuBarItem* entry = nullptr;
    VoMenuItem* item = nullptr; ///< null if the user clicked an item without a menu

    bool RefersTo(const VoObject& object) const {
        return sender == &object || entry == &object || item == &object;
    }
};

/// The space on the left and right of the content of a menu bar item, and the width by which adjacent items
/// overlap. All values are in pixels.
struct VoMenuBarItemSpacing {
    int left = 0;
    int right = 0;
    int overlap = 0;
};
/// Returns the horizontal range of an item in pixels. The first item starts at 0.
VoRange VoGetMenuBarItemColumns(std::span<const int> contentWidths, int index,
                                const VoMenuBarItemSpacing& spacing);

/// A menu bar: a row of items that open menus.
class VoMenuBar final : public VoControl {
public:
    explicit VoMenuBar(VoControl* parent, const VoString& name = {});

    /// Creates an item at the end of the menu bar. The arguments are those of a `VoMenuBarItem` constructor.
    template <class... Arguments>
    VoMenuBarItem& AddItem(Arguments&&... arguments) {
        const VoGuiLock lock;
        items_.push_back(std::make_unique<VoMenuBarItem>(std::forward<Arguments>(arguments)...));
        return *items_.back();
    }
    VoMenuBarItem& GetItem(int index) const { return *items_[index]; }

    /// Returns -1 if no item is selected.
    int GetSelectedIndex() const { return selectedIndex_; }
    /// Highlights an item, or none if `index` is -1. If a menu of the bar is open, it is replaced by the menu
    /// of this item.
    void SelectItem(int index);
    VoRect GetItemRect(int index) const;
    VoEvent<VoOnMenuParams>& GetMenuEvent() { return menuEvent_; }

    VoVector<VoControlRow> GetVisibleRows() const override;
    void PaintContent(VoDrawer& drawer) const override;
    VoPoint ComputeMinimalSize() override;
    void Layout() override;
    bool OnInputEvent(const VoInputEvent& event) override;
    bool OnBorderMouseDown(const VoInputEvent& event) override;
    VoCursor GetCursor(VoPoint point) const override;
    void LoadXmlAttributes(const VoXMLItem& element) override;

private:
    int GetItemCount() const { return static_cast<int>(items_.size()); }
    VoMenuBarItemSpacing GetItemSpacing() const;
    VoPoint MeasureItems();
    int HitTest(int x) const;
    /// Returns null if the item is disabled or has no menu.
    VoMenu* GetEnabledMenu(int index) const;
    void PaintItem(VoDrawer& drawer, int index) const;

    void OnMousePressOrMove(const VoInputEvent& event);
    bool TriggerCommand(int index);
    bool OnKeyDown(std::uint32_t key);
    void OpenMenu(int index);
    void CloseMenuWithResult(int result);
    void CloseMenus();

    VoVector<std::unique_ptr<VoMenuBarItem>> items_;
    VoVector<int> contentWidths_; ///< updated by `MeasureItems`
    int selectedIndex_ = -1;
    bool opensSelectedMenu_ = false; ///< set by a click or Enter; selecting an item then opens its menu
    VoEvent<VoOnMenuParams> menuEvent_;
};

#pragma once

#include "gui/controls/menu.h"

#include <span>

/// An entry of a menu bar. Without a menu it is a command of its own.
class VoMenuBarItem final : public VoObject {
public:
    explicit VoMenuBarItem(const VoContentDataRef& content, std::unique_ptr<VoMenu> menu = nullptr);
    /// Shows a menu of somebody else, for as long as there is one.
    VoMenuBarItem(const VoContentDataRef& content, VoMenu& menu);
    ~VoMenuBarItem() override;

    const VoContentData& GetContent() const { return *content_; }
    VoMenu* GetMenu() const { return menu_; }
    /// An entry without a menu was clicked.
    VoNotifyEvent& GetClickEvent() { return clicked_; }

    bool isEnabled = true;

private:
    VoContentDataRef content_;
    std::unique_ptr<VoMenu> ownMenu_;
    VoLink<VoMenu> menu_;
    VoNotifyEvent clicked_;
};

/// Something was chosen from a menu bar.
struct VoOnMenuParams {
    VoEventTarget* dispatcher = nullptr;
    VoObject* sender = nullptr;
    VoMenuBarItem* entry = nullptr;
    VoMenuItem* item = nullptr; ///< null when the entry itself was clicked

    bool Names(const VoObject& object) const {
        return sender == &object || entry == &object || item == &object;
    }
};

/// Pixels around what an entry shows. Neighbours overlap.
struct VoEntrySpace {
    int left = 0;
    int right = 0;
    int overlap = 0;
};
/// The columns of an entry, if the first begins at 0. `widths` are those of what the entries show.
VoRange VoPlaceEntry(std::span<const int> widths, int index, const VoEntrySpace& space);

/// A row of entries that open menus.
class VoMenuBar final : public VoControl {
public:
    explicit VoMenuBar(VoControl* parent, const VoString& name = {});

    /// Makes an entry at the end: `bar.AddItem(content, std::move(menu))`.
    template <class... Arguments>
    VoMenuBarItem& AddItem(Arguments&&... arguments) {
        const VoGuiLock lock;
        items_.push_back(std::make_unique<VoMenuBarItem>(std::forward<Arguments>(arguments)...));
        return *items_.back();
    }
    VoMenuBarItem& GetItem(int index) const { return *items_[index]; }

    /// -1 for none.
    int GetSelected() const { return selected_; }
    /// Highlights an entry and, if one is open, shows its menu instead.
    void SelectItem(int index);
    VoRect GetItemRect(int index) const;
    VoEvent<VoOnMenuParams>& GetMenuEvent() { return chosen_; }

    VoVector<VoControlRow> GetRows() const override;
    void PaintContent(VoDrawer& drawer) const override;
    VoPoint ComputeMinimalSize() override;
    void Layout() override;
    bool OnInputEvent(const VoInputEvent& event) override;
    bool OnBorderMouseDown(const VoInputEvent& event) override;
    VoCursor GetCursor(VoPoint point) const override;
    void LoadXmlAttributes(const VoXMLItem& element) override;

private:
    int GetItemCount() const { return static_cast<int>(items_.size()); }
    VoEntrySpace GetEntrySpace() const;
    VoPoint MeasureItems();
    int HitTest(int x) const;
    /// Null when the entry can't open any.
    VoMenu* GetMenuOf(int index) const;
    void PaintItem(VoDrawer& drawer, int index) const;

    void PressOrMove(const VoInputEvent& event);
    bool ChooseEntry(int index);
    bool PressKey(std::uint32_t key);
    void OpenMenu(int index);
    void EndMenu(int result);
    void LeaveMenus();

    VoVector<std::unique_ptr<VoMenuBarItem>> items_;
    VoVector<int> widths_; ///< of what the entries show, when they were measured
    int selected_ = -1;
    bool opensMenus_ = false; ///< whenever an entry is selected
    VoEvent<VoOnMenuParams> chosen_;
};

#pragma once

#include "graphics/style_metric.h"
#include "gui/control/control.h"
#include "gui/controls/list_geometry.h"
#include "gui/controls/list_item.h"
#include "gui/controls/list_selection.h"
#include "gui/controls/scroll_bar.h"

/// Options of a list. Changes take effect with the next layout or input event.
struct VoListOptions {
    bool isMultiSelect = false;
    bool selectsOnHover = false;
    bool hasCheckBoxes = false;
    bool areItemsMovable = false;     ///< the user can change the order by dragging items
    bool computesColumnCount = false; ///< the list has as many columns as fit into its width
    bool skipsDisabledItems = false;  ///< the mouse can't select disabled items
    int minimalRowCount = 2;
};

/// A list whose items are arranged in one or more columns. The user can select one item or, with
/// `VoListOptions::isMultiSelect`, several items.
class VoListBox : public VoControl {
public:
    explicit VoListBox(VoControl* parent, const VoString& name = {});

    VoListOptions& GetListOptions() { return listOptions_; }
    const VoListOptions& GetListOptions() const { return listOptions_; }

    int GetItemCount() const { return static_cast<int>(items_.size()); }
    VoListItem& GetItem(int index) const;
    /// Creates an item at the end of the list, for example `list.AddItem<VoListBoxItem>(content)`.
    template <class Item, class... Arguments>
    Item& AddItem(Arguments&&... arguments) {
        auto item = std::make_unique<Item>(std::forward<Arguments>(arguments)...);
        Item& result = *item;
        AppendItem(std::move(item));
        return result;
    }
    void AppendItem(std::unique_ptr<VoListItem> item);
    using ItemFactory = std::function<std::unique_ptr<VoListItem>(int index)>;
    /// Replaces all items by `count` new items. Each item is created when it is needed for the first time, so
    /// that even a very long list appears immediately.
    void SetItems(int count, ItemFactory createItem);
    void ClearItems() { SetItems(0, {}); }
    void RemoveItemAt(int index);
    /// Returns the index of the first item with this name, or -1.
    virtual int FindItem(const VoString& name) const;

    // Selection. These functions do nothing if an index is invalid.

    /// Returns the index of the current item, which is the item that the keyboard acts on. In a list with
    /// single selection, the current item is also the selected item.
    int GetSelectedIndex() const { return selection_.GetCurrentIndex(); }
    /// Returns the current item, or null if the list is empty.
    VoListItem* GetSelectedItem() const;
    void SetSelected(int index, VoNotify notify);
    /// Returns whether an item is selected. Only works in lists with multiple selection.
    bool IsItemSelected(int index) const;
    void SetItemSelected(int index, bool isSelected, VoNotify notify);
    void SelectAll(bool isSelected, VoNotify notify);
    /// Returns the index of the first selected item, or -1. Only works in lists with multiple selection.
    int GetFirstSelected() const { return selection_.GetFirstSelected(); }

    void SetItemCheck(int index, VoCheckBoxState check, VoNotify notify);
    /// Toggles the check box of an item. If the item is part of a multiple selection, the check boxes of all
    /// selected items get the same new state.
    void ToggleItemCheck(int index, VoNotify notify);
    /// Sets the check boxes of all selected items that are enabled. Only works in lists with multiple
    /// selection.
    void SetCheckOfSelected(VoCheckBoxState check, VoNotify notify);

    int GetItemHeight() const { return geometry_.GetItemHeight(); }
    /// With a height of 0, each item is as high as its content.
    void SetItemHeight(int height);
    void SetColumnCount(int count);
    void SetColumnWidth(int width);
    int GetColumnCount() const { return geometry_.GetColumnCount(); }

    int GetFirstVisible() const { return geometry_.GetFirstVisibleIndex(); }
    /// Scrolls the item to the top, or as far up as possible if it is near the end of the list.
    void SetFirstVisible(int index);
    /// Scrolls only as far as necessary to show the whole item.
    void EnsureVisible(int index);
    /// Returns the index of the item nearest to the point, or -1 if the list is empty.
    int HitTest(VoPoint point) const { return geometry_.FindNearestItem(point); }
    /// Returns an empty rectangle if the item isn't visible.
    VoRect GetItemRect(int index) const { return geometry_.GetItemRect(index); }
    VoRect GetCheckBoxRect(int index) const { return GetCheckBoxRect(GetItemRect(index)); }
    void RepaintItem(int index) { RepaintRect(GetItemRect(index)); }

    VoNotifyEvent& GetSelectionEvent() { return selectionChangedEvent_; }
    VoItemEvent<VoListItem*>& GetCheckEvent() { return itemCheckedEvent_; }
    VoNotifyEvent& GetScrollEvent() { return scrolledEvent_; }
    /// Posted when the user has dragged items to other positions.
    VoNotifyEvent& GetReorderEvent() { return reorderedEvent_; }

    VoVector<VoControlRow> GetVisibleRows() const override;
    void PaintContent(VoDrawer& drawer) const override;
    void Layout() override;
    void Invalidate() override;
    VoPoint ComputeMinimalSize() override;
    std::uint8_t GetPlasticity() const override { return kVoStretchBoth; }
    bool OnInputEvent(const VoInputEvent& event) override;
    VoCursor GetCursor(VoPoint point) const override;
    void GetHelpText(VoXMLItem& hint) const override;
    bool HasOwnHelp() const override { return true; }

    void LoadXmlAttributes(const VoXMLItem& element) override;
    bool SaveState(VoXMLItem& state) const override;
    void LoadState(const VoXMLItem& state) override;

protected:
    /// The space on each side of a check box, in pixels.
    static constexpr int kCheckBoxSpace = 4;
    /// Returns the width of the space at each end of a row. The style can draw the row's border there.
    int GetRowBorderWidth() const { return GetStyle().GetMetric(VoStyleMetric::kContentBorderX); }
    /// Returns the width that a check box needs in a row, including the space around it.
    int GetCheckBoxColumnWidth() const {
        return GetRowBorderWidth() + GetStyle().GetMetric(VoStyleMetric::kListBoxItemCheckBoxSize) +
               2 * kCheckBoxSpace;
    }

    /// Returns null if the item hasn't been created yet.
    VoListItem* GetItemIfCreated(int index) const { return items_[index].get(); }
    /// Replaces the items like `SetItems`, but keeps existing items with their selection, check boxes and
    /// pending events. `oldIndices` contains the previous index of each item, or -1 for a new item.
    void RearrangeItems(const VoVector<int>& oldIndices, ItemFactory createItem);
    /// Creates the items from an XML description. Derived classes that get their items in another way
    /// override this function to do nothing.
    virtual void LoadItems(const VoXMLItem& element);
    /// Called when the user selects an item with the mouse, the wheel or a key, and when the mouse is
    /// released over the selected item. `index` is invalid if a key or the wheel would move beyond the ends
    /// of the list.
    virtual void SelectByInput(const VoInputEvent& event, int index);
    virtual void PaintItemContent(VoDrawer& drawer, const VoRect& rectangle, int index) const;
    VoScrollBar& GetScrollBar() { return scrollBar_; }

private:
    struct Members;

    bool IsLaidOut() const { return !geometry_.GetArea().IsEmpty(); }
    bool IsValidIndex(int index) const { return index >= 0 && index < GetItemCount(); }
    bool HasVisibleCheckBox(const VoListItem& item) const {
        return listOptions_.hasCheckBoxes && item.hasCheckBox;
    }
    VoRowState GetRowState(int index) const;
    VoRect GetCheckBoxRect(const VoRect& item) const;
    int MeasureItemHeight(int index) const;
    void PaintItem(VoDrawer& drawer, const VoRect& rectangle, int index) const;
    void UpdateScrollBar();
    void FireEvent(VoNotifyEvent& event, VoNotify notify);
    template <class Scroll>
    void ScrollAndNotify(Scroll scroll);

    void OnMousePress(const VoInputEvent& event);
    void DragSelectedItemsTo(int index);
    void MoveItem(int from, int to);
    bool OnKeyDown(const VoInputEvent& event);
    int GetVerticalIndexStep() const;
    int GetHorizontalNeighbor(int direction) const;
    void CreateAllItems();

    VoListOptions listOptions_;
    mutable VoVector<std::unique_ptr<VoListItem>> items_; ///< an item is null until it is needed
    ItemFactory createItem_;
    VoListSelection selection_;
    VoListGeometry geometry_{[this](int index) { return MeasureItemHeight(index); }};
    bool isItemPressed_ = false; ///< the mouse was pressed on an item and not released yet
    /// The point where the mouse was pressed. It is cleared when a drag moves an item. A drag only starts
    /// when the mouse has moved away from this point. Otherwise a click that scrolls the list could also move
    /// an item.
    std::optional<VoPoint> dragStart_;
    VoScrollBar& scrollBar_;

    VoNotifyEvent selectionChangedEvent_;
    VoItemEvent<VoListItem*> itemCheckedEvent_;
    VoNotifyEvent scrolledEvent_;
    VoNotifyEvent reorderedEvent_;
};

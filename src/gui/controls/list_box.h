#pragma once

#include "graphics/style_metric.h"
#include "gui/control/control.h"
#include "gui/controls/list_geometry.h"
#include "gui/controls/list_item.h"
#include "gui/controls/list_selection.h"
#include "gui/controls/scroll_bar.h"

/// Settings of a list that take effect with its next layout or input.
struct VoListOptions {
    bool isMultiSelect = false;
    bool selectsOnMove = false; ///< the item under the mouse becomes the selected one
    bool hasItemChecks = false;
    bool isItemMovable = false; ///< by dragging
    bool fitsColumns = false;   ///< as many as there is room for
    bool skipsDisabled = false; ///< the mouse can't select disabled items
    int minimalRowCount = 2;
};

/// Shows items in rows, in one column or several, and lets one or more of them be selected.
class VoListBox : public VoControl {
public:
    explicit VoListBox(VoControl* parent, const VoString& name = {});

    VoListOptions& ListOptions() { return listOptions_; }
    const VoListOptions& ListOptions() const { return listOptions_; }

    int GetItemCount() const { return static_cast<int>(items_.size()); }
    VoListItem& GetItem(int index) const;
    /// Makes an item at the end of the others: `list.AddItem<VoListBoxItem>(content)`.
    template <class Item, class... Arguments>
    Item& AddItem(Arguments&&... arguments) {
        auto item = std::make_unique<Item>(std::forward<Arguments>(arguments)...);
        Item& result = *item;
        AppendItem(std::move(item));
        return result;
    }
    void AppendItem(std::unique_ptr<VoListItem> item);
    using MakeItem = std::function<std::unique_ptr<VoListItem>(int index)>;
    /// Replaces all items by so many others, each of which is made when it is needed for the first time.
    /// However many there are, the list opens at once.
    void SetItems(int count, MakeItem make);
    void ClearItems() { SetItems(0, {}); }
    void RemoveItemAt(int index);
    /// The first one of that name, or -1.
    virtual int FindItem(const VoString& name) const;

    // Indices of items that there aren't change nothing.
    /// The item that keys work on, in a list that selects one at a time the selected one.
    int GetSelected() const { return selection_.GetCurrent(); }
    /// Null only in an empty list.
    VoListItem* GetSelectedItem() const;
    void SetSelected(int index, VoNotify notify);
    /// In a list of several choices.
    bool IsItemSelected(int index) const;
    void SetItemSelected(int index, bool isSelected, VoNotify notify);
    void SelectAll(bool isSelected, VoNotify notify);
    /// -1 when no item is selected.
    int GetFirstSelected() const { return selection_.GetFirstMarked(); }

    void SetItemCheck(int index, VoCheckBoxState check, VoNotify notify);
    /// Checks an item or no longer does and, if it is selected among several, treats all those alike.
    void ToggleItemCheck(int index, VoNotify notify);
    /// Of all selected items of several that are enabled.
    void SetCheckOfSelected(VoCheckBoxState check, VoNotify notify);

    int GetItemHeight() const { return geometry_.GetItemHeight(); }
    /// 0: each item is as high as its content.
    void SetItemHeight(int height);
    void SetColumnCount(int count);
    void SetColumnWidth(int width);
    int GetColumnCount() const { return geometry_.GetColumnCount(); }

    int GetFirstVisible() const { return geometry_.GetFirst(); }
    /// Scrolls to the item, unless that would leave the end of the list empty.
    void SetFirstVisible(int index);
    /// Scrolls no further than needed.
    void EnsureVisible(int index);
    /// The nearest item; -1 when there are none.
    int HitTest(VoPoint point) const { return geometry_.GetIndexAt(point); }
    /// Empty for an item out of view.
    VoRect GetItemRect(int index) const { return geometry_.GetItemRect(index); }
    VoRect GetCheckBoxRect(int index) const { return GetCheckBoxRect(GetItemRect(index)); }
    void RepaintItem(int index) { RepaintRect(GetItemRect(index)); }

    VoNotifyEvent& GetSelectionEvent() { return selectionChanged_; }
    VoItemEvent<VoListItem*>& GetCheckEvent() { return itemChecked_; }
    VoNotifyEvent& GetScrollEvent() { return scrolled_; }
    /// Items were dragged to other places.
    VoNotifyEvent& GetReorderEvent() { return reordered_; }

    VoVector<VoControlRow> GetRows() const override;
    void PaintContent(VoDrawer& drawer) const override;
    void Layout() override;
    void Invalidate() override;
    VoPoint ComputeMinimalSize() override;
    std::uint8_t GetPlasticity() const override { return kVoPlasticBoth; }
    bool OnInputEvent(const VoInputEvent& event) override;
    VoCursor GetCursor(VoPoint point) const override;
    void GetHelpText(VoXMLItem& hint) const override;
    bool HasOwnHelp() const override { return true; }

    void LoadXmlAttributes(const VoXMLItem& element) override;
    bool SaveState(VoXMLItem& state) const override;
    void LoadState(const VoXMLItem& state) override;

protected:
    /// Pixels beside check boxes.
    static constexpr int kCheckBoxSpace = 4;
    /// Pixels at the edges of a row, where the style marks it.
    int GetMarkSpace() const { return GetStyle().GetMetric(VoStyleMetric::kContentBorderX); }
    /// What a check box takes from the width of a row.
    int GetCheckBoxRoom() const {
        return GetMarkSpace() + GetStyle().GetMetric(VoStyleMetric::kListBoxItemCheckBoxSize) +
               2 * kCheckBoxSpace;
    }

    /// Null as long as nobody has needed the item.
    VoListItem* GetMadeItem(int index) const { return items_[index].get(); }
    /// The same as `SetItems` where some were there before: `origins` tells for each its old place, or -1 for a new
    /// one. They stay selected and checked, and what was posted about them is still heard.
    void RearrangeItems(const VoVector<int>& origins, MakeItem make);
    /// Makes the items that a description names. Lists whose items come from elsewhere have none to read.
    virtual void LoadItems(const VoXMLItem& element);
    /// A click, release or key chose an item. There may be none at that index.
    virtual void SelectByInput(const VoInputEvent& event, int index);
    virtual void PaintItemContent(VoDrawer& drawer, const VoRect& rectangle, int index) const;
    VoScrollBar& GetScrollBar() { return scrollBar_; }

private:
    struct Members;

    bool IsLaidOut() const { return !geometry_.GetArea().IsEmpty(); }
    bool HasItem(int index) const { return index >= 0 && index < GetItemCount(); }
    bool ShowsCheckBox(const VoListItem& item) const {
        return listOptions_.hasItemChecks && item.hasCheckBox;
    }
    VoRowState GetRowState(int index) const;
    VoRect GetCheckBoxRect(const VoRect& item) const;
    int MeasureItem(int index) const;
    void PaintItem(VoDrawer& drawer, const VoRect& rectangle, int index) const;
    void UpdateScrollBar();
    void Notify(VoNotifyEvent& event, VoNotify notify);
    template <class Scroll>
    void ScrollBy(Scroll scroll);

    void Press(const VoInputEvent& event);
    void DragSelectedTo(int index);
    void MoveItem(int from, int to);
    bool PressKey(const VoInputEvent& event);
    int GetRowStep() const;
    int GetNeighbour(int direction) const;
    void MakeAllItems();

    VoListOptions listOptions_;
    mutable VoVector<std::unique_ptr<VoListItem>> items_; ///< null until it is needed
    MakeItem makeItem_;
    VoListSelection selection_;
    VoListGeometry geometry_{[this](int index) { return MeasureItem(index); }};
    bool isPressed_ = false; ///< the mouse was, on an item
    /// Where, until an item moves. A hand that trembles there drags nothing, also when the click has scrolled the list.
    std::optional<VoPoint> pressedAt_;
    VoScrollBar& scrollBar_;

    VoNotifyEvent selectionChanged_;
    VoItemEvent<VoListItem*> itemChecked_;
    VoNotifyEvent scrolled_;
    VoNotifyEvent reordered_;
};

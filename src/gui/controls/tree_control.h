#pragma once

#include "gui/control/control.h"
#include "gui/controls/scroll_bar.h"
#include "gui/controls/tree_item.h"

/// The positions of the parts of a tree row, in pixels.
struct VoTreeRowLayout {
    VoRange expanderHitRange; ///< a click here opens or closes the item
    VoRange checkBoxHitRange; ///< a click here toggles the check box
    VoPoint lineJunction;     ///< the point where the vertical and the horizontal line meet
    int lineEndX = 0;
    VoRect expanderRect;
    VoRect checkBoxRect; ///< empty if the item has no check box
    int contentLeft = 0;
};
/// Computes the positions of the parts of a row. The lines and the expander are one indentation step to the
/// left of the content. Without a check box, `checkBoxSize` is 0.
VoTreeRowLayout VoLayOutTreeRow(const VoRect& row, int indentLevel, int checkBoxSize, VoStyle& style);

/// A tree of items. An item has a row if all its ancestors are open.
class VoTreeControl : public VoControl {
public:
    explicit VoTreeControl(VoControl* parent, const VoString& name = {});

    VoTreeItem* GetRoot() const { return root_.get(); }
    /// Replaces all items. If `root` is null, the tree becomes empty.
    void SetRoot(std::unique_ptr<VoTreeItem> root);
    /// Removes an item with its descendants. If one of these items was selected, selects the row above
    /// `item`.
    void RemoveItem(VoTreeItem& item, VoNotify notify);

    /// Returns null if the tree has no rows. If the selected item was destroyed without `RemoveItem`, returns
    /// null until the next `Invalidate` or `Layout` selects the first row.
    VoTreeItem* GetSelectedItem() const { return selectedItem_; }
    void SetSelected(VoTreeItem* item, VoNotify notify);
    /// Opens or closes all ancestors of an item.
    void SetItemsOpen(VoTreeItem& item, bool isOpen);
    /// Scrolls only as far as necessary to show the whole row.
    void EnsureVisible(VoTreeItem& item);
    /// Scrolls the item to the top, or as far up as possible if it is near the end of the tree. Opens its
    /// ancestors if necessary.
    void SetFirstVisible(VoTreeItem* item);
    void ToggleOpen(VoTreeItem& item);
    void ToggleCheck(VoTreeItem& item);
    /// Must be called when the content of an item has changed.
    void RepaintItem(const VoTreeItem* item);

    int GetItemHeight() const { return itemHeight_; }
    void SetItemHeight(int height);
    void SetRootVisible(bool isVisible);
    void SetHasCheckBoxes(bool hasCheckBoxes);
    /// Sets how many rows are always visible. This determines the minimal height of the control.
    void SetMinimalRowCount(int count) { minimalRowCount_ = count; }

    VoNotifyEvent& GetSelectionEvent() { return selectionChangedEvent_; }
    /// Posted when the user clicks the item that is already selected.
    VoNotifyEvent& GetSelectedItemClickEvent() { return selectedItemClickedEvent_; }
    VoNotifyEvent& GetScrollEvent() { return scrolledEvent_; }
    VoItemEvent<VoTreeItem*>& GetCheckEvent() { return itemCheckedEvent_; }
    /// Posted when the user or `ToggleOpen` opens or closes an item.
    VoItemEvent<VoTreeItem*>& GetOpenEvent() { return itemOpenedEvent_; }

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
    /// Creates the items from an XML description. Derived classes that get their items in another way
    /// override this function to do nothing.
    virtual void LoadItems(const VoXMLItem& element);

private:
    struct Members;
    enum class RowPart { kRow, kCheckBox, kExpander };
    struct HitTestResult {
        VoTreeItem* item = nullptr;
        RowPart part = RowPart::kRow;
    };

    VoTreeRows GetTreeRows() const { return {root_.get(), showsRoot_}; }
    VoTreeItem* GetFirstVisible() const {
        return firstVisible_ ? firstVisible_.Get() : GetTreeRows().GetFirstRow();
    }
    /// Calls `visit(item, row)` for each row that is at least partly visible, until `visit` returns false.
    template <class Visit>
    void ForEachVisibleRow(Visit visit) const;
    bool HasVisibleCheckBox(const VoTreeItem& item) const { return hasCheckBoxes_ && item.hasCheckBox; }
    VoRowState GetRowState(const VoTreeItem& item) const;
    VoTreeRowLayout LayOutRow(const VoTreeItem& item, const VoRect& row) const;
    HitTestResult HitTest(VoPoint point) const;
    void PaintRow(VoDrawer& drawer, VoTreeItem& item, const VoRect& row) const;
    void PaintLines(VoDrawer& drawer, const VoTreeItem& item, const VoRect& row,
                    const VoTreeRowLayout& layout) const;

    void UpdateRows();
    void OnMousePress(const VoInputEvent& event);
    bool OnKeyDown(const VoInputEvent& event);
    /// Does nothing if `item` is null.
    void SelectAndScrollTo(VoTreeItem* item);
    void MoveSelectionByPage(VoTreeItem* (VoTreeRows::*getNextRow)(VoTreeItem&) const);

    void SaveItemState(const VoTreeItem& item, VoXMLItem& state) const;
    bool HasStateToSave(const VoTreeItem& item) const;
    void LoadItemState(VoTreeItem& item, const VoXMLItem& state);

    std::unique_ptr<VoTreeItem> root_;
    VoLink<VoTreeItem> selectedItem_;
    VoLink<VoTreeItem> firstVisible_; ///< null means the first row
    int visibleRowCount_ = 1;         ///< the number of rows that fit completely
    int itemHeight_;
    int minimalRowCount_ = 2;
    bool showsRoot_ = true;
    bool hasCheckBoxes_ = false;
    VoScrollBar& scrollBar_;
    VoNotifyEvent selectionChangedEvent_;
    VoNotifyEvent selectedItemClickedEvent_;
    VoNotifyEvent scrolledEvent_;
    VoItemEvent<VoTreeItem*> itemCheckedEvent_;
    VoItemEvent<VoTreeItem*> itemOpenedEvent_;
};

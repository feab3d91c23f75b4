#pragma once

#include "gui/control/control.h"
#include "gui/controls/scroll_bar.h"
#include "gui/controls/tree_item.h"

/// Where the parts of a tree's row lie, in pixels.
struct VoTreeRowLayout {
    VoRange expanderColumns; ///< all that opens and closes the item
    VoRange checkBoxColumns; ///< all that checks it
    VoPoint lines;           ///< where those of the item meet
    int lineEnd = 0;         ///< of the one that leads to the item
    VoRect expander;
    VoRect checkBox; ///< empty for an item without one
    int content = 0; ///< left edge of what the item shows
};
/// `column`: indentation steps; the item's lines run in the one before it. `checkBoxSize`: 0 for none.
VoTreeRowLayout VoLayOutTreeRow(const VoRect& row, int column, int checkBoxSize, VoStyle& style);

/// Shows items below one another, each with a row for as long as those above it are open.
class VoTreeControl : public VoControl {
public:
    explicit VoTreeControl(VoControl* parent, const VoString& name = {});

    VoTreeItem* GetRoot() const { return root_.get(); }
    /// Null empties the tree.
    void SetRoot(std::unique_ptr<VoTreeItem> root);
    /// Its parent or the item above gets the selection, if it was inside.
    void RemoveItem(VoTreeItem& item, VoNotify notify);

    /// Null only for a tree without rows, or until the next layout.
    VoTreeItem* GetSelected() const { return selected_; }
    void SetSelected(VoTreeItem* item, VoNotify notify);
    /// Opens or closes everything above an item.
    void SetItemsOpen(VoTreeItem& item, bool isOpen);
    /// Scrolls no further than needed.
    void EnsureVisible(VoTreeItem& item);
    /// Scrolls the item to the top, unless that would leave the end of the tree empty.
    void SetFirstVisible(VoTreeItem* item);
    void ToggleOpen(VoTreeItem& item);
    void ToggleCheck(VoTreeItem& item);
    /// What the item shows has changed.
    void RepaintItem(const VoTreeItem* item);

    int GetItemHeight() const { return itemHeight_; }
    void SetItemHeight(int height);
    void SetShowRoot(bool showsRoot);
    void SetItemChecks(bool hasItemChecks);
    /// So many rows always have room.
    void SetMinimalRowCount(int count) { minimalRowCount_ = count; }

    VoNotifyEvent& GetSelectionEvent() { return selectionChanged_; }
    /// The selected item was clicked again.
    VoNotifyEvent& GetReselectionEvent() { return reselected_; }
    VoNotifyEvent& GetScrollEvent() { return scrolled_; }
    VoItemEvent<VoTreeItem*>& GetCheckEvent() { return itemChecked_; }
    /// An item was opened or closed.
    VoItemEvent<VoTreeItem*>& GetOpenEvent() { return itemOpened_; }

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
    /// Makes the tree that a description shows. Trees whose items come from elsewhere have none to read.
    virtual void LoadItems(const VoXMLItem& element);

private:
    struct Members;
    enum class Part { kRow, kCheckBox, kExpander };
    struct Hit {
        VoTreeItem* item = nullptr;
        Part part = Part::kRow;
    };

    VoTreeRows GetTreeRows() const { return {root_.get(), showsRoot_}; }
    VoTreeItem* GetFirstVisible() const {
        return firstVisible_ ? firstVisible_.Get() : GetTreeRows().GetFirst();
    }
    /// Calls `visit(item, row)` for every row in view, whole or in part, until it answers false.
    template <class Visit>
    void ForEachVisibleRow(Visit visit) const;
    bool ShowsCheckBox(const VoTreeItem& item) const { return hasItemChecks_ && item.hasCheckBox; }
    VoRowState GetRowState(const VoTreeItem& item) const;
    VoTreeRowLayout LayOutRow(const VoTreeItem& item, const VoRect& row) const;
    Hit HitTest(VoPoint point) const;
    void PaintRow(VoDrawer& drawer, VoTreeItem& item, const VoRect& row) const;
    void PaintLines(VoDrawer& drawer, const VoTreeItem& item, const VoRect& row,
                    const VoTreeRowLayout& parts) const;

    void UpdateRows();
    void Press(const VoInputEvent& event);
    bool PressKey(const VoInputEvent& event);
    /// Null leaves all as it is.
    void SelectByHand(VoTreeItem* item);
    void SelectPage(VoTreeItem* (VoTreeRows::*step)(VoTreeItem&) const);

    void SaveItemState(const VoTreeItem& item, VoXMLItem& state) const;
    bool HasStateToSave(const VoTreeItem& item) const;
    void LoadItemState(VoTreeItem& item, const VoXMLItem& state);

    std::unique_ptr<VoTreeItem> root_;
    VoLink<VoTreeItem> selected_;
    VoLink<VoTreeItem> firstVisible_; ///< null: the first row
    int visibleRowCount_ = 1;         ///< that fit as a whole
    int itemHeight_;
    int minimalRowCount_ = 2;
    bool showsRoot_ = true;
    bool hasItemChecks_ = false;
    VoScrollBar& scrollBar_;
    VoNotifyEvent selectionChanged_;
    VoNotifyEvent reselected_;
    VoNotifyEvent scrolled_;
    VoItemEvent<VoTreeItem*> itemChecked_;
    VoItemEvent<VoTreeItem*> itemOpened_;
};

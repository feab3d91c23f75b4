#pragma once

#include "core/memory/link.h"
#include "data/xml/item.h"
#include "graphics/drawer.h"
#include "gui/controls/list_item.h"

/// A tree item, which owns its child items. Derived classes can create the children on demand.
class VoTreeItem : public VoListItem, public VoLinkTarget {
public:
    VoTreeItem() = default;
    ~VoTreeItem() override;
    VoTreeItem(const VoTreeItem&) = delete;
    VoTreeItem& operator=(const VoTreeItem&) = delete;

    /// Creates the children, if the derived class creates them on demand and hasn't done so yet.
    virtual void CreateChildrenIfNeeded() {}
    /// Returns whether the item has children, without creating them.
    virtual bool HasChildren() const { return !children_.empty(); }
    /// Called when the item is closed. Derived classes may delete children that they can create again.
    virtual void ReleaseChildren() {}

    VoTreeItem* GetParent() const { return parent_; }
    /// Returns 0 for the root.
    int GetDepth() const;
    bool IsDescendantOf(const VoTreeItem& other) const;
    /// Returns only the children that have been created.
    const VoVector<std::unique_ptr<VoTreeItem>>& GetChildren() const { return children_; }
    /// Returns null if there is no next sibling.
    VoTreeItem* GetNextSibling() const { return GetSibling(1); }
    VoTreeItem* GetPreviousSibling() const { return GetSibling(-1); }
    /// Returns the child with exactly this name. If it doesn't exist, returns a child whose name differs
    /// only in case and accents, or null.
    virtual VoTreeItem* FindChild(const VoString& name);

    VoTreeItem& AppendChild(std::unique_ptr<VoTreeItem> child);
    void RemoveChild(VoTreeItem& child);

    bool isOpen = false;

protected:
    void ClearChildren() { children_.clear(); }
    /// Replaces the children by those of `other`. Existing children whose names also occur in `other` stay,
    /// with all their descendants.
    void UpdateChildrenFrom(VoTreeItem& other);

private:
    VoTreeItem* GetSibling(int offset) const;
    void UpdateChildIndices(std::size_t first);

    VoTreeItem* parent_ = nullptr;
    std::size_t index_ = 0; ///< position among the parent's children
    VoVector<std::unique_ptr<VoTreeItem>> children_;
};

/// A tree item that displays text, an image or both. Trees create items of this type from XML descriptions.
class VoTreeControlItem final : public VoTreeItem {
public:
    explicit VoTreeControlItem(
        const VoContentDataRef& content = VoContentDataRef({.textFlags = kVoTextMiddle | kVoTextSingleLine,
                                                            .alignment = VoAlignment::kLeftCenter}))
        : content_(content) {
        isOpen = true;
    }

    VoString GetName() const override { return content_->GetText(); }
    VoContentDataRef GetContent() const override { return content_; }

    /// Reads the attributes and the child items from an XML element. Returns the last item that is marked as
    /// selected, or null.
    VoTreeItem* LoadFromXml(const VoXMLItem& element);

private:
    VoContentDataRef content_;
};

/// The rows of a tree, in the order in which they are displayed. An item has a row if all its ancestors are
/// open.
class VoTreeRows {
public:
    VoTreeRows(VoTreeItem* root, bool showsRoot) : root_(root), showsRoot_(showsRoot) {}

    // These functions return null if there is no such row.
    VoTreeItem* GetFirstRow() const;
    VoTreeItem* GetLastRow() const;
    VoTreeItem* GetNextRow(VoTreeItem& item) const;
    /// If `item` is the first row and the root is hidden, returns the root instead of null.
    VoTreeItem* GetPreviousRow(VoTreeItem& item) const;
    VoTreeItem* GetRowAt(int index) const;
    /// Returns the row that is `count` rows below `item`, or the last row if there are fewer.
    VoTreeItem* GetRowBelow(VoTreeItem& item, int count) const;
    /// Returns -1 if the item has no row.
    int FindRowIndex(const VoTreeItem* item) const;
    int GetRowCount() const;

    bool IsHiddenRoot(const VoTreeItem& item) const { return &item == root_ && !showsRoot_; }
    int GetIndentLevel(const VoTreeItem& item) const { return item.GetDepth() + (showsRoot_ ? 1 : 0); }

private:
    VoTreeItem* GetFirstChild(VoTreeItem& item) const;
    /// Returns the last row of the subtree whose root is `item`.
    VoTreeItem& GetLastRowOf(VoTreeItem& item) const;

    VoTreeItem* root_;
    bool showsRoot_;
};

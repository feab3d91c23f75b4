#pragma once

#include "core/memory/link.h"
#include "data/xml/item.h"
#include "graphics/drawer.h"
#include "gui/controls/list_item.h"

/// An item of a tree. It owns those below it, which may not be known before they are asked for.
class VoTreeItem : public VoListItem, public VoLinkTarget {
public:
    VoTreeItem() = default;
    ~VoTreeItem() override;
    VoTreeItem(const VoTreeItem&) = delete;
    VoTreeItem& operator=(const VoTreeItem&) = delete;

    /// Makes the children unless they are there.
    virtual void EnsureChildren() {}
    /// Answers without making them.
    virtual bool HasChildren() const { return !children_.empty(); }
    /// The item was closed: children that can be made again may go.
    virtual void ReleaseChildren() {}

    VoTreeItem* GetParent() const { return parent_; }
    /// 0 for the root.
    int GetDepth() const;
    bool IsBelow(const VoTreeItem& other) const;
    /// Those that have been made.
    const VoVector<std::unique_ptr<VoTreeItem>>& GetChildren() const { return children_; }
    /// A sibling, or null.
    VoTreeItem* GetNext() const { return GetSibling(1); }
    VoTreeItem* GetPrevious() const { return GetSibling(-1); }
    /// The child of that name, or else one whose name differs only in case and accents.
    virtual VoTreeItem* FindChild(const VoString& name);

    VoTreeItem& Append(std::unique_ptr<VoTreeItem> child);
    void Remove(VoTreeItem& child);

    bool isOpen = false;

protected:
    void ClearChildren() { children_.clear(); }
    /// Has the children of another item from now on. Those that it had under the same names stay, with all that
    /// is below them.
    void TakeChildren(VoTreeItem& other);

private:
    VoTreeItem* GetSibling(int distance) const;
    void NumberChildren(std::size_t first);

    VoTreeItem* parent_ = nullptr;
    std::size_t index_ = 0; ///< among the parent's children
    VoVector<std::unique_ptr<VoTreeItem>> children_;
};

/// An item that shows a content, as descriptions make them.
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

    /// Takes over what an element says, and makes the items that it holds. Answers the last one that is to be
    /// selected, or null.
    VoTreeItem* LoadFromXml(const VoXMLItem& element);

private:
    VoContentDataRef content_;
};

/// The rows of a tree: its items as far as those above them are open, in the order in which they are shown.
class VoTreeRows {
public:
    VoTreeRows(VoTreeItem* root, bool showsRoot) : root_(root), showsRoot_(showsRoot) {}

    // All answer null where there is no such row.
    VoTreeItem* GetFirst() const;
    VoTreeItem* GetLast() const;
    VoTreeItem* GetNext(VoTreeItem& item) const;
    /// Above the first row of a tree lies its root, even one that isn't shown.
    VoTreeItem* GetPrevious(VoTreeItem& item) const;
    VoTreeItem* GetAt(int index) const;
    /// So many rows further, or the last one before the end.
    VoTreeItem* Advance(VoTreeItem& item, int count) const;
    /// -1 for an item that is no row.
    int FindIndex(const VoTreeItem* item) const;
    int GetCount() const;

    bool IsHiddenRoot(const VoTreeItem& item) const { return &item == root_ && !showsRoot_; }
    /// Indentation steps.
    int GetColumn(const VoTreeItem& item) const { return item.GetDepth() + (showsRoot_ ? 1 : 0); }

private:
    VoTreeItem* GetFirstChild(VoTreeItem& item) const;
    /// The last row of an item and all below it.
    VoTreeItem& GetLastIn(VoTreeItem& item) const;

    VoTreeItem* root_;
    bool showsRoot_;
};

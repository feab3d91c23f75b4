/*
 * Implements tree items that own their children, and the walk over the rows a tree displays. Each
 * child stores a pointer to its parent and its own index there, so siblings are found without a
 * search; whatever changes the child vector must keep both fields in step. The row functions keep
 * no list: they derive each row from the open flags and the parent and sibling links, so a change
 * to an item takes effect at the next call. Walking into an open item may create its children.
 */
#include "gui/controls/tree_item.h"

#include "core/module/host_interface.h"
#include "gui/content/content_layout.h"
#include "gui/controls/name_index.h"
#include "gui/description/attribute_bindings.h"

// Items

VoTreeItem::~VoTreeItem() {
    // Item events carry raw item pointers, so events that refer to this item are cancelled before
    // it is gone.
    if (VoWindowsConfiguration* windows = VoGetWindowsConfiguration())
        windows->CancelEventsReferringTo(*this);
}

int VoTreeItem::GetDepth() const {
    return parent_ ? parent_->GetDepth() + 1 : 0;
}

bool VoTreeItem::IsDescendantOf(const VoTreeItem& other) const {
    return parent_ && (parent_ == &other || parent_->IsDescendantOf(other));
}

VoTreeItem* VoTreeItem::GetSibling(int offset) const {
    // For the first child, the offset -1 wraps around to a huge index, which is rejected below.
    const std::size_t index = index_ + static_cast<std::size_t>(offset);
    return parent_ && index < parent_->children_.size() ? parent_->children_[index].get() : nullptr;
}

VoTreeItem* VoTreeItem::FindChild(const VoString& name) {
    if (name.IsEmpty())
        return nullptr;
    CreateChildrenIfNeeded();
    VoTreeItem* similar = nullptr;
    for (const auto& child : children_) {
        const VoString childName = child->GetName();
        // An exact match ends the search even if a similar name came earlier; among similar names
        // the first one wins.
        if (childName == name)
            return child.get();
        if (!similar && VoNamesMatch(childName, name))
            similar = child.get();
    }
    return similar;
}

VoTreeItem& VoTreeItem::AppendChild(std::unique_ptr<VoTreeItem> child) {
    child->parent_ = this;
    child->index_ = children_.size();
    children_.push_back(std::move(child));
    return *children_.back();
}

void VoTreeItem::RemoveChild(VoTreeItem& child) {
    if (child.parent_ != this)
        VoThrowIndexOutOfRange();
    // The index must be read before the erase, which destroys `child`. Removing index 1 of 4 moves
    // the items at 2 and 3 down, so renumbering starts at 1.
    const std::size_t index = child.index_;
    children_.erase(children_.begin() + static_cast<std::ptrdiff_t>(index));
    UpdateChildIndices(index);
}

void VoTreeItem::UpdateChildIndices(std::size_t first) {
    for (std::size_t i = first; i < children_.size(); ++i) {
        children_[i]->parent_ = this;
        children_[i]->index_ = i;
    }
}

void VoTreeItem::UpdateChildrenFrom(VoTreeItem& other) {
    const VoNameIndex oldChildNames(static_cast<int>(children_.size()),
                                    [this](int position) { return children_[position]->GetName(); });
    for (auto& child : other.children_) {
        const int position = oldChildNames.Find(child->GetName());
        // A reused child leaves a null slot behind, so if the same position is found again, the
        // new item stays. The names are compared again because only an exact match may keep the
        // old item.
        if (position >= 0 && children_[position] && children_[position]->GetName() == child->GetName())
            child = std::move(children_[position]);
    }
    // This destroys the old children that were not reused. The new ones still have `other` as
    // their parent until the update below.
    children_ = std::move(other.children_);
    UpdateChildIndices(0);
}

namespace {

constexpr VoAttributeBinding<VoTreeItem> kItemAttributes[] = {
    {"check",
     [](VoTreeItem& item, const VoString& text) { item.checkState = VoToCheckState(text.ToInteger64()); }},
    {"hascheckbox", &VoTreeItem::hasCheckBox},
    {"enabled", &VoTreeItem::isEnabled},
    {"open", &VoTreeItem::isOpen},
};

} // namespace

VoTreeItem* VoTreeControlItem::LoadFromXml(const VoXMLItem& element) {
    VoLoadContent(content_, element);
    VoReadAttributes<VoTreeItem>(*this, element, kItemAttributes);
    VoTreeItem* selected = element.GetInteger("selected", 0) != 0 ? this : nullptr;
    VoXMLItemIterator items(element, "item");
    while (const VoXMLItem* item = items.Next()) {
        auto child = std::make_unique<VoTreeControlItem>();
        // A later match replaces an earlier one, and a selected descendant takes precedence over
        // this item. The pointer stays valid because moving the `unique_ptr` doesn't move the
        // item.
        if (VoTreeItem* found = child->LoadFromXml(*item))
            selected = found;
        AppendChild(std::move(child));
    }
    return selected;
}

// Rows

VoTreeItem* VoTreeRows::GetFirstChild(VoTreeItem& item) const {
    item.CreateChildrenIfNeeded();
    return item.GetChildren().empty() ? nullptr : item.GetChildren().front().get();
}

VoTreeItem* VoTreeRows::GetFirstRow() const {
    return !root_ || showsRoot_ ? root_ : GetFirstChild(*root_);
}

VoTreeItem* VoTreeRows::GetNextRow(VoTreeItem& item) const {
    if (item.isOpen || IsHiddenRoot(item))
        if (VoTreeItem* child = GetFirstChild(item))
            return child;
    // The search starts at the item itself and climbs until a level has a next sibling. After the
    // last child of A, this gives the sibling after A.
    for (const VoTreeItem* ancestor = &item; ancestor; ancestor = ancestor->GetParent())
        if (VoTreeItem* next = ancestor->GetNextSibling())
            return next;
    return nullptr;
}

VoTreeItem& VoTreeRows::GetLastRowOf(VoTreeItem& item) const {
    const bool isOpen = item.isOpen || IsHiddenRoot(item);
    return isOpen && GetFirstChild(item) ? GetLastRowOf(*item.GetChildren().back()) : item;
}

VoTreeItem* VoTreeRows::GetPreviousRow(VoTreeItem& item) const {
    VoTreeItem* const previous = item.GetPreviousSibling();
    // The row above is the deepest last row of the previous sibling's open subtree; a first child
    // comes directly below its parent.
    return previous ? &GetLastRowOf(*previous) : item.GetParent();
}

VoTreeItem* VoTreeRows::GetLastRow() const {
    // Checking the first row covers both a null root and a hidden root without children, which
    // would otherwise be returned as a row.
    return GetFirstRow() ? &GetLastRowOf(*root_) : nullptr;
}

VoTreeItem* VoTreeRows::GetRowAt(int index) const {
    VoTreeItem* row = GetFirstRow();
    for (; row && index > 0; --index)
        row = GetNextRow(*row);
    return row;
}

VoTreeItem* VoTreeRows::GetRowBelow(VoTreeItem& item, int count) const {
    VoTreeItem* row = &item;
    for (; count > 0; --count) {
        VoTreeItem* const next = GetNextRow(*row);
        if (!next)
            break;
        row = next;
    }
    return row;
}

int VoTreeRows::FindRowIndex(const VoTreeItem* item) const {
    int index = 0;
    for (VoTreeItem* row = GetFirstRow(); row; row = GetNextRow(*row), ++index)
        if (row == item)
            return index;
    return -1;
}

int VoTreeRows::GetRowCount() const {
    int count = 0;
    for (VoTreeItem* row = GetFirstRow(); row; row = GetNextRow(*row))
        ++count;
    return count;
}

#include "gui/controls/tree_item.h"

#include "core/module/host_interface.h"
#include "gui/content/content_layout.h"
#include "gui/controls/name_index.h"
#include "gui/description/members.h"

// Items

VoTreeItem::~VoTreeItem() {
    if (VoWindowsConfiguration* windows = VoGetWindowsConfiguration())
        windows->WithdrawRecordsOf(*this);
}

int VoTreeItem::GetDepth() const {
    return parent_ ? parent_->GetDepth() + 1 : 0;
}

bool VoTreeItem::IsBelow(const VoTreeItem& other) const {
    return parent_ && (parent_ == &other || parent_->IsBelow(other));
}

VoTreeItem* VoTreeItem::GetSibling(int distance) const {
    const std::size_t index = index_ + static_cast<std::size_t>(distance); // wraps below 0
    return parent_ && index < parent_->children_.size() ? parent_->children_[index].get() : nullptr;
}

VoTreeItem* VoTreeItem::FindChild(const VoString& name) {
    if (name.IsEmpty())
        return nullptr;
    EnsureChildren();
    VoTreeItem* similar = nullptr;
    for (const auto& child : children_) {
        const VoString own = child->GetName();
        if (own == name)
            return child.get();
        if (!similar && VoSameName(own, name))
            similar = child.get();
    }
    return similar;
}

VoTreeItem& VoTreeItem::Append(std::unique_ptr<VoTreeItem> child) {
    child->parent_ = this;
    child->index_ = children_.size();
    children_.push_back(std::move(child));
    return *children_.back();
}

void VoTreeItem::Remove(VoTreeItem& child) {
    if (child.parent_ != this)
        VoThrowIndexOutOfRange();
    const std::size_t index = child.index_;
    children_.erase(children_.begin() + static_cast<std::ptrdiff_t>(index));
    NumberChildren(index);
}

void VoTreeItem::NumberChildren(std::size_t first) {
    for (std::size_t i = first; i < children_.size(); ++i) {
        children_[i]->parent_ = this;
        children_[i]->index_ = i;
    }
}

void VoTreeItem::TakeChildren(VoTreeItem& other) {
    const VoNameIndex own(static_cast<int>(children_.size()),
                          [this](int place) { return children_[place]->GetName(); });
    for (auto& child : other.children_) {
        const int place = own.Find(child->GetName());
        if (place >= 0 && children_[place] && children_[place]->GetName() == child->GetName())
            child = std::move(children_[place]);
    }
    children_ = std::move(other.children_);
    NumberChildren(0);
}

namespace {

constexpr VoMember<VoTreeItem> kItemAttributes[] = {
    {"check",
     [](VoTreeItem& item, const VoString& text) { item.check = VoReadCheckState(text.ToInteger64()); }},
    {"hascheckbox", &VoTreeItem::hasCheckBox},
    {"enabled", &VoTreeItem::isEnabled},
    {"open", &VoTreeItem::isOpen},
};

} // namespace

VoTreeItem* VoTreeControlItem::LoadFromXml(const VoXMLItem& element) {
    VoLoadContent(content_, element);
    VoReadMembers<VoTreeItem>(*this, element, kItemAttributes);
    VoTreeItem* selected = element.GetInteger("selected", 0) != 0 ? this : nullptr;
    VoXMLItemIterator items(element, "item");
    while (const VoXMLItem* item = items.Next()) {
        auto child = std::make_unique<VoTreeControlItem>();
        if (VoTreeItem* found = child->LoadFromXml(*item))
            selected = found;
        Append(std::move(child));
    }
    return selected;
}

// Rows

VoTreeItem* VoTreeRows::GetFirstChild(VoTreeItem& item) const {
    item.EnsureChildren();
    return item.GetChildren().empty() ? nullptr : item.GetChildren().front().get();
}

VoTreeItem* VoTreeRows::GetFirst() const {
    return !root_ || showsRoot_ ? root_ : GetFirstChild(*root_);
}

VoTreeItem* VoTreeRows::GetNext(VoTreeItem& item) const {
    if (item.isOpen || IsHiddenRoot(item))
        if (VoTreeItem* child = GetFirstChild(item))
            return child;
    for (const VoTreeItem* above = &item; above; above = above->GetParent())
        if (VoTreeItem* next = above->GetNext())
            return next;
    return nullptr;
}

VoTreeItem& VoTreeRows::GetLastIn(VoTreeItem& item) const {
    const bool isOpen = item.isOpen || IsHiddenRoot(item);
    return isOpen && GetFirstChild(item) ? GetLastIn(*item.GetChildren().back()) : item;
}

VoTreeItem* VoTreeRows::GetPrevious(VoTreeItem& item) const {
    VoTreeItem* const previous = item.GetPrevious();
    return previous ? &GetLastIn(*previous) : item.GetParent();
}

VoTreeItem* VoTreeRows::GetLast() const {
    return GetFirst() ? &GetLastIn(*root_) : nullptr;
}

VoTreeItem* VoTreeRows::GetAt(int index) const {
    VoTreeItem* row = GetFirst();
    for (; row && index > 0; --index)
        row = GetNext(*row);
    return row;
}

VoTreeItem* VoTreeRows::Advance(VoTreeItem& item, int count) const {
    VoTreeItem* row = &item;
    for (; count > 0; --count) {
        VoTreeItem* const next = GetNext(*row);
        if (!next)
            break;
        row = next;
    }
    return row;
}

int VoTreeRows::FindIndex(const VoTreeItem* item) const {
    int index = 0;
    for (VoTreeItem* row = GetFirst(); row; row = GetNext(*row), ++index)
        if (row == item)
            return index;
    return -1;
}

int VoTreeRows::GetCount() const {
    int count = 0;
    for (VoTreeItem* row = GetFirst(); row; row = GetNext(*row))
        ++count;
    return count;
}

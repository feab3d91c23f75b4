/*
 * Implements an element of an XML tree with a name, a text, attributes and child items. Attributes
 * are kept sorted by name for a binary search, while children keep the order in which they were
 * appended. An item owns its children through plain pointers: `AppendSubItem` creates them and
 * `RemoveSubItemsIf` deletes them, and both maintain the links between siblings. `HasAttribute`
 * and `HasSubItem` remember what they found for a following `GetCachedAttribute` or
 * `GetCachedSubItem`, and inserting or removing attributes or removing children clears the
 * matching pointer.
 */
#include "data/xml/item.h"

#include "core/rounding.h"
#include "core/text/formatter.h"

#include <algorithm>
#include <map>
#include <vector>

VoXMLItem::VoXMLItem(const VoString& name) : name_(name.ToOwned()), text_(VoString().ToOwned()) {}

// Copies the whole subtree, but not the place of `other` in its tree.
VoXMLItem::VoXMLItem(const VoXMLItem& other) : VoXMLItem(other.name_) {
    CopyContentFrom(other);
}

// Replaces the text and the attributes but adds the children to the existing ones. `AppendSubItem`
// builds each copy, so that its links refer to the new tree. `other` must not be this item or one
// of its ancestors, because the lists would grow while they are being copied.
void VoXMLItem::CopyContentFrom(const VoXMLItem& other) {
    text_ = other.text_;
    attributes_ = other.attributes_;
    for (const VoXMLItem* child : other.children_)
        AppendSubItem(child->name_).CopyContentFrom(*child);
}

VoXMLItem::~VoXMLItem() {
    ClearSubItems();
}

// Requires `attributes_` to be sorted in the order of `VoCompareNames`. Returns -1 if the name is
// missing. If the list consists of three copies of a name, the one at index 1 is found.
std::ptrdiff_t VoXMLItem::FindAttributeIndex(const VoString& name) const {
    // If an element repeats an attribute, the order of these comparisons decides which copy is found. Don't
    // change the order.
    std::ptrdiff_t low = 0;
    std::ptrdiff_t high = std::ssize(attributes_) - 1;
    while (low <= high) {
        const std::ptrdiff_t middle = low + (high - low) / 2;
        const int order = VoCompareNames(attributes_[middle].name, name);
        if (order == 0)
            return middle;
        if (order < 0)
            low = middle + 1;
        else
            high = middle - 1;
    }
    return -1;
}

// The result points into `attributes_`, so it is valid only until an attribute is inserted or
// removed.
const VoString* VoXMLItem::FindAttribute(const VoString& name) const {
    const std::ptrdiff_t index = FindAttributeIndex(name);
    return index < 0 ? nullptr : &attributes_[index].value;
}

VoString VoXMLItem::GetAttribute(const VoString& name, const VoString& defaultValue) const {
    const VoString* value = FindAttribute(name);
    return value ? *value : defaultValue;
}

VoString VoXMLItem::GetRequiredAttribute(const VoString& name) const {
    const VoString* value = FindAttribute(name);
    if (!value)
        VoThrow(VoFormat(VoTranslate("Could not find required attribute ({0})."), name));
    return *value;
}

double VoXMLItem::GetNumber(const VoString& name, double defaultValue) const {
    const VoString* value = FindAttribute(name);
    return value ? value->ToDouble() : defaultValue;
}

// Numbers outside the 32-bit range become the nearest limit instead of wrapping around.
std::int32_t VoXMLItem::GetInteger(const VoString& name, std::int32_t defaultValue) const {
    const VoString* value = FindAttribute(name);
    return value ? VoClampTo<std::int32_t>(value->ToInteger64()) : defaultValue;
}

void VoXMLItem::SetAttribute(const VoString& name, const VoString& value) {
    const std::ptrdiff_t index = FindAttributeIndex(name);
    // Replacing a value moves no entries, so the cached pointer stays valid. An insertion can move
    // them, so it clears the cache first.
    if (index >= 0) {
        attributes_[index].value = value.ToOwned();
        return;
    }
    cachedAttribute_ = nullptr;
    // Inserting at the lower bound keeps the order that `FindAttributeIndex` depends on.
    const auto position = std::ranges::lower_bound(attributes_, name, VoNameLess(), &VoAttribute::name);
    attributes_.insert(position, {name.ToOwned(), value.ToOwned()});
}

void VoXMLItem::SetNumber(const VoString& name, double value) {
    SetAttribute(name, VoString::FromDouble(value));
}

void VoXMLItem::SetInteger(const VoString& name, std::int64_t value) {
    SetAttribute(name, VoString::FromInt64(value));
}

// Removes a single entry, even if the name is repeated. `RemoveAttributes` removes all copies.
bool VoXMLItem::RemoveAttribute(const VoString& name) {
    const std::ptrdiff_t index = FindAttributeIndex(name);
    if (index < 0)
        return false;
    cachedAttribute_ = nullptr;
    attributes_.erase(attributes_.begin() + index);
    return true;
}

// The name is passed by value, because a reference to the name of an entry would change when
// `erase_if` moves the entries.
void VoXMLItem::RemoveAttributes(VoString name) {
    cachedAttribute_ = nullptr;
    std::erase_if(attributes_, [&](const VoAttribute& a) { return VoNamesMatch(a.name, name); });
}

void VoXMLItem::ClearAttributes() {
    cachedAttribute_ = nullptr;
    attributes_.clear();
}

// If several children match, the first one is returned.
const VoXMLItem* VoXMLItem::FindSubItem(const VoString& name) const {
    const auto found = std::find_if(children_.begin(), children_.end(),
                                    [&](const VoXMLItem* item) { return VoNamesMatch(item->name_, name); });
    return found == children_.end() ? nullptr : *found;
}

VoXMLItem* VoXMLItem::FindSubItem(const VoString& name) {
    return const_cast<VoXMLItem*>(std::as_const(*this).FindSubItem(name));
}

// The result is a separate copy, or an empty item with this name, so changing it doesn't affect
// the tree.
VoXMLItem VoXMLItem::CopySubItem(const VoString& name) const {
    const VoXMLItem* item = FindSubItem(name);
    return item ? *item : VoXMLItem(name);
}

VoXMLItem& VoXMLItem::GetOrCreateSubItem(const VoString& name) {
    VoXMLItem* item = FindSubItem(name);
    return item ? *item : AppendSubItem(name);
}

VoXMLItem& VoXMLItem::AppendSubItem(const VoString& name) {
    // The smart pointer frees the item if `push_back` throws. Ownership passes to `children_` only
    // at the end.
    auto item = std::make_unique<VoXMLItem>(name);
    item->parent_ = this;
    item->depth_ = depth_ + 1;
    item->previous_ = children_.empty() ? nullptr : children_.back();
    children_.push_back(item.get());
    if (item->previous_)
        item->previous_->next_ = item.get();
    return *item.release();
}

// The name is needed after the removal, so it must not be a reference to the name of a deleted
// child.
VoXMLItem& VoXMLItem::RecreateSubItem(VoString name) {
    RemoveSubItems(name);
    return AppendSubItem(name);
}

void VoXMLItem::RemoveSubItems(VoString name) {
    RemoveSubItemsIf([&](const VoXMLItem& item) { return VoNamesMatch(item.name_, name); });
}

void VoXMLItem::RemoveSubItem(const VoXMLItem& child) {
    if (child.parent_ != this)
        VoThrowIndexOutOfRange();
    // Comparing addresses keeps siblings with the same name. Afterwards, `child` refers to a
    // deleted item.
    RemoveSubItemsIf([&](const VoXMLItem& item) { return &item == &child; });
}

// Deletes the matching children and links the remaining ones again in the same pass. If B is
// removed from A, B, C, then A and C become neighbors. Each kept item first gets no successor, and
// the next kept item fills it in, so the last one ends the chain.
template <class Condition>
void VoXMLItem::RemoveSubItemsIf(Condition&& condition) {
    cachedSubItem_ = nullptr;
    VoXMLItem* previous = nullptr;
    std::erase_if(children_, [&](VoXMLItem* item) {
        if (condition(*item)) {
            delete item;
            return true;
        }
        item->previous_ = previous;
        item->next_ = nullptr;
        if (previous)
            previous->next_ = item;
        previous = item;
        return false;
    });
}

void VoXMLItem::ClearSubItems() {
    RemoveSubItemsIf([](const VoXMLItem&) { return true; });
}

// Entries with the prefix replace entries that already have the short name. With the prefix
// "label", "labelcolor" becomes "color", and an existing "color" is dropped. Dropped entries only
// get an empty name at first, so that the indices in the map stay valid during the loop.
void VoXMLItem::StripNamePrefix(const VoString& prefix) {
    const auto strip = [&](auto& list, auto getName) {
        // Maps each name to the indices of the entries with this name. After the loop below has renamed an
        // entry, the entry is still listed under its old name. So the loop compares the names again.
        std::map<VoString, std::vector<std::size_t>, VoNameLess> indicesByName;
        for (std::size_t i = 0; i < list.size(); ++i)
            indicesByName[getName(list[i])].push_back(i);
        for (std::size_t i = 0; i < list.size(); ++i) {
            if (!getName(list[i]).StartsWithName(prefix))
                continue;
            const VoString strippedName = getName(list[i]).Substring(prefix.GetLength());
            std::vector<std::size_t>& sameNameIndices = indicesByName[strippedName];
            for (const std::size_t index : sameNameIndices)
                if (VoNamesMatch(getName(list[index]), strippedName))
                    getName(list[index]).Clear();
            // Entry `i` is now the only one with this name. If a later entry is shortened to the
            // same name, it finds `i` here and replaces it.
            sameNameIndices.assign(1, i);
            getName(list[i]) = strippedName;
        }
    };
    strip(attributes_, [](VoAttribute& attribute) -> VoString& { return attribute.name; });
    // Shortened names can break the sort order, so the list must be sorted again before the next
    // search. Children aren't searched by order and keep their places.
    RemoveAttributes({});
    std::ranges::stable_sort(attributes_, VoNameLess(), &VoAttribute::name);
    strip(children_, [](VoXMLItem* item) -> VoString& { return item->name_; });
    RemoveSubItems({});
}

// Looks for a child called `name` first, then for entries whose names start with it, and otherwise
// returns this item. In the second case, the result refers to `copyWithoutPrefix`, which the
// caller must keep as long as the result is used. The copy also contains the entries without the
// prefix, which serve as defaults.
const VoXMLItem& VoXMLItem::GetNestedSettings(const VoString& name,
                                              std::optional<VoXMLItem>& copyWithoutPrefix) const {
    if (const VoXMLItem* child = FindSubItem(name))
        return *child;
    const bool hasPrefixedNames =
        std::ranges::any_of(attributes_, [&](const VoAttribute& a) { return a.name.StartsWithName(name); }) ||
        std::ranges::any_of(children_,
                            [&](const VoXMLItem* item) { return item->name_.StartsWithName(name); });
    if (!hasPrefixedNames)
        return *this;
    copyWithoutPrefix.emplace(*this).StripNamePrefix(name);
    return *copyWithoutPrefix;
}

bool VoXMLItem::HasAttribute(const VoString& name) {
    const std::ptrdiff_t index = FindAttributeIndex(name);
    // A failed search clears the cache, so `GetCachedAttribute` then throws instead of returning
    // an earlier hit.
    cachedAttribute_ = index < 0 ? nullptr : &attributes_[index];
    return cachedAttribute_ != nullptr;
}

VoString VoXMLItem::GetCachedAttribute() const {
    if (!cachedAttribute_)
        VoThrow(
            "There is no attribute in the cache. Previous call to HasAttribute probably did not succeed.");
    return cachedAttribute_->value;
}

// The cached child stays usable while others are appended, because the list holds pointers and the
// items themselves don't move.
bool VoXMLItem::HasSubItem(const VoString& name) {
    cachedSubItem_ = FindSubItem(name);
    return cachedSubItem_ != nullptr;
}

VoXMLItem& VoXMLItem::GetCachedSubItem() const {
    if (!cachedSubItem_)
        VoThrow("There is no subitem in the cache. Previous call to HasSubItem probably did not succeed.");
    return *cachedSubItem_;
}

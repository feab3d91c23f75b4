#pragma once

#include "core/error/exception.h"
#include "core/memory/memory_hooks.h"
#include "core/text/string.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <variant>

struct VoAttribute {
    VoString name;
    VoString value;
};

class VoStream;

/// Where a document's elements stand, for those who tell its author what is wrong.
struct VoXMLLines {
    VoVector<int> elements; ///< in document order, the root first
    int last = 1;           ///< of the tag that was read last
};

enum class VoXMLLayout {
    kIndented, ///< for files that people may read
    kCompact
};

/// An XML element; a document is its root element. Settings, presets, configuration and panel descriptions
/// are all trees of these. Names match by `VoSameName`: "Value" and "value" name the same attribute.
///
/// The host hands its own trees to the plug-ins, which read and extend them in place and may be unloaded
/// before the host frees them. So whatever an element holds, down to an empty text, lies on the host's heap
/// and never points to a literal of the library.
class VoXMLItem : public VoHostAllocated {
public:
    explicit VoXMLItem(const VoString& name = {});
    /// Copies the element with all below it as a root of its own; user data stays with the original.
    VoXMLItem(const VoXMLItem& other);
    VoXMLItem& operator=(const VoXMLItem&) = delete;
    ~VoXMLItem();

    const VoString& GetName() const { return name_; }
    void SetName(const VoString& name) { name_ = name.ToOwned(); }
    const VoString& GetText() const { return text_; }
    void SetText(const VoString& text) { text_ = text.ToOwned(); }

    /// Sorted by name.
    const VoVector<VoAttribute>& GetAttributes() const { return attributes_; }
    /// Null when there is none.
    const VoString* FindAttribute(const VoString& name) const;
    VoString GetAttribute(const VoString& name, const VoString& defaultValue = {}) const;
    /// Raises "Could not find required attribute ({0}).".
    VoString GetRequiredAttribute(const VoString& name) const;
    double GetNumber(const VoString& name, double defaultValue) const;
    /// The stored number, or the nearest that 32 bits hold.
    std::int32_t GetInteger(const VoString& name, std::int32_t defaultValue) const;

    /// An attribute that exists keeps the spelling of its name.
    void SetAttribute(const VoString& name, const VoString& value);
    /// With 4 decimals, as all settings are stored.
    void SetNumber(const VoString& name, double value);
    void SetInteger(const VoString& name, std::int64_t value);
    /// False when there was none.
    bool RemoveAttribute(const VoString& name);
    /// Also those that a document repeats. The name, here and below, may be that of what is removed.
    void RemoveAttributes(VoString name);
    void ClearAttributes();

    /// In document order.
    std::span<const VoXMLItem* const> GetSubItems() const { return children_; }
    std::span<VoXMLItem* const> GetSubItems() { return children_; }
    /// The first child of that name; null when there is none.
    const VoXMLItem* FindSubItem(const VoString& name) const;
    VoXMLItem* FindSubItem(const VoString& name);
    /// A copy of the first child of that name, or an element with nothing in it.
    VoXMLItem CopySubItem(const VoString& name) const;
    VoXMLItem& GetOrCreateSubItem(const VoString& name);
    VoXMLItem& AppendSubItem(const VoString& name);
    /// One new child in place of all that have the name.
    VoXMLItem& ReplaceSubItems(VoString name);
    void RemoveSubItems(VoString name);
    /// This one, whatever its name. Raises "Index out of range." when it isn't a child of the element.
    void RemoveSubItem(const VoXMLItem& child);
    void ClearSubItems();

    /// "lpfreq" becomes "freq" for the prefix "lp", in attributes and children, and replaces what had that
    /// name.
    void StripNamePrefix(const VoString& prefix);
    /// The settings of an object inside the one that this element describes: its child of that name, or, in
    /// old documents, the element's own content whose names begin with it. Those are shortened in `renamed`, a
    /// copy, since the element belongs to the host and is read again.
    const VoXMLItem& GetInnerSettings(const VoString& name, std::optional<VoXMLItem>& renamed) const;

    /// Takes over the root element of a document. Reading forgives much that isn't strict XML; what can't be
    /// read raises and leaves the element as it was.
    void LoadFromStream(VoStream& stream, VoXMLLines* lines = nullptr);
    void LoadFromFile(const VoString& path);
    /// The document may be zlib-packed. The stream must be able to go back.
    void LoadFromPackedStream(VoStream& stream);
    void ReadFromClipboard(std::uint32_t format);
    /// Writes the element as a document of its own. Reading folds white space: only the blanks of attributes
    /// all come back.
    void Write(VoStream& stream, VoXMLLayout layout = VoXMLLayout::kIndented,
               const VoString& encoding = "utf-8") const;
    /// An older file stays as it is until the new one is complete.
    void SaveToFile(const VoString& path, VoXMLLayout layout = VoXMLLayout::kIndented,
                    const VoString& encoding = "utf-8") const;
    void WriteToClipboard(std::uint32_t format) const;

    /// Keeps bytes as the element's text, in hexadecimal: all of the source packed, or as they are from its
    /// position on.
    void SetBinaryText(VoStream& source, bool isPacked);
    /// Writes them back, and leaves the stream where they begin.
    void GetBinaryText(VoStream& target, bool isPacked) const;

    /// For hosts that look up and read in two steps; the library itself uses `FindAttribute` and
    /// `FindSubItem`. What was found is forgotten with the next change of the element.
    bool HasAttribute(const VoString& name);
    VoString GetCachedAttribute() const;
    bool HasSubItem(const VoString& name);
    VoXMLItem& GetCachedSubItem() const;

private:
    friend class VoXMLParser;

    /// All but the name.
    void CopyContent(const VoXMLItem& other);
    std::ptrdiff_t FindAttributeIndex(const VoString& name) const;
    template <class Condition>
    void RemoveSubItemsIf(Condition&& condition);

    VoXMLItem* parent_ = nullptr;
    VoXMLItem* next_ = nullptr;
    VoXMLItem* previous_ = nullptr;
    std::int32_t depth_ = 0;
    VoVector<VoXMLItem*> children_; ///< owned
    VoString name_;
    VoString text_;
    VoVector<VoAttribute> attributes_;
    const VoAttribute* cachedAttribute_ = nullptr;
    VoXMLItem* cachedSubItem_ = nullptr;

public:
    /// The owner's: a word, or an object that dies with the element.
    std::variant<std::monostate, std::intptr_t, std::unique_ptr<VoObject>> userData;
};
static_assert(sizeof(VoXMLItem) == 144);

/// Walks the children of one name in document order. `Item` is `VoXMLItem` or `const VoXMLItem`.
template <class Item, bool kIsPrefix = false>
class VoXMLItemIterator {
public:
    VoXMLItemIterator(Item& parent, const VoString& name) : parent_(parent), name_(name) {}

    /// Null at the end.
    Item* Next() {
        const auto items = parent_.GetSubItems();
        current_ = nullptr;
        while (!current_ && index_ < items.size())
            if (Item* item = items[index_++]; Matches(item->GetName()))
                current_ = item;
        return current_;
    }
    /// Raises "XML item iterator has not been initialized." before the first child and after the last.
    Item& GetCurrent() const {
        if (!current_)
            VoThrow(kIsPrefix ? VoString("XML item prefix iterator has not been initialized.")
                              : VoString("XML item iterator has not been initialized."));
        return *current_;
    }

private:
    bool Matches(const VoString& name) const {
        return kIsPrefix ? name.StartsWithName(name_) : VoSameName(name, name_);
    }

    Item& parent_;
    VoString name_;
    std::size_t index_ = 0;
    Item* current_ = nullptr;
};

/// Walks the children whose names begin with that one.
template <class Item>
struct VoXMLItemPrefixIterator : VoXMLItemIterator<Item, true> {
    using VoXMLItemIterator<Item, true>::VoXMLItemIterator;
};

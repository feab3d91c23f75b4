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

/// The line numbers of a document's elements, for error messages.
struct VoXMLLineNumbers {
    VoVector<int> elements; ///< lines of the elements, in document order
    int lastTag = 1;        ///< line of the most recently read tag
};

enum class VoXMLLayout {
    kIndented, ///< for files that users may read
    kCompact
};

/// An XML element. A document is represented by its root element. Settings, presets, the configuration and
/// panel descriptions are trees of such elements. Names match without regard to case and accents: "Value" and
/// "value" are the same attribute.
///
/// The host passes its own trees to plug-ins, which read and extend them in place. The library may be
/// unloaded before the host deletes the trees. Therefore everything in an element, even an empty text, is
/// allocated on the host's heap and never refers to a string literal of the library.
class VoXMLItem : public VoHostAllocated {
public:
    explicit VoXMLItem(const VoString& name = {});
    /// Copies the element and all elements below it. The copy is a root element and has no user data.
    VoXMLItem(const VoXMLItem& other);
    VoXMLItem& operator=(const VoXMLItem&) = delete;
    ~VoXMLItem();

    const VoString& GetName() const { return name_; }
    void SetName(const VoString& name) { name_ = name.ToOwned(); }
    const VoString& GetText() const { return text_; }
    void SetText(const VoString& text) { text_ = text.ToOwned(); }

    /// Returns the attributes, sorted by name.
    const VoVector<VoAttribute>& GetAttributes() const { return attributes_; }
    /// Returns the value of an attribute, or null if the attribute is missing.
    const VoString* FindAttribute(const VoString& name) const;
    VoString GetAttribute(const VoString& name, const VoString& defaultValue = {}) const;
    /// Throws "Could not find required attribute ({0})." if the attribute is missing.
    VoString GetRequiredAttribute(const VoString& name) const;
    double GetNumber(const VoString& name, double defaultValue) const;
    /// Returns the value of an attribute as an integer, clamped to 32 bits.
    std::int32_t GetInteger(const VoString& name, std::int32_t defaultValue) const;

    /// Adds an attribute or replaces its value. An existing attribute keeps the spelling of its name.
    void SetAttribute(const VoString& name, const VoString& value);
    /// Stores a number with 4 decimals, like all settings.
    void SetNumber(const VoString& name, double value);
    void SetInteger(const VoString& name, std::int64_t value);
    /// Returns false if the attribute is missing.
    bool RemoveAttribute(const VoString& name);
    /// Removes all attributes with this name. There may be several, because documents can repeat attributes.
    /// `name` is passed by value because it may be the name of a removed attribute.
    void RemoveAttributes(VoString name);
    void ClearAttributes();

    /// Returns the children in document order.
    std::span<const VoXMLItem* const> GetSubItems() const { return children_; }
    std::span<VoXMLItem* const> GetSubItems() { return children_; }
    /// Returns the first child with this name, or null.
    const VoXMLItem* FindSubItem(const VoString& name) const;
    VoXMLItem* FindSubItem(const VoString& name);
    /// Returns a copy of the first child with this name, or an empty element if no child has it.
    VoXMLItem CopySubItem(const VoString& name) const;
    VoXMLItem& GetOrCreateSubItem(const VoString& name);
    VoXMLItem& AppendSubItem(const VoString& name);
    /// Removes all children with this name and appends a new one. `name` is passed by value because it may be
    /// the name of a removed child.
    VoXMLItem& RecreateSubItem(VoString name);
    void RemoveSubItems(VoString name);
    /// Removes only this child, even if others have the same name. Throws "Index out of range." if it isn't a
    /// child of the element.
    void RemoveSubItem(const VoXMLItem& child);
    void ClearSubItems();

    /// Removes a prefix from the names of attributes and children. With the prefix "lp", "lpfreq" becomes
    /// "freq". If the element already has a "freq", the renamed one replaces it.
    void StripNamePrefix(const VoString& prefix);
    /// Returns the settings of one part of an object, such as an input of a mixer. This element contains the
    /// settings of the whole object. The result is:
    /// - the child with the given name, if there is one
    /// - otherwise, if the names of attributes or children begin with the given name, as in old documents: a
    ///   copy of this element without these prefixes. The copy is stored in `copyWithoutPrefix`, because the
    ///   element itself belongs to the host and will be read again.
    /// - otherwise this element
    const VoXMLItem& GetNestedSettings(const VoString& name,
                                       std::optional<VoXMLItem>& copyWithoutPrefix) const;

    /// Replaces this element by the root element of a document. The parser accepts many documents that aren't
    /// valid XML. If loading fails, the element doesn't change.
    void LoadFromStream(VoStream& stream, VoXMLLineNumbers* lineNumbers = nullptr);
    void LoadFromFile(const VoString& path);
    /// Loads a document that may be compressed by zlib. The stream must support seeking backward.
    void LoadFromPackedStream(VoStream& stream);
    void ReadFromClipboard(std::uint32_t format);
    /// Writes the element as a document. Spaces, tabs and line feeds in attributes are preserved, but texts
    /// lose repeated spaces and the whitespace at their ends.
    void Write(VoStream& stream, VoXMLLayout layout = VoXMLLayout::kIndented,
               const VoString& encoding = "utf-8") const;
    /// Writes the element as a document to a file. An existing file is replaced only when the new document is
    /// complete.
    void SaveToFile(const VoString& path, VoXMLLayout layout = VoXMLLayout::kIndented,
                    const VoString& encoding = "utf-8") const;
    void WriteToClipboard(std::uint32_t format) const;

    /// Stores bytes as hexadecimal text of the element. If `isCompressed` is true, stores the whole source in
    /// compressed form. Otherwise stores the bytes from the source's current position to its end.
    void SetBinaryText(VoStream& source, bool isCompressed);
    /// Decodes the bytes that `SetBinaryText` stored and writes them to `target`. Then moves `target` back to
    /// the first of these bytes.
    void GetBinaryText(VoStream& target, bool isCompressed) const;

    /// Functions for hosts that first search for an attribute or a child, and then read the result. The
    /// library itself uses `FindAttribute` and `FindSubItem`. The result is valid until the next search or
    /// change.
    bool HasAttribute(const VoString& name);
    VoString GetCachedAttribute() const;
    bool HasSubItem(const VoString& name);
    VoXMLItem& GetCachedSubItem() const;

private:
    friend class VoXMLParser;

    /// Copies everything except the name.
    void CopyContentFrom(const VoXMLItem& other);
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
    /// Data that other code attaches to the element: a number, or an object that is deleted with the element.
    std::variant<std::monostate, std::intptr_t, std::unique_ptr<VoObject>> userData;
};
static_assert(sizeof(VoXMLItem) == 144);

/// Iterates over the children with a given name, in document order. `Item` is `VoXMLItem` or `const
/// VoXMLItem`.
template <class Item, bool kMatchesPrefix = false>
class VoXMLItemIterator {
public:
    VoXMLItemIterator(Item& parent, const VoString& name) : parent_(parent), name_(name) {}

    /// Returns the next child, or null at the end.
    Item* Next() {
        const auto items = parent_.GetSubItems();
        current_ = nullptr;
        while (!current_ && index_ < items.size())
            if (Item* item = items[index_++]; Matches(item->GetName()))
                current_ = item;
        return current_;
    }
    /// Throws "XML item iterator has not been initialized." before the first child and after the last one.
    Item& GetCurrent() const {
        if (!current_)
            VoThrow(kMatchesPrefix ? VoString("XML item prefix iterator has not been initialized.")
                                   : VoString("XML item iterator has not been initialized."));
        return *current_;
    }

private:
    bool Matches(const VoString& name) const {
        return kMatchesPrefix ? name.StartsWithName(name_) : VoNamesMatch(name, name_);
    }

    Item& parent_;
    VoString name_;
    std::size_t index_ = 0;
    Item* current_ = nullptr;
};

/// Iterates over the children whose names begin with a given prefix.
template <class Item>
struct VoXMLItemPrefixIterator : VoXMLItemIterator<Item, true> {
    using VoXMLItemIterator<Item, true>::VoXMLItemIterator;
};

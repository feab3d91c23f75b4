#pragma once

#include "core/module/service_args.h"

#include <memory>
#include <utility>

/// A table of values that other code attaches to an object. Each value has a tag that identifies it. A copy
/// of the object has no values. An assignment to the object keeps its values.
class VoTagTable {
public:
    VoTagTable() = default;
    VoTagTable(const VoTagTable&) noexcept {}
    VoTagTable& operator=(const VoTagTable&) noexcept { return *this; }
    ~VoTagTable() {
        for (Entry& entry : entries_)
            VoClearTaggedValue(entry.taggedValue);
    }

    /// Adds a value. If a tag has several values, `Find` returns the first one.
    void Insert(std::uint32_t tag, std::intptr_t value) {
        entries_.push_back({tag, {VoTaggedValue::kValue, value}});
    }
    /// Adds an object that the table owns.
    void Insert(std::uint32_t tag, std::unique_ptr<VoObject> object) {
        entries_.push_back({tag, {VoTaggedValue::kOwnedObject, 0}});
        entries_.back().taggedValue.value = reinterpret_cast<std::intptr_t>(object.release());
    }
    /// Returns a pointer to the value, or null if the table doesn't contain the tag. The value of an owned
    /// object is its address.
    const std::intptr_t* Find(std::uint32_t tag) const {
        for (const Entry& entry : entries_)
            if (entry.tag == tag)
                return &entry.taggedValue.value;
        return nullptr;
    }
    std::intptr_t* Find(std::uint32_t tag) {
        return const_cast<std::intptr_t*>(std::as_const(*this).Find(tag));
    }

private:
    struct Entry {
        std::uint32_t tag;
        VoTaggedValue taggedValue;
    };
    VoVector<Entry> entries_;
};

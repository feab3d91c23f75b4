#pragma once

#include "core/module/service_args.h"

#include <memory>
#include <utility>

/// What others keep with an object, by tags of their own. It belongs to that object alone: copies of it begin
/// without, and an assignment leaves what is there.
class VoTagTable {
public:
    VoTagTable() = default;
    VoTagTable(const VoTagTable&) noexcept {}
    VoTagTable& operator=(const VoTagTable&) noexcept { return *this; }
    ~VoTagTable() {
        for (Entry& entry : entries_)
            VoReleaseCell(entry.cell);
    }

    /// The first value of a tag counts; others of the same tag lie behind it.
    void Insert(std::uint32_t tag, std::intptr_t value) {
        entries_.push_back({tag, {VoValueCell::kValue, value}});
    }
    /// The object ends with the table.
    void Insert(std::uint32_t tag, std::unique_ptr<VoObject> object) {
        entries_.push_back({tag, {VoValueCell::kOwnedObject, 0}});
        entries_.back().cell.value = reinterpret_cast<std::intptr_t>(object.release());
    }
    /// A number or the address of an object; null without one.
    const std::intptr_t* Find(std::uint32_t tag) const {
        for (const Entry& entry : entries_)
            if (entry.tag == tag)
                return &entry.cell.value;
        return nullptr;
    }
    std::intptr_t* Find(std::uint32_t tag) {
        return const_cast<std::intptr_t*>(std::as_const(*this).Find(tag));
    }

private:
    struct Entry {
        std::uint32_t tag;
        VoValueCell cell;
    };
    VoVector<Entry> entries_;
};

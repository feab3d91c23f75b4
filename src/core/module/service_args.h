#pragma once

#include "core/memory/memory_hooks.h"

#include <array>
#include <concepts>
#include <cstdint>
#include <type_traits>

/// One tagged value between host and library. An integer is stored sign-extended and read as its low 32 bits.
struct VoValueCell {
    enum Kind : std::uint32_t {
        kEmpty = 0,
        kValue = 1,      ///< a number or a borrowed pointer
        kOwnedObject = 2 ///< a `VoObject` that the cell's holder deletes
    };

    Kind kind = kEmpty;
    std::intptr_t value = 0;
};
static_assert(sizeof(VoValueCell) == 16);

/// Deletes the object that a cell owns, and empties the cell.
inline void VoReleaseCell(VoValueCell& cell) {
    if (cell.kind == VoValueCell::kOwnedObject)
        delete reinterpret_cast<VoObject*>(cell.value);
    cell = {};
}

template <class T>
concept VoCellValue = std::integral<T> || std::is_pointer_v<T>;

/// The arguments of services, plug-in commands and host notifications: four cells, of which the callee reads
/// the values only.
class VoServiceArgs {
public:
    VoServiceArgs() = default;
    /// Up to four integers and borrowed pointers.
    template <VoCellValue First, VoCellValue... Rest>
    explicit VoServiceArgs(First first, Rest... rest) : cells_{MakeCell(first), MakeCell(rest)...} {}
    VoServiceArgs(const VoServiceArgs&) = delete;
    VoServiceArgs& operator=(const VoServiceArgs&) = delete;
    ~VoServiceArgs() {
        for (auto cell = cells_.rbegin(); cell != cells_.rend(); ++cell)
            VoReleaseCell(*cell);
    }

    /// Hands over an object that the block deletes at its end.
    void SetOwnedObject(int index, VoObject* object) {
        VoReleaseCell(cells_[index]);
        cells_[index] = {VoValueCell::kOwnedObject, reinterpret_cast<std::intptr_t>(object)};
    }

    std::intptr_t GetValue(int index) const { return cells_[index].value; }
    std::int32_t GetInteger(int index) const { return static_cast<std::int32_t>(GetValue(index)); }
    template <class T>
    T* GetPointer(int index) const {
        return reinterpret_cast<T*>(GetValue(index));
    }

private:
    static VoValueCell MakeCell(std::integral auto value) {
        return {VoValueCell::kValue, static_cast<std::intptr_t>(value)};
    }
    static VoValueCell MakeCell(const void* value) {
        return {VoValueCell::kValue, reinterpret_cast<std::intptr_t>(value)};
    }

    std::array<VoValueCell, 4> cells_;
};
static_assert(sizeof(VoServiceArgs) == 64);

#pragma once

#include "core/table_row.h"
#include "core/text/string.h"

#include <optional>
#include <span>

/// The names of an enumeration's values in documents. The index of a name is the number of its value.
using VoNameTable = std::span<const char* const>;

/// Returns a name table after checking that it has one name for each value of an enumeration. The enumeration
/// must end with `kCount`:
///
///     VoNameTable VoGetNameTable(VoStdIcon) { return VoMakeNameTable<VoStdIcon>(kStdIconNames); }
///
/// For tables with other data for each value, use `VoGetTableRow`.
template <class Enumeration, std::size_t count>
constexpr VoNameTable VoMakeNameTable(const char* const (&names)[count]) {
    static_assert(count == static_cast<std::size_t>(Enumeration::kCount), "one name for each value");
    return names;
}

/// Returns the name at an index, or an empty string if the index is invalid.
VoString VoGetNameAt(VoNameTable names, int index);
/// Returns the index of a name, or nothing if it is unknown. Case and accents don't matter.
std::optional<int> VoFindNameIndex(VoNameTable names, const VoString& name);

/// Returns the name of a value: "eye" for `VoStdIcon::kEye`.
template <class Enumeration>
VoString VoGetName(Enumeration value) {
    return VoGetNameAt(VoGetNameTable(value), static_cast<int>(value));
}

/// Returns the value with the given name: `VoStdIcon::kEye` for "eye". Returns the first value if the name is
/// unknown.
template <class Enumeration>
Enumeration VoParseEnum(const VoString& name) {
    return static_cast<Enumeration>(VoFindNameIndex(VoGetNameTable(Enumeration{}), name).value_or(0));
}

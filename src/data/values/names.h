#pragma once

#include "core/row_of.h"
#include "core/text/string.h"

#include <optional>
#include <span>

/// The names that documents give the values of an enumeration: a value's number is the index of its name.
using VoNameTable = std::span<const char* const>;

/// Every enumeration with names ends with `kCount`, and has a name for each value before it:
///
///     VoNameTable VoNamesOf(VoStdIcon) { return VoNamesFor<VoStdIcon>(kStdIconNames); }
///
/// Whatever else there is for each value stands in tables that `VoRowOf` reads.
template <class Enumeration, std::size_t count>
constexpr VoNameTable VoNamesFor(const char* const (&names)[count]) {
    static_assert(count == static_cast<std::size_t>(Enumeration::kCount), "one name for each value");
    return names;
}

/// The name at an index; empty outside the table.
VoString VoGetName(VoNameTable names, int index);
/// The index of a name, which matches as all names do.
std::optional<int> VoFindName(VoNameTable names, const VoString& name);

/// "eye" for `VoStdIcon::kEye`.
template <class Enumeration>
VoString VoNameOf(Enumeration value) {
    return VoGetName(VoNamesOf(value), static_cast<int>(value));
}

/// `VoStdIcon::kEye` for "eye". An unknown name gives the first value.
template <class Enumeration>
Enumeration VoParse(const VoString& name) {
    return static_cast<Enumeration>(VoFindName(VoNamesOf(Enumeration{}), name).value_or(0));
}

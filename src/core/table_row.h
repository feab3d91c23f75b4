#pragma once

#include <cstddef>

/// Returns the row for an enumeration value. The table must have one row for each value, and the enumeration
/// must end with `kCount`. If a value is added to the enumeration, each table that lacks a row for it causes
/// a compiler error.
template <class Row, std::size_t count, class Enumeration>
constexpr Row& VoGetTableRow(Row (&rows)[count], Enumeration value) {
    static_assert(count == static_cast<std::size_t>(Enumeration::kCount), "one row for each value");
    return rows[static_cast<std::size_t>(value)];
}

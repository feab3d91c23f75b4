#pragma once

#include <cstddef>

/// The row of a value in a table that has one for each value of its enumeration, which ends with `kCount`. The
/// compiler names the tables that a new value needs a row in.
template <class Row, std::size_t count, class Enumeration>
constexpr Row& VoRowOf(Row (&rows)[count], Enumeration value) {
    static_assert(count == static_cast<std::size_t>(Enumeration::kCount), "one row for each value");
    return rows[static_cast<std::size_t>(value)];
}

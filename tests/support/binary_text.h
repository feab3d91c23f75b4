#pragma once

#include <cstring>
#include <string>
#include <type_traits>

/// The bytes of the numbers one after the other, as files hold them: little-endian and as wide as their
/// types.
template <class... Numbers>
std::string BinaryText(Numbers... numbers) {
    static_assert((std::is_arithmetic_v<Numbers> && ...));
    std::string text((sizeof(Numbers) + ... + 0), '\0');
    char* place = text.data();
    ((std::memcpy(place, &numbers, sizeof numbers), place += sizeof numbers), ...);
    return text;
}

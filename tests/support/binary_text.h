#pragma once

#include <cstring>
#include <string>
#include <type_traits>

/// Returns the bytes of all numbers in little-endian order. Each number has the size of its type.
template <class... Numbers>
std::string ToBinary(Numbers... numbers) {
    static_assert((std::is_arithmetic_v<Numbers> && ...));
    std::string text((sizeof(Numbers) + ... + 0), '\0');
    char* target = text.data();
    ((std::memcpy(target, &numbers, sizeof numbers), target += sizeof numbers), ...);
    return text;
}

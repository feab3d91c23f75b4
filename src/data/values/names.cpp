/*
 * Maps between indices and names in a table: invalid indices and unknown names give empty results,
 * and the linear search returns the first of several matching names.
 */
#include "data/values/names.h"

#include <algorithm>

VoString VoGetNameAt(VoNameTable names, int index) {
    return index >= 0 && index < std::ssize(names) ? VoString::FromLiteral(names[index]) : VoString();
}

std::optional<int> VoFindNameIndex(VoNameTable names, const VoString& name) {
    const auto found = std::ranges::find_if(
        names, [&](const char* candidate) { return VoNamesMatch(VoString::FromLiteral(candidate), name); });
    return found == names.end() ? std::nullopt : std::optional(static_cast<int>(found - names.begin()));
}

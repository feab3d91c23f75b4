#include "data/values/names.h"

#include <algorithm>

VoString VoGetName(VoNameTable names, int index) {
    return index >= 0 && index < std::ssize(names) ? VoString::FromLiteral(names[index]) : VoString();
}

std::optional<int> VoFindName(VoNameTable names, const VoString& name) {
    const auto found = std::ranges::find_if(
        names, [&](const char* candidate) { return VoSameName(VoString::FromLiteral(candidate), name); });
    return found == names.end() ? std::nullopt : std::optional(static_cast<int>(found - names.begin()));
}

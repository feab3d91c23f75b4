/*
 * Connects the fonts, colors and alignments of the style with their names in documents. Each table
 * is indexed by the value of its enum, so names and enumerators must keep the same order.
 */
#include "data/content/appearance.h"

#include "core/error/exception.h"
#include "core/text/formatter.h"

namespace {

constexpr const char* kStdFontNames[] = {"normal", "bold", "italic", "small", "large1", "large2", "large3"};

constexpr const char* kStdColorNames[] = {"text", "shape", "highlight", "light",
                                          "dark", "red",   "green",     "blue"};

// The index is the horizontal value plus four times the vertical one: "left,top" is 1 + 4 * 1 = 5.
// The entries at 3 and 7 fill gaps in `VoAlignment` and keep the later names in place.
constexpr const char* kAlignmentNames[] = {"center,center", "left,center", "right,center", "yyy",
                                           "center,top",    "left,top",    "right,top",    "xxx",
                                           "center,bottom", "left,bottom", "right,bottom"};

} // namespace

// The parameter only selects the overload.
VoNameTable VoGetNameTable(VoStdFont) {
    return VoMakeNameTable<VoStdFont>(kStdFontNames);
}

VoNameTable VoGetNameTable(VoStdColor) {
    return VoMakeNameTable<VoStdColor>(kStdColorNames);
}

VoAlignment VoParseAlignment(const VoString& name) {
    if (name.IsEmpty())
        return VoAlignment::kCenter;
    const std::optional<int> index = VoFindNameIndex(kAlignmentNames, name);
    if (!index)
        VoThrow(VoFormat(VoTranslate("Invalid VoAlignment identifier to parse ({0})."), name));
    return static_cast<VoAlignment>(*index);
}

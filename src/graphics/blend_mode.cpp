#include "graphics/blend_mode.h"

VoNameTable VoGetNameTable(VoBlendMode) {
    static constexpr const char* kNames[] = {"None",
                                             "Alphablend",
                                             "Modulate",
                                             "Copy",
                                             "Overlay",
                                             "Color",
                                             "Invert",
                                             "Add",
                                             "Subtract",
                                             "Lighten",
                                             "Darken",
                                             "Difference",
                                             "IncContrast",
                                             "DecContrast",
                                             "LightenByContrast",
                                             "DarkenByContrast",
                                             "AddAndOverflow"};
    return VoMakeNameTable<VoBlendMode>(kNames);
}

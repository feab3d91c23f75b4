/*
 * Supplies the text names of the standard icons and bitmaps as tables that follow the order of the
 * enumerators. Overloads select the table by the enum type alone.
 */
#include "graphics/icons.h"

namespace {

// The position of a name is the value of its enumerator: `kDelete` is 5, and "delete" is at index
// 5. Inserting or moving an enumerator requires the same change here, otherwise later names shift.
constexpr const char* kStdIconNames[] = {
    "left",          "right",          "up",        "down",        "add",     "delete",
    "moveup",        "movedown",       "duplicate", "report",      "list",    "eye",
    "plus",          "minus",          "mul",       "div",         "close",   "maximize",
    "unmaximize",    "minimize",       "help",      "collapse",    "load",    "save",
    "saveas",        "deletefile",     "directory", "directoryup", "cancel",  "ok",
    "default",       "enable",         "pencil",    "selector",    "eraser",  "arrow",
    "clipboardcopy", "clipboardpaste", "process",   "play",        "pause",   "zoomin",
    "zoomout",       "zoomdefault",    "bullet1",   "bullet2",     "bullet3", "checkboxoff",
    "checkboxon",    "checkboxgrayed", "www",       "mail",        "phone"};

// Follows the order of `VoStdBitmap` in the same way.
constexpr const char* kStdBitmapNames[] = {"yes", "no", "notice", "question", "exclamation"};

} // namespace

// The argument's value is ignored.
VoNameTable VoGetNameTable(VoStdIcon) {
    return VoMakeNameTable<VoStdIcon>(kStdIconNames);
}

VoNameTable VoGetNameTable(VoStdBitmap) {
    return VoMakeNameTable<VoStdBitmap>(kStdBitmapNames);
}

/*
 * Supplies the text names for the values of the control enumerations. Each array belongs to one
 * enumeration and lists its names in the order of the enumerators, so a name's index equals the
 * numeric value it stands for. The `VoGetNameTable` overloads wrap these arrays, and the type of
 * the argument alone selects the table.
 */
#include "gui/control/enumerations.h"

namespace {

// The order must match `VoControlType`: "captionbutton" has index 7, as `kCaptionButton` has the
// value 7. A name inserted here but not there would shift all later names.
constexpr const char* kControlTypeNames[] = {
    "empty",         "nobackground", "window",  "panel",       "control",    "static",     "button",
    "captionbutton", "checkbox",     "tracker", "rotator",     "hscrollbar", "vscrollbar", "edit",
    "switcher",      "progressbar",  "listbox", "treecontrol", "tabset",     "menu",       "menubar"};

constexpr const char* kCaptionTypeNames[] = {"none", "small", "normal", "large"};

constexpr const char* kModalValueNames[] = {"none", "ok", "cancel", "yes", "no"};

constexpr const char* kCheckBoxStateNames[] = {"off", "on", "grayed"};

constexpr const char* kStdCursorNames[] = {"arrow", "wait",    "cross",   "ibeam",     "link",
                                           "no",    "pen",     "eraser",  "selection", "move",
                                           "size",  "arrowud", "arrowlr", "hollow"};

// These names are capitalized, unlike those in the tables above.
constexpr const char* kHorizontalObjectLayoutNames[] = {"Left", "Center", "Right"};

constexpr const char* kVerticalObjectLayoutNames[] = {"Top", "Center", "Bottom"};

} // namespace

// The parameter has no name because its value is never read; it only takes part in overload
// resolution.
VoNameTable VoGetNameTable(VoControlType) {
    return VoMakeNameTable<VoControlType>(kControlTypeNames);
}

VoNameTable VoGetNameTable(VoCaptionType) {
    return VoMakeNameTable<VoCaptionType>(kCaptionTypeNames);
}

VoNameTable VoGetNameTable(VoModalValue) {
    return VoMakeNameTable<VoModalValue>(kModalValueNames);
}

VoNameTable VoGetNameTable(VoCheckBoxState) {
    return VoMakeNameTable<VoCheckBoxState>(kCheckBoxStateNames);
}

VoNameTable VoGetNameTable(VoStdCursor) {
    return VoMakeNameTable<VoStdCursor>(kStdCursorNames);
}

VoNameTable VoGetNameTable(VoHorizontalObjectLayout) {
    return VoMakeNameTable<VoHorizontalObjectLayout>(kHorizontalObjectLayoutNames);
}

VoNameTable VoGetNameTable(VoVerticalObjectLayout) {
    return VoMakeNameTable<VoVerticalObjectLayout>(kVerticalObjectLayoutNames);
}

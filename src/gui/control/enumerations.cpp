#include "gui/control/enumerations.h"

namespace {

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

constexpr const char* kHorizontalObjectLayoutNames[] = {"Left", "Center", "Right"};

constexpr const char* kVerticalObjectLayoutNames[] = {"Top", "Center", "Bottom"};

} // namespace

VoNameTable VoNamesOf(VoControlType) {
    return VoNamesFor<VoControlType>(kControlTypeNames);
}

VoNameTable VoNamesOf(VoCaptionType) {
    return VoNamesFor<VoCaptionType>(kCaptionTypeNames);
}

VoNameTable VoNamesOf(VoModalValue) {
    return VoNamesFor<VoModalValue>(kModalValueNames);
}

VoNameTable VoNamesOf(VoCheckBoxState) {
    return VoNamesFor<VoCheckBoxState>(kCheckBoxStateNames);
}

VoNameTable VoNamesOf(VoStdCursor) {
    return VoNamesFor<VoStdCursor>(kStdCursorNames);
}

VoNameTable VoNamesOf(VoHorizontalObjectLayout) {
    return VoNamesFor<VoHorizontalObjectLayout>(kHorizontalObjectLayoutNames);
}

VoNameTable VoNamesOf(VoVerticalObjectLayout) {
    return VoNamesFor<VoVerticalObjectLayout>(kVerticalObjectLayoutNames);
}

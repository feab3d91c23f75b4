/*
 * Declares the enumerations that describe controls, and for each of them an overload that returns
 * its table of names. The enumerators count up from 0 without gaps, and the name arrays follow the
 * same order. A new value therefore needs a name at the same position in its array.
 */
#pragma once

#include "data/values/names.h"

// Enumerations whose values are stored by name in XML descriptions, settings and presets.

enum class VoControlType {
    kEmpty,
    kNoBackground,
    kWindow,
    kPanel,
    kControl,
    kStatic,
    kButton,
    kCaptionButton,
    kCheckBox,
    kTracker,
    kRotator,
    kHorizontalScrollBar,
    kVerticalScrollBar,
    kEdit,
    kSwitcher,
    kProgressBar,
    kListBox,
    kTreeControl,
    kTabSet,
    kMenu,
    kMenuBar,
    // Not a control type: as the last enumerator it equals the number of real values, here 21. New
    // types go before it.
    kCount,
};

enum class VoCaptionType { kNone, kSmall, kNormal, kLarge, kCount };

/// The button with which the user closed a modal window.
enum class VoModalValue { kNone, kOk, kCancel, kYes, kNo, kCount };

enum class VoCheckBoxState { kOff, kOn, kGrayed, kCount };

enum class VoStdCursor {
    kArrow,
    kWait,
    kCross,
    kIBeam,
    kLink,
    kNo,
    kPen,
    kEraser,
    kSelection,
    kMove,
    kSize,
    kArrowUpDown,
    kArrowLeftRight,
    kHollow,
    kCount,
};

enum class VoHorizontalObjectLayout { kLeft, kCenter, kRight, kCount };

enum class VoVerticalObjectLayout { kTop, kCenter, kBottom, kCount };

// Any value of the enumeration can be passed, since only its type matters.
VoNameTable VoGetNameTable(VoControlType);
VoNameTable VoGetNameTable(VoCaptionType);
VoNameTable VoGetNameTable(VoModalValue);
VoNameTable VoGetNameTable(VoCheckBoxState);
VoNameTable VoGetNameTable(VoStdCursor);
VoNameTable VoGetNameTable(VoHorizontalObjectLayout);
VoNameTable VoGetNameTable(VoVerticalObjectLayout);

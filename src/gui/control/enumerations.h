#pragma once

#include "data/values/names.h"

// What descriptions of windows, settings and presets name of controls.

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
    kCount,
};

enum class VoCaptionType { kNone, kSmall, kNormal, kLarge, kCount };

/// How a modal window was closed.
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

VoNameTable VoNamesOf(VoControlType);
VoNameTable VoNamesOf(VoCaptionType);
VoNameTable VoNamesOf(VoModalValue);
VoNameTable VoNamesOf(VoCheckBoxState);
VoNameTable VoNamesOf(VoStdCursor);
VoNameTable VoNamesOf(VoHorizontalObjectLayout);
VoNameTable VoNamesOf(VoVerticalObjectLayout);

#pragma once

#include "data/values/names.h"

// Icons and bitmaps that the host's style provides. Headers that don't use the enumerators need only a
// forward declaration: `enum class VoStdIcon;`.

enum class VoStdIcon {
    kLeft,
    kRight,
    kUp,
    kDown,
    kAdd,
    kDelete,
    kMoveUp,
    kMoveDown,
    kDuplicate,
    kReport,
    kList,
    kEye,
    kPlus,
    kMinus,
    kMul,
    kDiv,
    kClose,
    kMaximize,
    kUnmaximize,
    kMinimize,
    kHelp,
    kCollapse,
    kLoad,
    kSave,
    kSaveAs,
    kDeleteFile,
    kDirectory,
    kDirectoryUp,
    kCancel,
    kOk,
    kDefault,
    kEnable,
    kPencil,
    kSelector,
    kEraser,
    kArrow,
    kClipboardCopy,
    kClipboardPaste,
    kProcess,
    kPlay,
    kPause,
    kZoomIn,
    kZoomOut,
    kZoomDefault,
    kBullet1,
    kBullet2,
    kBullet3,
    kCheckBoxOff,
    kCheckBoxOn,
    kCheckBoxGrayed,
    kWww,
    kMail,
    kPhone,
    kCount,
};

enum class VoStdBitmap { kYes, kNo, kNotice, kQuestion, kExclamation, kCount };

VoNameTable VoGetNameTable(VoStdIcon);
VoNameTable VoGetNameTable(VoStdBitmap);

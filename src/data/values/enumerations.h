#pragma once

#include "core/text/string.h"
#include "core/thread/thread.h"

#include <cstdint>
#include <optional>
#include <span>

// The enumerations that documents name: panel descriptions, settings and presets. Each has a table of names,
// in which a value's number is the index of its name.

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
};

enum class VoStdBitmap { kYes, kNo, kNotice, kQuestion, kExclamation };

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
};

enum class VoStdFont { kNormal, kBold, kItalic, kSmall, kLarge1, kLarge2, kLarge3 };

enum class VoStdColor { kText, kShape, kHighlight, kLight, kDark, kRed, kGreen, kBlue };

enum class VoHorizontalObjectLayout { kLeft, kCenter, kRight };
enum class VoVerticalObjectLayout { kTop, kCenter, kBottom };

/// Horizontal part (0 centre, 1 left, 2 right) and four times the vertical one (0 centre, 1 top, 2 bottom).
enum class VoAlignment : std::uint8_t {
    kCenter = 0,
    kLeftCenter = 1,
    kRightCenter = 2,
    kCenterTop = 4,
    kLeftTop = 5,
    kRightTop = 6,
    kCenterBottom = 8,
    kLeftBottom = 9,
    kRightBottom = 10,
};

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
};

enum class VoCaptionType { kNone, kSmall, kNormal, kLarge };

/// How a modal window was closed.
enum class VoModalValue { kNone, kOk, kCancel, kYes, kNo };

enum class VoCheckBoxState { kOff, kOn, kGrayed };

/// Sizes and opacities that the host's style decides.
enum class VoStyleMetric {
    kLayoutSpace,
    kScrollerLayoutSpace,
    kContentSpaceX,
    kContentSpaceY,
    kContentBorderX,
    kContentBorderY,
    kListBoxItemHeight,
    kListBoxItemCheckBoxSize,
    kTreeItemHeight,
    kTreeItemCheckBoxSize,
    kAlphaEnabled,
    kAlphaDisabled,
    kTabSetLeftSize,
    kTabSetRightSize,
    kTabSetOverlapSize,
    kMenuBarLeftSize,
    kMenuBarRightSize,
    kMenuBarOverlapSize,
    kCheckBoxIconSize,
    kMaxStdIconSizeX,
    kMaxStdIconSizeY,
    kMaxStdBitmapSizeX,
    kMaxStdBitmapSizeY,
    kHorizontalSplitterSize,
    kVerticalSplitterSize,
    kWindowBorderSizeX,
    kWindowBorderSizeY,
};

/// The curve from one envelope point to the next.
enum class VoEnvelopeType { kMode1, kMode2, kMode3, kFree1, kSmooth1 };
/// How the corner at an envelope point is rounded.
enum class VoEnvelopeSmoothingType { kMode1, kMode2 };

/// Kinds of second-order filters.
enum class VoFilterType { kPeak, kLowShelf, kHighShelf, kLowPass, kHighPass, kBandPass, kNotch };

struct VoLocale {
    enum class Language {};
    enum class Country {};
};

using VoNameTable = std::span<const char* const>;

VoNameTable VoNamesOf(VoStdIcon);
VoNameTable VoNamesOf(VoStdBitmap);
VoNameTable VoNamesOf(VoStdCursor);
VoNameTable VoNamesOf(VoStdFont);
VoNameTable VoNamesOf(VoStdColor);
VoNameTable VoNamesOf(VoHorizontalObjectLayout);
VoNameTable VoNamesOf(VoVerticalObjectLayout);
VoNameTable VoNamesOf(VoControlType);
VoNameTable VoNamesOf(VoCaptionType);
VoNameTable VoNamesOf(VoModalValue);
VoNameTable VoNamesOf(VoCheckBoxState);
VoNameTable VoNamesOf(VoStyleMetric);
VoNameTable VoNamesOf(VoEnvelopeType);
VoNameTable VoNamesOf(VoEnvelopeSmoothingType);
VoNameTable VoNamesOf(VoFilterType);
VoNameTable VoNamesOf(VoLocale::Language);
VoNameTable VoNamesOf(VoLocale::Country);
VoNameTable VoNamesOf(VoThread::Priority);

/// The name at an index; empty outside the table.
VoString VoGetName(VoNameTable names, int index);
/// The index of a name, which matches as all names do.
std::optional<int> VoFindName(VoNameTable names, const VoString& name);

/// "eye" for `VoStdIcon::kEye`.
template <class Enumeration>
VoString VoNameOf(Enumeration value) {
    return VoGetName(VoNamesOf(value), static_cast<int>(value));
}

/// `VoStdIcon::kEye` for "eye". An unknown name gives the first value.
template <class Enumeration>
Enumeration VoParse(const VoString& name) {
    return static_cast<Enumeration>(VoFindName(VoNamesOf(Enumeration{}), name).value_or(0));
}

/// Reads "left,top". An empty text is the centre, an unknown one raises "Invalid VoAlignment identifier to
/// parse ({0}).".
VoAlignment VoParseAlignment(const VoString& name);

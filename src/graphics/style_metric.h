/*
 * Keys with which drawing and layout code asks a drawer for a size or an opacity of the current
 * style.
 */
#pragma once

#include "data/values/names.h"

/// Sizes and opacities that the host's style defines.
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
    // Must stay last, so that its value equals the number of metrics above.
    kCount,
};

VoNameTable VoGetNameTable(VoStyleMetric);

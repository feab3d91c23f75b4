#pragma once

#include "core/memory/memory_hooks.h"
#include "graphics/color.h"

#include <cstdint>

class VoBitmap;
class VoControl;
class VoFont;

/// What a control is in while it is drawn.
enum VoVisualState : std::uint8_t {
    kVoStateEnabled = 1, ///< the control and all its parents
    kVoStateFocused = 2,
    kVoStateHovered = 4,
    kVoStatePressed = 8,
};

/// Colours of a style.
enum VoStdColor {
    kVoColorText,
    kVoColorShape,
    kVoColorHighlight,
    kVoColorLight,
    kVoColorDark,
    kVoColorRed,
    kVoColorGreen,
    kVoColorBlue,
};

/// Measures of a style, in pixels but for the two alphas.
enum VoStyleMetric {
    kVoMetricDefaultLayoutSpace,
    kVoMetricScrollerLayoutSpace,
    kVoMetricXSpaceInContent,
    kVoMetricYSpaceInContent,
    kVoMetricXBorderInContent,
    kVoMetricYBorderInContent,
    kVoMetricDefaultListBoxItemHeight,
    kVoMetricListBoxItemCheckBoxSize,
    kVoMetricDefaultTreeItemHeight,
    kVoMetricTreeItemCheckBoxSize,
    kVoMetricAlphaEnabled, ///< opacity of the pictures of enabled controls
    kVoMetricAlphaDisabled,
    kVoMetricTabSetLeftSize,
    kVoMetricTabSetRightSize,
    kVoMetricTabSetOverlapSize,
    kVoMetricMenuBarLeftSize,
    kVoMetricMenuBarRightSize,
    kVoMetricMenuBarOverlapSize,
    kVoMetricCheckBoxIconSize,
    kVoMetricMaxStdIconSizeX,
    kVoMetricMaxStdIconSizeY,
    kVoMetricMaxStdBitmapSizeX,
    kVoMetricMaxStdBitmapSizeY,
    kVoMetricHSplitterSize,
    kVoMetricVSplitterSize,
    kVoMetricWindowBorderSizeX,
    kVoMetricWindowBorderSizeY,
};

/// What the host's style answers to drawing code: how a control looks in a visual state. The control is only
/// handed on and may be null. Pictures and fonts belong to the style; one that it lacks is an empty bitmap.
class VoLook : public VoObject {
public:
    virtual const VoBitmap& GetStdIcon(int icon, const VoControl* control, std::uint8_t visualState) = 0;
    virtual const VoBitmap& GetStdBitmap(int bitmap, const VoControl* control, std::uint8_t visualState) = 0;
    virtual const VoFont& GetFont(int font, const VoControl* control, std::uint8_t visualState) = 0;
    virtual VoColor GetValue(int color, const VoControl* control, std::uint8_t visualState) = 0;
    virtual int GetMetric(int metric) = 0;
    /// Alpha of the shadow under opaque text; 0 for none.
    virtual std::uint8_t GetTextShadow(const VoControl* control) = 0;
};

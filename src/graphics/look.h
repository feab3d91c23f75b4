#pragma once

#include "core/memory/memory_hooks.h"
#include "graphics/color.h"

#include <cstdint>

enum class VoStdBitmap;
enum class VoStdColor;
enum class VoStdFont;
enum class VoStdIcon;
enum class VoStyleMetric;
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

/// What the host's style answers to drawing code: how a control looks in a visual state. The control is only
/// handed on and may be null. Pictures and fonts belong to the style; one that it lacks is an empty bitmap.
class VoLook : public VoObject {
public:
    virtual const VoBitmap& GetStdIcon(VoStdIcon icon, const VoControl* control,
                                       std::uint8_t visualState) = 0;
    virtual const VoBitmap& GetStdBitmap(VoStdBitmap bitmap, const VoControl* control,
                                         std::uint8_t visualState) = 0;
    virtual const VoFont& GetFont(VoStdFont font, const VoControl* control, std::uint8_t visualState) = 0;
    virtual VoColor GetValue(VoStdColor color, const VoControl* control, std::uint8_t visualState) = 0;
    virtual int GetMetric(VoStyleMetric metric) = 0;
    /// Alpha of the shadow under opaque text; 0 for none.
    virtual std::uint8_t GetTextShadow(const VoControl* control) = 0;
};

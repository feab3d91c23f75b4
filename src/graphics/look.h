#pragma once

#include "core/memory/memory_hooks.h"
#include "graphics/color.h"

#include <cstdint>

class VoBitmap;
class VoControl;
class VoFont;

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

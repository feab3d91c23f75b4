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

/// The state of a control while it is drawn, as flags.
enum VoVisualState : std::uint8_t {
    kVoStateEnabled = 1, ///< the control and all its parents are enabled
    kVoStateFocused = 2,
    kVoStateHovered = 4,
    kVoStatePressed = 8,
};

/// The icons, bitmaps, fonts, colors and metrics of the host's style. They may depend on the control, which
/// may be null, and on its visual state. Bitmaps and fonts belong to the style. A missing icon or bitmap is
/// an empty bitmap.
class VoDrawingStyle : public VoObject {
public:
    virtual const VoBitmap& GetStdIcon(VoStdIcon icon, const VoControl* control,
                                       std::uint8_t visualState) = 0;
    virtual const VoBitmap& GetStdBitmap(VoStdBitmap bitmap, const VoControl* control,
                                         std::uint8_t visualState) = 0;
    virtual const VoFont& GetFont(VoStdFont font, const VoControl* control, std::uint8_t visualState) = 0;
    virtual VoColor GetValue(VoStdColor color, const VoControl* control, std::uint8_t visualState) = 0;
    virtual int GetMetric(VoStyleMetric metric) = 0;
    /// Returns the alpha of the shadow below opaque text, or 0 for no shadow.
    virtual std::uint8_t GetTextShadowAlpha(const VoControl* control) = 0;
};

#pragma once

#include "graphics/blend_mode.h"
#include "graphics/color.h"

#include <algorithm>

// What each blend mode makes of a pixel. `alpha` is the alpha of the source under its coverage or opacity;
// the source's own is not read. All divisions truncate.

/// A pixel whose colour bytes are made one by one, from those of source and target. Its alpha stays.
template <class Channel>
constexpr VoColor VoBlendChannels(VoColor source, VoColor target, Channel channel) {
    target.blue = static_cast<std::uint8_t>(channel(source.blue, target.blue));
    target.green = static_cast<std::uint8_t>(channel(source.green, target.green));
    target.red = static_cast<std::uint8_t>(channel(source.red, target.red));
    return target;
}

struct VoBlendAlphablend {
    static constexpr VoColor Apply(VoColor source, std::uint8_t alpha, VoColor target) {
        return VoMix(target, source, alpha).WithAlpha(target.alpha);
    }
};

/// For the modes that compute a new colour and lay it over the pixel.
template <class Channel>
constexpr VoColor VoLayChannels(VoColor source, std::uint8_t alpha, VoColor target, Channel channel) {
    return VoBlendAlphablend::Apply(VoBlendChannels(source, target, channel), alpha, target);
}

struct VoBlendModulate {
    static constexpr VoColor Apply(VoColor source, std::uint8_t alpha, VoColor target) {
        return VoLayChannels(source, alpha, target, [](int s, int t) { return (t + 1) * s >> 8; });
    }
};

struct VoBlendCopy {
    static constexpr VoColor Apply(VoColor source, std::uint8_t alpha, VoColor) {
        return source.WithAlpha(alpha);
    }
};

struct VoBlendOverlay {
    static constexpr VoColor Apply(VoColor source, std::uint8_t alpha, VoColor target) {
        if (target.alpha == 0)
            return source.WithAlpha(alpha);
        const int sum = std::min(target.alpha + alpha, 255);
        return VoBlendAlphablend::Apply(source, alpha, target).WithAlpha(static_cast<std::uint8_t>(sum));
    }
};

struct VoBlendColor {
    static constexpr VoColor Apply(VoColor source, std::uint8_t alpha, VoColor target) {
        VoHsv hsv = VoRgbToHsv(target);
        hsv.hue = VoRgbToHsv(source).hue;
        return VoBlendAlphablend::Apply(VoHsvToRgb(hsv), alpha, target);
    }
};

struct VoBlendInvert {
    static constexpr VoColor Apply(VoColor source, std::uint8_t alpha, VoColor target) {
        return VoLayChannels(source, alpha, target, [](int, int t) { return 255 - t; });
    }
};

struct VoBlendAdd {
    static constexpr VoColor Apply(VoColor source, std::uint8_t alpha, VoColor target) {
        return VoBlendChannels(source, target,
                               [alpha](int s, int t) { return std::min(t + ((s + 1) * alpha >> 8), 255); });
    }
};

struct VoBlendSubtract {
    static constexpr VoColor Apply(VoColor source, std::uint8_t alpha, VoColor target) {
        return VoBlendChannels(source, target,
                               [alpha](int s, int t) { return std::max(t - ((s + 1) * alpha >> 8), 0); });
    }
};

constexpr int VoGetBrightness(VoColor color) {
    return std::max({color.red, color.green, color.blue});
}

/// The pixel in its own hue and saturation; black becomes grey.
constexpr VoColor VoWithBrightness(VoColor color, int brightness) {
    const int old = VoGetBrightness(color);
    return VoBlendChannels(
        color, color, [=](int, int channel) { return old == 0 ? brightness : channel * brightness / old; });
}

struct VoBlendLighten {
    static constexpr VoColor Apply(VoColor source, std::uint8_t alpha, VoColor target) {
        const int gain = (VoGetBrightness(source) + 1) * alpha >> 8;
        return VoWithBrightness(target, std::min(VoGetBrightness(target) + gain, 255));
    }
};

struct VoBlendDarken {
    static constexpr VoColor Apply(VoColor source, std::uint8_t alpha, VoColor target) {
        const int loss = (256 - VoGetBrightness(source)) * alpha >> 8;
        return VoWithBrightness(target, std::max(VoGetBrightness(target) - loss, 0));
    }
};

struct VoBlendDifference {
    static constexpr VoColor Apply(VoColor source, std::uint8_t alpha, VoColor target) {
        return VoLayChannels(source, alpha, target, [](int s, int t) { return std::max(s - t, 0); });
    }
};

struct VoBlendIncContrast {
    static constexpr VoColor Apply(VoColor source, std::uint8_t alpha, VoColor target) {
        // The gain runs from 17 for black to 1 for white.
        return VoLayChannels(source, alpha, target, [](int s, int t) {
            return std::clamp(127 + (17 * 255 - 16 * s) * (t - 127) / 255, 0, 255);
        });
    }
};

struct VoBlendDecContrast {
    static constexpr VoColor Apply(VoColor source, std::uint8_t alpha, VoColor target) {
        return VoLayChannels(source, alpha, target,
                             [](int s, int t) { return std::clamp(127 + (t - 127) * s / 255, 0, 255); });
    }
};

struct VoBlendLightenByContrast {
    static constexpr VoColor Apply(VoColor source, std::uint8_t alpha, VoColor target) {
        return VoBlendChannels(source, target, [alpha](int s, int t) {
            const int loss = (s + 1) * alpha >> 8;
            return loss == 255 ? 255 : std::min(t * 255 / (255 - loss), 255);
        });
    }
};

struct VoBlendDarkenByContrast {
    static constexpr VoColor Apply(VoColor source, std::uint8_t alpha, VoColor target) {
        return VoBlendChannels(source, target, [alpha](int s, int t) {
            const int loss = (256 - s) * alpha >> 8;
            return loss == 255 ? 0 : std::clamp((t - loss) * 255 / (255 - loss), 0, 255);
        });
    }
};

struct VoBlendAddAndOverflow {
    static constexpr VoColor Apply(VoColor source, std::uint8_t, VoColor target) {
        return VoBlendChannels(source, target, [](int s, int t) { return s + t; });
    }
};

/// Calls `draw` with the blend of the mode, or not at all when the mode draws nothing.
template <class Draw>
void VoWithBlendMode(VoBlendMode mode, Draw&& draw) {
    switch (mode) {
    case VoBlendMode::kNone:
    case VoBlendMode::kCount:
        return;
    case VoBlendMode::kAlphablend:
        return draw(VoBlendAlphablend());
    case VoBlendMode::kModulate:
        return draw(VoBlendModulate());
    case VoBlendMode::kCopy:
        return draw(VoBlendCopy());
    case VoBlendMode::kOverlay:
        return draw(VoBlendOverlay());
    case VoBlendMode::kColor:
        return draw(VoBlendColor());
    case VoBlendMode::kInvert:
        return draw(VoBlendInvert());
    case VoBlendMode::kAdd:
        return draw(VoBlendAdd());
    case VoBlendMode::kSubtract:
        return draw(VoBlendSubtract());
    case VoBlendMode::kLighten:
        return draw(VoBlendLighten());
    case VoBlendMode::kDarken:
        return draw(VoBlendDarken());
    case VoBlendMode::kDifference:
        return draw(VoBlendDifference());
    case VoBlendMode::kIncContrast:
        return draw(VoBlendIncContrast());
    case VoBlendMode::kDecContrast:
        return draw(VoBlendDecContrast());
    case VoBlendMode::kLightenByContrast:
        return draw(VoBlendLightenByContrast());
    case VoBlendMode::kDarkenByContrast:
        return draw(VoBlendDarkenByContrast());
    case VoBlendMode::kAddAndOverflow:
        return draw(VoBlendAddAndOverflow());
    }
}

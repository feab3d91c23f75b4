#pragma once

#include "graphics/blend_mode.h"
#include "graphics/color.h"

#include <algorithm>
#include <utility>

/// What a blend mode makes of a pixel: every mode but `kNone` has its own below. `alpha` is the alpha of the source
/// under its coverage or opacity; the source's own is not read. All divisions truncate.
template <VoBlendMode mode>
struct VoBlend;

/// A pixel whose colour bytes are made one by one, from those of source and target. Its alpha stays.
template <class Channel>
constexpr VoColor VoBlendChannels(VoColor source, VoColor target, Channel channel) {
    target.blue = static_cast<std::uint8_t>(channel(source.blue, target.blue));
    target.green = static_cast<std::uint8_t>(channel(source.green, target.green));
    target.red = static_cast<std::uint8_t>(channel(source.red, target.red));
    return target;
}

template <>
struct VoBlend<VoBlendMode::kAlphablend> {
    static constexpr VoColor Apply(VoColor source, std::uint8_t alpha, VoColor target) {
        return VoMix(target, source, alpha).WithAlpha(target.alpha);
    }
};

using VoBlendAlphablend = VoBlend<VoBlendMode::kAlphablend>;

/// For the modes that compute a new colour and lay it over the pixel.
template <class Channel>
constexpr VoColor VoLayChannels(VoColor source, std::uint8_t alpha, VoColor target, Channel channel) {
    return VoBlendAlphablend::Apply(VoBlendChannels(source, target, channel), alpha, target);
}

template <>
struct VoBlend<VoBlendMode::kModulate> {
    static constexpr VoColor Apply(VoColor source, std::uint8_t alpha, VoColor target) {
        return VoLayChannels(source, alpha, target, [](int s, int t) { return (t + 1) * s >> 8; });
    }
};

template <>
struct VoBlend<VoBlendMode::kCopy> {
    static constexpr VoColor Apply(VoColor source, std::uint8_t alpha, VoColor) {
        return source.WithAlpha(alpha);
    }
};

using VoBlendCopy = VoBlend<VoBlendMode::kCopy>;

template <>
struct VoBlend<VoBlendMode::kOverlay> {
    static constexpr VoColor Apply(VoColor source, std::uint8_t alpha, VoColor target) {
        if (target.alpha == 0)
            return source.WithAlpha(alpha);
        const int sum = std::min(target.alpha + alpha, 255);
        return VoBlendAlphablend::Apply(source, alpha, target).WithAlpha(static_cast<std::uint8_t>(sum));
    }
};

template <>
struct VoBlend<VoBlendMode::kColor> {
    static constexpr VoColor Apply(VoColor source, std::uint8_t alpha, VoColor target) {
        VoHsv hsv = VoRgbToHsv(target);
        hsv.hue = VoRgbToHsv(source).hue;
        return VoBlendAlphablend::Apply(VoHsvToRgb(hsv), alpha, target);
    }
};

template <>
struct VoBlend<VoBlendMode::kInvert> {
    static constexpr VoColor Apply(VoColor source, std::uint8_t alpha, VoColor target) {
        return VoLayChannels(source, alpha, target, [](int, int t) { return 255 - t; });
    }
};

template <>
struct VoBlend<VoBlendMode::kAdd> {
    static constexpr VoColor Apply(VoColor source, std::uint8_t alpha, VoColor target) {
        return VoBlendChannels(source, target,
                               [alpha](int s, int t) { return std::min(t + ((s + 1) * alpha >> 8), 255); });
    }
};

template <>
struct VoBlend<VoBlendMode::kSubtract> {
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

template <>
struct VoBlend<VoBlendMode::kLighten> {
    static constexpr VoColor Apply(VoColor source, std::uint8_t alpha, VoColor target) {
        const int gain = (VoGetBrightness(source) + 1) * alpha >> 8;
        return VoWithBrightness(target, std::min(VoGetBrightness(target) + gain, 255));
    }
};

template <>
struct VoBlend<VoBlendMode::kDarken> {
    static constexpr VoColor Apply(VoColor source, std::uint8_t alpha, VoColor target) {
        const int loss = (256 - VoGetBrightness(source)) * alpha >> 8;
        return VoWithBrightness(target, std::max(VoGetBrightness(target) - loss, 0));
    }
};

template <>
struct VoBlend<VoBlendMode::kDifference> {
    static constexpr VoColor Apply(VoColor source, std::uint8_t alpha, VoColor target) {
        return VoLayChannels(source, alpha, target, [](int s, int t) { return std::max(s - t, 0); });
    }
};

template <>
struct VoBlend<VoBlendMode::kIncContrast> {
    static constexpr VoColor Apply(VoColor source, std::uint8_t alpha, VoColor target) {
        // The gain runs from 17 for black to 1 for white.
        return VoLayChannels(source, alpha, target, [](int s, int t) {
            return std::clamp(127 + (17 * 255 - 16 * s) * (t - 127) / 255, 0, 255);
        });
    }
};

template <>
struct VoBlend<VoBlendMode::kDecContrast> {
    static constexpr VoColor Apply(VoColor source, std::uint8_t alpha, VoColor target) {
        return VoLayChannels(source, alpha, target,
                             [](int s, int t) { return std::clamp(127 + (t - 127) * s / 255, 0, 255); });
    }
};

template <>
struct VoBlend<VoBlendMode::kLightenByContrast> {
    static constexpr VoColor Apply(VoColor source, std::uint8_t alpha, VoColor target) {
        return VoBlendChannels(source, target, [alpha](int s, int t) {
            const int loss = (s + 1) * alpha >> 8;
            return loss == 255 ? 255 : std::min(t * 255 / (255 - loss), 255);
        });
    }
};

template <>
struct VoBlend<VoBlendMode::kDarkenByContrast> {
    static constexpr VoColor Apply(VoColor source, std::uint8_t alpha, VoColor target) {
        return VoBlendChannels(source, target, [alpha](int s, int t) {
            const int loss = (256 - s) * alpha >> 8;
            return loss == 255 ? 0 : std::clamp((t - loss) * 255 / (255 - loss), 0, 255);
        });
    }
};

template <>
struct VoBlend<VoBlendMode::kAddAndOverflow> {
    static constexpr VoColor Apply(VoColor source, std::uint8_t, VoColor target) {
        return VoBlendChannels(source, target, [](int s, int t) { return s + t; });
    }
};

/// Calls `draw` with the blend of the mode, or not at all for `kNone` and what is no mode.
template <class Draw>
void VoWithBlendMode(VoBlendMode mode, Draw&& draw) {
    const auto drawIfMeant = [&]<VoBlendMode candidate>() {
        if (mode == candidate)
            draw(VoBlend<candidate>());
    };
    [&]<int... i>(std::integer_sequence<int, i...>) {
        (drawIfMeant.template operator()<static_cast<VoBlendMode>(i + 1)>(), ...);
    }
    (std::make_integer_sequence<int, static_cast<int>(VoBlendMode::kCount) - 1>());
}

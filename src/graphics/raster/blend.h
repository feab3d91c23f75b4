/*
 * Computes blended pixels and turns a blend mode known only at run time into a type, so that
 * drawing loops can be compiled separately for each mode. `VoDrawWithBlendMode` passes the
 * matching `VoBlend` to a callback, which calls its `Apply` for the pixels. One group of modes
 * computes a full-strength color and fades it in with the alpha; another scales the source's
 * effect by the alpha first and writes the result directly. Only `kCopy` and `kOverlay` can change
 * the target's alpha.
 */
#pragma once

#include "graphics/blend_mode.h"
#include "graphics/color.h"

#include <algorithm>
#include <utility>

/// Calculates the result of a blend mode for one pixel. There is a specialization for every mode except
/// `kNone`. `alpha` is the alpha of the source, already scaled by coverage and opacity; `source.alpha` isn't
/// used. All divisions truncate.
template <VoBlendMode mode>
struct VoBlend;

/// Returns a pixel whose red, green and blue are `combine(source, target)`. The alpha of the target stays the
/// same.
template <class Combine>
constexpr VoColor VoCombineChannels(VoColor source, VoColor target, Combine combine) {
    // The cast keeps only the low 8 bits, so `combine` must limit its result unless wrapping is
    // wanted.
    target.blue = static_cast<std::uint8_t>(combine(source.blue, target.blue));
    target.green = static_cast<std::uint8_t>(combine(source.green, target.green));
    target.red = static_cast<std::uint8_t>(combine(source.red, target.red));
    return target;
}

template <>
struct VoBlend<VoBlendMode::kAlphablend> {
    static constexpr VoColor Apply(VoColor source, std::uint8_t alpha, VoColor target) {
        // Restores the target's alpha, whatever alpha the mix produced.
        return VoMix(target, source, alpha).WithAlpha(target.alpha);
    }
};

using VoBlendAlphablend = VoBlend<VoBlendMode::kAlphablend>;

/// Calculates a new color from source and target with `combine`, and alpha-blends this color over the target.
template <class Combine>
constexpr VoColor VoAlphablendCombinedChannels(VoColor source, std::uint8_t alpha, VoColor target,
                                               Combine combine) {
    return VoBlendAlphablend::Apply(VoCombineChannels(source, target, combine), alpha, target);
}

template <>
struct VoBlend<VoBlendMode::kModulate> {
    static constexpr VoColor Apply(VoColor source, std::uint8_t alpha, VoColor target) {
        // Adding 1 makes white neutral: with t = 255 the result is exactly s, and with s = 255 it
        // is exactly t.
        return VoAlphablendCombinedChannels(source, alpha, target,
                                            [](int s, int t) { return (t + 1) * s >> 8; });
    }
};

template <>
struct VoBlend<VoBlendMode::kCopy> {
    static constexpr VoColor Apply(VoColor source, std::uint8_t alpha, VoColor) {
        // Replaces the pixel even if `alpha` is 0.
        return source.WithAlpha(alpha);
    }
};

using VoBlendCopy = VoBlend<VoBlendMode::kCopy>;

template <>
struct VoBlend<VoBlendMode::kOverlay> {
    static constexpr VoColor Apply(VoColor source, std::uint8_t alpha, VoColor target) {
        // A fully transparent target has no visible color, so mixing would let its hidden color
        // show through.
        if (target.alpha == 0)
            return source.WithAlpha(alpha);
        // The alphas add up and saturate: 200 and 100 give 255.
        const int sum = std::min(target.alpha + alpha, 255);
        return VoBlendAlphablend::Apply(source, alpha, target).WithAlpha(static_cast<std::uint8_t>(sum));
    }
};

template <>
struct VoBlend<VoBlendMode::kColor> {
    static constexpr VoColor Apply(VoColor source, std::uint8_t alpha, VoColor target) {
        // Saturation and value stay those of the target, so a gray target remains gray.
        VoHsv hsv = VoRgbToHsv(target);
        hsv.hue = VoRgbToHsv(source).hue;
        return VoBlendAlphablend::Apply(VoHsvToRgb(hsv), alpha, target);
    }
};

template <>
struct VoBlend<VoBlendMode::kInvert> {
    static constexpr VoColor Apply(VoColor source, std::uint8_t alpha, VoColor target) {
        return VoAlphablendCombinedChannels(source, alpha, target, [](int, int t) { return 255 - t; });
    }
};

template <>
struct VoBlend<VoBlendMode::kAdd> {
    static constexpr VoColor Apply(VoColor source, std::uint8_t alpha, VoColor target) {
        // The alpha scales the summand, so no blending follows. With s = 255 and alpha 128, 256 *
        // 128 >> 8 adds 128.
        return VoCombineChannels(source, target,
                                 [alpha](int s, int t) { return std::min(t + ((s + 1) * alpha >> 8), 255); });
    }
};

template <>
struct VoBlend<VoBlendMode::kSubtract> {
    static constexpr VoColor Apply(VoColor source, std::uint8_t alpha, VoColor target) {
        return VoCombineChannels(source, target,
                                 [alpha](int s, int t) { return std::max(t - ((s + 1) * alpha >> 8), 0); });
    }
};

constexpr int VoGetBrightness(VoColor color) {
    return std::max({color.red, color.green, color.blue});
}

/// Returns the color with another brightness, but the same hue and saturation. Black becomes gray.
constexpr VoColor VoWithBrightness(VoColor color, int brightness) {
    // Scaling by the highest channel keeps the ratios, and no channel exceeds `brightness`: (200,
    // 100, 50) with brightness 100 becomes (100, 50, 25). Black has no ratios and would divide by
    // zero.
    const int oldBrightness = VoGetBrightness(color);
    return VoCombineChannels(color, color, [=](int, int channel) {
        return oldBrightness == 0 ? brightness : channel * brightness / oldBrightness;
    });
}

template <>
struct VoBlend<VoBlendMode::kLighten> {
    static constexpr VoColor Apply(VoColor source, std::uint8_t alpha, VoColor target) {
        // A white source at alpha 128 gives a gain of 128, which turns (100, 50, 0) into (228,
        // 114, 0).
        const int gain = (VoGetBrightness(source) + 1) * alpha >> 8;
        return VoWithBrightness(target, std::min(VoGetBrightness(target) + gain, 255));
    }
};

template <>
struct VoBlend<VoBlendMode::kDarken> {
    static constexpr VoColor Apply(VoColor source, std::uint8_t alpha, VoColor target) {
        // 256 instead of 255 lets a black source lose exactly `alpha`, while a white one loses 0.
        const int loss = (256 - VoGetBrightness(source)) * alpha >> 8;
        return VoWithBrightness(target, std::max(VoGetBrightness(target) - loss, 0));
    }
};

template <>
struct VoBlend<VoBlendMode::kDifference> {
    static constexpr VoColor Apply(VoColor source, std::uint8_t alpha, VoColor target) {
        // Not an absolute difference: s = 200 and t = 50 give 150, but the reverse gives 0.
        return VoAlphablendCombinedChannels(source, alpha, target,
                                            [](int s, int t) { return std::max(s - t, 0); });
    }
};

template <>
struct VoBlend<VoBlendMode::kIncContrast> {
    static constexpr VoColor Apply(VoColor source, std::uint8_t alpha, VoColor target) {
        // The contrast is multiplied by 17 if the source is black, and by 1 if it's white.
        return VoAlphablendCombinedChannels(source, alpha, target, [](int s, int t) {
            // 127 is the fixed point. Multiplying before dividing keeps the fraction of the
            // factor. A black source moves 130 to 127 + 4335 * 3 / 255 = 178.
            return std::clamp(127 + (17 * 255 - 16 * s) * (t - 127) / 255, 0, 255);
        });
    }
};

template <>
struct VoBlend<VoBlendMode::kDecContrast> {
    static constexpr VoColor Apply(VoColor source, std::uint8_t alpha, VoColor target) {
        return VoAlphablendCombinedChannels(source, alpha, target, [](int s, int t) {
            // The factor is s / 255: white changes nothing, and black turns every channel into
            // 127.
            return std::clamp(127 + (t - 127) * s / 255, 0, 255);
        });
    }
};

template <>
struct VoBlend<VoBlendMode::kLightenByContrast> {
    static constexpr VoColor Apply(VoColor source, std::uint8_t alpha, VoColor target) {
        return VoCombineChannels(source, target, [alpha](int s, int t) {
            const int loss = (s + 1) * alpha >> 8;
            // The loss reaches 255 only if both s and alpha are 255; the check prevents a division
            // by zero. With loss 128, t = 100 becomes 25500 / 127 = 200.
            return loss == 255 ? 255 : std::min(t * 255 / (255 - loss), 255);
        });
    }
};

template <>
struct VoBlend<VoBlendMode::kDarkenByContrast> {
    static constexpr VoColor Apply(VoColor source, std::uint8_t alpha, VoColor target) {
        return VoCombineChannels(source, target, [alpha](int s, int t) {
            const int loss = (256 - s) * alpha >> 8;
            // Stretches the range from `loss` to 255 over 0 to 255, so 255 stays 255 and values up
            // to `loss` become 0. With loss 128, t = 200 becomes 144.
            return loss == 255 ? 0 : std::clamp((t - loss) * 255 / (255 - loss), 0, 255);
        });
    }
};

template <>
struct VoBlend<VoBlendMode::kAddAndOverflow> {
    static constexpr VoColor Apply(VoColor source, std::uint8_t, VoColor target) {
        // Deliberately unlimited, so the cast in `VoCombineChannels` wraps: 200 + 100 gives 44.
        // The alpha has no effect.
        return VoCombineChannels(source, target, [](int s, int t) { return s + t; });
    }
};

/// Calls `draw` with the `VoBlend` of a mode. Does nothing for `kNone` and invalid modes.
template <class Draw>
void VoDrawWithBlendMode(VoBlendMode mode, Draw&& draw) {
    // `draw` is compiled for each candidate, so it must accept any `VoBlend` type. The mode is
    // compared here once per call, not per pixel.
    const auto drawIfSelected = [&]<VoBlendMode candidate>() {
        if (mode == candidate)
            draw(VoBlend<candidate>());
    };
    // Tries the values 1 to `kCount` - 1. A new mode in this range needs a `VoBlend`
    // specialization, or this doesn't compile.
    [&]<int... i>(std::integer_sequence<int, i...>) {
        (drawIfSelected.template operator()<static_cast<VoBlendMode>(i + 1)>(), ...);
    }
    (std::make_integer_sequence<int, static_cast<int>(VoBlendMode::kCount) - 1>());
}

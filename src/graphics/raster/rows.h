#pragma once

#include "graphics/alpha_mask.h"
#include "graphics/raster/blend.h"

#include <span>

/// Blends one color into all pixels of a row.
template <class Blend>
void VoBlendColor(std::span<VoColor> target, VoColor color, std::uint8_t alpha) {
    for (VoColor& pixel : target)
        pixel = Blend::Apply(color, alpha, pixel);
}

/// Blends one color into several rows. `target` is the first row, and `stride` is the distance between the
/// rows, in pixels.
template <class Blend>
void VoBlendColorRows(std::span<VoColor> target, int rowCount, std::size_t stride, VoColor color,
                      std::uint8_t alpha) {
    for (int i = 0; i < rowCount; ++i)
        VoBlendColor<Blend>({target.data() + i * stride, target.size()}, color, alpha);
}

/// Blends a row of pixels into another row of the same length.
template <class Blend>
void VoBlendRow(std::span<VoColor> target, std::span<const VoColor> source, std::uint8_t opacity) {
    for (std::size_t i = 0; i < target.size(); ++i)
        target[i] = Blend::Apply(source[i], VoScaleAlpha(source[i].alpha, opacity), target[i]);
}

/// Mixes the pixels of two rows, including their alphas. Each pixel has its own weight. No row may be shorter
/// than `result`.
void VoMixRows(std::span<const VoColor> background, std::span<const VoColor> foreground,
               std::span<const std::uint32_t> weights, std::span<VoColor> result);

/// The last position in a gradient. Gradients have 256 steps of 65536 positions each.
constexpr std::int64_t kVoMaxGradientPosition = 0xffffff;
/// Blends row `y` of an area in which each column has its own vertical gradient. The position of pixel `i` in
/// its gradient is `starts[i] + y * steps[i]`, modulo 2^32. It must not exceed `kVoMaxGradientPosition`. Both
/// colors must have the same alpha.
void VoBlendGradientRow(std::span<VoColor> target, VoColor firstColor, VoColor lastColor,
                        const std::uint32_t* starts, const std::uint32_t* steps, std::uint32_t y);

/// Blends one color into a row, with the coverages from a row of a mask. Both rows must have the same length.
template <class Blend>
void VoBlendMask(std::span<VoColor> target, std::span<const VoAlphaMask::Pixel> mask, VoColor color) {
    for (std::size_t i = 0; i < target.size(); ++i)
        if (mask[i].isDrawn)
            target[i] = Blend::Apply(color, VoScaleAlpha(color.alpha, mask[i].coverage), target[i]);
}

// Specializations for the most frequent blend modes, which process several pixels at once.
template <>
void VoBlendColor<VoBlendAlphablend>(std::span<VoColor> target, VoColor color, std::uint8_t alpha);
template <>
void VoBlendColor<VoBlendCopy>(std::span<VoColor> target, VoColor color, std::uint8_t alpha);
template <>
void VoBlendColorRows<VoBlendAlphablend>(std::span<VoColor> target, int rowCount, std::size_t stride,
                                         VoColor color, std::uint8_t alpha);
template <>
void VoBlendRow<VoBlendAlphablend>(std::span<VoColor> target, std::span<const VoColor> source,
                                   std::uint8_t opacity);
template <>
void VoBlendRow<VoBlendCopy>(std::span<VoColor> target, std::span<const VoColor> source,
                             std::uint8_t opacity);
template <>
void VoBlendMask<VoBlendAlphablend>(std::span<VoColor> target, std::span<const VoAlphaMask::Pixel> mask,
                                    VoColor color);

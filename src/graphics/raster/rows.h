#pragma once

#include "graphics/alpha_mask.h"
#include "graphics/raster/blend.h"

#include <span>

/// Blends one colour into every pixel of a row.
template <class Blend>
void VoBlendRun(std::span<VoColor> target, VoColor color, std::uint8_t alpha) {
    for (VoColor& pixel : target)
        pixel = Blend::Apply(color, alpha, pixel);
}

/// The same for so many rows, each `distance` pixels after the last.
template <class Blend>
void VoBlendRuns(std::span<VoColor> target, int rows, std::size_t distance, VoColor color,
                 std::uint8_t alpha) {
    for (int i = 0; i < rows; ++i)
        VoBlendRun<Blend>({target.data() + i * distance, target.size()}, color, alpha);
}

/// Blends a row of pixels into another of the same length.
template <class Blend>
void VoBlendRow(std::span<VoColor> target, std::span<const VoColor> source, std::uint8_t opacity) {
    for (std::size_t i = 0; i < target.size(); ++i)
        target[i] = Blend::Apply(source[i], VoScaleAlpha(source[i].alpha, opacity), target[i]);
}

/// Mixes each pixel of a row with one of another, all four bytes, by weights of their own. All are of the same
/// length.
void VoMixRows(std::span<const VoColor> under, std::span<const VoColor> over,
               std::span<const std::uint32_t> weights, std::span<VoColor> result);

/// The way from one colour to another has 256 steps of 65536 places each, of which this is the last.
constexpr std::int64_t kVoLastGradientPlace = 0xffffff;
/// Blends into each pixel of a row a colour between two of the same alpha: that at `start` + `y` x `step`, which are
/// its own, wrap around, and lie on the way.
void VoBlendGradients(std::span<VoColor> target, VoColor first, VoColor last, const std::uint32_t* starts,
                      const std::uint32_t* steps, std::uint32_t y);

/// Blends one colour into a row through a row of a mask, which has the same length.
template <class Blend>
void VoBlendMask(std::span<VoColor> target, std::span<const VoAlphaMask::Pixel> mask, VoColor color) {
    for (std::size_t i = 0; i < target.size(); ++i)
        if (mask[i].isDrawn)
            target[i] = Blend::Apply(color, VoScaleAlpha(color.alpha, mask[i].coverage), target[i]);
}

// The modes that nearly everything is drawn in take several pixels at a time.
template <>
void VoBlendRun<VoBlendAlphablend>(std::span<VoColor> target, VoColor color, std::uint8_t alpha);
template <>
void VoBlendRun<VoBlendCopy>(std::span<VoColor> target, VoColor color, std::uint8_t alpha);
template <>
void VoBlendRuns<VoBlendAlphablend>(std::span<VoColor> target, int rows, std::size_t distance, VoColor color,
                                    std::uint8_t alpha);
template <>
void VoBlendRow<VoBlendAlphablend>(std::span<VoColor> target, std::span<const VoColor> source,
                                   std::uint8_t opacity);
template <>
void VoBlendRow<VoBlendCopy>(std::span<VoColor> target, std::span<const VoColor> source,
                             std::uint8_t opacity);
template <>
void VoBlendMask<VoBlendAlphablend>(std::span<VoColor> target, std::span<const VoAlphaMask::Pixel> mask,
                                    VoColor color);

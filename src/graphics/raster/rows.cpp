#include "graphics/raster/rows.h"

#include <cstring>

namespace {

// Four pixels side by side: whole, and as 16-bit lanes, in which blue and red are the low bytes, green and
// alpha the high ones.
using Pixels [[gnu::vector_size(16)]] = std::uint32_t;
using Lanes [[gnu::vector_size(16)]] = std::uint16_t;

Pixels Load(const VoColor* source) {
    Pixels pixels;
    std::memcpy(&pixels, source, sizeof pixels);
    return pixels;
}

void Store(VoColor* target, Pixels pixels) {
    std::memcpy(static_cast<void*>(target), &pixels, sizeof pixels);
}

Pixels Repeat(VoColor color) {
    return Pixels{} + color.ToARGB();
}

/// Mixes pixels with others, each by the weight in both of its lanes.
Pixels Mix(Pixels under, Pixels over, Lanes weight) {
    const Lanes rest = 255 - weight;
    const Lanes blueAndRed = ((Lanes)over & 255) * weight + ((Lanes)under & 255) * rest;
    const Lanes greenAndAlpha = ((Lanes)over >> 8) * weight + ((Lanes)under >> 8) * rest;
    return (Pixels)(blueAndRed >> 8) | ((Pixels)greenAndAlpha & 0xff00ff00);
}

/// The same, but the pixels keep their alphas.
Pixels Alphablend(Pixels under, Pixels over, Lanes weight) {
    return (Mix(under, over, weight) & 0x00ffffff) | (under & 0xff000000);
}

/// Takes a row four pixels at a time by `blendFour`, which gets the place of the first, and the rest by
/// `blendOne`.
template <class BlendFour, class BlendOne>
void TakeRow(std::span<VoColor> row, BlendFour blendFour, BlendOne blendOne) {
    VoColor* pixel = row.data();
#pragma GCC unroll 4
    for (std::size_t fours = row.size() / 4; fours != 0; --fours, pixel += 4)
        blendFour(pixel);
    for (std::size_t ones = row.size() % 4; ones != 0; --ones, ++pixel)
        blendOne(pixel);
}

#ifdef __x86_64__
bool CanTakeEights() {
    return __builtin_cpu_supports("avx2");
}
#define VO_TAKES_EIGHTS [[gnu::target("avx2")]]
#else
bool CanTakeEights() {
    return false;
}
#define VO_TAKES_EIGHTS
#endif

using Eight [[gnu::vector_size(32)]] = std::uint32_t;

/// Replaces all bits of pixels but those to keep, in a row of at least eight. Memory sets the pace, so most
/// are taken where it is fastest; the first and the last eight may overlap them and are stored at the end.
VO_TAKES_EIGHTS void ReplaceEights(std::span<VoColor> row, std::uint32_t bits, std::uint32_t kept) {
    VoColor* const begin = row.data();
    VoColor* const end = begin + row.size();
    Eight first, last;
    std::memcpy(&first, begin, sizeof first);
    std::memcpy(&last, end - 8, sizeof last);
    first = bits | (first & kept);
    last = bits | (last & kept);

    VoColor* pixel = begin + (32 - reinterpret_cast<std::uintptr_t>(begin) % 32) / sizeof(VoColor);
#pragma GCC unroll 4
    for (std::ptrdiff_t eights = (end - pixel) / 8; eights > 0; --eights, pixel += 8) {
        Eight pixels;
        std::memcpy(&pixels, pixel, sizeof pixels);
        pixels = bits | (pixels & kept);
        std::memcpy(static_cast<void*>(pixel), &pixels, sizeof pixels);
    }
    std::memcpy(static_cast<void*>(begin), &first, sizeof first);
    std::memcpy(static_cast<void*>(end - 8), &last, sizeof last);
}

void Replace(std::span<VoColor> row, std::uint32_t bits, std::uint32_t kept) {
    if (row.size() >= 8 && CanTakeEights())
        return ReplaceEights(row, bits, kept);
    TakeRow(
        row, [=](VoColor* pixel) { Store(pixel, bits | (Load(pixel) & kept)); },
        [=](VoColor* pixel) { *pixel = VoColor(bits | (pixel->ToARGB() & kept)); });
}

} // namespace

template <>
void VoBlendRun<VoBlendCopy>(std::span<VoColor> target, VoColor color, std::uint8_t alpha) {
    Replace(target, color.WithAlpha(alpha).ToARGB(), 0);
}

template <>
void VoBlendRun<VoBlendAlphablend>(std::span<VoColor> target, VoColor color, std::uint8_t alpha) {
    if (alpha == 255) // the pixels keep nothing but their alphas
        return Replace(target, VoBlendAlphablend::Apply(color, alpha, VoColor()).ToARGB(), 0xff000000);
    TakeRow(
        target,
        [four = Repeat(color), weight = Lanes{} + alpha](VoColor* pixel) {
            Store(pixel, Alphablend(Load(pixel), four, weight));
        },
        [=](VoColor* pixel) { *pixel = VoBlendAlphablend::Apply(color, alpha, *pixel); });
}

template <>
void VoBlendRow<VoBlendAlphablend>(std::span<VoColor> target, std::span<const VoColor> source,
                                   std::uint8_t opacity) {
    const VoColor* over = source.data();
    TakeRow(
        target,
        [&](VoColor* pixel) {
            const Pixels four = Load(over);
            const Pixels alpha = four >> 24;
            Lanes weight = (Lanes)(alpha | alpha << 16);
            if (opacity != 255)
                weight = (weight + 1) * opacity >> 8;
            Store(pixel, Alphablend(Load(pixel), four, weight));
            over += 4;
        },
        [&](VoColor* pixel) {
            *pixel = VoBlendAlphablend::Apply(*over, VoScaleAlpha(over->alpha, opacity), *pixel);
            ++over;
        });
}

template <>
void VoBlendRow<VoBlendCopy>(std::span<VoColor> target, std::span<const VoColor> source,
                             std::uint8_t opacity) {
    std::copy(source.begin(), source.end(), target.begin()); // std::ranges::copy takes one pixel at a time
    if (opacity != 255)
        for (VoColor& color : target)
            color = VoColor((color.ToARGB() & 0xffffff) | VoScaleAlpha(color.alpha, opacity) << 24);
}

void VoMixRows(std::span<const VoColor> under, std::span<const VoColor> over,
               std::span<const std::uint32_t> weights, std::span<VoColor> result) {
    std::size_t i = 0;
    TakeRow(
        result,
        [&](VoColor* pixel) {
            Pixels weight;
            std::memcpy(&weight, &weights[i], sizeof weight);
            Store(pixel, Mix(Load(&under[i]), Load(&over[i]), (Lanes)(weight | weight << 16)));
            i += 4;
        },
        [&](VoColor* pixel) {
            *pixel = VoMix(under[i], over[i], static_cast<std::uint8_t>(weights[i]));
            ++i;
        });
}

template <>
void VoBlendMask<VoBlendAlphablend>(std::span<VoColor> target, std::span<const VoAlphaMask::Pixel> mask,
                                    VoColor color) {
    static_assert(sizeof(VoAlphaMask::Pixel) == 2, "the coverage is the low byte");
    const VoAlphaMask::Pixel* covered = mask.data();
    TakeRow(
        target,
        [&, four = Repeat(color)](VoColor* pixel) {
            using MaskPixels [[gnu::vector_size(8)]] = std::uint16_t;
            MaskPixels packed;
            std::memcpy(&packed, covered, sizeof packed);
            const Pixels maskPixels = __builtin_convertvector(packed, Pixels);
            const Pixels coverage = maskPixels & 255;
            const Lanes both = (Lanes)(coverage | coverage << 16);
            const Pixels under = Load(pixel);
            const Pixels drawn = (Pixels)(maskPixels > 255);
            const Pixels blended = Alphablend(under, four, (both * color.alpha + both) >> 8);
            Store(pixel, (blended & drawn) | (under & ~drawn));
            covered += 4;
        },
        [&](VoColor* pixel) {
            if (covered->isDrawn)
                *pixel =
                    VoBlendAlphablend::Apply(color, VoScaleAlpha(color.alpha, covered->coverage), *pixel);
            ++covered;
        });
}

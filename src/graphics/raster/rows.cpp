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

/// Replaces the pixels of a row by what `takeFour` makes of four from a place on, and in a shorter row by what
/// `takeOne` makes of each. The last four may overlap those before them, so they are made first.
template <class TakeFour, class TakeOne>
void TakeRow(std::span<VoColor> row, TakeFour takeFour, TakeOne takeOne) {
    if (row.size() < 4) {
        for (std::size_t i = 0; i < row.size(); ++i)
            row[i] = takeOne(i);
        return;
    }
    const std::size_t end = row.size() - 4;
    const Pixels last = takeFour(end);
#pragma GCC unroll 4
    for (std::size_t i = 0; i < end; i += 4)
        Store(&row[i], takeFour(i));
    Store(&row[end], last);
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
        row, [=](std::size_t i) { return bits | (Load(&row[i]) & kept); },
        [=](std::size_t i) { return VoColor(bits | (row[i].ToARGB() & kept)); });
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
        [=, four = Repeat(color), weight = Lanes{} + alpha](std::size_t i) {
            return Alphablend(Load(&target[i]), four, weight);
        },
        [=](std::size_t i) { return VoBlendAlphablend::Apply(color, alpha, target[i]); });
}

template <>
void VoBlendRow<VoBlendAlphablend>(std::span<VoColor> target, std::span<const VoColor> source,
                                   std::uint8_t opacity) {
    TakeRow(
        target,
        [=](std::size_t i) {
            const Pixels over = Load(&source[i]);
            const Pixels alpha = over >> 24;
            Lanes weight = (Lanes)(alpha | alpha << 16);
            if (opacity != 255)
                weight = (weight + 1) * opacity >> 8;
            return Alphablend(Load(&target[i]), over, weight);
        },
        [=](std::size_t i) {
            return VoBlendAlphablend::Apply(source[i], VoScaleAlpha(source[i].alpha, opacity), target[i]);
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
    TakeRow(
        result,
        [=](std::size_t i) {
            Pixels weight;
            std::memcpy(&weight, &weights[i], sizeof weight);
            return Mix(Load(&under[i]), Load(&over[i]), (Lanes)(weight | weight << 16));
        },
        [=](std::size_t i) { return VoMix(under[i], over[i], static_cast<std::uint8_t>(weights[i])); });
}

template <>
void VoBlendMask<VoBlendAlphablend>(std::span<VoColor> target, std::span<const VoAlphaMask::Pixel> mask,
                                    VoColor color) {
    static_assert(sizeof(VoAlphaMask::Pixel) == 2, "the coverage is the low byte");
    TakeRow(
        target,
        [=, four = Repeat(color)](std::size_t i) {
            using MaskPixels [[gnu::vector_size(8)]] = std::uint16_t;
            MaskPixels packed;
            std::memcpy(&packed, &mask[i], sizeof packed);
            const Lanes both = __builtin_shufflevector(packed, packed, 0, 0, 1, 1, 2, 2, 3, 3);
            const Lanes weight = ((both & 255) * color.alpha + (both & 255)) >> 8;
            const Pixels under = Load(&target[i]);
            const Pixels changed = (Pixels)(both >> 8 != 0) & 0x00ffffff;
            return (Mix(under, four, weight) & changed) | (under & ~changed);
        },
        [=](std::size_t i) {
            const auto [coverage, isDrawn] = mask[i];
            const std::uint8_t alpha = VoScaleAlpha(color.alpha, coverage);
            return isDrawn ? VoBlendAlphablend::Apply(color, alpha, target[i]) : target[i];
        });
}

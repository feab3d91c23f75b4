#include "graphics/raster/rows.h"

#include "core/wide.h"

#include <cstring>
#include <utility>

// Rows are taken several pixels at a time, in vectors of as many as the row has and the processor takes. All
// that does so is inlined, since only functions for newer processors may hold eight pixels. So no vector is
// ever passed, and how that would be done doesn't matter (-Wno-psabi).

namespace {

template <class Item, std::size_t kCount>
struct VectorOf {
    using Type [[gnu::vector_size(kCount * sizeof(Item))]] = Item;
};
template <class Item, std::size_t kCount>
using Vector = typename VectorOf<Item, kCount>::Type;

/// Pixels as 16-bit lanes, in which blue and red are the low bytes, green and alpha the high ones.
template <class Pixels>
using Lanes = Vector<std::uint16_t, sizeof(Pixels) / sizeof(std::uint16_t)>;

template <class Items>
VO_INLINED inline Items Load(const void* source) {
    Items items;
    std::memcpy(&items, source, sizeof items);
    return items;
}

/// Weights of pixels, in both lanes of each.
template <class Pixels>
VO_INLINED inline Lanes<Pixels> Repeat(Pixels weight) {
    return (Lanes<Pixels>)(weight | weight << 16);
}

/// Mixes pixels with others by their weights.
template <class Pixels>
VO_INLINED inline Pixels Mix(Pixels under, Pixels over, Lanes<Pixels> weight) {
    using Lane = Lanes<Pixels>;
    const Lane rest = 255 - weight;
    const Lane blueAndRed = ((Lane)over & 255) * weight + ((Lane)under & 255) * rest;
    const Lane greenAndAlpha = ((Lane)over >> 8) * weight + ((Lane)under >> 8) * rest;
    return (Pixels)(blueAndRed >> 8) | ((Pixels)greenAndAlpha & 0xff00ff00);
}

/// The same, but the pixels keep their alphas.
template <class Pixels>
VO_INLINED inline Pixels Alphablend(Pixels under, Pixels over, Lanes<Pixels> weight) {
    return (Mix(under, over, weight) & 0x00ffffff) | (under & 0xff000000);
}

/// Replaces the pixels of a row by what `blend` makes of them and of their place. Long vectors lie in memory
/// where they are fastest, but the first and the last, which may overlap others: they are made before these
/// and stored after them.
template <std::size_t kCount, class Blend>
VO_INLINED inline void TakeBy(std::span<VoColor> row, Blend blend) {
    using Pixels = Vector<std::uint32_t, kCount>;
    const auto take = [&](std::size_t i) VO_INLINED { return blend(i, Load<Pixels>(&row[i])); };
    const auto store = [&](std::size_t i, Pixels pixels)
                           VO_INLINED { std::memcpy(static_cast<void*>(&row[i]), &pixels, sizeof pixels); };
    const std::size_t end = row.size() - kCount;
    const Pixels first = take(0), last = take(end);
    std::size_t i = kCount;
    if (kCount == 8)
        i -= reinterpret_cast<std::uintptr_t>(row.data()) % sizeof(Pixels) / sizeof(VoColor);
#pragma GCC unroll 4
    for (; i < end; i += kCount)
        store(i, take(i));
    store(0, first);
    store(end, last);
}

/// Short rows are fast if `blend` holds no spans: it is copied here, and a span in one piece, which has to wait
/// for both of its parts to be written.
template <class Blend>
VO_TAKES_EIGHTS void TakeEights(std::span<VoColor> row, const Blend& blend) {
    TakeBy<8>(row, blend);
}

template <class Blend>
void TakeRow(std::span<VoColor> row, const Blend& blend) {
    if (row.size() >= 8 && VoCanTakeEights())
        TakeEights(row, blend);
    else if (row.size() >= 4)
        TakeBy<4>(row, blend);
    else if (row.size() >= 2)
        TakeBy<2>(row, blend);
    else if (row.size() == 1)
        TakeBy<1>(row, blend);
}

template <class Blend>
VO_TAKES_EIGHTS void TakeEights(std::span<VoColor> row, const Blend& blend, int rows, std::size_t distance) {
    for (int i = 0; i < rows; ++i)
        TakeBy<8>({row.data() + i * distance, row.size()}, blend);
}

/// Takes as many rows, each `distance` pixels after the last. All that is read between two calls of `TakeRow` may have
/// to wait until the first row is written.
template <class Blend>
void TakeRows(std::span<VoColor> row, const Blend& blend, int rows, std::size_t distance) {
    if (row.size() >= 8 && VoCanTakeEights())
        return TakeEights(row, blend, rows, distance);
    for (int i = 0; i < rows; ++i)
        TakeRow({row.data() + i * distance, row.size()}, blend);
}

/// Calls `take` with what blends a colour into pixels. An opaque one leaves them nothing but their alphas.
template <class Take>
VO_INLINED inline void WithColor(VoColor color, std::uint8_t alpha, Take take) {
    if (alpha == 255) {
        const std::uint32_t bits = VoBlendAlphablend::Apply(color, alpha, VoColor()).ToARGB();
        take([=](std::size_t, auto under) VO_INLINED { return bits | (under & 0xff000000); });
    } else {
        take([=]<class Pixels>(std::size_t, Pixels under) VO_INLINED {
            return Alphablend(under, Pixels{} + color.ToARGB(), Lanes<Pixels>{} + alpha);
        });
    }
}

/// As fast as memory takes them, if the vector is made here: inside of the loop, the compiler makes it in each turn.
VO_TAKES_EIGHTS void FillEights(std::span<VoColor> row, std::uint32_t bits) {
    const auto pixels = Vector<std::uint32_t, 8>{} + bits;
    TakeBy<8>(row, [=](std::size_t, auto) VO_INLINED { return pixels; });
}

} // namespace

template <>
void VoBlendRun<VoBlendCopy>(std::span<VoColor> target, VoColor color, std::uint8_t alpha) {
    const VoColor pixel = color.WithAlpha(alpha);
    if (target.size() >= 8 && VoCanTakeEights())
        FillEights(target, pixel.ToARGB());
    else
        std::ranges::fill(target, pixel);
}

template <>
void VoBlendRun<VoBlendAlphablend>(std::span<VoColor> target, VoColor color, std::uint8_t alpha) {
    WithColor(color, alpha, [&](auto blend) { TakeRow(target, blend); });
}

template <>
void VoBlendRuns<VoBlendAlphablend>(std::span<VoColor> target, int rows, std::size_t distance, VoColor color,
                                    std::uint8_t alpha) {
    WithColor(color, alpha, [&](auto blend) { TakeRows(target, blend, rows, distance); });
}

template <>
void VoBlendRow<VoBlendAlphablend>(std::span<VoColor> target, std::span<const VoColor> source,
                                   std::uint8_t opacity) {
    TakeRow(target, [colors = source.data(), opacity]<class Pixels>(std::size_t i, Pixels under) VO_INLINED {
        const auto over = Load<Pixels>(colors + i);
        Lanes<Pixels> weight = Repeat(over >> 24);
        if (opacity != 255)
            weight = (weight + 1) * opacity >> 8;
        return Alphablend(under, over, weight);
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

void VoBlendGradients(std::span<VoColor> target, VoColor first, VoColor last, const std::uint32_t* starts,
                      const std::uint32_t* steps, std::uint32_t y) {
    // Blue and red, and green and alpha, stay apart from the first step to the last. Nothing is laid over the alphas,
    // which keep all of their 256 parts.
    const std::uint32_t from = first.WithAlpha(0).ToARGB(), to = last.WithAlpha(0).ToARGB();
    const std::uint16_t alpha = first.alpha, rest = 255 - alpha;
    TakeRow(target, [=]<class Pixels>(std::size_t i, Pixels under) VO_INLINED {
        using Lane = Lanes<Pixels>;
        const Lane step = Repeat((Load<Pixels>(starts + i) + Load<Pixels>(steps + i) * y) >> 16);
        const auto mix = [&](Lane a, Lane b) VO_INLINED { return ((a * 255 + step * (b - a)) >> 8) * alpha; };
        const auto f = (Lane)(Pixels{} + from), t = (Lane)(Pixels{} + to);
        const auto restOfAlpha = (Lane)((Pixels{} + rest) | 256 << 16);
        const Lane blueAndRed = mix(f & 255, t & 255) + ((Lane)under & 255) * rest;
        const Lane greenAndAlpha = mix(f >> 8, t >> 8) + ((Lane)under >> 8) * restOfAlpha;
        return (Pixels)(blueAndRed >> 8) | ((Pixels)greenAndAlpha & 0xff00ff00);
    });
}

void VoMixRows(std::span<const VoColor> under, std::span<const VoColor> over,
               std::span<const std::uint32_t> weights, std::span<VoColor> result) {
    TakeRow(result, [u = under.data(), o = over.data(), w = weights.data()]<class Pixels>(std::size_t i,
                                                                                          Pixels) VO_INLINED {
        return Mix(Load<Pixels>(u + i), Load<Pixels>(o + i), Repeat(Load<Pixels>(w + i)));
    });
}

template <>
void VoBlendMask<VoBlendAlphablend>(std::span<VoColor> target, std::span<const VoAlphaMask::Pixel> mask,
                                    VoColor color) {
    static_assert(sizeof(VoAlphaMask::Pixel) == 2, "the coverage is the low byte");
    TakeRow(target, [pixels = mask.data(), color]<class Pixels>(std::size_t i, Pixels under) VO_INLINED {
        constexpr std::size_t kCount = sizeof(Pixels) / sizeof(VoColor);
        const auto packed = Load<Vector<std::uint16_t, kCount>>(pixels + i);
        const auto both = [&]<std::size_t... k>(std::index_sequence<k...>) VO_INLINED {
            return __builtin_shufflevector(packed, packed, k / 2 ...);
        }
        (std::make_index_sequence<2 * kCount>());
        const Lanes<Pixels> coverage = both & 255;
        const Lanes<Pixels> weight = (coverage * color.alpha + coverage) >> 8;
        const Pixels mixed = Mix(under, Pixels{} + color.ToARGB(), weight);
        const Pixels changed = (Pixels)(both >> 8 != 0) & 0x00ffffff;
        return (mixed & changed) | (under & ~changed);
    });
}

#include "graphics/raster/rows.h"

#include "core/simd.h"

#include <cstring>
#include <utility>

// Rows are processed in vectors of up to eight pixels. Vectors of eight pixels need AVX2, so only functions
// that are compiled for AVX2 may use them. Therefore all functions with vector parameters are inlined. This
// also makes it safe to compile this file with -Wno-psabi, which disables a warning about such parameters.

namespace {

template <class Item, std::size_t kCount>
struct VectorOf {
    using Type [[gnu::vector_size(kCount * sizeof(Item))]] = Item;
};
template <class Item, std::size_t kCount>
using Vector = typename VectorOf<Item, kCount>::Type;

/// A vector of pixels that is processed as 16-bit numbers, which are called lanes. Each pixel has two lanes:
/// one contains blue (low byte) and green (high byte), the other one red and alpha.
template <class Pixels>
using Lanes = Vector<std::uint16_t, sizeof(Pixels) / sizeof(std::uint16_t)>;

template <class Items>
VO_ALWAYS_INLINE inline Items Load(const void* source) {
    Items items;
    std::memcpy(&items, source, sizeof items);
    return items;
}

/// Copies the weight of each pixel to both 16-bit halves of the pixel.
template <class Pixels>
VO_ALWAYS_INLINE inline Lanes<Pixels> RepeatInBothLanes(Pixels weight) {
    return (Lanes<Pixels>)(weight | weight << 16);
}

/// Mixes two vectors of pixels. `weight` contains the weights of the foreground.
template <class Pixels>
VO_ALWAYS_INLINE inline Pixels Mix(Pixels background, Pixels foreground, Lanes<Pixels> weight) {
    using Lane = Lanes<Pixels>;
    const Lane inverseWeight = 255 - weight;
    const Lane blueAndRed = ((Lane)foreground & 255) * weight + ((Lane)background & 255) * inverseWeight;
    const Lane greenAndAlpha = ((Lane)foreground >> 8) * weight + ((Lane)background >> 8) * inverseWeight;
    return (Pixels)(blueAndRed >> 8) | ((Pixels)greenAndAlpha & 0xff00ff00);
}

/// Mixes two vectors of pixels like `Mix`, but keeps the alphas of the background.
template <class Pixels>
VO_ALWAYS_INLINE inline Pixels Alphablend(Pixels background, Pixels foreground, Lanes<Pixels> weight) {
    return (Mix(background, foreground, weight) & 0x00ffffff) | (background & 0xff000000);
}

/// Replaces the pixels of a row by `blend(index, pixels)`. Vectors of eight pixels are aligned in memory,
/// which is fastest. Only the first and the last vector may be unaligned and overlap their neighbors.
/// Therefore these two are calculated before all other vectors and stored after them, so that no pixel is
/// blended twice.
template <std::size_t kCount, class Blend>
VO_ALWAYS_INLINE inline void TransformInVectors(std::span<VoColor> row, Blend blend) {
    using Pixels = Vector<std::uint32_t, kCount>;
    const auto transform = [&](std::size_t i) VO_ALWAYS_INLINE { return blend(i, Load<Pixels>(&row[i])); };
    const auto store = [&](std::size_t i, Pixels pixels) VO_ALWAYS_INLINE {
        std::memcpy(static_cast<void*>(&row[i]), &pixels, sizeof pixels);
    };
    const std::size_t end = row.size() - kCount;
    const Pixels first = transform(0), last = transform(end);
    std::size_t i = kCount;
    if (kCount == 8)
        i -= reinterpret_cast<std::uintptr_t>(row.data()) % sizeof(Pixels) / sizeof(VoColor);
#pragma GCC unroll 4
    for (; i < end; i += kCount)
        store(i, transform(i));
    store(0, first);
    store(end, last);
}

/// Replaces the pixels of a row with AVX2 instructions. `blend` is copied here, so it should contain pointers
/// instead of spans: copying a span just after it was created causes a store-forwarding stall, which is
/// noticeable in short rows.
template <class Blend>
VO_AVX2 void TransformWithAVX2(std::span<VoColor> row, const Blend& blend) {
    TransformInVectors<8>(row, blend);
}

template <class Blend>
void TransformRow(std::span<VoColor> row, const Blend& blend) {
    if (row.size() >= 8 && VoHasAVX2())
        TransformWithAVX2(row, blend);
    else if (row.size() >= 4)
        TransformInVectors<4>(row, blend);
    else if (row.size() >= 2)
        TransformInVectors<2>(row, blend);
    else if (row.size() == 1)
        TransformInVectors<1>(row, blend);
}

template <class Blend>
VO_AVX2 void TransformWithAVX2(std::span<VoColor> row, const Blend& blend, int rowCount, std::size_t stride) {
    for (int i = 0; i < rowCount; ++i)
        TransformInVectors<8>({row.data() + i * stride, row.size()}, blend);
}

/// Replaces the pixels of several rows. `stride` is the distance between the rows, in pixels. This is faster
/// than calling `TransformRow` for each row, because reading memory between two calls may stall until the
/// pixels of the first row are written.
template <class Blend>
void TransformRows(std::span<VoColor> row, const Blend& blend, int rowCount, std::size_t stride) {
    if (row.size() >= 8 && VoHasAVX2())
        return TransformWithAVX2(row, blend, rowCount, stride);
    for (int i = 0; i < rowCount; ++i)
        TransformRow({row.data() + i * stride, row.size()}, blend);
}

/// Calls `call` with a function that blends a color into pixels. For an opaque color, the function replaces
/// the pixels without mixing, except for their alphas.
template <class Call>
VO_ALWAYS_INLINE inline void CallWithColorBlend(VoColor color, std::uint8_t alpha, Call call) {
    if (alpha == 255) {
        const std::uint32_t bits = VoBlendAlphablend::Apply(color, alpha, VoColor()).ToARGB();
        call([=](std::size_t, auto background) VO_ALWAYS_INLINE { return bits | (background & 0xff000000); });
    } else {
        call([=]<class Pixels>(std::size_t, Pixels background) VO_ALWAYS_INLINE {
            return Alphablend(background, Pixels{} + color.ToARGB(), Lanes<Pixels>{} + alpha);
        });
    }
}

/// Fills a row with the same pixel. The vector is created outside the loop, because the compiler would
/// otherwise create it again for each store.
VO_AVX2 void FillWithAVX2(std::span<VoColor> row, std::uint32_t bits) {
    const auto pixels = Vector<std::uint32_t, 8>{} + bits;
    TransformInVectors<8>(row, [=](std::size_t, auto) VO_ALWAYS_INLINE { return pixels; });
}

} // namespace

template <>
void VoBlendColor<VoBlendCopy>(std::span<VoColor> target, VoColor color, std::uint8_t alpha) {
    const VoColor pixel = color.WithAlpha(alpha);
    if (target.size() >= 8 && VoHasAVX2())
        FillWithAVX2(target, pixel.ToARGB());
    else
        std::ranges::fill(target, pixel);
}

template <>
void VoBlendColor<VoBlendAlphablend>(std::span<VoColor> target, VoColor color, std::uint8_t alpha) {
    CallWithColorBlend(color, alpha, [&](auto blend) { TransformRow(target, blend); });
}

template <>
void VoBlendColorRows<VoBlendAlphablend>(std::span<VoColor> target, int rowCount, std::size_t stride,
                                         VoColor color, std::uint8_t alpha) {
    CallWithColorBlend(color, alpha, [&](auto blend) { TransformRows(target, blend, rowCount, stride); });
}

template <>
void VoBlendRow<VoBlendAlphablend>(std::span<VoColor> target, std::span<const VoColor> source,
                                   std::uint8_t opacity) {
    TransformRow(target, [colors = source.data(), opacity]<class Pixels>(std::size_t i, Pixels background)
                             VO_ALWAYS_INLINE {
                                 const auto foreground = Load<Pixels>(colors + i);
                                 Lanes<Pixels> weight = RepeatInBothLanes(foreground >> 24);
                                 if (opacity != 255)
                                     weight = (weight + 1) * opacity >> 8;
                                 return Alphablend(background, foreground, weight);
                             });
}

template <>
void VoBlendRow<VoBlendCopy>(std::span<VoColor> target, std::span<const VoColor> source,
                             std::uint8_t opacity) {
    // `std::ranges::copy` would copy one pixel at a time, which is slower.
    std::copy(source.begin(), source.end(), target.begin());
    if (opacity != 255)
        for (VoColor& color : target)
            color = VoColor((color.ToARGB() & 0xffffff) | VoScaleAlpha(color.alpha, opacity) << 24);
}

void VoBlendGradientRow(std::span<VoColor> target, VoColor firstColor, VoColor lastColor,
                        const std::uint32_t* starts, const std::uint32_t* steps, std::uint32_t y) {
    // Blue and red are calculated together, and so are green and alpha. The alphas of the target must not
    // change. Therefore their weight is 256 of 256, and 0 is added to them.
    const std::uint32_t from = firstColor.WithAlpha(0).ToARGB(), to = lastColor.WithAlpha(0).ToARGB();
    const std::uint16_t alpha = firstColor.alpha, inverseAlpha = 255 - alpha;
    TransformRow(target, [=]<class Pixels>(std::size_t i, Pixels background) VO_ALWAYS_INLINE {
        using Lane = Lanes<Pixels>;
        const Lane step = RepeatInBothLanes((Load<Pixels>(starts + i) + Load<Pixels>(steps + i) * y) >> 16);
        const auto mix = [&](Lane a, Lane b)
                             VO_ALWAYS_INLINE { return ((a * 255 + step * (b - a)) >> 8) * alpha; };
        const auto f = (Lane)(Pixels{} + from), t = (Lane)(Pixels{} + to);
        const auto inverseAlphas = (Lane)((Pixels{} + inverseAlpha) | 256 << 16);
        const Lane blueAndRed = mix(f & 255, t & 255) + ((Lane)background & 255) * inverseAlpha;
        const Lane greenAndAlpha = mix(f >> 8, t >> 8) + ((Lane)background >> 8) * inverseAlphas;
        return (Pixels)(blueAndRed >> 8) | ((Pixels)greenAndAlpha & 0xff00ff00);
    });
}

void VoMixRows(std::span<const VoColor> background, std::span<const VoColor> foreground,
               std::span<const std::uint32_t> weights, std::span<VoColor> result) {
    TransformRow(result,
                 [backgroundPixels = background.data(), foregroundPixels = foreground.data(),
                  pixelWeights = weights.data()]<class Pixels>(std::size_t i, Pixels) VO_ALWAYS_INLINE {
                     return Mix(Load<Pixels>(backgroundPixels + i), Load<Pixels>(foregroundPixels + i),
                                RepeatInBothLanes(Load<Pixels>(pixelWeights + i)));
                 });
}

template <>
void VoBlendMask<VoBlendAlphablend>(std::span<VoColor> target, std::span<const VoAlphaMask::Pixel> mask,
                                    VoColor color) {
    static_assert(sizeof(VoAlphaMask::Pixel) == 2, "the coverage is the low byte");
    TransformRow(target, [pixels = mask.data(), color]<class Pixels>(std::size_t i,
                                                                     Pixels background) VO_ALWAYS_INLINE {
        constexpr std::size_t kCount = sizeof(Pixels) / sizeof(VoColor);
        const auto packed = Load<Vector<std::uint16_t, kCount>>(pixels + i);
        const auto both = [&]<std::size_t... k>(std::index_sequence<k...>) VO_ALWAYS_INLINE {
            return __builtin_shufflevector(packed, packed, k / 2 ...);
        }
        (std::make_index_sequence<2 * kCount>());
        const Lanes<Pixels> coverage = both & 255;
        const Lanes<Pixels> weight = (coverage * color.alpha + coverage) >> 8;
        const Pixels mixed = Mix(background, Pixels{} + color.ToARGB(), weight);
        const Pixels changed = (Pixels)(both >> 8 != 0) & 0x00ffffff;
        return (mixed & changed) | (background & ~changed);
    });
}

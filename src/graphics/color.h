#pragma once

#include <algorithm>
#include <bit>
#include <cstdint>

/// An alpha under a second share of 0 to 255, such as a coverage or an opacity. Share 255 keeps it.
constexpr std::uint8_t VoScaleAlpha(std::uint8_t alpha, std::uint8_t share) {
    return static_cast<std::uint8_t>((alpha + 1) * share >> 8);
}

/// A colour, and a pixel: four bytes in this order in memory. Alpha 255 is opaque; the colour bytes are not
/// multiplied by it.
struct VoColor {
    std::uint8_t blue = 0;
    std::uint8_t green = 0;
    std::uint8_t red = 0;
    std::uint8_t alpha = 0;

    constexpr VoColor() = default;
    /// From 0xAARRGGBB.
    explicit constexpr VoColor(std::uint32_t argb) : VoColor(std::bit_cast<VoColor>(argb)) {}

    constexpr std::uint32_t ToARGB() const { return std::bit_cast<std::uint32_t>(*this); }
    constexpr VoColor WithAlpha(std::uint8_t newAlpha) const {
        VoColor color = *this;
        color.alpha = newAlpha;
        return color;
    }
    /// The same colour with this share of its alpha.
    constexpr VoColor Faded(std::uint8_t share) const { return WithAlpha(VoScaleAlpha(alpha, share)); }

    friend constexpr bool operator==(const VoColor&, const VoColor&) = default;
};
static_assert(sizeof(VoColor) == 4 && std::endian::native == std::endian::little);

/// Two bytes mixed, `weight` being the share of `over`. The weights add up to 255 but the sum is divided by
/// 256, so a byte mixed with itself comes out one lower, unless it is 0. Every picture is made this way.
constexpr std::uint8_t VoMix(std::uint8_t under, std::uint8_t over, std::uint8_t weight) {
    return static_cast<std::uint8_t>((over * weight + under * (255 - weight)) >> 8);
}

/// All four bytes mixed, two at a time: no sum needs more than the 16 bits that each has.
constexpr VoColor VoMix(VoColor under, VoColor over, std::uint8_t weight) {
    constexpr std::uint32_t kLow = 0x00ff00ff, kHigh = 0xff00ff00;
    const std::uint32_t u = under.ToARGB(), o = over.ToARGB(), rest = 255 - weight;
    const std::uint32_t blueAndRed = (o & kLow) * weight + (u & kLow) * rest;
    const std::uint32_t greenAndAlpha = (o >> 8 & kLow) * weight + (u >> 8 & kLow) * rest;
    return VoColor((blueAndRed >> 8 & kLow) | (greenAndAlpha & kHigh));
}

/// Hue, saturation and value. The hue is a circle of 256 steps: red at 0, green at 85, blue at 170.
struct VoHsv {
    std::uint8_t hue = 0;
    std::uint8_t saturation = 0;
    std::uint8_t value = 0;

    friend constexpr bool operator==(const VoHsv&, const VoHsv&) = default;
};

/// A grey has hue 0 and saturation 0.
constexpr VoHsv VoRgbToHsv(VoColor color) {
    const int red = color.red, green = color.green, blue = color.blue;
    const int value = std::max({red, green, blue});
    const int span = value - std::min({red, green, blue});
    if (span == 0)
        return {0, 0, static_cast<std::uint8_t>(value)};

    int hue = 0;
    if (red == value)
        hue = (green - blue) * 255 / (6 * span);
    else if (green == value)
        hue = (blue - red) * 255 / (6 * span) + 85;
    else
        hue = (red - green) * 255 / (6 * span) + 170;
    return {static_cast<std::uint8_t>(hue), static_cast<std::uint8_t>(span * 255 / value),
            static_cast<std::uint8_t>(value)};
}

/// There and back may move the hue by a step.
constexpr VoColor VoHsvToRgb(VoHsv hsv, std::uint8_t alpha = 255) {
    const int saturation = hsv.saturation, value = hsv.value;
    const int sector = 6 * hsv.hue >> 8;
    const int place = 6 * hsv.hue & 255;
    const int distance = sector % 2 == 0 ? 255 - place : place; // from the sector's brighter end
    const int low = (255 - saturation) * (value + 1) >> 8;
    const int middle = (255 - ((saturation + 1) * distance >> 8)) * (value + 1) >> 8;

    const auto color = [alpha](int red, int green, int blue) {
        return VoColor(static_cast<std::uint32_t>(alpha << 24 | red << 16 | green << 8 | blue));
    };
    if (saturation == 0)
        return color(value, value, value);
    switch (sector) {
    case 0:
        return color(value, middle, low);
    case 1:
        return color(middle, value, low);
    case 2:
        return color(low, value, middle);
    case 3:
        return color(low, middle, value);
    case 4:
        return color(middle, low, value);
    default:
        return color(value, low, middle);
    }
}

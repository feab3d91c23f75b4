#pragma once

#include <algorithm>
#include <bit>
#include <cstdint>

/// Multiplies an alpha by an opacity or a coverage from 0 to 255. An opacity of 255 doesn't change the alpha.
constexpr std::uint8_t VoScaleAlpha(std::uint8_t alpha, std::uint8_t opacity) {
    return static_cast<std::uint8_t>((alpha + 1) * opacity >> 8);
}

/// A color, or a pixel in memory: four bytes in this order. Alpha 255 is opaque. The colors aren't
/// premultiplied by alpha.
struct VoColor {
    std::uint8_t blue = 0;
    std::uint8_t green = 0;
    std::uint8_t red = 0;
    std::uint8_t alpha = 0;

    constexpr VoColor() = default;
    /// Creates a color from 0xAARRGGBB.
    explicit constexpr VoColor(std::uint32_t argb) : VoColor(std::bit_cast<VoColor>(argb)) {}

    constexpr std::uint32_t ToARGB() const { return std::bit_cast<std::uint32_t>(*this); }
    constexpr VoColor WithAlpha(std::uint8_t newAlpha) const {
        VoColor color = *this;
        color.alpha = newAlpha;
        return color;
    }
    /// Returns the color with its alpha multiplied by an opacity from 0 to 255.
    constexpr VoColor WithScaledAlpha(std::uint8_t opacity) const {
        return WithAlpha(VoScaleAlpha(alpha, opacity));
    }

    friend constexpr bool operator==(const VoColor&, const VoColor&) = default;
};
static_assert(sizeof(VoColor) == 4 && std::endian::native == std::endian::little);

/// Mixes two channels. `weight` is the weight of the foreground. The two weights add up to 255, but the sum
/// is divided by 256. So mixing a channel with itself makes it smaller by 1, unless it is 0. Don't correct
/// this rounding: that would change the pixels of existing drawings.
constexpr std::uint8_t VoMix(std::uint8_t background, std::uint8_t foreground, std::uint8_t weight) {
    return static_cast<std::uint8_t>((foreground * weight + background * (255 - weight)) >> 8);
}

/// Mixes all four channels of two colors. Two channels are computed at once, because each result fits into 16
/// bits.
constexpr VoColor VoMix(VoColor background, VoColor foreground, std::uint8_t weight) {
    constexpr std::uint32_t kLowBytes = 0x00ff00ff, kHighBytes = 0xff00ff00;
    const std::uint32_t back = background.ToARGB(), front = foreground.ToARGB(),
                        backgroundWeight = 255 - weight;
    const std::uint32_t blueAndRed = (front & kLowBytes) * weight + (back & kLowBytes) * backgroundWeight;
    const std::uint32_t greenAndAlpha =
        (front >> 8 & kLowBytes) * weight + (back >> 8 & kLowBytes) * backgroundWeight;
    return VoColor((blueAndRed >> 8 & kLowBytes) | (greenAndAlpha & kHighBytes));
}

/// Hue, saturation and value of a color. The hue is a circle of 256 steps: red is 0, green is 85, blue is
/// 170.
struct VoHsv {
    std::uint8_t hue = 0;
    std::uint8_t saturation = 0;
    std::uint8_t value = 0;

    friend constexpr bool operator==(const VoHsv&, const VoHsv&) = default;
};

/// Converts a color to hue, saturation and value. Grays have hue 0 and saturation 0.
constexpr VoHsv VoRgbToHsv(VoColor color) {
    const int red = color.red, green = color.green, blue = color.blue;
    const int value = std::max({red, green, blue});
    const int chroma = value - std::min({red, green, blue});
    if (chroma == 0)
        return {0, 0, static_cast<std::uint8_t>(value)};

    int hue = 0;
    if (red == value)
        hue = (green - blue) * 255 / (6 * chroma);
    else if (green == value)
        hue = (blue - red) * 255 / (6 * chroma) + 85;
    else
        hue = (red - green) * 255 / (6 * chroma) + 170;
    return {static_cast<std::uint8_t>(hue), static_cast<std::uint8_t>(chroma * 255 / value),
            static_cast<std::uint8_t>(value)};
}

/// Converts hue, saturation and value to a color. Converting a color to HSV and back may change red, green
/// and blue by up to 10.
constexpr VoColor VoHsvToRgb(VoHsv hsv, std::uint8_t alpha = 255) {
    const int saturation = hsv.saturation, value = hsv.value;
    const int sector = 6 * hsv.hue >> 8;
    const int sectorPosition = 6 * hsv.hue & 255;
    // The hue circle has six sectors. At one end of each sector, two channels have the full value. `distance`
    // is the distance from this end.
    const int distance = sector % 2 == 0 ? 255 - sectorPosition : sectorPosition;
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

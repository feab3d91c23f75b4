#include "core/error/exception.h"
#include "data/resources/resource_library.h"
#include "graphics/image_reader.h"

#include <algorithm>
#include <array>

namespace {

/// The beginning of every file. Numbers are little-endian, and sizes have a sign.
struct TgaHeader {
    std::array<std::uint8_t, 18> bytes = {};

    int GetIdentificationLength() const { return bytes[0]; }
    bool HasColorMap() const { return bytes[1] != 0; }
    bool IsPacked() const { return (bytes[2] & 8) != 0; }
    int GetColorMapLength() const { return GetNumber(5); }
    int GetColorMapDepth() const { return bytes[7]; }
    int GetWidth() const { return static_cast<std::int16_t>(GetNumber(12)); }
    int GetHeight() const { return static_cast<std::int16_t>(GetNumber(14)); }
    int GetDepth() const { return bytes[16]; }
    bool BeginsAtTop() const { return (bytes[17] & 0x20) != 0; }

private:
    int GetNumber(int place) const { return bytes[place] | bytes[place + 1] << 8; }
};

/// Reads values of so many bytes each. Packed ones come in packets of up to 128: one value and how often it
/// repeats, or several values.
VoByteBuffer ReadValues(VoStream& stream, std::size_t count, std::size_t size, bool isPacked) {
    const std::size_t leastBytes = isPacked ? (count + 127) / 128 * (size + 1) : count * size;
    if (static_cast<std::int64_t>(leastBytes) > stream.GetSize() - stream.GetPosition())
        VoThrowStreamReadError();
    VoByteBuffer values(count * size);
    if (!isPacked) {
        stream.ReadExactly(values);
        return values;
    }
    for (std::span<std::byte> rest = values; !rest.empty();) {
        const auto packet = stream.ReadNumber<std::uint8_t>();
        const auto part = rest.first(std::min(((packet & 127) + 1) * size, rest.size()));
        const bool repeats = (packet & 128) != 0;
        stream.ReadExactly(repeats ? part.first(size) : part);
        if (repeats)
            for (std::size_t i = size; i < part.size(); ++i)
                part[i] = part[i - size];
        rest = rest.subspan(part.size());
    }
    return values;
}

VoColor ReadColor(std::span<const std::byte> value) {
    const auto at = [&](int place) { return std::to_integer<std::uint32_t>(value[place]); };
    switch (value.size()) {
    case 1:
        return VoColor(0xff000000 | at(0) * 0x010101);
    case 2: { // five bits a colour, and one that stands for half transparent
        const std::uint32_t bits = at(1) << 8 | at(0);
        return VoColor((bits & 0x8000) << 16 | (bits & 0x7c00) << 9 | (bits & 0x03e0) << 6 |
                       (bits & 0x1f) << 3);
    }
    case 3:
        return VoColor(0xff000000 | at(2) << 16 | at(1) << 8 | at(0));
    default:
        return VoColor(at(3) << 24 | at(2) << 16 | at(1) << 8 | at(0));
    }
}

void ReadColors(std::span<const std::byte> values, std::size_t size, std::span<VoColor> colors) {
    for (VoColor& color : colors) {
        color = ReadColor(values.first(size));
        values = values.subspan(size);
    }
}

} // namespace

VoBitmap VoReadTga(VoStream& stream, bool system) {
    TgaHeader header;
    if (stream.ReadUpTo(std::as_writable_bytes(std::span(header.bytes))) < header.bytes.size())
        VoThrowInvalidFile("No TGA header present.");
    stream.Seek(header.GetIdentificationLength(), VoSeekOrigin::kCurrent);
    const int mapLength = header.GetColorMapLength(), mapDepth = header.GetColorMapDepth();
    const int depth = header.HasColorMap() ? 8 : header.GetDepth();
    if (header.HasColorMap() && (mapLength > 256 || (mapDepth != 24 && mapDepth != 32)))
        VoThrowInvalidFile("Invalid TGA header.");
    const int width = header.GetWidth(), height = header.GetHeight();
    if (width < 1 || height < 1)
        return {};
    if (depth != 8 && depth != 16 && depth != 24 && depth != 32)
        VoThrowInvalidFile("Invalid TGA header.");

    std::array<VoColor, VoBitmap::kColorTableSize> colorMap;
    if (header.HasColorMap())
        ReadColors(ReadValues(stream, mapLength, mapDepth / 8, false), mapDepth / 8,
                   std::span(colorMap).first(mapLength));
    const std::size_t rowLength = static_cast<std::size_t>(width) * depth / 8;
    const VoByteBuffer values =
        ReadValues(stream, static_cast<std::size_t>(width) * height, depth / 8, header.IsPacked());

    VoBitmap bitmap;
    if (header.HasColorMap())
        bitmap.ResizeIndexed(width, height, colorMap);
    else
        bitmap.Resize(width, height, system);
    for (int y = 0; y < height; ++y) {
        const auto row = std::span(values).subspan(y * rowLength, rowLength);
        if (header.HasColorMap())
            std::ranges::copy(row, std::as_writable_bytes(bitmap.GetIndexRow(y)).begin());
        else
            ReadColors(row, depth / 8, bitmap.GetRow(y));
    }
    if (!header.BeginsAtTop())
        bitmap.FlipVertically();
    return bitmap;
}

VoBitmap VoLoadTgaResource(const VoResource& resource, bool system) {
    VoMemoryStream stream = resource.Open();
    return VoReadTga(stream, system);
}

/*
 * Decodes TGA images, plain or run-length encoded, into bitmaps. `VoReadTga` consumes the stream
 * strictly in file order: header, identification, color map and pixel values. With a color map,
 * the result is an indexed bitmap whose rows are copied unchanged; otherwise `ReadColors` converts
 * each row. Unsupported headers and missing data raise errors, but a width or height below 1 gives
 * an empty bitmap.
 */
#include "core/error/exception.h"
#include "data/resources/resource_library.h"
#include "graphics/image_reader.h"

#include <algorithm>
#include <array>

namespace {

/// The header of a TGA file. All numbers are little-endian, and the width and the height are signed.
struct TgaHeader {
    std::array<std::uint8_t, 18> bytes = {};

    int GetIdentificationLength() const { return bytes[0]; }
    bool HasColorMap() const { return bytes[1] != 0; }
    bool IsCompressed() const { return (bytes[2] & 8) != 0; }
    int GetColorMapLength() const { return GetNumber(5); }
    int GetColorMapDepth() const { return bytes[7]; }
    int GetWidth() const { return static_cast<std::int16_t>(GetNumber(12)); }
    int GetHeight() const { return static_cast<std::int16_t>(GetNumber(14)); }
    int GetDepth() const { return bytes[16]; }
    bool StartsAtTop() const { return (bytes[17] & 0x20) != 0; }

private:
    // The lower byte comes first: 0x40 followed by 0x01 is 0x0140, or 320.
    int GetNumber(int offset) const { return bytes[offset] | bytes[offset + 1] << 8; }
};

/// Reads `count` values of `size` bytes. Compressed values are run-length encoded: each packet has up to 128
/// values and contains either a single repeated value or all values.
VoByteBuffer ReadValues(VoStream& stream, std::size_t count, std::size_t size, bool isCompressed) {
    // A packet covers at most 128 values and takes at least one byte plus one value. 300
    // compressed values of 3 bytes thus need at least 3 packets of 4 bytes. Checking this before
    // the allocation keeps a short file with a huge size in its header from reserving the memory.
    const std::size_t minBytes = isCompressed ? (count + 127) / 128 * (size + 1) : count * size;
    if (static_cast<std::int64_t>(minBytes) > stream.GetSize() - stream.GetPosition())
        VoThrowStreamReadError();
    VoByteBuffer values(count * size);
    if (!isCompressed) {
        stream.ReadExactly(values);
        return values;
    }
    // Packets are decoded across the whole image, so one may continue into the next row.
    for (std::span<std::byte> remaining = values; !remaining.empty();) {
        const auto packet = stream.ReadNumber<std::uint8_t>();
        // The lower seven bits hold the number of values minus one: 0x82 is a run of 3 values. The
        // minimum cuts off a packet that would go beyond the last pixel.
        const auto packetValues = remaining.first(std::min(((packet & 127) + 1) * size, remaining.size()));
        const bool isRun = (packet & 128) != 0;
        stream.ReadExactly(isRun ? packetValues.first(size) : packetValues);
        // Only the first value was read. Copying forward from one value back spreads it over the
        // whole packet.
        if (isRun)
            for (std::size_t i = size; i < packetValues.size(); ++i)
                packetValues[i] = packetValues[i - size];
        remaining = remaining.subspan(packetValues.size());
    }
    return values;
}

VoColor ReadColor(std::span<const std::byte> value) {
    const auto getByte = [&](int index) { return std::to_integer<std::uint32_t>(value[index]); };
    switch (value.size()) {
    case 1:
        // A single byte is a gray level: 0x80 becomes 0x808080, fully opaque.
        return VoColor(0xff000000 | getByte(0) * 0x010101);
    case 2: { // five bits each for red, green and blue; the highest bit means alpha 128
        const std::uint32_t bits = getByte(1) << 8 | getByte(0);
        // The shifts put each group of five bits at the top of its byte and leave the lower three
        // bits 0, so 0x7fff becomes 0x00f8f8f8.
        return VoColor((bits & 0x8000) << 16 | (bits & 0x7c00) << 9 | (bits & 0x03e0) << 6 |
                       (bits & 0x1f) << 3);
    }
    case 3:
        return VoColor(0xff000000 | getByte(2) << 16 | getByte(1) << 8 | getByte(0));
    default:
        return VoColor(getByte(3) << 24 | getByte(2) << 16 | getByte(1) << 8 | getByte(0));
    }
}

void ReadColors(std::span<const std::byte> values, std::size_t size, std::span<VoColor> colors) {
    // `values` must hold at least `size` bytes for each color, since the spans aren't checked
    // here.
    for (VoColor& color : colors) {
        color = ReadColor(values.first(size));
        values = values.subspan(size);
    }
}

} // namespace

VoBitmap VoReadTga(VoStream& stream, bool isForScreen) {
    TgaHeader header;
    if (stream.ReadUntilFull(std::as_writable_bytes(std::span(header.bytes))) < header.bytes.size())
        VoThrowInvalidFile("No TGA header present.");
    stream.Seek(header.GetIdentificationLength(), VoSeekOrigin::kCurrent);
    const int mapLength = header.GetColorMapLength(), mapDepth = header.GetColorMapDepth();
    // With a color map, each pixel is a one-byte index. This is also why the map can't have more
    // than 256 entries.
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
        ReadValues(stream, static_cast<std::size_t>(width) * height, depth / 8, header.IsCompressed());

    VoBitmap bitmap;
    if (header.HasColorMap())
        bitmap.ResizeIndexed(width, height, colorMap);
    else
        bitmap.Resize(width, height, isForScreen);
    for (int y = 0; y < height; ++y) {
        const auto row = std::span(values).subspan(y * rowLength, rowLength);
        if (header.HasColorMap())
            std::ranges::copy(row, std::as_writable_bytes(bitmap.GetIndexRow(y)).begin());
        else
            ReadColors(row, depth / 8, bitmap.GetRow(y));
    }
    // The rows were stored in file order. Unless the header says otherwise, the first one is the
    // bottom row.
    if (!header.StartsAtTop())
        bitmap.FlipVertically();
    return bitmap;
}

VoBitmap VoLoadTgaResource(const VoResource& resource, bool isForScreen) {
    VoMemoryStream stream = resource.Open();
    return VoReadTga(stream, isForScreen);
}

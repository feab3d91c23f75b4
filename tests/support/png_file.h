#pragma once

#include <zlib.h>

#include <cstdint>
#include <string>
#include <string_view>

/// The content of a PNG file for tests. The values may be invalid, but the checksums are always correct.
struct PngParts {
    std::uint32_t width = 0;
    std::uint32_t height = 0;
    std::uint8_t depth = 8;
    std::uint8_t colorType = 6; ///< 0 gray, 2 color, 3 palette, 4 gray with alpha, 6 color with alpha
    std::uint8_t interlacing = 0;
    std::string palette;          ///< red, green and blue of each entry
    std::string transparency;     ///< content of the tRNS chunk
    std::string rows;             ///< each row starts with the number of its filter, 0 for none
    std::string extraChunks = {}; ///< complete chunks, inserted before the pixels
};

inline std::string EncodePngNumber(std::uint32_t number) {
    std::string bytes;
    for (int shift = 24; shift >= 0; shift -= 8)
        bytes += static_cast<char>(number >> shift);
    return bytes;
}

inline std::string EncodePngChunk(std::string_view name, std::string_view data) {
    const std::string content = std::string(name) + std::string(data);
    const auto sum =
        crc32(0, reinterpret_cast<const Bytef*>(content.data()), static_cast<uInt>(content.size()));
    return EncodePngNumber(static_cast<std::uint32_t>(data.size())) + content +
           EncodePngNumber(static_cast<std::uint32_t>(sum));
}

inline std::string EncodePng(const PngParts& parts) {
    std::string header = EncodePngNumber(parts.width) + EncodePngNumber(parts.height);
    for (const int byte : {int{parts.depth}, int{parts.colorType}, 0, 0, int{parts.interlacing}})
        header += static_cast<char>(byte);
    uLongf packedSize = compressBound(parts.rows.size());
    std::string packed(packedSize, '\0');
    compress(reinterpret_cast<Bytef*>(packed.data()), &packedSize,
             reinterpret_cast<const Bytef*>(parts.rows.data()), parts.rows.size());
    packed.resize(packedSize);

    std::string file = "\x89PNG\r\n\x1a\n" + EncodePngChunk("IHDR", header);
    if (!parts.palette.empty())
        file += EncodePngChunk("PLTE", parts.palette);
    if (!parts.transparency.empty())
        file += EncodePngChunk("tRNS", parts.transparency);
    return file + parts.extraChunks + EncodePngChunk("IDAT", packed) + EncodePngChunk("IEND", "");
}

#pragma once

#include <zlib.h>

#include <cstdint>
#include <string>
#include <string_view>

/// What a PNG file is made of. Its numbers may be nonsense, its checksums are sound.
struct PngParts {
    std::uint32_t width = 0;
    std::uint32_t height = 0;
    std::uint8_t depth = 8;
    std::uint8_t colorType = 6; ///< 0 grey, 2 colour, 3 palette, 4 grey with alpha, 6 colour with alpha
    std::uint8_t interlacing = 0;
    std::string palette;      ///< red, green and blue of each colour
    std::string transparency; ///< as the file has it
    std::string rows;         ///< each begins with its filter, 0 for none
    std::string others = {};  ///< whole chunks before the pixels
};

inline std::string PngNumber(std::uint32_t number) {
    std::string bytes;
    for (int shift = 24; shift >= 0; shift -= 8)
        bytes += static_cast<char>(number >> shift);
    return bytes;
}

inline std::string PngChunk(std::string_view name, std::string_view data) {
    const std::string content = std::string(name) + std::string(data);
    const auto sum =
        crc32(0, reinterpret_cast<const Bytef*>(content.data()), static_cast<uInt>(content.size()));
    return PngNumber(static_cast<std::uint32_t>(data.size())) + content +
           PngNumber(static_cast<std::uint32_t>(sum));
}

inline std::string MakePng(const PngParts& parts) {
    std::string header = PngNumber(parts.width) + PngNumber(parts.height);
    for (const int byte : {int{parts.depth}, int{parts.colorType}, 0, 0, int{parts.interlacing}})
        header += static_cast<char>(byte);
    uLongf packedSize = compressBound(parts.rows.size());
    std::string packed(packedSize, '\0');
    compress(reinterpret_cast<Bytef*>(packed.data()), &packedSize,
             reinterpret_cast<const Bytef*>(parts.rows.data()), parts.rows.size());
    packed.resize(packedSize);

    std::string file = "\x89PNG\r\n\x1a\n" + PngChunk("IHDR", header);
    if (!parts.palette.empty())
        file += PngChunk("PLTE", parts.palette);
    if (!parts.transparency.empty())
        file += PngChunk("tRNS", parts.transparency);
    return file + parts.others + PngChunk("IDAT", packed) + PngChunk("IEND", "");
}

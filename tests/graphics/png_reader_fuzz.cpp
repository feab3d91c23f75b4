/*
 * Turns fuzzer input into a PNG with a plausible structure and hands it to VoReadPng. The input is
 * used up from the front: eight bytes of settings, then extra chunks, palette, transparency and,
 * with all that is left, the rows. A VoException counts as a normal result, while a crash or
 * another exception stops the fuzzer.
 */
#include "core/error/exception.h"
#include "core/stream/memory_stream.h"
#include "graphics/image_reader.h"
#include "support/png_file.h"

#include <algorithm>

/// Creates a PNG file from the input, because random bytes alone would never have valid checksums.
extern "C" int LLVMFuzzerTestOneInput(const char* data, std::size_t size) {
    std::string_view rest(data, size);
    const auto take = [&rest](std::size_t count) {
        const std::string_view taken = rest.substr(0, count);
        rest.remove_prefix(taken.size());
        return std::string(taken);
    };
    // When the input has run out, this gives 0, because index 0 of an empty std::string is its
    // terminator.
    const auto takeByte = [&take] { return static_cast<std::uint8_t>(take(1)[0]); };
    if (size < 8)
        return 0;
    PngParts parts;
    parts.width = takeByte();
    parts.height = takeByte();
    parts.depth = static_cast<std::uint8_t>(1 << takeByte() % 5);
    parts.colorType = static_cast<std::uint8_t>("\0\2\3\4\6"[takeByte() % 5]);
    parts.interlacing = takeByte() % 2;
    const std::size_t paletteSize = takeByte(), transparencySize = takeByte();
    const std::size_t cut = takeByte();
    constexpr const char* kChunks[] = {"bKGD", "cHRM", "eXIf", "gAMA", "hIST", "iCCP", "iTXt", "oFFs",
                                       "pCAL", "pHYs", "sBIT", "sCAL", "sPLT", "sRGB", "tEXt", "tIME",
                                       "zTXt", "tRNS", "PLTE", "IHDR", "IDAT", "IEND", "abCd", "ABCD"};
    for (int count = rest.empty() ? 0 : takeByte() % 8; count > 0 && rest.size() >= 3; --count) {
        const char* const name = kChunks[takeByte() % std::size(kChunks)];
        const std::size_t length = takeByte();
        const bool isLying = takeByte() == 0;
        // The lying chunk claims 2 GB but holds at most 255 bytes and gets no checksum.
        parts.extraChunks +=
            isLying ? EncodePngNumber(0x7fffffff) + name + take(length) : EncodePngChunk(name, take(length));
    }
    parts.palette = take(paletteSize * 3);
    parts.transparency = take(transparencySize);
    parts.rows = take(rest.size());
    const std::string file = EncodePng(parts);

    VoMemoryStream stream;
    // Cuts up to 255 bytes off the end. The minimum keeps the subtraction from wrapping around
    // when the file is shorter.
    stream.AttachExternal(std::as_bytes(std::span(file)).first(file.size() - std::min(cut, file.size())));
    try {
        VoReadPng(stream);
    } catch (const VoException&) {
    }
    return 0;
}

#include "core/encoding/code_pages.h"
#include "core/encoding/text_reader.h"
#include "support/stream_text.h"

#include <cstdlib>

/// Checks that the decoded text doesn't depend on the number of bytes that the stream returns at once. Also
/// changes the encoding at random positions, which must not access memory outside the buffer.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    if (size < 3)
        return 0;
    const VoString encodings[] = {"", "utf-8", "utf-16",
                                  VoString::FromLiteral(kVoCodePages[data[0] % kVoCodePageCount].names[0])};
    const VoString& encoding = encodings[data[0] % 4];
    const std::size_t used = data[1];
    const std::string bytes = (encoding == "utf-16" ? "\xFF\xFE" : "") +
                              std::string(reinterpret_cast<const char*>(data + 2), size - 2);

    VoMemoryStream whole = MakeStream(bytes);
    VoEncodedTextReader pieces(whole, encoding);
    std::u16string text;
    for (auto piece = pieces.ReadBlock(); !piece.empty(); piece = pieces.ReadBlock())
        text += piece;

    VoPartialReadStream partialReads(bytes, 1 + used % 5);
    VoEncodedTextReader lines(partialReads, encoding);
    std::u16string joined;
    for (std::u16string line; lines.ReadLine(line);)
        joined.append(line).append(u"\n");
    if (!text.empty() && text.back() != u'\n')
        text += u'\n';
    if (joined != text)
        std::abort();

    whole.Seek(0);
    VoEncodedTextReader changing(whole, encoding);
    if (changing.ReadBlock().size() >= used) {
        changing.SetEncoding(encodings[data[1] % 4], used);
        while (!changing.ReadBlock().empty()) {
        }
    }
    return 0;
}

/*
 * Stores the bytes of a stream as hexadecimal text in an item, optionally compressed with zlib,
 * and restores them.
 */
#include "core/stream/memory_stream.h"
#include "data/compression/compression_stream.h"
#include "data/xml/item.h"

void VoXMLItem::SetBinaryText(VoStream& source, bool isCompressed) {
    if (!isCompressed) {
        SetText(source.ReadAsHexText());
        return;
    }
    source.Seek(0);
    VoMemoryStream compressed;
    VoZLibStream compressor(compressed, VoCompressionMode::kCompress);
    source.CopyTo(compressor);
    // The compressor can hold back output until `Finish`, so this must come before reading
    // `compressed`.
    compressor.Finish();
    compressed.Seek(0);
    SetText(compressed.ReadAsHexText());
}

void VoXMLItem::GetBinaryText(VoStream& target, bool isCompressed) const {
    const std::int64_t start = target.GetPosition();
    if (isCompressed) {
        VoMemoryStream compressed;
        compressed.WriteHexText(text_);
        compressed.Seek(0);
        VoZLibStream(compressed, VoCompressionMode::kDecompress).CopyTo(target);
    } else {
        target.WriteHexText(text_);
    }
    // Leaves the target where the data starts, so that the caller can read it at once.
    target.Seek(start);
}

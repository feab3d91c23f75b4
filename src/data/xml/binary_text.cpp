#include "core/stream/memory_stream.h"
#include "data/compression/compression_stream.h"
#include "data/xml/item.h"

void VoXMLItem::SetBinaryText(VoStream& source, bool isPacked) {
    if (!isPacked) {
        SetText(source.ReadAsHexText());
        return;
    }
    source.Seek(0);
    VoMemoryStream packed;
    VoZLibStream packer(packed, VoPacking::kPack);
    source.CopyTo(packer);
    packer.Finish();
    packed.Seek(0);
    SetText(packed.ReadAsHexText());
}

void VoXMLItem::GetBinaryText(VoStream& target, bool isPacked) const {
    const std::int64_t start = target.GetPosition();
    if (isPacked) {
        VoMemoryStream packed;
        packed.WriteHexText(text_);
        packed.Seek(0);
        VoZLibStream(packed, VoPacking::kUnpack).CopyTo(target);
    } else {
        target.WriteHexText(text_);
    }
    target.Seek(start);
}

#pragma once

#include "data/xml/item.h"
#include "support/stream_text.h"

/// The root element of a document.
inline VoXMLItem ItemOf(std::string_view document) {
    VoXMLItem item;
    VoMemoryStream stream = StreamOf(document);
    item.LoadFromStream(stream);
    return item;
}

/// The document whose root element it is.
inline std::string ContentOf(const VoXMLItem& item, VoXMLLayout layout = VoXMLLayout::kIndented) {
    VoMemoryStream stream;
    item.Write(stream, layout);
    return ContentOf(stream);
}

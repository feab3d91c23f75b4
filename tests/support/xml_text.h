#pragma once

#include "data/xml/item.h"
#include "support/stream_text.h"

/// Returns the root element of an XML document.
inline VoXMLItem ParseXML(std::string_view document) {
    VoXMLItem item;
    VoMemoryStream stream = MakeStream(document);
    item.LoadFromStream(stream);
    return item;
}

/// Returns an XML document with this root element.
inline std::string FormatXML(const VoXMLItem& item, VoXMLLayout layout = VoXMLLayout::kIndented) {
    VoMemoryStream stream;
    item.Write(stream, layout);
    return GetStreamText(stream);
}

#include "core/error/exception.h"
#include "data/xml/item.h"
#include "tests/support/stream_text.h"

#include <cstdlib>

namespace {

std::string LoadAndWrite(const std::string& text, VoXMLLayout layout) {
    VoMemoryStream source = MakeStream(text);
    VoXMLItem document;
    document.LoadFromStream(source);
    VoMemoryStream target;
    document.Write(target, layout);
    return GetStreamText(target);
}

} // namespace

/// Checks that a document that was written by the library stays the same when it is read and written again.
/// Attributes with the same name change their order each time, so every check reads and writes twice.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const std::string text(reinterpret_cast<const char*>(data), size);
    for (const VoXMLLayout layout : {VoXMLLayout::kIndented, VoXMLLayout::kCompact}) {
        std::string written;
        try {
            written = LoadAndWrite(LoadAndWrite(text, layout), layout);
        } catch (const VoException&) {
            continue;
        }
        if (LoadAndWrite(LoadAndWrite(written, layout), layout) != written)
            std::abort();
    }
    return 0;
}

#include "core/error/exception.h"
#include "data/xml/item.h"
#include "tests/support/stream_text.h"

#include <cstdlib>

namespace {

std::string Rewrite(const std::string& text, VoXMLLayout layout) {
    VoMemoryStream source = StreamOf(text);
    VoXMLItem document;
    document.LoadFromStream(source);
    VoMemoryStream target;
    document.Write(target, layout);
    return ContentOf(target);
}

} // namespace

/// Reading forgives and folds, but what was written stays as it is. Only attributes that a tag repeats change
/// places every time, which two rounds undo.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const std::string text(reinterpret_cast<const char*>(data), size);
    for (const VoXMLLayout layout : {VoXMLLayout::kIndented, VoXMLLayout::kCompact}) {
        std::string written;
        try {
            written = Rewrite(Rewrite(text, layout), layout);
        } catch (const VoException&) {
            continue;
        }
        if (Rewrite(Rewrite(written, layout), layout) != written)
            std::abort();
    }
    return 0;
}

#include "core/error/exception.h"
#include "gui/content/content_layout.h"
#include "gui/content/content_look.h"
#include "gui/content/stml.h"

/// Reads, measures and draws the input as a rich text.
extern "C" int LLVMFuzzerTestOneInput(const char* data, std::size_t size) {
    static ContentPicture picture;
    VoContentData content{.alignment = VoAlignment::kCenter};
    try {
        VoSetMarkup(content, VoString::FromNarrow({data, size}));
    } catch (const VoException&) {
        return 0;
    }
    VoGetShownText(content);
    VoMeasureContent(content, picture.drawer);
    VoMeasureContentMinimalWidth(content, picture.drawer);
    VoDrawContent(content, picture.drawer, picture.bitmap.GetBounds());
    return 0;
}

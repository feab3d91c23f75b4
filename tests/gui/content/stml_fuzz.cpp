/*
 * Runs arbitrary bytes through the whole path of rich text on a canvas of 200 x 100 pixels. Input
 * may be rejected while parsing; once accepted, it must get through every later step without an
 * exception.
 */
#include "core/error/exception.h"
#include "gui/content/content_layout.h"
#include "gui/content/content_test_canvas.h"
#include "gui/content/stml.h"

/// Parses the input as rich text, then measures and draws it.
extern "C" int LLVMFuzzerTestOneInput(const char* data, std::size_t size) {
    // Creating the canvas once saves time for each input. Earlier drawings stay on it, which
    // doesn't matter because no pixels are checked.
    static ContentTestCanvas canvas;
    VoContentData content{.alignment = VoAlignment::kCenter};
    try {
        VoSetRichText(content, VoString::FromNarrow({data, size}));
    } catch (const VoException&) {
        return 0;
    }
    VoGetDisplayText(content);
    VoMeasureContent(content, canvas.drawer);
    VoMeasureContentMinimalWidth(content, canvas.drawer);
    VoDrawContent(content, canvas.drawer, canvas.bitmap.GetBounds());
    return 0;
}

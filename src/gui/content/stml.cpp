/*
 * Measures and draws a parsed rich text for a control. Each of these calls builds a temporary
 * VoSTMLLayout from the parsed items, the drawer and the font and color of the content, uses it
 * and drops it, so a changed font or color takes effect with the next call. The plain text comes
 * from the items alone, without a layout.
 */
#include "gui/content/stml.h"

#include "gui/content/stml_layout.h"

namespace {

// Adds the separator only between two non-empty parts, so that images, lines and empty paragraphs
// or cells leave no gap: the cells "a", "" and "b" give "a", one tab and "b".
void AppendWithSeparator(VoString& text, const VoString& part, const VoString& separator) {
    if (!text.IsEmpty() && !part.IsEmpty())
        text.Append(separator);
    text.Append(part);
}

VoString GetPlainText(const VoVector<VoSTMLItem>& items) {
    VoString text;
    for (const VoSTMLItem& item : items) {
        VoString line;
        if (const auto* paragraph = std::get_if<VoSTMLParagraph>(&item)) {
            for (const VoSTMLRun& run : paragraph->runs)
                if (!run.image)
                    line.Append(run.text);
        } else if (const auto* row = std::get_if<VoSTMLTableRow>(&item)) {
            // Cells contain items themselves, hence the recursion. A cell with two paragraphs puts
            // a line feed inside the text of its row.
            for (const VoSTMLTableCell& cell : row->cells)
                AppendWithSeparator(line, GetPlainText(cell.items), "\t");
        }
        AppendWithSeparator(text, line, "\n");
    }
    return text;
}

/// Lays out a rich text with the font of the content. Uses the color of the content only if it is a custom
/// color that isn't fully transparent, otherwise the text color of the style.
VoSTMLLayout CreateLayout(const VoSTML& text, const VoContentData& content, VoDrawer& drawer) {
    const auto* const customColor = std::get_if<std::uint32_t>(&content.textColor);
    const VoColor color =
        customColor ? VoColor(*customColor).WithScaledAlpha(content.textOpacity) : VoColor();
    return VoSTMLLayout(text.GetItems(), drawer, content.font.value_or(VoStdFont::kNormal),
                        color.alpha == 0 ? drawer.GetStyleValue(VoStdColor::kText) : color);
}

} // namespace

VoString VoSTML::GetText() const {
    return GetPlainText(items_);
}

void VoSTML::Draw(const VoContentData& content, VoDrawer& drawer, const VoRect& rectangle) const {
    CreateLayout(*this, content, drawer).Draw(rectangle);
}

VoPoint VoSTML::Measure(const VoContentData& content, VoDrawer& drawer) const {
    const VoSTMLLayout layout = CreateLayout(*this, content, drawer);
    const int height = layout.GetHeight();
    return {layout.GetWidthForHeight(height), height};
}

int VoSTML::MeasureMinimalWidth(const VoContentData& content, VoDrawer& drawer) const {
    return CreateLayout(*this, content, drawer).GetMinimalWidth();
}

int VoSTML::MeasureHeight(const VoContentData& content, VoDrawer& drawer) const {
    return CreateLayout(*this, content, drawer).GetHeight();
}

int VoSTML::MeasureWidthForHeight(const VoContentData& content, VoDrawer& drawer, int height) const {
    return CreateLayout(*this, content, drawer).GetWidthForHeight(height);
}

VoPoint VoSTML::MeasureSizeForWidth(const VoContentData& content, VoDrawer& drawer, int width) const {
    return CreateLayout(*this, content, drawer).GetSizeForWidth(width);
}

void VoSetRichText(VoContentData& content, const VoString& markup) {
    const bool isSingleLine = (content.textFlags & kVoTextSingleLine) != 0;
    // Parsing comes before the reset, so that the content stays as it was if the parser throws.
    // The flag must be read before the reset too.
    auto text = std::make_shared<const VoSTML>(markup, isSingleLine);
    content.Reset();
    content.stml = std::move(text);
}

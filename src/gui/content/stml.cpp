#include "gui/content/stml.h"

#include "gui/content/stml_layout.h"

namespace {

void Join(VoString& text, const VoString& part, const VoString& separator) {
    if (!text.IsEmpty() && !part.IsEmpty())
        text.Append(separator);
    text.Append(part);
}

VoString JoinLines(const VoVector<VoSTMLItem>& items) {
    VoString text;
    for (const VoSTMLItem& item : items) {
        VoString line;
        if (const auto* paragraph = std::get_if<VoSTMLParagraph>(&item)) {
            for (const VoSTMLRun& run : paragraph->runs)
                if (!run.image)
                    line.Append(run.text);
        } else if (const auto* row = std::get_if<VoSTMLTableRow>(&item)) {
            for (const VoSTMLTableCell& cell : row->cells)
                Join(line, JoinLines(cell.items), "\t");
        }
        Join(text, line, "\n");
    }
    return text;
}

/// The document follows the content's font and own colour. One of the style's colours is left to the text.
VoSTMLLayout MakeLayout(const VoSTML& text, const VoContentData& content, VoDrawer& drawer) {
    const auto* const own = std::get_if<std::uint32_t>(&content.textColor);
    const VoColor color = own ? VoColor(*own).Faded(content.textOpacity) : VoColor();
    return VoSTMLLayout(text.GetItems(), drawer, content.font.value_or(VoStdFont::kNormal),
                        color.alpha == 0 ? drawer.GetStyleValue(VoStdColor::kText) : color);
}

} // namespace

VoString VoSTML::GetText() const {
    return JoinLines(items_);
}

void VoSTML::Draw(const VoContentData& content, VoDrawer& drawer, const VoRect& rectangle) const {
    MakeLayout(*this, content, drawer).Draw(rectangle);
}

VoPoint VoSTML::Measure(const VoContentData& content, VoDrawer& drawer) const {
    const VoSTMLLayout layout = MakeLayout(*this, content, drawer);
    const int height = layout.GetHeight();
    return {layout.FitWidth(height), height};
}

int VoSTML::MeasureMinimalWidth(const VoContentData& content, VoDrawer& drawer) const {
    return MakeLayout(*this, content, drawer).GetMinimalWidth();
}

int VoSTML::MeasureHeight(const VoContentData& content, VoDrawer& drawer) const {
    return MakeLayout(*this, content, drawer).GetHeight();
}

int VoSTML::FitWidth(const VoContentData& content, VoDrawer& drawer, int height) const {
    return MakeLayout(*this, content, drawer).FitWidth(height);
}

VoPoint VoSTML::FitHeight(const VoContentData& content, VoDrawer& drawer, int width) const {
    return MakeLayout(*this, content, drawer).FitHeight(width);
}

void VoSetMarkup(VoContentData& content, const VoString& markup) {
    const bool isSingleLine = (content.textFlags & kVoTextSingleLine) != 0;
    auto text = std::make_shared<const VoSTML>(markup, isSingleLine);
    content.Reset();
    content.stml = std::move(text);
}

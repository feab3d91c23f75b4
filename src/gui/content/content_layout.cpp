/*
 * Measures and draws a content: either an object that does the work itself, or a text with an
 * optional image, which `TextAndImage` handles. The public functions share one pattern: they take
 * the border off the given size, ask the object or `TextAndImage` for the inner size, and add the
 * border again. `VoDrawContent` uses these measurements to align the content before it draws.
 * `VoLoadContent` fills a content from XML attributes.
 */
#include "gui/content/content_layout.h"

#include "graphics/blend_mode.h"
#include "graphics/content_image.h"
#include "graphics/icons.h"
#include "graphics/scoped_clip_rect.h"
#include "graphics/style_metric.h"
#include "graphics/text_layout.h"
#include "gui/content/stml.h"

#include <algorithm>

namespace {

// Still fits into an `int`, like the widths of the lines that are compared with it.
constexpr std::int64_t kNoWrapping = std::numeric_limits<std::int32_t>::max();

VoPoint GetBorder(const VoContentData& content, const VoDrawer& drawer) {
    // Borders of the content replace those of the style in both directions at once.
    if (content.borders)
        return {content.borders->x, content.borders->y};
    return {drawer.GetStyleMetric(VoStyleMetric::kContentBorderX),
            drawer.GetStyleMetric(VoStyleMetric::kContentBorderY)};
}

/// Returns the object that draws the content, or null if the content is a plain text, an image or both.
const VoContentObject* GetObject(const VoContentData& content) {
    // If both are present, `object` takes precedence over `stml`.
    return content.object ? content.object.get() : content.stml.get();
}

/// Adds the border on both sides. An object without width or height gets no border.
int AddBorderIfNotEmpty(int extent, int border) {
    return extent == 0 ? 0 : extent + 2 * border;
}

/// Measures and draws a text with an image beside, above or below it. The text and the image are optional.
class TextAndImage {
public:
    TextAndImage(const VoContentData& content, const VoDrawer& drawer)
        : content_(content), text_(content.GetText()), font_(drawer.GetFont(content.font)),
          image_(content, drawer), imageSize_(image_.GetSize()) {
        // Without an image, the spacing stays 0, so `AddImageSize` returns the size of the text
        // unchanged. With an image, the style sets the minimum: a content can widen the gap but
        // not narrow it.
        if (imageSize_ != VoPoint())
            spacing_ =
                std::max(content.spacing, drawer.GetStyleMetric(IsStacked() ? VoStyleMetric::kContentSpaceY
                                                                            : VoStyleMetric::kContentSpaceX));
    }

    VoPoint Measure() const {
        if (!text_.IsEmpty())
            return AddImageSize(MeasureText(kNoWrapping, 0));
        // A text that is present but empty still takes up one line of the font. Without any text,
        // only the image counts.
        const bool hasText = !std::holds_alternative<std::monostate>(content_.text);
        return hasText ? AddImageSize({0, font_.GetLineHeight()}) : imageSize_;
    }

    int MeasureMinimalWidth() const {
        if (text_.IsEmpty())
            return imageSize_.x;
        // A single-line text can't wrap, so it needs its full width. Otherwise the widest word is
        // the limit.
        return AddImageSize(
                   {IsSingleLine() ? MeasureText(kNoWrapping, 0).x : VoMeasureWidestWord(GetTextSource()), 0})
            .x;
    }

    int MeasureHeight() const {
        return text_.IsEmpty() ? imageSize_.y : AddImageSize(MeasureText(kNoWrapping, 0)).y;
    }

    int MeasureWidthForHeight(int height) const {
        if (text_.IsEmpty())
            return imageSize_.x;
        // A stacked image takes its share of the height first: of 100 pixels, an image of 32 and a
        // spacing of 4 leave 64 for the text. An image beside the text leaves it the full height.
        const int textHeight = IsStacked() ? height - imageSize_.y - spacing_ : height;
        return AddImageSize({MeasureTextWidthForHeight(textHeight), 0}).x;
    }

    VoPoint MeasureSizeForWidth(int width) const {
        if (text_.IsEmpty())
            return imageSize_;
        const int textWidth = IsStacked() ? width : width - imageSize_.x - spacing_;
        // Unlike the other measurements, this one passes the flags on, so a single-line text is
        // measured as one line even if it is wider than `width`.
        return AddImageSize(MeasureText(textWidth, content_.textFlags));
    }

    void Draw(VoDrawer& drawer, const VoRect& rectangle) const {
        VoRect text = rectangle, image = rectangle;
        // If only one of the two exists, it gets the whole rectangle.
        if (!text_.IsEmpty() && imageSize_ != VoPoint())
            SplitRectangle(text, image);
        image_.Draw(drawer, image, VoScaleAlpha(drawer.GetImageAlpha(), content_.imageOpacity),
                    VoBlendMode::kAlphablend);
        if (!text_.IsEmpty())
            drawer.DrawText(font_, text, text_, content_.textFlags, GetTextColor(drawer),
                            VoBlendMode::kAlphablend);
    }

private:
    // Depends on the order of `VoImagePosition`: the positions above and below the text must come
    // after those beside it.
    bool IsStacked() const { return content_.imagePosition >= VoImagePosition::kBelowText; }
    bool IsSingleLine() const { return (content_.textFlags & kVoTextSingleLine) != 0; }
    VoPlainTextSource GetTextSource() const { return {text_, font_}; }
    VoPoint MeasureText(std::int64_t width, unsigned flags) const {
        return VoMeasureText(GetTextSource(), width, flags);
    }

    VoColor GetTextColor(const VoDrawer& drawer) const {
        const auto* const customColor = std::get_if<std::uint32_t>(&content_.textColor);
        // A number is used as the color itself, while a `VoStdColor` is looked up in the style of
        // the drawer.
        const VoColor color = customColor ? VoColor(*customColor)
                                          : drawer.GetStyleValue(std::get<VoStdColor>(content_.textColor));
        return color.WithScaledAlpha(content_.textOpacity);
    }

    /// Returns the size of the text and the image together.
    VoPoint AddImageSize(VoPoint textSize) const {
        if (IsStacked())
            return {std::max(imageSize_.x, textSize.x), imageSize_.y + spacing_ + textSize.y};
        return {imageSize_.x + spacing_ + textSize.x, std::max(imageSize_.y, textSize.y)};
    }

    int MeasureTextWidthForHeight(int height) const {
        const VoPoint unwrapped = MeasureText(kNoWrapping, 0);
        // The text can only wrap if there is enough height for another line.
        if (IsSingleLine() || height < unwrapped.y + font_.GetLineHeight())
            return unwrapped.x;
        // No width below the widest word is tried, since words would be cut there. The search also
        // requires that the text fits at its upper limit, which the check above guarantees.
        return VoFindFittingWidth(VoMeasureWidestWord(GetTextSource()), unwrapped.x, height,
                                  [this](int width) { return MeasureText(width, 0); });
    }

    /// Divides the rectangle between the text and the image.
    void SplitRectangle(VoRect& text, VoRect& image) const {
        switch (content_.imagePosition) {
        case VoImagePosition::kRightOfText:
            // Coordinates include both edges. In columns 0 to 99, an image of 32 pixels starts at
            // 68, and with a spacing of 4 the text ends at 63.
            image.left = image.right - imageSize_.x + 1;
            text.right = image.left - 1 - spacing_;
            break;
        case VoImagePosition::kLeftOfText:
            image.right = image.left + imageSize_.x - 1;
            text.left = image.right + 1 + spacing_;
            break;
        case VoImagePosition::kBelowText:
            image.top = image.bottom - imageSize_.y + 1;
            text.bottom = image.top - 1 - spacing_;
            break;
        case VoImagePosition::kAboveText:
            image.bottom = image.top + imageSize_.y - 1;
            text.top = image.bottom + 1 + spacing_;
            break;
        }
    }

    const VoContentData& content_;
    const VoString text_;
    const VoFont& font_;
    // Must be declared before `imageSize_`, which is initialized from it.
    const VoContentImage image_;
    const VoPoint imageSize_;
    int spacing_ = 0; ///< between text and image
};

} // namespace

VoPoint VoMeasureContent(const VoContentData& content, VoDrawer& drawer) {
    const VoPoint border = GetBorder(content, drawer);
    const VoContentObject* const object = GetObject(content);
    const VoPoint size = object ? object->Measure(content, drawer) : TextAndImage(content, drawer).Measure();
    return size + border + border;
}

int VoMeasureContentMinimalWidth(const VoContentData& content, VoDrawer& drawer) {
    const int border = GetBorder(content, drawer).x;
    if (const VoContentObject* object = GetObject(content))
        return AddBorderIfNotEmpty(object->MeasureMinimalWidth(content, drawer), border);
    return TextAndImage(content, drawer).MeasureMinimalWidth() + 2 * border;
}

int VoMeasureContentHeight(const VoContentData& content, VoDrawer& drawer) {
    const int border = GetBorder(content, drawer).y;
    if (const VoContentObject* object = GetObject(content))
        return AddBorderIfNotEmpty(object->MeasureHeight(content, drawer), border);
    return TextAndImage(content, drawer).MeasureHeight() + 2 * border;
}

int VoMeasureContentWidthForHeight(const VoContentData& content, VoDrawer& drawer, int height) {
    const VoPoint border = GetBorder(content, drawer);
    // The caller's height includes the borders, but objects and `TextAndImage` work with the inner
    // height.
    height -= 2 * border.y;
    if (const VoContentObject* object = GetObject(content))
        return AddBorderIfNotEmpty(object->MeasureWidthForHeight(content, drawer, height), border.x);
    return TextAndImage(content, drawer).MeasureWidthForHeight(height) + 2 * border.x;
}

VoPoint VoMeasureContentSizeForWidth(const VoContentData& content, VoDrawer& drawer, int width) {
    const VoPoint border = GetBorder(content, drawer);
    width -= 2 * border.x;
    if (const VoContentObject* object = GetObject(content)) {
        const VoPoint size = object->MeasureSizeForWidth(content, drawer, width);
        return {AddBorderIfNotEmpty(size.x, border.x), AddBorderIfNotEmpty(size.y, border.y)};
    }
    return TextAndImage(content, drawer).MeasureSizeForWidth(width) + border + border;
}

void VoDrawContent(const VoContentData& content, VoDrawer& drawer, const VoRect& rectangle) {
    VoRect box = rectangle;
    // Left and top alignment use the whole width and height of the rectangle, so nothing has to be
    // measured.
    if (content.alignment != VoAlignment::kLeftTop) {
        // The order matters: wrapping at the full width gives the height, and then the smallest
        // width for this height gives a tight box. Aligning the full width instead would leave a
        // wrapped text off its place.
        const int height = VoMeasureContentSizeForWidth(content, drawer, rectangle.GetWidth()).y;
        const int width = VoMeasureContentWidthForHeight(content, drawer, height);
        // Content that is too large is limited to the rectangle, so that centering or right
        // alignment can't move the box out of it.
        box = VoAlignRectangle(
            content.alignment, rectangle,
            {std::min(width, rectangle.GetWidth()), std::min(height, rectangle.GetHeight())});
    }
    const VoPoint border = GetBorder(content, drawer);
    box = {box.left + border.x, box.top + border.y, box.right - border.x, box.bottom - border.y};
    // Stays in force until the function returns, so it must be created before anything is drawn.
    const VoScopedClipRect clip(drawer, box, true);
    if (const VoContentObject* object = GetObject(content))
        object->Draw(content, drawer, box);
    else
        TextAndImage(content, drawer).Draw(drawer, box);
}

VoString VoGetDisplayText(const VoContentData& content) {
    return content.stml ? content.stml->GetText() : content.GetText();
}

VoRect VoAlignRectangle(VoAlignment alignment, const VoRect& rectangle, VoPoint size) {
    // Aligns one axis. Bit 1 keeps the whole range and wins over bit 2, which aligns at the end;
    // without either, the extent is centered. In the range 0 to 99, an extent of 40 covers 60 to
    // 99 at the end and 30 to 69 in the center.
    const auto align = [](int alignmentBits, VoRange range, int extent) -> VoRange {
        if ((alignmentBits & 1) != 0)
            return range;
        if ((alignmentBits & 2) != 0)
            return {range.last - extent + 1, range.last};
        const int first = range.first + (range.last - range.first - extent + 1) / 2;
        return {first, first + extent - 1};
    };
    const int alignmentBits = static_cast<int>(alignment);
    // The lower two bits are for the columns and the bits above them for the rows. The value 6
    // therefore means right (2) and top (1).
    const VoRange columns = align(alignmentBits & 3, rectangle.GetColumns(), size.x);
    const VoRange rows = align(alignmentBits >> 2, rectangle.GetRows(), size.y);
    return {columns.first, rows.first, columns.last, rows.last};
}

void VoLoadContent(VoContentDataRef& content, const VoXMLItem& element) {
    VoContentData& data = content.Edit();
    // Markup takes precedence: if it is present, the attributes for text, icon and bitmap are
    // ignored. Among the images, an icon wins over a bitmap.
    if (const VoString* markup = element.FindAttribute("stml")) {
        VoSetRichText(data, *markup);
    } else {
        if (const VoString* text = element.FindAttribute("text"))
            data.text = *text;
        if (const VoString* icon = element.FindAttribute("icon"))
            data.image = VoParseEnum<VoStdIcon>(*icon);
        else if (const VoString* bitmap = element.FindAttribute("bitmap"))
            data.image = VoParseEnum<VoStdBitmap>(*bitmap);
    }
    if (const VoString* font = element.FindAttribute("font"))
        data.font = VoParseEnum<VoStdFont>(*font);
    if (const VoString* alignment = element.FindAttribute("alignment"))
        data.alignment = VoParseAlignment(*alignment);
    // An XML element can only change existing borders. A content without borders uses those of the style.
    if (data.borders) {
        data.borders->x = static_cast<std::int16_t>(element.GetInteger("borderx", data.borders->x));
        data.borders->y = static_cast<std::int16_t>(element.GetInteger("bordery", data.borders->y));
    }
    // The current value serves as the default, so a missing attribute leaves it unchanged.
    data.spacing = element.GetInteger("spacebetweentextandbitmap", data.spacing);
}

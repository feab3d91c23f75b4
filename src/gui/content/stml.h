#pragma once

#include "data/content/appearance.h"
#include "graphics/style_metric.h"
#include "gui/content/content_object.h"
#include "gui/control/enumerations.h"

// The parsed form of a rich text: a list of items from top to bottom.

/// A width or height in a rich text: pixels ("10"), a percentage ("50%") or the name of a style metric.
struct VoSTMLSize {
    enum class Unit : std::uint8_t { kPixels, kPercent, kMetric };

    Unit unit = Unit::kPixels;
    std::int32_t value = 0;
    VoStyleMetric metric = {};

    /// Returns whether the markup gives a size. Otherwise the size follows from the content.
    bool IsSpecified() const { return value != 0 || unit == Unit::kMetric; }
};

/// An image or a line that is aligned in the available space. `width` and `height` can make it larger than
/// its own size. Their values are percentages of the available space, even if the unit isn't `kPercent`.
struct VoSTMLObject {
    VoSTMLSize width;
    VoSTMLSize height;
    VoHorizontalObjectLayout horizontalAlignment = VoHorizontalObjectLayout::kLeft;
    VoVerticalObjectLayout verticalAlignment = VoVerticalObjectLayout::kCenter;
};

/// An icon or bitmap of the style. Empty if the markup refers to an image by "id" or "number", because no
/// such images exist.
struct VoSTMLImage : VoSTMLObject {
    std::variant<std::monostate, VoStdIcon, VoStdBitmap> image;
};

/// A horizontal line.
struct VoSTMLLine : VoSTMLObject {
    VoSTMLLine() { width = {VoSTMLSize::Unit::kPercent, 100}; }

    std::int32_t thickness = 1;
    VoPoint margin{6, 6}; ///< on each side
    VoStdColor color = VoStdColor::kShape;
    std::uint8_t alpha = 200;
};

/// A piece of text with a uniform style, or an image in the text.
struct VoSTMLRun {
    VoString text;
    std::optional<VoSTMLImage> image;
    std::optional<VoStdFont> font;   ///< empty: the font of the whole text
    std::optional<VoStdColor> color; ///< empty: the color of the whole text
    bool isInverse = false;
};

/// The background of a paragraph or a table cell.
struct VoSTMLBackground {
    bool isInverse = false;     ///< swaps light and dark
    std::uint8_t fillAlpha = 0; ///< opacity of a background in the text color
};

struct VoSTMLParagraph : VoSTMLBackground {
    VoVector<VoSTMLRun> runs;
    VoTextFlags alignment = kVoTextLeft;
    bool isSingleLine = false;
};

struct VoSTMLBorder {
    std::uint16_t width = 0;
    std::uint8_t alpha = 255;
};

struct VoSTMLTableCell;

struct VoSTMLTableRow {
    VoVector<VoSTMLTableCell> cells;
    VoSTMLSize height;
    VoSTMLBorder border;
    std::uint16_t padding = 0;
    std::uint16_t cellSpacing = 0;
};

using VoSTMLItem = std::variant<VoSTMLParagraph, VoSTMLTableRow, VoSTMLImage, VoSTMLLine>;

struct VoSTMLTableCell : VoSTMLBackground {
    VoVector<VoSTMLItem> items;
    /// Percentages refer to the width that the cells of fixed width leave. Cells without a width share the
    /// remaining percentage.
    VoSTMLSize width{VoSTMLSize::Unit::kPercent};
    bool isAutoSized = false; ///< the width follows from the contents
    VoVerticalObjectLayout verticalAlignment = VoVerticalObjectLayout::kTop;
    VoSTMLBorder border;
    std::uint16_t padding = 2;
};

/// Parses markup into items. The parser is tolerant: text may be outside of elements, end tags are optional,
/// and unknown elements are ignored. Throws "Invalid file contents. …" for a malformed tag.
///
///     b i s l1 l2 l3 normal             font: bold, italic, small, three large ones, normal
///     cd cred cgreen cblue              color: that of the style's text, red, green, blue
///     ci                                inverse text on a background in the text color
///     left center right justify         starts a paragraph; also aligns all paragraphs after it
///     p singleline invert fillalpha     paragraph
///     img icon|bitmap width height align valign          icon or bitmap of the style
///     hline size color alpha hspace vspace width align   horizontal line
///     li size                           list item with bullet 1, 2 or 3
///     tr height padding cellspaces border borderalpha    table row; may only contain td
///     td width autosize valign padding border borderalpha invert fillalpha
///     tagset name                       macro: an element with this name stands for the elements inside
VoVector<VoSTMLItem> VoParseSTML(const VoString& markup, bool isSingleLine);

/// A rich text as the content of a control. Lines wrap unless `isSingleLine` is set.
class VoSTML final : public VoContentObject {
public:
    explicit VoSTML(const VoString& markup, bool isSingleLine = false)
        : items_(VoParseSTML(markup, isSingleLine)) {}

    const VoVector<VoSTMLItem>& GetItems() const { return items_; }
    /// Returns the text without markup. Paragraphs are separated by line feeds and table cells by tabs.
    VoString GetText() const;

    void Draw(const VoContentData& content, VoDrawer& drawer, const VoRect& rectangle) const override;
    VoPoint Measure(const VoContentData& content, VoDrawer& drawer) const override;
    int MeasureMinimalWidth(const VoContentData& content, VoDrawer& drawer) const override;
    int MeasureHeight(const VoContentData& content, VoDrawer& drawer) const override;
    int MeasureWidthForHeight(const VoContentData& content, VoDrawer& drawer, int height) const override;
    VoPoint MeasureSizeForWidth(const VoContentData& content, VoDrawer& drawer, int width) const override;

private:
    VoVector<VoSTMLItem> items_;
};

/// Replaces the content by a rich text. If the content has the flag `kVoTextSingleLine`, the rich text
/// doesn't wrap.
void VoSetRichText(VoContentData& content, const VoString& markup);

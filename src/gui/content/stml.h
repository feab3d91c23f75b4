#pragma once

#include "data/content/appearance.h"
#include "graphics/style_metric.h"
#include "gui/content/content_object.h"
#include "gui/control/enumerations.h"

// A rich text as a document: items from top to bottom, each with what its markup said about it.

/// An extent that a rich text asks for: "10", "50%" or the name of one of the style's metrics.
struct VoSTMLSize {
    enum class Unit : std::uint8_t { kPixels, kPercent, kMetric };

    Unit unit = Unit::kPixels;
    std::int32_t value = 0;
    VoStyleMetric metric = {};

    /// Without a value, an item decides for itself.
    bool IsGiven() const { return value != 0 || unit == Unit::kMetric; }
};

/// What has a size of its own and lies somewhere in the room that it gets. The sizes here are the least share
/// of that room, in percents whatever their unit.
struct VoSTMLObject {
    VoSTMLSize width;
    VoSTMLSize height;
    VoHorizontalObjectLayout horizontal = VoHorizontalObjectLayout::kLeft;
    VoVerticalObjectLayout vertical = VoVerticalObjectLayout::kCenter;
};

/// Nothing for a picture that is named by a code: there are none.
struct VoSTMLImage : VoSTMLObject {
    std::variant<std::monostate, VoStdIcon, VoStdBitmap> image;
};

/// A rule across the text.
struct VoSTMLLine : VoSTMLObject {
    VoSTMLLine() { width = {VoSTMLSize::Unit::kPercent, 100}; }

    std::int32_t thickness = 1;
    VoPoint space{6, 6}; ///< on each side
    VoStdColor color = VoStdColor::kShape;
    std::uint8_t alpha = 200;
};

/// Characters of one kind, or a picture among them.
struct VoSTMLRun {
    VoString text;
    std::optional<VoSTMLImage> image;
    std::optional<VoStdFont> font;   ///< that of the whole text when not set
    std::optional<VoStdColor> color; ///< the same
    bool isInverse = false;
};

/// What lies under an item.
struct VoSTMLGround {
    bool isInverse = false;     ///< light on dark where the rest is dark on light
    std::uint8_t fillAlpha = 0; ///< of the text's colour
};

struct VoSTMLParagraph : VoSTMLGround {
    VoVector<VoSTMLRun> runs;
    VoTextFlags alignment = kVoTextLeft;
    bool isSingleLine = false;
};

struct VoSTMLBorder {
    std::uint16_t width = 0;
    std::uint8_t alpha = 255;
};

struct VoSTMLTableCell;

/// Cells side by side.
struct VoSTMLTableRow {
    VoVector<VoSTMLTableCell> cells;
    VoSTMLSize height;
    VoSTMLBorder border;
    std::uint16_t padding = 0;
    std::uint16_t cellSpacing = 0;
};

using VoSTMLItem = std::variant<VoSTMLParagraph, VoSTMLTableRow, VoSTMLImage, VoSTMLLine>;

struct VoSTMLTableCell : VoSTMLGround {
    VoVector<VoSTMLItem> items;
    /// Percents are those of what cells of a fixed width leave. Cells without a width share the rest.
    VoSTMLSize width{VoSTMLSize::Unit::kPercent};
    bool isAutoSized = false; ///< as wide as its contents instead
    VoVerticalObjectLayout vertical = VoVerticalObjectLayout::kTop;
    VoSTMLBorder border;
    std::uint16_t padding = 2;
};

/// The items of a markup text. It forgives much: text may stand outside of elements, elements needn't be
/// closed, and unknown ones are ignored. Raises "Invalid file contents. …" for a broken tag.
///
///     b i s l1 l2 l3 normal             bold, italic, small, three large fonts, the style's normal font
///     cd cred cgreen cblue ci           colours; text on a ground of its own colour
///     left center right justify         a paragraph, and the alignment of all that follow
///     p singleline invert fillalpha     a paragraph
///     img icon|bitmap width height align valign          a picture of the style
///     hline size color alpha hspace vspace width align   a rule
///     li size                           a list item with bullet 1 to 3
///     tr height padding cellspaces border borderalpha    a row of a table, in which there are only
///     td width autosize valign padding border borderalpha invert fillalpha
///     tagset name                       the elements inside take effect wherever one of that name stands
VoVector<VoSTMLItem> VoParseSTML(const VoString& markup, bool isSingleLine);

/// A rich text as a content. Lines wrap unless the content was a single line.
class VoSTML final : public VoContentObject {
public:
    explicit VoSTML(const VoString& markup, bool isSingleLine = false)
        : items_(VoParseSTML(markup, isSingleLine)) {}

    const VoVector<VoSTMLItem>& GetItems() const { return items_; }
    /// What is to be read: a line for each paragraph, with tabs between the cells of a row.
    VoString GetText() const;

    void Draw(const VoContentData& content, VoDrawer& drawer, const VoRect& rectangle) const override;
    VoPoint Measure(const VoContentData& content, VoDrawer& drawer) const override;
    int MeasureMinimalWidth(const VoContentData& content, VoDrawer& drawer) const override;
    int MeasureHeight(const VoContentData& content, VoDrawer& drawer) const override;
    int FitWidth(const VoContentData& content, VoDrawer& drawer, int height) const override;
    VoPoint FitHeight(const VoContentData& content, VoDrawer& drawer, int width) const override;

private:
    VoVector<VoSTMLItem> items_;
};

/// Makes the content a rich text, and nothing else. A single line stays one.
void VoSetMarkup(VoContentData& content, const VoString& markup);

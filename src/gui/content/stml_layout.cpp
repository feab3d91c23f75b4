/*
 * Turns the items of a rich text into a tree of boxes that measure, position and draw themselves.
 * CreateBox picks the box for an item; a table row owns cells, and each cell owns an ItemStack
 * with further boxes, so all operations recurse through nested tables. Measuring stores nothing,
 * but drawing uses the heights that Layout has stored, so Layout must run first and with the same
 * size. The boxes refer to the parsed items and to one shared Context instead of copying them, so
 * both must outlive the boxes. While drawing, a flag for inverse colors passes from each
 * background down to its contents.
 */
#include "gui/content/stml_layout.h"

#include "graphics/bitmap.h"
#include "graphics/blend_mode.h"
#include "graphics/text_layout.h"
#include "gui/layout/axis.h"

#include <algorithm>
#include <vector>

namespace {

/// A width at which no text wraps. All sizes are clamped to it, so that their sums can't overflow.
constexpr int kUnlimitedWidth = kVoMaxExtent;

// Shared by all boxes of a layout. They keep a reference to it, so it must not move or die before
// them.
struct Context {
    VoDrawer& drawer;
    VoStdFont font;
    VoColor color;
};

// Flips the bits of red, green and blue and keeps alpha: 0xff204060 becomes 0xffdfbf9f. Inverting
// twice gives the original color.
VoColor Invert(VoColor color, bool isInverse) {
    return isInverse ? VoColor(color.ToARGB() ^ 0xffffff) : color;
}

// Starts from the text color of the style, not from the color in the context, so backgrounds and
// borders don't follow a custom color of the content.
VoColor GetTextColor(const Context& context, bool isInverse, std::uint8_t alpha) {
    return Invert(context.drawer.GetStyleValue(VoStdColor::kText), isInverse).WithScaledAlpha(alpha);
}

/// Draws the background of an item. Returns whether the item's contents must be drawn inverted.
bool DrawBackground(const Context& context, const VoRect& box, const VoSTMLBackground& background,
                    const VoSTMLBorder& border, bool isInverse) {
    VoDrawer& drawer = context.drawer;
    // An inverse background fills the whole box and replaces the border and the translucent fill.
    // Flipping the flag means that an inverse item within an inverse item has normal colors again.
    if (background.isInverse) {
        drawer.FillRectangle(box, GetTextColor(context, isInverse, 255), VoBlendMode::kAlphablend);
        return !isInverse;
    }
    VoRect inside = box;
    // A border of width 3 consists of three nested frames of one pixel. The loop ends early if the
    // box is used up. `inside` shrinks along, so that the fill below doesn't blend over the
    // border.
    for (int line = 0; line < border.width && !inside.IsEmpty(); ++line) {
        drawer.DrawRectangle(inside, GetTextColor(context, isInverse, border.alpha),
                             VoBlendMode::kAlphablend);
        inside = VoInsetRect(inside, 1);
    }
    if (background.fillAlpha != 0)
        drawer.FillRectangle(inside, GetTextColor(context, isInverse, background.fillAlpha),
                             VoBlendMode::kAlphablend);
    return isInverse;
}

/// An item of a rich text with its measured size.
class Box {
public:
    virtual ~Box() = default;

    // Returns the width that the item needs at least. For a paragraph that wraps, this is the
    // width of its widest word.
    virtual int GetMinimalWidth() const = 0;
    /// Returns the height if each paragraph takes one line.
    virtual int GetHeight() const = 0;
    /// Returns the height of the item when it wraps at `width`, and the part of the width that it uses.
    virtual VoPoint GetSizeForWidth(int width) const = 0;
    /// Computes the positions of the contents and returns the height that the item needs.
    virtual int Layout(VoPoint available) { return GetSizeForWidth(available.x).y; }
    // `box` must have the width that was passed to `Layout` and the height that resulted from it,
    // because rows and cells rely on the values stored there.
    virtual void Draw(const VoRect& box, bool isInverse) const = 0;
};

/// An image or a horizontal line.
class ObjectBox : public Box {
public:
    // Negative sizes become 0, for example those from a line with a negative margin. The object is
    // kept by reference because drawing needs its alignment and percentages.
    ObjectBox(const VoSTMLObject& object, VoPoint size) : object_(object), size_(VoMax(size, {})) {}

    VoPoint GetSize() const { return size_; }
    int GetMinimalWidth() const override { return size_.x; }
    int GetHeight() const override { return size_.y; }
    VoPoint GetSizeForWidth(int) const override { return size_; }

    void Draw(const VoRect& box, bool isInverse) const override {
        const VoRange columns = AlignInRange(box.GetColumns(), size_.x, object_.width.value,
                                             object_.horizontalAlignment == VoHorizontalObjectLayout::kLeft,
                                             object_.horizontalAlignment == VoHorizontalObjectLayout::kRight);
        const VoRange rows = AlignInRange(box.GetRows(), size_.y, object_.height.value,
                                          object_.verticalAlignment == VoVerticalObjectLayout::kTop,
                                          object_.verticalAlignment == VoVerticalObjectLayout::kBottom);
        // An object that is larger than the box is reduced to the part inside it. An image isn't
        // cut off by this but squeezed, since the whole bitmap is stretched into the resulting
        // rectangle.
        DrawObject(box.Intersect({columns.first, rows.first, columns.last, rows.last}), isInverse);
    }

protected:
    virtual void DrawObject(const VoRect& box, bool isInverse) const = 0;

private:
    // Returns the range that an object takes, which is at least `minPercent` of the available one.
    // With 0 to 99 available, an extent of 20 and 50 percent, the extent grows to 50. The result
    // is 0 to 49 at the start, 50 to 99 at the end and otherwise, rounded down, 24 to 73.
    static VoRange AlignInRange(VoRange available, int extent, int minPercent, bool isAtStart, bool isAtEnd) {
        const std::int64_t availableExtent = available.last - available.first + 1;
        extent = std::max(extent, VoClampExtent(availableExtent * minPercent / 100));
        int first = available.first;
        if (isAtEnd)
            first = available.last - extent + 1;
        else if (!isAtStart)
            first = (available.last - extent + available.first) / 2;
        return {first, first + extent - 1};
    }

    const VoSTMLObject& object_;
    const VoPoint size_;
};

class ImageBox final : public ObjectBox {
public:
    // Looks up the bitmap once and passes it on to the private constructor, because the base class
    // needs its size before the members of this class exist.
    ImageBox(const Context& context, const VoSTMLImage& image)
        : ImageBox(context, image, FindBitmap(context, image)) {}

private:
    ImageBox(const Context& context, const VoSTMLImage& image, const VoBitmap* bitmap)
        : ObjectBox(image, bitmap ? VoPoint{bitmap->GetWidth(), bitmap->GetHeight()} : VoPoint()),
          context_(context), bitmap_(bitmap) {}

    // Returns null if the item names neither an icon nor a bitmap. The box then has the size 0 and
    // draws nothing.
    static const VoBitmap* FindBitmap(const Context& context, const VoSTMLImage& image) {
        if (const auto* icon = std::get_if<VoStdIcon>(&image.image))
            return &context.drawer.GetStdIcon(*icon);
        const auto* const bitmap = std::get_if<VoStdBitmap>(&image.image);
        return bitmap ? &context.drawer.GetStdBitmap(*bitmap) : nullptr;
    }

    // Ignores the inverse flag: images keep their colors on an inverse background.
    void DrawObject(const VoRect& box, bool) const override {
        if (bitmap_)
            context_.drawer.DrawStretchedBitmap(box, *bitmap_, bitmap_->GetBounds(),
                                                static_cast<std::uint8_t>(context_.drawer.GetImageAlpha()),
                                                VoBlendMode::kAlphablend);
    }

    const Context& context_;
    const VoBitmap* const bitmap_;
};

class LineBox final : public ObjectBox {
public:
    // The size covers the margins on both sides and at least one pixel of line. With the default
    // values this is 13 by 13 pixels; the line only gets its full length in `Draw`, where the
    // default width of 100 percent stretches it over the box.
    LineBox(const Context& context, const VoSTMLLine& line)
        : ObjectBox(line, {2 * line.margin.x + 1, 2 * line.margin.y + line.thickness}), context_(context),
          line_(line) {}

private:
    void DrawObject(const VoRect& box, bool isInverse) const override {
        const VoColor color =
            Invert(context_.drawer.GetStyleValue(line_.color), isInverse).WithScaledAlpha(line_.alpha);
        // Centers the line vertically, rounding down. The margin isn't needed here because the box
        // height already includes it.
        const int top = (box.top - line_.thickness + box.bottom) / 2;
        context_.drawer.FillRectangle(
            {box.left + line_.margin.x, top, box.right - line_.margin.x, top + line_.thickness - 1}, color,
            VoBlendMode::kAlphablend);
    }

    const Context& context_;
    const VoSTMLLine& line_;
};

// Joins the runs of a paragraph into one sequence of characters and offers it to the text
// functions as their source. An image counts as a single character, so it wraps and aligns along
// with the text. `styles_` tells which characters belong to which run.
class ParagraphBox final : public Box, private VoTextSource {
public:
    ParagraphBox(const Context& context, const VoSTMLParagraph& paragraph)
        : context_(context), paragraph_(paragraph), textFlags_(paragraph.alignment) {
        if (paragraph.isSingleLine)
            textFlags_ |= kVoTextSingleLine;
        for (const VoSTMLRun& run : paragraph.runs) {
            const VoFont& font = context.drawer.GetFont(run.font.value_or(context.font));
            // The first run decides how high a paragraph without any characters is, so that an
            // empty line in a large font stays large. Without runs the height is 0.
            if (&run == &paragraph.runs.front())
                emptyHeight_ = font.GetLineHeight();
            if (run.image) {
                auto image = std::make_unique<ImageBox>(context, *run.image);
                const VoPoint size = image->GetSize();
                characters_.push_back({.width = size.x, .height = size.y});
                AddStyle(run, std::move(image));
            } else if (!run.text.IsEmpty()) {
                const VoPlainTextSource text(run.text, font);
                for (int index = 0; index < text.GetLength(); ++index)
                    characters_.push_back(text.GetCharacter(index));
                // Must follow the characters of the run, because AddStyle takes the current length
                // as the end of the style. Runs with empty text get no style, as they cover no
                // characters.
                AddStyle(run, nullptr);
            }
            // The font counts even for a run that is an image or has no text. For an image, the
            // last character is the one added above.
            height_ = std::max({height_, font.GetLineHeight(), run.image ? characters_.back().height : 0});
        }
    }

    int GetMinimalWidth() const override {
        // A single line can't wrap, so it needs the width of the whole text.
        return VoClampExtent(paragraph_.isSingleLine ? VoMeasureText(*this, kUnlimitedWidth, textFlags_).x
                                                     : VoMeasureWidestWord(*this));
    }
    int GetHeight() const override { return height_; }
    VoPoint GetSizeForWidth(int width) const override {
        const VoPoint size = VoMeasureText(*this, width, textFlags_);
        // Measuring gives a height of 0 if there are no characters; the height of an empty line
        // replaces it.
        return VoClampSize({size.x, size.y == 0 ? emptyHeight_ : size.y});
    }

    void Draw(const VoRect& box, bool isInverse) const override {
        isInverse = DrawBackground(context_, box, paragraph_, {}, isInverse);
        const VoTextLayout layout(*this, box, textFlags_);
        const std::vector<VoPositionedCharacter> characters = layout.PositionCharacters();
        auto style = styles_.begin();
        for (auto placed = characters.begin(); placed != characters.end(); ++placed) {
            // Characters come in ascending order, so the style only moves forward. If a run of two
            // characters precedes an image, the styles end at 2 and 3, and index 2 moves on to the
            // image. The last style ends at the text length, which stops the loop in time.
            while (placed->index >= style->endIndex)
                ++style;
            // The background of a character extends to the next character, so that there are no gaps.
            const auto next = placed + 1;
            const bool isLast = next == characters.end() || next->line != placed->line;
            const int right = isLast ? placed->pen.x + placed->character.width : next->pen.x;
            DrawCharacter(*placed, right - placed->pen.x, *style, isInverse);
        }
    }

private:
    /// The style of the characters before `endIndex`. It starts where the previous style ends.
    struct Style {
        int endIndex;
        VoColor color;
        bool isInvertible; ///< false for red, green and blue, which stay the same in inverse text
        bool isInverse;
        std::unique_ptr<ImageBox> image;
    };

    int GetLength() const override { return static_cast<int>(characters_.size()); }
    VoTextCharacter GetCharacter(int index) const override { return characters_[index]; }

    void AddStyle(const VoSTMLRun& run, std::unique_ptr<ImageBox> image) {
        const VoColor color = run.color ? context_.drawer.GetStyleValue(*run.color) : context_.color;
        // Depends on the order of VoStdColor: a color from `kRed` on keeps its value in inverse
        // text. A run without a color of its own can always be inverted.
        const bool isInvertible = !run.color || *run.color < VoStdColor::kRed;
        styles_.push_back({GetLength(), color, isInvertible, run.isInverse, std::move(image)});
    }

    void DrawCharacter(const VoPositionedCharacter& placed, int cellWidth, const Style& style,
                       bool isInverse) const {
        const int height = placed.line->height;
        // The cell spans the full line height, so that runs in different fonts get an even
        // background. Its color already respects the inverse flag of the surroundings.
        if (style.isInverse)
            context_.drawer.FillRectangle(VoMakeRectAt(placed.pen, {cellWidth, height}),
                                          GetTextColor(context_, isInverse, 255), VoBlendMode::kAlphablend);
        if (style.image)
            style.image->Draw(VoMakeRectAt(placed.pen, {placed.character.width, height}), isInverse);
        else
            VoDrawGlyph(context_.drawer, placed,
                        Invert(style.color, style.isInvertible && isInverse != style.isInverse),
                        VoBlendMode::kAlphablend);
    }

    const Context& context_;
    const VoSTMLParagraph& paragraph_;
    unsigned textFlags_;
    std::vector<VoTextCharacter> characters_;
    std::vector<Style> styles_;
    int emptyHeight_ = 0; ///< height of a paragraph without characters
    int height_ = 0;      ///< height of the highest font or image
};

// Declared early because of a cycle: an ItemStack creates boxes, a RowBox among them, and the
// cells of a row contain an ItemStack again.
std::unique_ptr<Box> CreateBox(const Context& context, const VoSTMLItem& item);

/// Measures and draws a list of items, one below the other.
class ItemStack {
public:
    ItemStack(const Context& context, const VoVector<VoSTMLItem>& items) : drawer_(context.drawer) {
        for (const VoSTMLItem& item : items)
            items_.push_back({CreateBox(context, item)});
    }

    int GetMinimalWidth() const {
        int width = 0;
        for (const Item& item : items_)
            width = std::max(width, item.box->GetMinimalWidth());
        return width;
    }
    int GetHeight() const {
        int height = 0;
        // Clamping after every step keeps the sum in range, however many items there are.
        for (const Item& item : items_)
            height = VoClampExtent(height + item.box->GetHeight());
        return height;
    }
    VoPoint GetSizeForWidth(int width) const {
        VoPoint used;
        for (const Item& item : items_) {
            const VoPoint size = item.box->GetSizeForWidth(width);
            used = {std::max(used.x, size.x), VoClampExtent(used.y + size.y)};
        }
        return used;
    }

    /// Computes the positions of the items. Returns their height, clamped to the available height.
    int Layout(VoPoint available) {
        // Each item is offered the height that the items above it leave, but it may need more.
        // With 100 pixels available and items of 60 and 70, the second is offered 40, keeps its
        // 70, and the result is 100 instead of 130.
        int height = 0;
        for (Item& item : items_) {
            item.height = item.box->Layout({available.x, std::max(available.y - height, 0)});
            height = VoClampExtent(height + item.height);
        }
        return std::min(height, available.y);
    }
    void Draw(const VoRect& box, bool isInverse) const {
        // Items above the clip rectangle are skipped but still move `top` down. Items lie in order
        // from top to bottom, so the first one that starts below the clip rectangle ends the loop.
        const VoRange visibleRows = drawer_.GetClipRect().GetRows();
        int top = box.top;
        for (const Item& item : items_) {
            if (top > visibleRows.last)
                break;
            const int bottom = top + item.height - 1;
            if (bottom >= visibleRows.first)
                item.box->Draw({box.left, top, box.right, bottom}, isInverse);
            top = bottom + 1;
        }
    }

private:
    struct Item {
        std::unique_ptr<Box> box;
        int height = 0;
    };

    VoDrawer& drawer_;
    std::vector<Item> items_;
};

/// Converts a size to pixels. Percentages aren't allowed.
int GetFixedExtent(const Context& context, const VoSTMLSize& size) {
    return size.unit == VoSTMLSize::Unit::kMetric ? context.drawer.GetStyleMetric(size.metric) : size.value;
}

// A table cell with its contents. Its width is either fixed in pixels or a percentage of what the
// fixed widths in the row leave; `percentage_` is empty in the first case. All sizes that it
// returns include border and padding.
class Cell {
public:
    Cell(const Context& context, const VoSTMLTableCell& cell)
        : context_(context), cell_(cell), items_(context, cell.items),
          margin_(cell.border.width + cell.padding) {
        // Automatic sizing takes precedence over a given width and measures the contents without
        // wrapping, margins included. A given width is that of the contents: 50 pixels with a
        // border of 1 and a padding of 2 make a cell of 56. A percentage of 0 marks a cell without
        // a width until the row assigns its share.
        if (cell.isAutoSized)
            fixedWidth_ = GetSizeForWidth(kUnlimitedWidth).x;
        else if (cell.width.unit == VoSTMLSize::Unit::kPercent)
            percentage_ = cell.width.value;
        else
            fixedWidth_ = VoClampExtent(GetFixedExtent(context, cell.width) + 2 * margin_);
    }

    /// Returns the width in percent, or no value for a cell of fixed width.
    std::optional<int> GetPercentage() const { return percentage_; }
    void SetPercentage(int percentage) { percentage_ = percentage; }
    int GetFixedWidth() const { return fixedWidth_; }
    /// Returns the total width that the cells with a percentage need, so that this cell gets `width` pixels.
    int GetRowWidthForCellWidth(int width) const {
        // Rounds up, so that GetCellWidth, which rounds down, gives back at least `width`. For 30
        // pixels at 33 percent this returns 91, and 33 percent of 91 is 30, whereas 90 would give
        // only 29. With 0 percent no row width would help, so the cell makes no demand. Must not
        // be called for a cell of fixed width.
        return *percentage_ > 0 ? VoClampExtent((std::int64_t{width} * 100 + *percentage_ - 1) / *percentage_)
                                : 0;
    }

    int GetMinimalWidth() const { return VoClampExtent(items_.GetMinimalWidth() + 2 * margin_); }
    int GetHeight() const { return VoClampExtent(items_.GetHeight() + 2 * margin_); }
    VoPoint GetSizeForWidth(int width) const {
        const VoPoint size = items_.GetSizeForWidth(width - 2 * margin_);
        return VoClampSize({size.x + 2 * margin_, size.y + 2 * margin_});
    }
    int Layout(VoPoint available) {
        // Keeps the height of the contents, clamped to the available height, since `Draw` needs it
        // for the vertical alignment.
        contentHeight_ = items_.Layout({available.x - 2 * margin_, std::max(available.y - 2 * margin_, 0)});
        return VoClampExtent(contentHeight_ + 2 * margin_);
    }
    void Draw(const VoRect& box, bool isInverse) const {
        isInverse = DrawBackground(context_, box, cell_, cell_.border, isInverse);
        VoRect inside = VoInsetRect(box, margin_);
        const int height = contentHeight_ - 1;
        // Moves the contents down within the cell, which is as high as its row. For the rows 10 to
        // 49 and contents of 20 pixels, `height` is 19 and the contents start at 20 if centered
        // and at 30 if at the bottom. The maximum keeps contents that are too high from starting
        // above the cell's inside.
        if (cell_.verticalAlignment == VoVerticalObjectLayout::kCenter)
            inside.top = std::max(inside.top, (inside.top + inside.bottom) / 2 - height / 2);
        else if (cell_.verticalAlignment == VoVerticalObjectLayout::kBottom)
            inside.top = std::max(inside.top, inside.bottom - height);
        items_.Draw(inside, isInverse);
    }

private:
    const Context& context_;
    const VoSTMLTableCell& cell_;
    ItemStack items_;
    int margin_; ///< on each side
    std::optional<int> percentage_;
    int fixedWidth_ = 0;
    int contentHeight_ = 0;
};

// Places the cells of a table row side by side. Cells of fixed width, margins and spacing are
// subtracted from the row width first; the other cells divide the rest by their percentages.
class RowBox final : public Box {
public:
    RowBox(const Context& context, const VoSTMLTableRow& row)
        : context_(context), row_(row), margin_(row.border.width + row.padding) {
        cells_.reserve(row.cells.size());
        for (const VoSTMLTableCell& cell : row.cells)
            cells_.emplace_back(context, cell);
        // Needs all cells, since a share depends on the widths of the others, and must precede all
        // measuring, because a cell with 0 percent gets no width.
        DistributeRemainingPercentage();
        // A margin of 3, three cells with a spacing of 4 and one fixed cell of 50 pixels give 6 +
        // 8 + 50 = 64. The sum uses 64 bits and is clamped at the end.
        std::int64_t fixed = 2 * margin_ + std::int64_t{row.cellSpacing} * (std::ssize(cells_) - 1);
        for (const Cell& cell : cells_)
            fixed += cell.GetFixedWidth();
        fixedWidth_ = VoClampExtent(fixed);
    }

    int GetMinimalWidth() const override {
        int width = 0;
        for (const Cell& cell : cells_)
            if (cell.GetPercentage())
                width = std::max(width, cell.GetRowWidthForCellWidth(cell.GetMinimalWidth()));
        return VoClampExtent(fixedWidth_ + width);
    }
    int GetHeight() const override {
        int height = 0;
        for (const Cell& cell : cells_)
            height = std::max(height, cell.GetHeight());
        // When measuring, a height in pixels or from a style metric replaces that of the contents,
        // even if it is smaller.
        return GetFixedHeight().value_or(VoClampExtent(height + 2 * margin_));
    }
    VoPoint GetSizeForWidth(int width) const override {
        VoPoint used;
        for (const Cell& cell : cells_) {
            const VoPoint size = cell.GetSizeForWidth(GetCellWidth(cell, width));
            used.y = std::max(used.y, size.y);
            if (cell.GetPercentage())
                used.x = std::max(used.x, cell.GetRowWidthForCellWidth(size.x));
        }
        return {VoClampExtent(fixedWidth_ + used.x),
                GetFixedHeight().value_or(VoClampExtent(used.y + 2 * margin_))};
    }

    /// Treats the row height as a percentage of the available height, whatever its unit is.
    int Layout(VoPoint available) override {
        int height = 0;
        // The height offered to a cell can become negative here; the cell clamps it to 0.
        for (Cell& cell : cells_)
            height =
                std::max(height, cell.Layout({GetCellWidth(cell, available.x), available.y - 2 * margin_}));
        // The row grows with its contents but never falls below its share: a value of 50 with 200
        // pixels available gives at least 100.
        return VoClampExtent(std::max<std::int64_t>(height + 2 * margin_,
                                                    std::int64_t{row_.height.value} * available.y / 100));
    }
    void Draw(const VoRect& box, bool isInverse) const override {
        // Only draws the border. The result can be ignored because an empty background leaves the
        // inverse flag unchanged.
        DrawBackground(context_, box, {}, row_.border, isInverse);
        int left = box.left + margin_;
        for (const Cell& cell : cells_) {
            // Computes the widths again from the box, so they match those used by `Layout` only if
            // the box is as wide as it was there.
            const int width = GetCellWidth(cell, box.GetWidth());
            cell.Draw({left, box.top + margin_, left + width - 1, box.bottom - margin_}, isInverse);
            left = VoClampExtent(left + width + row_.cellSpacing);
        }
    }

private:
    /// Distributes the remaining percentage equally among the cells without a width.
    void DistributeRemainingPercentage() {
        std::int64_t remainingPercentage = 100;
        int remainingCells = 0;
        for (const Cell& cell : cells_) {
            remainingPercentage -= cell.GetPercentage().value_or(0);
            remainingCells += cell.GetPercentage() == 0 ? 1 : 0;
        }
        // Given percentages can add up to more than 100. Cells without a width then get nothing.
        remainingPercentage = std::max<std::int64_t>(remainingPercentage, 0);
        for (Cell& cell : cells_)
            if (cell.GetPercentage() == 0) {
                // Divides what is left by the number of cells still to be served, so that rounding
                // loses nothing: three cells without a width get 33, 33 and 34 percent. The
                // divisor can't be 0, as the current cell is still counted.
                const std::int64_t share = remainingPercentage / remainingCells--;
                cell.SetPercentage(VoClampExtent(share));
                remainingPercentage -= share;
            }
    }

    int GetCellWidth(const Cell& cell, int rowWidth) const {
        if (!cell.GetPercentage())
            return cell.GetFixedWidth();
        // If cells of fixed width fill the row, the other cells get a width of 0, so that cells never
        // overlap.
        return VoClampExtent(std::int64_t{std::max(rowWidth - fixedWidth_, 0)} * *cell.GetPercentage() / 100);
    }

    std::optional<int> GetFixedHeight() const {
        // A percentage needs the available height, which is unknown while measuring, so it is left
        // to `Layout`.
        if (!row_.height.IsSpecified() || row_.height.unit == VoSTMLSize::Unit::kPercent)
            return std::nullopt;
        return GetFixedExtent(context_, row_.height);
    }

    const Context& context_;
    const VoSTMLTableRow& row_;
    const int margin_;
    std::vector<Cell> cells_;
    int fixedWidth_; ///< total width of the margins, the cell spacing and the cells of fixed width
};

std::unique_ptr<Box> CreateBox(const Context& context, const VoSTMLItem& item) {
    struct BoxCreator {
        const Context& context;

        std::unique_ptr<Box> operator()(const VoSTMLParagraph& paragraph) const {
            return std::make_unique<ParagraphBox>(context, paragraph);
        }
        std::unique_ptr<Box> operator()(const VoSTMLTableRow& row) const {
            return std::make_unique<RowBox>(context, row);
        }
        std::unique_ptr<Box> operator()(const VoSTMLImage& image) const {
            return std::make_unique<ImageBox>(context, image);
        }
        std::unique_ptr<Box> operator()(const VoSTMLLine& line) const {
            return std::make_unique<LineBox>(context, line);
        }
    };
    // `std::visit` needs a matching overload for each alternative of VoSTMLItem, so a new kind of
    // item without one doesn't compile.
    return std::visit(BoxCreator{context}, item);
}

} // namespace

struct VoSTMLLayout::Implementation {
    // Must be declared before `items`, because members are initialized in this order and the boxes
    // use the context while they are created.
    Context context;
    ItemStack items;

    Implementation(const VoVector<VoSTMLItem>& source, const Context& c)
        : context(c), items(context, source) {}
};

VoSTMLLayout::VoSTMLLayout(const VoVector<VoSTMLItem>& items, VoDrawer& drawer, VoStdFont font, VoColor color)
    : implementation_(std::make_unique<Implementation>(items, Context{drawer, font, color})) {}

// Defined here because destroying the `std::unique_ptr` requires the complete type of the
// implementation.
VoSTMLLayout::~VoSTMLLayout() = default;

int VoSTMLLayout::GetMinimalWidth() const {
    return implementation_->items.GetMinimalWidth();
}

int VoSTMLLayout::GetHeight() const {
    return implementation_->items.GetHeight();
}

int VoSTMLLayout::GetWidthForHeight(int height) const {
    const ItemStack& items = implementation_->items;
    // Searches between the minimal width and the width without wrapping. The callback lays out the
    // text at a candidate width and reports the height that results.
    return VoFindFittingWidth(items.GetMinimalWidth(), items.GetSizeForWidth(kUnlimitedWidth).x, height,
                              [&](int width) {
                                  return VoPoint{width, items.GetSizeForWidth(width).y};
                              });
}

VoPoint VoSTMLLayout::GetSizeForWidth(int width) const {
    return implementation_->items.GetSizeForWidth(VoClampExtent(width));
}

void VoSTMLLayout::Draw(const VoRect& rectangle, bool isInverse) {
    if (rectangle.IsEmpty())
        return;
    // Stores the heights for exactly this rectangle before drawing, which is why this function
    // isn't const.
    implementation_->items.Layout(rectangle.GetSize());
    implementation_->items.Draw(rectangle, isInverse);
}

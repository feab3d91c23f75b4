#include "gui/content/stml_layout.h"

#include "graphics/bitmap.h"
#include "graphics/blend_mode.h"
#include "graphics/text_layout.h"
#include "gui/layout/axis.h"

#include <algorithm>
#include <vector>

namespace {

/// More than any text is wide. All extents are limited to that, so that their sums stay numbers.
constexpr int kAnyWidth = kVoLargestExtent;

struct Context {
    VoDrawer& drawer;
    VoStdFont font;
    VoColor color;
};

VoColor Invert(VoColor color, bool isInverse) {
    return isInverse ? VoColor(color.ToARGB() ^ 0xffffff) : color;
}

VoColor GetInk(const Context& context, bool isInverse, std::uint8_t share) {
    return Invert(context.drawer.GetStyleValue(VoStdColor::kText), isInverse).Faded(share);
}

/// Answers whether what lies on the ground is inverse.
bool DrawGround(const Context& context, const VoRect& box, const VoSTMLGround& ground,
                const VoSTMLBorder& border, bool isInverse) {
    VoDrawer& drawer = context.drawer;
    if (ground.isInverse) {
        drawer.FillRectangle(box, GetInk(context, isInverse, 255), VoBlendMode::kAlphablend);
        return !isInverse;
    }
    VoRect inside = box;
    for (int line = 0; line < border.width && !inside.IsEmpty(); ++line) {
        drawer.DrawRectangle(inside, GetInk(context, isInverse, border.alpha), VoBlendMode::kAlphablend);
        inside = VoInset(inside, 1);
    }
    if (ground.fillAlpha != 0)
        drawer.FillRectangle(inside, GetInk(context, isInverse, ground.fillAlpha), VoBlendMode::kAlphablend);
    return isInverse;
}

/// An item with its measures.
class Box {
public:
    virtual ~Box() = default;

    virtual int GetMinimalWidth() const = 0;
    /// With one line a paragraph.
    virtual int GetHeight() const = 0;
    /// The part of a width that is used, and the height.
    virtual VoPoint Fit(int width) const = 0;
    /// Settles the places of what lies inside, and answers the height to draw in.
    virtual int Layout(VoPoint room) { return Fit(room.x).y; }
    virtual void Draw(const VoRect& box, bool isInverse) const = 0;
};

/// Pictures and rules.
class ObjectBox : public Box {
public:
    ObjectBox(const VoSTMLObject& object, VoPoint size) : object_(object), size_(VoMax(size, {})) {}

    VoPoint GetSize() const { return size_; }
    int GetMinimalWidth() const override { return size_.x; }
    int GetHeight() const override { return size_.y; }
    VoPoint Fit(int) const override { return size_; }

    void Draw(const VoRect& box, bool isInverse) const override {
        const VoRange columns = Place(box.GetColumns(), size_.x, object_.width.value,
                                      object_.horizontal == VoHorizontalObjectLayout::kLeft,
                                      object_.horizontal == VoHorizontalObjectLayout::kRight);
        const VoRange rows = Place(box.GetRows(), size_.y, object_.height.value,
                                   object_.vertical == VoVerticalObjectLayout::kTop,
                                   object_.vertical == VoVerticalObjectLayout::kBottom);
        DrawObject(box.Intersect({columns.first, rows.first, columns.last, rows.last}), isInverse);
    }

protected:
    virtual void DrawObject(const VoRect& box, bool isInverse) const = 0;

private:
    static VoRange Place(VoRange room, int extent, int percents, bool isFirst, bool isLast) {
        const std::int64_t all = room.last - room.first + 1;
        extent = std::max(extent, VoLimitExtent(all * percents / 100));
        int first = room.first;
        if (isLast)
            first = room.last - extent + 1;
        else if (!isFirst)
            first = (room.last - extent + room.first) / 2;
        return {first, first + extent - 1};
    }

    const VoSTMLObject& object_;
    const VoPoint size_;
};

class ImageBox final : public ObjectBox {
public:
    ImageBox(const Context& context, const VoSTMLImage& image)
        : ImageBox(context, image, Find(context, image)) {}

private:
    ImageBox(const Context& context, const VoSTMLImage& image, const VoBitmap* bitmap)
        : ObjectBox(image, bitmap ? VoPoint{bitmap->GetWidth(), bitmap->GetHeight()} : VoPoint()),
          context_(context), bitmap_(bitmap) {}

    static const VoBitmap* Find(const Context& context, const VoSTMLImage& image) {
        if (const auto* icon = std::get_if<VoStdIcon>(&image.image))
            return &context.drawer.GetStdIcon(*icon);
        const auto* const bitmap = std::get_if<VoStdBitmap>(&image.image);
        return bitmap ? &context.drawer.GetStdBitmap(*bitmap) : nullptr;
    }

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
    LineBox(const Context& context, const VoSTMLLine& line)
        : ObjectBox(line, {2 * line.space.x + 1, 2 * line.space.y + line.thickness}), context_(context),
          line_(line) {}

private:
    void DrawObject(const VoRect& box, bool isInverse) const override {
        const VoColor color =
            Invert(context_.drawer.GetStyleValue(line_.color), isInverse).Faded(line_.alpha);
        const int top = (box.top - line_.thickness + box.bottom) / 2;
        context_.drawer.FillRectangle(
            {box.left + line_.space.x, top, box.right - line_.space.x, top + line_.thickness - 1}, color,
            VoBlendMode::kAlphablend);
    }

    const Context& context_;
    const VoSTMLLine& line_;
};

class ParagraphBox final : public Box, private VoTextSource {
public:
    ParagraphBox(const Context& context, const VoSTMLParagraph& paragraph)
        : context_(context), paragraph_(paragraph), textFlags_(paragraph.alignment) {
        if (paragraph.isSingleLine)
            textFlags_ |= kVoTextSingleLine;
        for (const VoSTMLRun& run : paragraph.runs) {
            const VoFont& font = context.drawer.GetFont(run.font.value_or(context.font));
            if (&run == &paragraph.runs.front())
                emptyHeight_ = font.GetLineHeight();
            if (run.image) {
                auto image = std::make_unique<ImageBox>(context, *run.image);
                const VoPoint size = image->GetSize();
                characters_.push_back({.width = size.x, .height = size.y});
                AddStyle(run, std::move(image));
            } else if (!run.text.IsEmpty()) {
                const VoPlainText text(run.text, font);
                for (int index = 0; index < text.GetLength(); ++index)
                    characters_.push_back(text.GetCharacter(index));
                AddStyle(run, nullptr);
            }
            height_ = std::max({height_, font.GetLineHeight(), run.image ? characters_.back().height : 0});
        }
    }

    int GetMinimalWidth() const override {
        return VoLimitExtent(paragraph_.isSingleLine ? VoMeasureText(*this, kAnyWidth, textFlags_).x
                                                     : VoMeasureWidestWord(*this));
    }
    int GetHeight() const override { return height_; }
    VoPoint Fit(int width) const override {
        const VoPoint size = VoMeasureText(*this, width, textFlags_);
        return VoLimitSize({size.x, size.y == 0 ? emptyHeight_ : size.y});
    }

    void Draw(const VoRect& box, bool isInverse) const override {
        isInverse = DrawGround(context_, box, paragraph_, {}, isInverse);
        const VoTextLayout layout(*this, box, textFlags_);
        const std::vector<VoPlacedCharacter> characters = layout.PlaceCharacters();
        auto style = styles_.begin();
        for (auto placed = characters.begin(); placed != characters.end(); ++placed) {
            while (placed->index >= style->end)
                ++style;
            // A cell reaches up to the next one, so that there are no gaps in a ground.
            const auto next = placed + 1;
            const bool isLast = next == characters.end() || next->line != placed->line;
            const int right = isLast ? placed->pen.x + placed->character.width : next->pen.x;
            DrawCharacter(*placed, right - placed->pen.x, *style, isInverse);
        }
    }

private:
    /// Of the characters up to `end`.
    struct Style {
        int end;
        VoColor color;
        bool isInvertible; ///< red, green and blue stay as they are
        bool isInverse;
        std::unique_ptr<ImageBox> image;
    };

    int GetLength() const override { return static_cast<int>(characters_.size()); }
    VoTextCharacter GetCharacter(int index) const override { return characters_[index]; }

    void AddStyle(const VoSTMLRun& run, std::unique_ptr<ImageBox> image) {
        const VoColor color = run.color ? context_.drawer.GetStyleValue(*run.color) : context_.color;
        const bool isInvertible = !run.color || *run.color < VoStdColor::kRed;
        styles_.push_back({GetLength(), color, isInvertible, run.isInverse, std::move(image)});
    }

    void DrawCharacter(const VoPlacedCharacter& placed, int cellWidth, const Style& style,
                       bool isInverse) const {
        const int height = placed.line->height;
        if (style.isInverse)
            context_.drawer.FillRectangle(VoRectAt(placed.pen, {cellWidth, height}),
                                          GetInk(context_, isInverse, 255), VoBlendMode::kAlphablend);
        if (style.image)
            style.image->Draw(VoRectAt(placed.pen, {placed.character.width, height}), isInverse);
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
    int emptyHeight_ = 0; ///< of a paragraph without characters
    int height_ = 0;      ///< of its highest font or picture
};

std::unique_ptr<Box> MakeBox(const Context& context, const VoSTMLItem& item);

/// Items from top to bottom.
class Stack {
public:
    Stack(const Context& context, const VoVector<VoSTMLItem>& items) : drawer_(context.drawer) {
        for (const VoSTMLItem& item : items)
            items_.push_back({MakeBox(context, item)});
    }

    int GetMinimalWidth() const {
        int width = 0;
        for (const Item& item : items_)
            width = std::max(width, item.box->GetMinimalWidth());
        return width;
    }
    int GetHeight() const {
        int height = 0;
        for (const Item& item : items_)
            height = VoLimitExtent(height + item.box->GetHeight());
        return height;
    }
    VoPoint Fit(int width) const {
        VoPoint used;
        for (const Item& item : items_) {
            const VoPoint size = item.box->Fit(width);
            used = {std::max(used.x, size.x), VoLimitExtent(used.y + size.y)};
        }
        return used;
    }

    /// Never higher than the room.
    int Layout(VoPoint room) {
        int height = 0;
        for (Item& item : items_) {
            item.height = item.box->Layout({room.x, std::max(room.y - height, 0)});
            height = VoLimitExtent(height + item.height);
        }
        return std::min(height, room.y);
    }
    void Draw(const VoRect& box, bool isInverse) const {
        const VoRange seen = drawer_.GetClipRect().GetRows();
        int top = box.top;
        for (const Item& item : items_) {
            if (top > seen.last)
                break;
            const int bottom = top + item.height - 1;
            if (bottom >= seen.first)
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

/// The pixels of an extent that is no percentage.
int GetFixedExtent(const Context& context, const VoSTMLSize& size) {
    return size.unit == VoSTMLSize::Unit::kMetric ? context.drawer.GetStyleMetric(size.metric) : size.value;
}

class Cell {
public:
    Cell(const Context& context, const VoSTMLTableCell& cell)
        : context_(context), cell_(cell), items_(context, cell.items),
          margin_(cell.border.width + cell.padding) {
        if (cell.isAutoSized)
            fixedWidth_ = Fit(kAnyWidth).x;
        else if (cell.width.unit == VoSTMLSize::Unit::kPercent)
            percents_ = cell.width.value;
        else
            fixedWidth_ = VoLimitExtent(GetFixedExtent(context, cell.width) + 2 * margin_);
    }

    /// Nothing for a cell of a fixed width.
    std::optional<int> GetPercents() const { return percents_; }
    void SetPercents(int percents) { percents_ = percents; }
    int GetFixedWidth() const { return fixedWidth_; }
    /// The width of a row, without what is fixed in it, whose share for this cell is that wide.
    int GetRowWidth(int width) const {
        return *percents_ > 0 ? VoLimitExtent((std::int64_t{width} * 100 + *percents_ - 1) / *percents_) : 0;
    }

    int GetMinimalWidth() const { return VoLimitExtent(items_.GetMinimalWidth() + 2 * margin_); }
    int GetHeight() const { return VoLimitExtent(items_.GetHeight() + 2 * margin_); }
    VoPoint Fit(int width) const {
        const VoPoint size = items_.Fit(width - 2 * margin_);
        return VoLimitSize({size.x + 2 * margin_, size.y + 2 * margin_});
    }
    int Layout(VoPoint room) {
        contentHeight_ = items_.Layout({room.x - 2 * margin_, std::max(room.y - 2 * margin_, 0)});
        return VoLimitExtent(contentHeight_ + 2 * margin_);
    }
    void Draw(const VoRect& box, bool isInverse) const {
        isInverse = DrawGround(context_, box, cell_, cell_.border, isInverse);
        VoRect inside = VoInset(box, margin_);
        const int height = contentHeight_ - 1;
        if (cell_.vertical == VoVerticalObjectLayout::kCenter)
            inside.top = std::max(inside.top, (inside.top + inside.bottom) / 2 - height / 2);
        else if (cell_.vertical == VoVerticalObjectLayout::kBottom)
            inside.top = std::max(inside.top, inside.bottom - height);
        items_.Draw(inside, isInverse);
    }

private:
    const Context& context_;
    const VoSTMLTableCell& cell_;
    Stack items_;
    int margin_; ///< on each side
    std::optional<int> percents_;
    int fixedWidth_ = 0;
    int contentHeight_ = 0;
};

class RowBox final : public Box {
public:
    RowBox(const Context& context, const VoSTMLTableRow& row)
        : context_(context), row_(row), margin_(row.border.width + row.padding) {
        cells_.reserve(row.cells.size());
        for (const VoSTMLTableCell& cell : row.cells)
            cells_.emplace_back(context, cell);
        ShareRest();
        std::int64_t fixed = 2 * margin_ + std::int64_t{row.cellSpacing} * (std::ssize(cells_) - 1);
        for (const Cell& cell : cells_)
            fixed += cell.GetFixedWidth();
        fixedWidth_ = VoLimitExtent(fixed);
    }

    int GetMinimalWidth() const override {
        int width = 0;
        for (const Cell& cell : cells_)
            if (cell.GetPercents())
                width = std::max(width, cell.GetRowWidth(cell.GetMinimalWidth()));
        return VoLimitExtent(fixedWidth_ + width);
    }
    int GetHeight() const override {
        int height = 0;
        for (const Cell& cell : cells_)
            height = std::max(height, cell.GetHeight());
        return GetFixedHeight().value_or(VoLimitExtent(height + 2 * margin_));
    }
    VoPoint Fit(int width) const override {
        VoPoint used;
        for (const Cell& cell : cells_) {
            const VoPoint size = cell.Fit(GetCellWidth(cell, width));
            used.y = std::max(used.y, size.y);
            if (cell.GetPercents())
                used.x = std::max(used.x, cell.GetRowWidth(size.x));
        }
        return {VoLimitExtent(fixedWidth_ + used.x),
                GetFixedHeight().value_or(VoLimitExtent(used.y + 2 * margin_))};
    }

    /// Here the height counts as a percentage of the room.
    int Layout(VoPoint room) override {
        int height = 0;
        for (Cell& cell : cells_)
            height = std::max(height, cell.Layout({GetCellWidth(cell, room.x), room.y - 2 * margin_}));
        return VoLimitExtent(
            std::max<std::int64_t>(height + 2 * margin_, std::int64_t{row_.height.value} * room.y / 100));
    }
    void Draw(const VoRect& box, bool isInverse) const override {
        DrawGround(context_, box, {}, row_.border, isInverse);
        int left = box.left + margin_;
        for (const Cell& cell : cells_) {
            const int width = GetCellWidth(cell, box.GetWidth());
            cell.Draw({left, box.top + margin_, left + width - 1, box.bottom - margin_}, isInverse);
            left = VoLimitExtent(left + width + row_.cellSpacing);
        }
    }

private:
    /// Cells without a width share the percents that the others leave.
    void ShareRest() {
        std::int64_t rest = 100;
        int sharing = 0;
        for (const Cell& cell : cells_) {
            rest -= cell.GetPercents().value_or(0);
            sharing += cell.GetPercents() == 0 ? 1 : 0;
        }
        rest = std::max<std::int64_t>(rest, 0);
        for (Cell& cell : cells_)
            if (cell.GetPercents() == 0) {
                const std::int64_t share = rest / sharing--;
                cell.SetPercents(VoLimitExtent(share));
                rest -= share;
            }
    }

    int GetCellWidth(const Cell& cell, int rowWidth) const {
        if (!cell.GetPercents())
            return cell.GetFixedWidth();
        // Where the fixed ones leave nothing, none lies over another.
        return VoLimitExtent(std::int64_t{std::max(rowWidth - fixedWidth_, 0)} * *cell.GetPercents() / 100);
    }

    std::optional<int> GetFixedHeight() const {
        if (!row_.height.IsGiven() || row_.height.unit == VoSTMLSize::Unit::kPercent)
            return std::nullopt;
        return GetFixedExtent(context_, row_.height);
    }

    const Context& context_;
    const VoSTMLTableRow& row_;
    const int margin_;
    std::vector<Cell> cells_;
    int fixedWidth_; ///< of everything but the cells that are a share of the row
};

std::unique_ptr<Box> MakeBox(const Context& context, const VoSTMLItem& item) {
    struct Make {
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
    return std::visit(Make{context}, item);
}

} // namespace

struct VoSTMLLayout::Parts {
    Context context;
    Stack items;

    Parts(const VoVector<VoSTMLItem>& source, const Context& c) : context(c), items(context, source) {}
};

VoSTMLLayout::VoSTMLLayout(const VoVector<VoSTMLItem>& items, VoDrawer& drawer, VoStdFont font, VoColor color)
    : parts_(std::make_unique<Parts>(items, Context{drawer, font, color})) {}

VoSTMLLayout::~VoSTMLLayout() = default;

int VoSTMLLayout::GetMinimalWidth() const {
    return parts_->items.GetMinimalWidth();
}

int VoSTMLLayout::GetHeight() const {
    return parts_->items.GetHeight();
}

int VoSTMLLayout::FitWidth(int height) const {
    const Stack& items = parts_->items;
    return VoFindFittingWidth(items.GetMinimalWidth(), items.Fit(kAnyWidth).x, height, [&](int width) {
        return VoPoint{width, items.Fit(width).y};
    });
}

VoPoint VoSTMLLayout::FitHeight(int width) const {
    return parts_->items.Fit(VoLimitExtent(width));
}

void VoSTMLLayout::Draw(const VoRect& rectangle, bool isInverse) {
    if (rectangle.IsEmpty())
        return;
    parts_->items.Layout(rectangle.GetSize());
    parts_->items.Draw(rectangle, isInverse);
}

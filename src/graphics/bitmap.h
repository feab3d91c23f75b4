#pragma once

#include "core/memory/tag_table.h"
#include "graphics/color.h"
#include "graphics/geometry.h"

#include <cstdint>
#include <span>

class VoAlphaMask;

/// A picture: either a colour for every pixel, or an index for every pixel into a table of 256 colours. Rows
/// stand one after the other, the top one first, without gaps.
///
/// Only pictures of colours can be drawn into. Where drawing may go, and from where the next line starts,
/// belongs to the picture and outlives the drawer.
class VoBitmap : public VoHostAllocated {
public:
    static constexpr std::size_t kColorTableSize = 256;

    VoBitmap() = default;
    VoBitmap(int width, int height, bool system = false) { Resize(width, height, system); }
    /// A copy is a plain picture with nothing clipped away and its pens at the origin.
    VoBitmap(const VoBitmap& other);
    VoBitmap(VoBitmap&& other) noexcept { Swap(other); }
    VoBitmap& operator=(VoBitmap other) noexcept {
        Swap(other);
        return *this;
    }
    ~VoBitmap() = default;

    /// Keeps a picture of colours that has the size already, and is transparent black otherwise. A size below
    /// 1 gives an empty bitmap. Without memory it raises "Out of memory." and the bitmap is empty.
    void Resize(int width, int height, bool system = false);
    /// The same for a picture of indices, at first all 0. The colours are taken in any case.
    void ResizeIndexed(int width, int height, std::span<const VoColor, kColorTableSize> colorTable);
    void Release() noexcept { VoBitmap().Swap(*this); }

    int GetWidth() const { return width_; }
    int GetHeight() const { return height_; }
    VoRect GetBounds() const { return {0, 0, width_ - 1, height_ - 1}; }
    bool IsEmpty() const { return width_ == 0; }
    bool IsIndexed() const { return !indices_.empty(); }
    /// Whether the bitmap was made for the screen. Gradients and tiles fall differently on such ones.
    bool IsSystem() const { return system_; }

    /// Pixels of a picture of colours.
    std::span<VoColor> GetRow(int y) { return {colors_.data() + GetOffset(y), GetRowLength()}; }
    std::span<const VoColor> GetRow(int y) const { return {colors_.data() + GetOffset(y), GetRowLength()}; }
    /// Pixels of a picture of indices.
    std::span<std::uint8_t> GetIndexRow(int y) { return {indices_.data() + GetOffset(y), GetRowLength()}; }
    std::span<const std::uint8_t> GetIndexRow(int y) const {
        return {indices_.data() + GetOffset(y), GetRowLength()};
    }
    /// Colour of a pixel that lies inside, of either kind of picture.
    VoColor GetPixel(int x, int y) const {
        const std::size_t place = GetOffset(y) + static_cast<std::size_t>(x);
        return colors_[IsIndexed() ? indices_[place] : place];
    }

    /// The colour at a place between pixels, mixed from the four around it.
    VoColor SampleBilinear(float x, float y) const;

    /// What belongs to this picture alone, whatever pixels it gets.
    VoTagTable& GetTags() { return tags_; }
    const VoTagTable& GetTags() const { return tags_; }

    /// Drawing changes no pixel outside. The rectangle is cut to what can be drawn into, which of a picture
    /// of indices is nothing.
    void SetClipRect(const VoRect& rectangle) {
        clip_ = rectangle.Intersect(IsIndexed() ? VoRect() : GetBounds());
    }
    void ResetClipRect() { SetClipRect(GetBounds()); }
    const VoRect& GetClipRect() const { return clip_; }

    VoPoint GetPen() const { return pen_; }
    void SetPen(VoPoint point) { pen_ = point; }
    VoPointPrecise GetPrecisePen() const { return precisePen_; }
    void SetPrecisePen(VoPointPrecise point) { precisePen_ = point; }

    // These change the whole picture, of indices by its colour table.
    void Fill(VoColor color);
    void SetAlpha(std::uint8_t alpha);
    void FlipVertically();
    /// Mixes every pixel but the outermost with the average of its neighbours, by an amount from 0 to 1.
    /// Those above and to the left are softened already.
    void Soften(float amount);
    /// The alphas of the pixels, as a mask of the same size.
    void ExtractAlphaMask(VoAlphaMask& mask) const;

    // These write the colour as it is, alpha included. Ends may come in either order.
    void FillHorizontalLine(int x1, int y, int x2, VoColor color);
    void FillVerticalLine(int x, int y1, int y2, VoColor color);
    void FillRectangleFrame(const VoRect& rectangle, VoColor color);
    /// Smoothed line from the pen, which moves to the point; its pixels get shares of `alpha`.
    void LineTo(VoPoint point, VoColor color, std::uint8_t alpha);
    /// Multiplies the colour into the pixels, by its own alpha, and gives them `alpha`.
    void MultiplyHorizontalLine(int x1, int y, int x2, VoColor color, std::uint8_t alpha);
    void MultiplyVerticalLine(int x, int y1, int y2, VoColor color, std::uint8_t alpha);

private:
    std::size_t GetRowLength() const { return static_cast<std::size_t>(width_); }
    std::size_t GetOffset(int y) const { return static_cast<std::size_t>(y) * GetRowLength(); }
    void Swap(VoBitmap& other) noexcept;
    void Multiply(const VoRect& rectangle, VoColor color, std::uint8_t alpha);

    std::int32_t width_ = 0;
    std::int32_t height_ = 0;
    VoRect clip_;
    VoPoint pen_;
    VoPointPrecise precisePen_;
    bool system_ = false;
    VoTagTable tags_;
    VoVector<VoColor> colors_; ///< the pixels, or the colour table
    VoVector<std::uint8_t> indices_;
};

#pragma once

#include "core/memory/tag_table.h"
#include "graphics/color.h"
#include "graphics/geometry.h"

#include <cstdint>
#include <span>

class VoAlphaMask;

/// A bitmap. It contains either a color for each pixel, or, if it is indexed, an index for each pixel into a
/// table of 256 colors. The rows are stored from top to bottom without gaps.
///
/// Only bitmaps that aren't indexed can be drawn on. The clip rectangle and the pen positions belong to the
/// bitmap, so a new `VoDrawer` for the same bitmap continues with them.
class VoBitmap : public VoHostAllocated {
public:
    static constexpr std::size_t kColorTableSize = 256;

    VoBitmap() = default;
    VoBitmap(int width, int height, bool isForScreen = false) { Resize(width, height, isForScreen); }
    /// Copies only the size, the pixels and the color table. For the copy, `IsForScreen` returns false, the
    /// clip rectangle covers the whole bitmap, and the pens are at the origin.
    VoBitmap(const VoBitmap& other);
    VoBitmap(VoBitmap&& other) noexcept { Swap(other); }
    VoBitmap& operator=(VoBitmap other) noexcept {
        Swap(other);
        return *this;
    }
    ~VoBitmap() = default;

    /// Changes the size and makes all pixels transparent black. Does nothing if the bitmap already has this
    /// size and isn't indexed. A width or height below 1 gives an empty bitmap. Throws "Out of memory." if
    /// there isn't enough memory, and leaves the bitmap empty.
    void Resize(int width, int height, bool isForScreen = false);
    /// Changes the size, makes the bitmap indexed and sets all indices to 0. If the bitmap already is indexed
    /// and has this size, only replaces the color table.
    void ResizeIndexed(int width, int height, std::span<const VoColor, kColorTableSize> colorTable);
    void Release() noexcept { VoBitmap().Swap(*this); }

    int GetWidth() const { return width_; }
    int GetHeight() const { return height_; }
    VoRect GetBounds() const { return {0, 0, width_ - 1, height_ - 1}; }
    bool IsEmpty() const { return width_ == 0; }
    bool IsIndexed() const { return !indices_.empty(); }
    /// Returns whether the bitmap was made for the screen. Some gradients and tiles are drawn differently on
    /// such bitmaps.
    bool IsForScreen() const { return isForScreen_; }

    /// Returns the pixels of a row. The bitmap must not be indexed.
    std::span<VoColor> GetRow(int y) { return {colors_.data() + GetRowOffset(y), GetRowLength()}; }
    std::span<const VoColor> GetRow(int y) const {
        return {colors_.data() + GetRowOffset(y), GetRowLength()};
    }
    /// Returns the indices of a row. The bitmap must be indexed.
    std::span<std::uint8_t> GetIndexRow(int y) { return {indices_.data() + GetRowOffset(y), GetRowLength()}; }
    std::span<const std::uint8_t> GetIndexRow(int y) const {
        return {indices_.data() + GetRowOffset(y), GetRowLength()};
    }
    /// Returns the color of a pixel, which must be inside the bitmap. Works for indexed bitmaps, too.
    VoColor GetPixel(int x, int y) const {
        const std::size_t index = GetRowOffset(y) + static_cast<std::size_t>(x);
        return colors_[IsIndexed() ? indices_[index] : index];
    }

    /// Returns the color at a position between pixels, interpolated from the four pixels around it.
    VoColor SampleBilinear(float x, float y) const;

    /// Returns the data that other code has attached to this bitmap. The data doesn't depend on the pixels
    /// and isn't copied with them.
    VoTagTable& GetTags() { return tags_; }
    const VoTagTable& GetTags() const { return tags_; }

    /// Limits drawing to a rectangle, which is clipped to the bitmap. For an indexed bitmap, the clip
    /// rectangle is always empty.
    void SetClipRect(const VoRect& rectangle) {
        clipRect_ = rectangle.Intersect(IsIndexed() ? VoRect() : GetBounds());
    }
    void ResetClipRect() { SetClipRect(GetBounds()); }
    const VoRect& GetClipRect() const { return clipRect_; }

    VoPoint GetPenPosition() const { return penPosition_; }
    void SetPenPosition(VoPoint point) { penPosition_ = point; }
    VoPointPrecise GetPrecisePenPosition() const { return precisePenPosition_; }
    void SetPrecisePenPosition(VoPointPrecise point) { precisePenPosition_ = point; }

    // Operations on the whole bitmap. For an indexed bitmap, `Fill` and `SetAlpha` change the color table.
    void Fill(VoColor color);
    void SetAlpha(std::uint8_t alpha);
    void FlipVertically();
    /// Blurs the bitmap: mixes each pixel, except those at the edges, with the average of its four neighbors.
    /// The neighbors above and to the left have already been blurred. `amount` is 0 to 1.
    void Soften(float amount);
    /// Copies the alphas of the pixels to a mask of the same size.
    void ExtractAlphaMask(VoAlphaMask& mask) const;

    // Lines and frames that replace the pixels, including their alphas. The ends may be given in any order.
    void FillHorizontalLine(int x1, int y, int x2, VoColor color);
    void FillVerticalLine(int x, int y1, int y2, VoColor color);
    void FillRectangleFrame(const VoRect& rectangle, VoColor color);
    /// Draws an antialiased line from the pen position to `point`, and moves the pen there. The alpha of each
    /// pixel becomes `alpha`, scaled by the coverage of the pixel.
    void LineTo(VoPoint point, VoColor color, std::uint8_t alpha);
    /// Multiplies the pixels by the color, with the color's alpha as opacity. Then sets the alphas of the
    /// pixels to `alpha`.
    void MultiplyHorizontalLine(int x1, int y, int x2, VoColor color, std::uint8_t alpha);
    void MultiplyVerticalLine(int x, int y1, int y2, VoColor color, std::uint8_t alpha);

private:
    std::size_t GetRowLength() const { return static_cast<std::size_t>(width_); }
    std::size_t GetRowOffset(int y) const { return static_cast<std::size_t>(y) * GetRowLength(); }
    void Swap(VoBitmap& other) noexcept;
    void MultiplyRectangle(const VoRect& rectangle, VoColor color, std::uint8_t alpha);

    std::int32_t width_ = 0;
    std::int32_t height_ = 0;
    VoRect clipRect_;
    VoPoint penPosition_;
    VoPointPrecise precisePenPosition_;
    bool isForScreen_ = false;
    VoTagTable tags_;
    VoVector<VoColor> colors_; ///< the pixels, or the color table of an indexed bitmap
    VoVector<std::uint8_t> indices_;
};

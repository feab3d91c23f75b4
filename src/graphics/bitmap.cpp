#include "graphics/bitmap.h"

#include "core/error/exception.h"
#include "graphics/alpha_mask.h"
#include "graphics/blend_mode.h"
#include "graphics/raster/lines.h"
#include "graphics/raster/plotter.h"
#include "graphics/raster/rectangles.h"

#include <algorithm>
#include <utility>

namespace {

template <class Item>
VoVector<Item> AllocatePixels(int width, int height) {
    VoVector<Item> pixels;
    const std::size_t count = static_cast<std::size_t>(width) * static_cast<std::size_t>(height);
    if (count > pixels.max_size())
        VoThrow(VoTranslate("Out of memory."));
    pixels.resize(count);
    return pixels;
}

} // namespace

VoBitmap::VoBitmap(const VoBitmap& other)
    : width_(other.width_), height_(other.height_), colors_(other.colors_), indices_(other.indices_) {
    ResetClipRect();
}

void VoBitmap::Swap(VoBitmap& other) noexcept {
    std::swap(width_, other.width_);
    std::swap(height_, other.height_);
    std::swap(clipRect_, other.clipRect_);
    std::swap(penPosition_, other.penPosition_);
    std::swap(precisePenPosition_, other.precisePenPosition_);
    std::swap(isForScreen_, other.isForScreen_);
    colors_.swap(other.colors_);
    indices_.swap(other.indices_);
}

void VoBitmap::Resize(int width, int height, bool isForScreen) {
    if (width == width_ && height == height_ && !IsIndexed())
        return;
    Release(); // before allocating, because two large bitmaps may not fit into memory
    if (width < 1 || height < 1)
        return;
    colors_ = AllocatePixels<VoColor>(width, height);
    width_ = width;
    height_ = height;
    isForScreen_ = isForScreen;
    ResetClipRect();
}

void VoBitmap::ResizeIndexed(int width, int height, std::span<const VoColor, kColorTableSize> colorTable) {
    // Copies the table first, because it may belong to this bitmap.
    VoVector<VoColor> colors(colorTable.begin(), colorTable.end());
    if (width != width_ || height != height_ || !IsIndexed()) {
        Release();
        if (width < 1 || height < 1)
            return;
        indices_ = AllocatePixels<std::uint8_t>(width, height);
        width_ = width;
        height_ = height;
        isForScreen_ = true;
        ResetClipRect();
    }
    colors_ = std::move(colors);
}

void VoBitmap::Fill(VoColor color) {
    VoBlendColor<VoBlendCopy>(colors_, color, color.alpha);
}

void VoBitmap::SetAlpha(std::uint8_t alpha) {
    for (VoColor& color : colors_)
        color.alpha = alpha;
}

void VoBitmap::FlipVertically() {
    for (int top = 0, bottom = height_ - 1; top < bottom; ++top, --bottom) {
        if (IsIndexed())
            std::ranges::swap_ranges(GetIndexRow(top), GetIndexRow(bottom));
        else
            std::ranges::swap_ranges(GetRow(top), GetRow(bottom));
    }
}

void VoBitmap::ExtractAlphaMask(VoAlphaMask& mask) const {
    mask.Resize(width_, height_);
    for (int y = 0; y < height_; ++y)
        for (int x = 0; x < width_; ++x)
            mask.SetCoverage(x, y, GetPixel(x, y).alpha);
}

void VoBitmap::Soften(float amount) {
    if (IsIndexed())
        return;
    const auto weight = static_cast<std::uint8_t>(std::clamp(amount, 0.0f, 1.0f) * 255);
    const auto getQuarters = [this](int x, int y) { return GetPixel(x, y).ToARGB() >> 2 & 0x3f3f3f3f; };
    for (int y = 1; y < height_ - 1; ++y) {
        for (int x = 1; x < width_ - 1; ++x) {
            const VoColor average(getQuarters(x, y - 1) + getQuarters(x, y + 1) + getQuarters(x - 1, y) +
                                  getQuarters(x + 1, y));
            VoColor& pixel = GetRow(y)[x];
            pixel = VoMix(pixel, average, weight);
        }
    }
}

void VoBitmap::FillHorizontalLine(int x1, int y, int x2, VoColor color) {
    VoPlotter<VoBlendCopy> plotter(*this, color);
    plotter.PlotRun(std::min(x1, x2), std::max(x1, x2), y);
}

void VoBitmap::FillVerticalLine(int x, int y1, int y2, VoColor color) {
    VoPlotter<VoBlendCopy> plotter(*this, color);
    VoDrawVerticalLine(x, y1, y2, plotter);
}

void VoBitmap::FillRectangleFrame(const VoRect& rectangle, VoColor color) {
    VoPlotter<VoBlendCopy> plotter(*this, color);
    VoDrawRectangle(rectangle, plotter);
}

void VoBitmap::LineTo(VoPoint point, VoColor color, std::uint8_t alpha) {
    if (point == penPosition_)
        return;
    VoPlotter<VoBlendCopy> plotter(*this, color.WithAlpha(alpha));
    VoDrawLine(penPosition_, point, plotter);
    penPosition_ = point;
}

void VoBitmap::MultiplyHorizontalLine(int x1, int y, int x2, VoColor color, std::uint8_t alpha) {
    MultiplyRectangle({std::min(x1, x2), y, std::max(x1, x2), y}, color, alpha);
}

void VoBitmap::MultiplyVerticalLine(int x, int y1, int y2, VoColor color, std::uint8_t alpha) {
    MultiplyRectangle({x, std::min(y1, y2), x, std::max(y1, y2)}, color, alpha);
}

void VoBitmap::MultiplyRectangle(const VoRect& rectangle, VoColor color, std::uint8_t alpha) {
    const VoRect visible = rectangle.Intersect(clipRect_);
    for (int y = visible.top; y <= visible.bottom; ++y)
        for (int x = visible.left; x <= visible.right; ++x)
            GetRow(y)[x] =
                VoBlend<VoBlendMode::kModulate>::Apply(color, color.alpha, GetRow(y)[x]).WithAlpha(alpha);
}

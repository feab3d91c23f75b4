#include "graphics/drawer_to_bitmap.h"

#include "core/rounding.h"
#include "graphics/blend_mode.h"
#include "graphics/font.h"
#include "graphics/raster/circles.h"
#include "graphics/raster/columns.h"
#include "graphics/raster/gradients.h"
#include "graphics/raster/images.h"
#include "graphics/raster/lines.h"
#include "graphics/raster/masks.h"
#include "graphics/raster/plotter.h"
#include "graphics/raster/polygons.h"
#include "graphics/raster/rectangles.h"
#include "graphics/raster/round_rectangles.h"
#include "graphics/raster/stretched_images.h"
#include "graphics/style_metric.h"
#include "graphics/text_layout.h"

#include <cmath>
#include <limits>

namespace {

/// Calls `draw` with a plotter, unless the mode draws nothing.
template <class Draw>
void Plot(VoBitmap& target, VoColor color, VoBlendMode mode, Draw draw) {
    VoWithBlendMode(mode, [&](auto blend) {
        VoPlotter<decltype(blend)> plotter(target, color);
        draw(plotter);
    });
}

using MakeAxis = VoImageAxis(VoRange target, VoRange source, int size);

/// Draws a part of a picture whose columns and rows each stretch or repeat.
void DrawOnAxes(VoBitmap& target, const VoRect& destination, const VoBitmap& source,
                const VoRect& sourceRectangle, MakeAxis makeColumns, MakeAxis makeRows, std::uint8_t opacity,
                VoBlendMode mode) {
    const VoImageAxis columns =
        makeColumns(destination.GetColumns(), sourceRectangle.GetColumns(), source.GetWidth());
    const VoImageAxis rows = makeRows(destination.GetRows(), sourceRectangle.GetRows(), source.GetHeight());
    VoWithBlendMode(
        mode, [&](auto blend) { VoDrawStretched<decltype(blend)>(target, source, columns, rows, opacity); });
}

/// Places a picture within one side of its box. `placement` has the flags for columns.
VoRange PlaceImage(VoRange box, std::uint64_t size, unsigned placement) {
    const std::uint64_t room = VoGetDistance(box.first, box.last);
    const bool fills = (placement & kVoImageFillWidth) != 0;
    if (fills)
        size = room;
    std::uint64_t before = (room - size) / 2;
    if (fills || (placement & kVoImageLeft) != 0)
        before = 0;
    else if ((placement & kVoImageRight) != 0)
        before = room - size;
    const std::int64_t first = box.first + static_cast<std::int64_t>(before);
    return {static_cast<std::int32_t>(first),
            static_cast<std::int32_t>(first + static_cast<std::int64_t>(size))};
}

} // namespace

VoDrawerToVoBitmap::VoDrawerToVoBitmap(VoBitmap& target, VoLook& look, const VoControl* control,
                                       std::uint8_t visualState, VoStdFont font)
    : target_(target), size_{target.GetWidth(), target.GetHeight()}, limit_(target.GetBounds()), look_(look),
      control_(control), controlFont_(font), visualState_(visualState),
      textShadow_(look.GetTextShadow(control)) {}

VoDrawerToVoBitmap::VoDrawerToVoBitmap(VoBitmap& target, const VoRect& area, VoLook& look,
                                       const VoControl* control, std::uint8_t visualState, VoStdFont font)
    : VoDrawerToVoBitmap(target, look, control, visualState, font) {
    origin_ = {area.left, area.top};
    size_ = area.GetSize();
    limit_ = target.GetClipRect();
}

VoPoint VoDrawerToVoBitmap::ToTarget(VoPoint point) const {
    // What lies beyond all numbers stays there.
    const auto move = [](std::int32_t place, std::int32_t distance) {
        return static_cast<std::int32_t>(std::clamp<std::int64_t>(std::int64_t{place} + distance,
                                                                  std::numeric_limits<std::int32_t>::min(),
                                                                  std::numeric_limits<std::int32_t>::max()));
    };
    return {move(point.x, origin_.x), move(point.y, origin_.y)};
}

VoRect VoDrawerToVoBitmap::ToTarget(const VoRect& rectangle) const {
    const VoPoint first = ToTarget(VoPoint{rectangle.left, rectangle.top});
    const VoPoint last = ToTarget(VoPoint{rectangle.right, rectangle.bottom});
    return {first.x, first.y, last.x, last.y};
}

template <class Draw>
void VoDrawerToVoBitmap::WithTargetPoints(std::span<const VoPoint> points, Draw draw) const {
    if (origin_ == VoPoint())
        return draw(points);
    VoVector<VoPoint> moved(points.begin(), points.end());
    for (VoPoint& point : moved)
        point = ToTarget(point);
    draw(std::span<const VoPoint>(moved));
}

int VoDrawerToVoBitmap::GetWidth() const {
    return size_.x;
}

int VoDrawerToVoBitmap::GetHeight() const {
    return size_.y;
}

const VoBitmap& VoDrawerToVoBitmap::GetStdIcon(VoStdIcon icon) const {
    return look_.GetStdIcon(icon, control_, visualState_);
}

const VoBitmap& VoDrawerToVoBitmap::GetStdBitmap(VoStdBitmap bitmap) const {
    return look_.GetStdBitmap(bitmap, control_, visualState_);
}

const VoFont& VoDrawerToVoBitmap::GetFont(std::optional<VoStdFont> font) const {
    return look_.GetFont(font.value_or(controlFont_), control_, visualState_);
}

VoColor VoDrawerToVoBitmap::GetStyleValue(VoStdColor color) const {
    return look_.GetValue(color, control_, visualState_);
}

int VoDrawerToVoBitmap::GetStyleMetric(VoStyleMetric metric) const {
    return look_.GetMetric(metric);
}

int VoDrawerToVoBitmap::GetImageAlpha() const {
    const bool isEnabled = (visualState_ & kVoStateEnabled) != 0;
    return look_.GetMetric(isEnabled ? VoStyleMetric::kAlphaEnabled : VoStyleMetric::kAlphaDisabled);
}

VoRect VoDrawerToVoBitmap::GetClipRect() const {
    return target_.GetClipRect() - origin_;
}

void VoDrawerToVoBitmap::SetClipRect(const VoRect& rectangle) {
    target_.SetClipRect(ToTarget(rectangle).Intersect(limit_));
}

void VoDrawerToVoBitmap::DrawTiledBitmap(const VoRect& destination, const VoBitmap& source,
                                         const VoRect& sourceRectangle, std::uint8_t opacity,
                                         VoBlendMode mode) {
    // Tiles lie as if they covered the whole bitmap. On the screen, blended ones begin with the destination.
    const bool beginsWithDestination = target_.IsSystem() && mode == VoBlendMode::kAlphablend;
    const VoPoint origin =
        ToTarget(beginsWithDestination ? VoPoint{destination.left, destination.top} : VoPoint{});
    VoWithBlendMode(mode, [&](auto blend) {
        VoDrawTiles<decltype(blend)>(target_, ToTarget(destination), source, sourceRectangle, origin,
                                     opacity);
    });
}

void VoDrawerToVoBitmap::DrawBitmap(const VoRect& destination, const VoBitmap& source, VoPoint origin,
                                    std::uint8_t opacity, VoBlendMode mode) {
    VoWithBlendMode(mode, [&](auto blend) {
        VoDrawPicture<decltype(blend)>(target_, ToTarget(destination), source, origin, opacity);
    });
}

void VoDrawerToVoBitmap::DrawAlphaMask(const VoRect& destination, const VoAlphaMask& mask, VoPoint origin,
                                       VoColor color, VoBlendMode mode) {
    Plot(target_, color, mode,
         [&](auto& plotter) { VoDrawMask(ToTarget(destination), mask, origin, plotter); });
}

void VoDrawerToVoBitmap::DrawStretchedBitmap(const VoRect& destination, const VoBitmap& source,
                                             const VoRect& sourceRectangle, std::uint8_t opacity,
                                             VoBlendMode mode) {
    DrawOnAxes(target_, ToTarget(destination), source, sourceRectangle, VoStretchAxis, VoStretchAxis, opacity,
               mode);
}

void VoDrawerToVoBitmap::DrawBitmapTiledVertically(const VoRect& destination, const VoBitmap& source,
                                                   const VoRect& sourceRectangle, std::uint8_t opacity,
                                                   VoBlendMode mode) {
    DrawOnAxes(target_, ToTarget(destination), source, sourceRectangle, VoStretchAxis, VoRepeatAxis, opacity,
               mode);
}

void VoDrawerToVoBitmap::DrawBitmapTiledHorizontally(const VoRect& destination, const VoBitmap& source,
                                                     const VoRect& sourceRectangle, std::uint8_t opacity,
                                                     VoBlendMode mode) {
    DrawOnAxes(target_, ToTarget(destination), source, sourceRectangle, VoRepeatAxis, VoStretchAxis, opacity,
               mode);
}

void VoDrawerToVoBitmap::DrawImage(const VoRect& box, const VoBitmap& source, const VoRect& sourceRectangle,
                                   unsigned placement, std::uint8_t opacity, VoBlendMode mode) {
    // Sizes are distances from the first to the last pixel here: a single column has none and isn't drawn.
    const auto hasSize = [](const VoRect& rectangle) {
        return rectangle.left < rectangle.right && rectangle.top < rectangle.bottom;
    };
    if (!hasSize(box) || !hasSize(sourceRectangle))
        return;
    const std::uint64_t boxWidth = VoGetDistance(box.left, box.right);
    const std::uint64_t boxHeight = VoGetDistance(box.top, box.bottom);
    const std::uint64_t sourceWidth = VoGetDistance(sourceRectangle.left, sourceRectangle.right);
    const std::uint64_t sourceHeight = VoGetDistance(sourceRectangle.top, sourceRectangle.bottom);

    std::uint64_t width = sourceWidth, height = sourceHeight;
    if (width > boxWidth || height > boxHeight) {
        const bool isTooHigh = boxHeight * sourceWidth < boxWidth * sourceHeight;
        width = isTooHigh ? boxHeight * sourceWidth / sourceHeight : boxWidth;
        height = isTooHigh ? boxHeight : boxWidth * sourceHeight / sourceWidth;
    }
    const VoRange columns = PlaceImage(box.GetColumns(), width, placement);
    const VoRange rows = PlaceImage(box.GetRows(), height, placement / kVoImageTop);
    const VoRect destination = {columns.first, rows.first, columns.last, rows.last};
    if (VoGetDistance(columns.first, columns.last) == sourceWidth &&
        VoGetDistance(rows.first, rows.last) == sourceHeight)
        DrawBitmap(destination, source, {sourceRectangle.left, sourceRectangle.top}, opacity, mode);
    else
        DrawStretchedBitmap(destination, source, sourceRectangle, opacity, mode);
}

void VoDrawerToVoBitmap::DrawText(const VoFont& font, const VoRect& rectangle, const VoString& text,
                                  unsigned flags, VoColor color, VoBlendMode mode) {
    VoDrawText(*this, font, rectangle, text, flags, color, textShadow_, mode);
}

void VoDrawerToVoBitmap::MoveTo(VoPoint point) {
    target_.SetPen(ToTarget(point));
}

void VoDrawerToVoBitmap::LineTo(VoPoint point, VoColor color, VoBlendMode mode) {
    point = ToTarget(point);
    if (point == target_.GetPen())
        return;
    Plot(target_, color, mode, [&](auto& plotter) {
        VoDrawLine(target_.GetPen(), point, plotter);
        target_.SetPen(point);
    });
}

void VoDrawerToVoBitmap::MoveToPrecise(VoPointPrecise point) {
    target_.SetPrecisePen(ToTarget(point));
}

void VoDrawerToVoBitmap::LinesToPrecise(std::span<const VoPointPrecise> points, VoColor color,
                                        VoBlendMode mode) {
    Plot(target_, color, mode, [&](auto& plotter) {
        VoPointPrecise pen = target_.GetPrecisePen();
        for (VoPointPrecise point : points) {
            point = ToTarget(point);
            if (std::abs(pen.x - point.x) < kVoNothing && std::abs(pen.y - point.y) < kVoNothing)
                continue;
            VoDrawLine(pen, point, plotter);
            pen = point;
        }
        target_.SetPrecisePen(pen);
    });
}

void VoDrawerToVoBitmap::DrawRectangle(const VoRect& rectangle, VoColor color, VoBlendMode mode) {
    Plot(target_, color, mode, [&](auto& plotter) { VoDrawRectangle(ToTarget(rectangle), plotter); });
}

void VoDrawerToVoBitmap::FillRectangle(const VoRect& rectangle, VoColor color, VoBlendMode mode) {
    Plot(target_, color, mode, [&](auto& plotter) { plotter.PlotRectangle(ToTarget(rectangle)); });
}

void VoDrawerToVoBitmap::FillGradient(const VoRect& rectangle, VoColor first, VoColor second,
                                      VoGradientDirection direction, VoBlendMode mode) {
    if (mode == VoBlendMode::kAlphablend)
        VoFillGradient<VoBlendAlphablend>(target_, ToTarget(rectangle), first, second, direction);
    else if (mode == VoBlendMode::kCopy && target_.IsSystem() && second.alpha >= 240)
        VoFillGradient<VoBlendCopy>(target_, ToTarget(rectangle), first, second, direction);
}

void VoDrawerToVoBitmap::FillColumns(int left, std::span<const VoRange> columns, VoColor first,
                                     VoColor second, VoBlendMode mode) {
    const VoPoint corner = ToTarget(VoPoint{left, 0});
    if (mode == VoBlendMode::kAlphablend)
        VoFillColumns(target_, corner, columns, first, second);
    else
        for (const VoRange& column : columns) {
            FillGradient({left, column.first, left, column.last}, first, second,
                         VoGradientDirection::kVertical, mode);
            ++left;
        }
}

void VoDrawerToVoBitmap::DrawRoundRect(const VoRect& rectangle, int radius, VoColor color, VoBlendMode mode) {
    Plot(target_, color, mode,
         [&](auto& plotter) { VoDrawRoundRectangle(ToTarget(rectangle), radius, plotter); });
}

void VoDrawerToVoBitmap::FillRoundRect(const VoRect& rectangle, int radius, VoColor color, VoBlendMode mode) {
    Plot(target_, color, mode,
         [&](auto& plotter) { VoFillRoundRectangle(ToTarget(rectangle), radius, plotter); });
}

void VoDrawerToVoBitmap::DrawEllipse(VoPoint centre, int radius, VoColor color, VoBlendMode mode) {
    Plot(target_, color, mode, [&](auto& plotter) { VoDrawCircle(ToTarget(centre), radius, plotter); });
}

void VoDrawerToVoBitmap::FillEllipse(VoPoint centre, int radius, VoColor color, VoBlendMode mode) {
    Plot(target_, color, mode, [&](auto& plotter) { VoFillCircle(ToTarget(centre), radius, plotter); });
}

void VoDrawerToVoBitmap::DrawPolygon(std::span<const VoPoint> points, VoColor color, VoBlendMode mode) {
    if (points.empty())
        return;
    Plot(target_, color, mode, [&](auto& plotter) {
        WithTargetPoints(points, [&](std::span<const VoPoint> moved) { VoDrawPolygon(moved, plotter); });
        target_.SetPen(ToTarget(points.back()));
    });
}

void VoDrawerToVoBitmap::FillPolygon(std::span<const VoPoint> points, VoColor color, VoBlendMode mode) {
    Plot(target_, color, mode, [&](auto& plotter) {
        WithTargetPoints(points, [&](std::span<const VoPoint> moved) { VoFillPolygon(moved, plotter); });
    });
}

VoColor VoDrawerToVoBitmap::GetPixel(VoPoint point) const {
    point = ToTarget(point);
    return target_.GetClipRect().Contains(point) ? target_.GetPixel(point.x, point.y) : VoColor(0xff000000);
}

void VoDrawerToVoBitmap::SetPixel(VoPoint point, VoColor color) {
    point = ToTarget(point);
    if (target_.GetClipRect().Contains(point))
        target_.GetRow(point.y)[point.x] = color;
}

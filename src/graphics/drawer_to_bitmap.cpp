/*
 * Implements the drawer interface on top of a bitmap. Callers use coordinates relative to a
 * drawing area. The drawing methods add `origin_` to them, turn the blend mode into a type, and
 * leave the pixels to the raster functions. The clip rectangle and both pen positions are stored
 * in the target bitmap, in its own coordinates, so they have to be converted or compared in that
 * system. Questions about the style go to `style_`, together with the control and its current
 * visual state.
 */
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

/// Calls `draw` with a plotter for the blend mode. Does nothing for `kNone` and invalid modes.
template <class Draw>
void CallWithPlotter(VoBitmap& target, VoColor color, VoBlendMode mode, Draw draw) {
    // The type of `blend` carries the mode, so `draw` is compiled once for each type and has to be
    // a generic callable.
    VoDrawWithBlendMode(mode, [&](auto blend) {
        VoPlotter<decltype(blend)> plotter(target, color);
        draw(plotter);
    });
}

using AxisMapper = VoAxisMapping(VoRange target, VoRange source, int size);

/// Draws a part of a bitmap. `mapColumns` and `mapRows` determine whether the columns and rows of this part
/// are stretched or repeated.
void DrawWithAxisMappings(VoBitmap& target, const VoRect& destination, const VoBitmap& source,
                          const VoRect& sourceRectangle, AxisMapper mapColumns, AxisMapper mapRows,
                          std::uint8_t opacity, VoBlendMode mode) {
    // The two axes are mapped independently. Stretching and both kinds of tiling therefore share
    // this function and differ only in the pair of mappers.
    const VoAxisMapping columns =
        mapColumns(destination.GetColumns(), sourceRectangle.GetColumns(), source.GetWidth());
    const VoAxisMapping rows = mapRows(destination.GetRows(), sourceRectangle.GetRows(), source.GetHeight());
    VoDrawWithBlendMode(
        mode, [&](auto blend) { VoDrawStretched<decltype(blend)>(target, source, columns, rows, opacity); });
}

/// Returns the columns or rows of a box that an image covers. For rows, the caller divides the flags by
/// `kVoImageTop`. Then `kVoImageLeft` means the top, `kVoImageRight` the bottom, and `kVoImageFillWidth` the
/// whole height.
VoRange GetImageRange(VoRange box, std::uint64_t size, unsigned placement) {
    // Sizes are distances from the first to the last pixel here: a box from 10 to 30 has the size
    // 20, although it covers 21 pixels.
    const std::uint64_t boxSize = VoGetDistance(box.first, box.last);
    const bool fillsBox = (placement & kVoImageFillWidth) != 0;
    if (fillsBox)
        size = boxSize;
    // Requires `size <= boxSize`, because the unsigned subtraction would wrap around otherwise.
    // `DrawImage` scales large images down first. In a box from 10 to 30, an image of size 10 gets
    // the offset 5 and covers 15 to 25. With `kVoImageRight` the offset is 10, and it covers 20 to
    // 30. If left and right are both set, left wins.
    std::uint64_t offset = (boxSize - size) / 2;
    if (fillsBox || (placement & kVoImageLeft) != 0)
        offset = 0;
    else if ((placement & kVoImageRight) != 0)
        offset = boxSize - size;
    // An offset can be too large for 32 bits if the box spans most of the coordinate range, so the
    // sum is formed in 64 bits. The results lie inside the box and fit again.
    const std::int64_t first = box.first + static_cast<std::int64_t>(offset);
    return {static_cast<std::int32_t>(first),
            static_cast<std::int32_t>(first + static_cast<std::int64_t>(size))};
}

} // namespace

// The drawing area is the whole bitmap, and the clip rectangle can later grow up to its bounds.
// The shadow alpha for text is read once, so a later change of the style doesn't affect this
// drawer.
VoDrawerToVoBitmap::VoDrawerToVoBitmap(VoBitmap& target, VoDrawingStyle& style, const VoControl* control,
                                       std::uint8_t visualState, VoStdFont font)
    : target_(target), size_{target.GetWidth(), target.GetHeight()}, maxClipRect_(target.GetBounds()),
      style_(style), control_(control), controlFont_(font), visualState_(visualState),
      textShadowAlpha_(style.GetTextShadowAlpha(control)) {}

VoDrawerToVoBitmap::VoDrawerToVoBitmap(VoBitmap& target, const VoRect& area, VoDrawingStyle& style,
                                       const VoControl* control, std::uint8_t visualState, VoStdFont font)
    : VoDrawerToVoBitmap(target, style, control, visualState, font) {
    // These assignments replace what the other constructor derived from the whole bitmap. The clip
    // rectangle that the target has now becomes the limit, so `SetClipRect` can't reach pixels
    // that were clipped away before.
    origin_ = {area.left, area.top};
    size_ = area.GetSize();
    maxClipRect_ = target.GetClipRect();
}

VoPoint VoDrawerToVoBitmap::ToTargetCoordinates(VoPoint point) const {
    // Coordinates that are too large for 32 bits are clamped.
    const auto addClamped = [](std::int32_t coordinate, std::int32_t offset) {
        // Adding in 64 bits avoids signed overflow, which is undefined. With an offset of 10, the
        // coordinate 2147483647 stays as it is instead of becoming negative.
        return static_cast<std::int32_t>(std::clamp<std::int64_t>(std::int64_t{coordinate} + offset,
                                                                  std::numeric_limits<std::int32_t>::min(),
                                                                  std::numeric_limits<std::int32_t>::max()));
    };
    return {addClamped(point.x, origin_.x), addClamped(point.y, origin_.y)};
}

// Both corners are moved by the same offset, so the size stays the same unless a corner is
// clamped. A rectangle that reaches to the largest coordinate still does so afterwards.
VoRect VoDrawerToVoBitmap::ToTargetCoordinates(const VoRect& rectangle) const {
    const VoPoint first = ToTargetCoordinates(VoPoint{rectangle.left, rectangle.top});
    const VoPoint last = ToTargetCoordinates(VoPoint{rectangle.right, rectangle.bottom});
    return {first.x, first.y, last.x, last.y};
}

// Passes the points on directly if there is nothing to move, and otherwise a moved copy. The copy
// dies when this function returns, so `draw` must not keep the span.
template <class Draw>
void VoDrawerToVoBitmap::DrawWithTargetCoordinates(std::span<const VoPoint> points, Draw draw) const {
    if (origin_ == VoPoint())
        return draw(points);
    VoVector<VoPoint> moved(points.begin(), points.end());
    for (VoPoint& point : moved)
        point = ToTargetCoordinates(point);
    draw(std::span<const VoPoint>(moved));
}

// This is the size of the drawing area, which can differ from that of the target bitmap.
int VoDrawerToVoBitmap::GetWidth() const {
    return size_.x;
}

int VoDrawerToVoBitmap::GetHeight() const {
    return size_.y;
}

// The visual state is passed at each call, so the same icon can give another bitmap after the
// state has changed.
const VoBitmap& VoDrawerToVoBitmap::GetStdIcon(VoStdIcon icon) const {
    return style_.GetStdIcon(icon, control_, visualState_);
}

const VoBitmap& VoDrawerToVoBitmap::GetStdBitmap(VoStdBitmap bitmap) const {
    return style_.GetStdBitmap(bitmap, control_, visualState_);
}

const VoFont& VoDrawerToVoBitmap::GetFont(std::optional<VoStdFont> font) const {
    return style_.GetFont(font.value_or(controlFont_), control_, visualState_);
}

VoColor VoDrawerToVoBitmap::GetStyleValue(VoStdColor color) const {
    return style_.GetValue(color, control_, visualState_);
}

int VoDrawerToVoBitmap::GetStyleMetric(VoStyleMetric metric) const {
    return style_.GetMetric(metric);
}

// Only the enabled bit matters here. Other bits of the visual state don't change the opacity.
int VoDrawerToVoBitmap::GetImageAlpha() const {
    const bool isEnabled = (visualState_ & kVoStateEnabled) != 0;
    return style_.GetMetric(isEnabled ? VoStyleMetric::kAlphaEnabled : VoStyleMetric::kAlphaDisabled);
}

// Converts back to coordinates of the drawing area, so that a caller can save this rectangle and
// later pass it to `SetClipRect`.
VoRect VoDrawerToVoBitmap::GetClipRect() const {
    return target_.GetClipRect() - origin_;
}

// Replaces the clip rectangle instead of narrowing it: a later call can enlarge it again, but not
// beyond `maxClipRect_`.
void VoDrawerToVoBitmap::SetClipRect(const VoRect& rectangle) {
    target_.SetClipRect(ToTargetCoordinates(rectangle).Intersect(maxClipRect_));
}

void VoDrawerToVoBitmap::DrawTiledBitmap(const VoRect& destination, const VoBitmap& source,
                                         const VoRect& sourceRectangle, std::uint8_t opacity,
                                         VoBlendMode mode) {
    // Usually, tiles are aligned to the top left corner of the drawing area, so that neighboring rectangles
    // show a continuous pattern. Only alpha-blended tiles on screen bitmaps start at the corner of the
    // destination.
    const bool startsAtDestination = target_.IsForScreen() && mode == VoBlendMode::kAlphablend;
    // For an area at (100, 50) and a destination at (10, 10), the pattern starts at (100, 50), or
    // at (110, 60) if it starts at the destination.
    const VoPoint origin =
        ToTargetCoordinates(startsAtDestination ? VoPoint{destination.left, destination.top} : VoPoint{});
    VoDrawWithBlendMode(mode, [&](auto blend) {
        VoDrawTiles<decltype(blend)>(target_, ToTargetCoordinates(destination), source, sourceRectangle,
                                     origin, opacity);
    });
}

void VoDrawerToVoBitmap::DrawBitmap(const VoRect& destination, const VoBitmap& source, VoPoint origin,
                                    std::uint8_t opacity, VoBlendMode mode) {
    // `origin` is a position in the source, so it isn't moved together with the destination.
    VoDrawWithBlendMode(mode, [&](auto blend) {
        VoDrawBitmap<decltype(blend)>(target_, ToTargetCoordinates(destination), source, origin, opacity);
    });
}

void VoDrawerToVoBitmap::DrawAlphaMask(const VoRect& destination, const VoAlphaMask& mask, VoPoint origin,
                                       VoColor color, VoBlendMode mode) {
    CallWithPlotter(target_, color, mode, [&](auto& plotter) {
        VoDrawMask(ToTargetCoordinates(destination), mask, origin, plotter);
    });
}

void VoDrawerToVoBitmap::DrawStretchedBitmap(const VoRect& destination, const VoBitmap& source,
                                             const VoRect& sourceRectangle, std::uint8_t opacity,
                                             VoBlendMode mode) {
    DrawWithAxisMappings(target_, ToTargetCoordinates(destination), source, sourceRectangle,
                         VoMapStretchedAxis, VoMapStretchedAxis, opacity, mode);
}

void VoDrawerToVoBitmap::DrawBitmapTiledVertically(const VoRect& destination, const VoBitmap& source,
                                                   const VoRect& sourceRectangle, std::uint8_t opacity,
                                                   VoBlendMode mode) {
    DrawWithAxisMappings(target_, ToTargetCoordinates(destination), source, sourceRectangle,
                         VoMapStretchedAxis, VoMapRepeatedAxis, opacity, mode);
}

void VoDrawerToVoBitmap::DrawBitmapTiledHorizontally(const VoRect& destination, const VoBitmap& source,
                                                     const VoRect& sourceRectangle, std::uint8_t opacity,
                                                     VoBlendMode mode) {
    DrawWithAxisMappings(target_, ToTargetCoordinates(destination), source, sourceRectangle,
                         VoMapRepeatedAxis, VoMapStretchedAxis, opacity, mode);
}

// Shrinks the image to fit if necessary, places each axis separately, and then chooses between
// plain and stretched drawing. The flags that fill an axis take effect after the shrinking, so
// they can change the proportions.
void VoDrawerToVoBitmap::DrawImage(const VoRect& box, const VoBitmap& source, const VoRect& sourceRectangle,
                                   unsigned placement, std::uint8_t opacity, VoBlendMode mode) {
    // In this function, a size is the distance from the first to the last pixel. So the size of a single row
    // or column is 0, and images with such a size aren't drawn.
    const auto hasSize = [](const VoRect& rectangle) {
        return rectangle.left < rectangle.right && rectangle.top < rectangle.bottom;
    };
    // This also keeps the divisions below from dividing by zero, since all four distances are at
    // least 1 from here on.
    if (!hasSize(box) || !hasSize(sourceRectangle))
        return;
    // Distances between 32-bit coordinates are below 2^32, so the products of two of them below
    // fit into 64 bits without a sign.
    const std::uint64_t boxWidth = VoGetDistance(box.left, box.right);
    const std::uint64_t boxHeight = VoGetDistance(box.top, box.bottom);
    const std::uint64_t sourceWidth = VoGetDistance(sourceRectangle.left, sourceRectangle.right);
    const std::uint64_t sourceHeight = VoGetDistance(sourceRectangle.top, sourceRectangle.bottom);

    std::uint64_t width = sourceWidth, height = sourceHeight;
    if (width > boxWidth || height > boxHeight) {
        // Compares the proportions by cross multiplication, without fractions. For a box of 100 x
        // 50 and a source of 200 x 200, 50 * 200 is less than 100 * 200, so the height is the
        // limit and the result is 50 x 50. The divisions round down, so neither side exceeds the
        // box, as `GetImageRange` requires. A very flat image can get the height 0, which means a
        // single row.
        const bool isTooHigh = boxHeight * sourceWidth < boxWidth * sourceHeight;
        width = isTooHigh ? boxHeight * sourceWidth / sourceHeight : boxWidth;
        height = isTooHigh ? boxHeight : boxWidth * sourceHeight / sourceWidth;
    }
    const VoRange columns = GetImageRange(box.GetColumns(), width, placement);
    // The division turns the vertical flags into horizontal ones and drops the horizontal flags.
    // For example, `kVoImageLeft | kVoImageBottom` is 17, and 17 / 8 is 2, the value of
    // `kVoImageRight`. The call for the columns can take all flags, because it tests only the
    // lowest three bits.
    const VoRange rows = GetImageRange(box.GetRows(), height, placement / kVoImageTop);
    const VoRect destination = {columns.first, rows.first, columns.last, rows.last};
    // Compares the final ranges and not `width` and `height`, because filling an axis can still
    // have changed the size.
    if (VoGetDistance(columns.first, columns.last) == sourceWidth &&
        VoGetDistance(rows.first, rows.last) == sourceHeight)
        DrawBitmap(destination, source, {sourceRectangle.left, sourceRectangle.top}, opacity, mode);
    else
        DrawStretchedBitmap(destination, source, sourceRectangle, opacity, mode);
}

void VoDrawerToVoBitmap::DrawText(const VoFont& font, const VoRect& rectangle, const VoString& text,
                                  unsigned flags, VoColor color, VoBlendMode mode) {
    // The text is drawn through this drawer and not directly on the target, so the rectangle stays
    // in coordinates of the drawing area. Moving it here would add `origin_` twice.
    VoDrawText(*this, font, rectangle, text, flags, color, textShadowAlpha_, mode);
}

void VoDrawerToVoBitmap::MoveTo(VoPoint point) {
    // The bitmap keeps the pen, so the position outlasts this drawer. Another drawer for the same
    // bitmap continues at the same pixel, even if its origin is different.
    target_.SetPenPosition(ToTargetCoordinates(point));
}

void VoDrawerToVoBitmap::LineTo(VoPoint point, VoColor color, VoBlendMode mode) {
    // The conversion has to come first, because the pen position is in target coordinates.
    point = ToTargetCoordinates(point);
    if (point == target_.GetPenPosition())
        return;
    CallWithPlotter(target_, color, mode, [&](auto& plotter) {
        VoDrawLine(target_.GetPenPosition(), point, plotter);
        // The pen moves inside the callback, so a mode that draws nothing leaves it where it was.
        target_.SetPenPosition(point);
    });
}

void VoDrawerToVoBitmap::MoveToPrecise(VoPointPrecise point) {
    target_.SetPrecisePenPosition(ToTargetCoordinates(point));
}

void VoDrawerToVoBitmap::PolylineToPrecise(std::span<const VoPointPrecise> points, VoColor color,
                                           VoBlendMode mode) {
    CallWithPlotter(target_, color, mode, [&](auto& plotter) {
        // The pen is kept in a local variable during the loop and stored once at the end. Without
        // points, it is written back unchanged.
        VoPointPrecise pen = target_.GetPrecisePenPosition();
        for (VoPointPrecise point : points) {
            point = ToTargetCoordinates(point);
            // A skipped point doesn't move the pen, so tiny steps add up instead of getting lost.
            // If each step is 0.6 times the limit, the first point is skipped, but the second is
            // 1.2 times the limit away and gets a line.
            if (std::abs(pen.x - point.x) < kVoNegligible && std::abs(pen.y - point.y) < kVoNegligible)
                continue;
            VoDrawLine(pen, point, plotter);
            pen = point;
        }
        target_.SetPrecisePenPosition(pen);
    });
}

void VoDrawerToVoBitmap::DrawRectangle(const VoRect& rectangle, VoColor color, VoBlendMode mode) {
    CallWithPlotter(target_, color, mode,
                    [&](auto& plotter) { VoDrawRectangle(ToTargetCoordinates(rectangle), plotter); });
}

void VoDrawerToVoBitmap::FillRectangle(const VoRect& rectangle, VoColor color, VoBlendMode mode) {
    CallWithPlotter(target_, color, mode,
                    [&](auto& plotter) { plotter.PlotRectangle(ToTargetCoordinates(rectangle)); });
}

void VoDrawerToVoBitmap::FillGradient(const VoRect& rectangle, VoColor firstColor, VoColor secondColor,
                                      VoGradientDirection direction, VoBlendMode mode) {
    // The mode is tested here and not by `VoDrawWithBlendMode`, because just two modes have a
    // gradient, and one of them has further conditions.
    if (mode == VoBlendMode::kAlphablend)
        VoFillGradient<VoBlendAlphablend>(target_, ToTargetCoordinates(rectangle), firstColor, secondColor,
                                          direction);
    else if (mode == VoBlendMode::kCopy && target_.IsForScreen() && secondColor.alpha >= 240)
        VoFillGradient<VoBlendCopy>(target_, ToTargetCoordinates(rectangle), firstColor, secondColor,
                                    direction);
}

void VoDrawerToVoBitmap::FillGradientColumns(int left, std::span<const VoRange> columns, VoColor firstColor,
                                             VoColor secondColor, VoBlendMode mode) {
    // The columns are passed on in coordinates of the drawing area, so `corner` carries the offset
    // for both axes. That is why its vertical part is converted from 0. With an area at (100, 50)
    // and `left` 5, it is (105, 50).
    const VoPoint corner = ToTargetCoordinates(VoPoint{left, 0});
    if (mode == VoBlendMode::kAlphablend)
        VoFillGradientColumns(target_, corner, columns, firstColor, secondColor);
    else
        for (const VoRange& column : columns) {
            // Each column becomes a rectangle whose left and right edges are equal, which is one
            // pixel wide. `FillGradient` converts the coordinates itself, so it gets `left` and
            // not `corner`. It also decides whether the mode is drawn at all.
            FillGradient({left, column.first, left, column.last}, firstColor, secondColor,
                         VoGradientDirection::kVertical, mode);
            ++left;
        }
}

void VoDrawerToVoBitmap::DrawRoundRect(const VoRect& rectangle, int radius, VoColor color, VoBlendMode mode) {
    CallWithPlotter(target_, color, mode, [&](auto& plotter) {
        // The radius is a length and not a position, so only the rectangle is moved. The same
        // holds for the circles below.
        VoDrawRoundRectangle(ToTargetCoordinates(rectangle), radius, plotter);
    });
}

void VoDrawerToVoBitmap::FillRoundRect(const VoRect& rectangle, int radius, VoColor color, VoBlendMode mode) {
    CallWithPlotter(target_, color, mode, [&](auto& plotter) {
        VoFillRoundRectangle(ToTargetCoordinates(rectangle), radius, plotter);
    });
}

void VoDrawerToVoBitmap::DrawEllipse(VoPoint center, int radius, VoColor color, VoBlendMode mode) {
    CallWithPlotter(target_, color, mode,
                    [&](auto& plotter) { VoDrawCircle(ToTargetCoordinates(center), radius, plotter); });
}

void VoDrawerToVoBitmap::FillEllipse(VoPoint center, int radius, VoColor color, VoBlendMode mode) {
    CallWithPlotter(target_, color, mode,
                    [&](auto& plotter) { VoFillCircle(ToTargetCoordinates(center), radius, plotter); });
}

void VoDrawerToVoBitmap::DrawPolygon(std::span<const VoPoint> points, VoColor color, VoBlendMode mode) {
    // `points.back()` below needs at least one point.
    if (points.empty())
        return;
    CallWithPlotter(target_, color, mode, [&](auto& plotter) {
        DrawWithTargetCoordinates(points,
                                  [&](std::span<const VoPoint> moved) { VoDrawPolygon(moved, plotter); });
        // The pen ends at the last point of the list, although the outline returns to the first. A
        // following `LineTo` starts there.
        target_.SetPenPosition(ToTargetCoordinates(points.back()));
    });
}

void VoDrawerToVoBitmap::FillPolygon(std::span<const VoPoint> points, VoColor color, VoBlendMode mode) {
    // Unlike `DrawPolygon`, this doesn't set the pen position, so it needs no last point and no
    // test for an empty list.
    CallWithPlotter(target_, color, mode, [&](auto& plotter) {
        DrawWithTargetCoordinates(points,
                                  [&](std::span<const VoPoint> moved) { VoFillPolygon(moved, plotter); });
    });
}

VoColor VoDrawerToVoBitmap::GetPixel(VoPoint point) const {
    point = ToTargetCoordinates(point);
    // Both the point and the clip rectangle are in target coordinates here. The test comes before
    // the access, so a point outside never reaches the pixels of the bitmap.
    return target_.GetClipRect().Contains(point) ? target_.GetPixel(point.x, point.y) : VoColor(0xff000000);
}

void VoDrawerToVoBitmap::SetPixel(VoPoint point, VoColor color) {
    point = ToTargetCoordinates(point);
    // The color is written directly into the row, without a plotter, so this method has to check
    // the clip rectangle itself.
    if (target_.GetClipRect().Contains(point))
        target_.GetRow(point.y)[point.x] = color;
}

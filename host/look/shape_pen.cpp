/*
 * Paints shapes as samples of 0 or 1, eight per pixel in each direction, and turns them into
 * coverage at the end. Each shape method passes a bounding area and an inside test to Paint, which
 * overwrites the samples with the current value. Order therefore matters: a shape drawn after Cut
 * removes only what was painted earlier. MakeMask and DrawOn both read the samples through
 * GetCoverage and leave them unchanged, so one drawing can serve for several results.
 */
#include "host/look/shape_pen.h"

// Returns the first and last edge in pixels as x and y. Thin lengths round only their start, so
// that equal strokes stay equal: at a scale of 1.5, 1 to 2 becomes 2 to 3, and 2 to 3 becomes 3 to
// 4. Rounding both ends would make the second one two pixels thick.
VoPoint VoShapePen::Snap(double first, double last) const {
    constexpr double kThin = 3;
    const int start = static_cast<int>(std::lround(first * scale_));
    if (last - first >= kThin)
        return {start, static_cast<int>(std::lround(last * scale_))};
    // Adding 0.4 rounds up only from a fraction of about 0.6, and the minimum of 1 keeps fine
    // lines visible at small sizes.
    return {start, start + std::max(1, static_cast<int>((last - first) * scale_ + 0.4))};
}

VoShapePen& VoShapePen::Box(double left, double top, double right, double bottom, double radius) {
    const VoPoint columns = Snap(left, right), rows = Snap(top, bottom);
    // Back to grid units, because Paint and the test below work with them.
    left = columns.x / scale_, right = columns.y / scale_;
    top = rows.x / scale_, bottom = rows.y / scale_;
    return Paint(left, top, right, bottom, [=](double x, double y) {
        if (x < left || x > right || y < top || y > bottom)
            return false;
        // How far the place reaches into a corner region; one of the two is 0 between the corners.
        // With a radius of 2, distances of 1.5 and 1.5 give 4.5, which is more than 4 and thus
        // outside.
        const double dx = std::max({left + radius - x, x - right + radius, 0.0});
        const double dy = std::max({top + radius - y, y - bottom + radius, 0.0});
        return dx * dx + dy * dy <= radius * radius || dx == 0 || dy == 0;
    });
}

VoShapePen& VoShapePen::Ellipse(double x, double y, double radiusX, double radiusY) {
    return Paint(x - radiusX, y - radiusY, x + radiusX, y + radiusY, [=](double px, double py) {
        return std::hypot((px - x) / radiusX, (py - y) / radiusY) <= 1;
    });
}

VoShapePen& VoShapePen::Lens(double x, double y, double halfWidth, double halfHeight) {
    // Radius of a circle through both tips and the top or bottom. Half sizes of 4 and 2 give 20 /
    // 4 = 5, with the centers 3 above and below the middle. The half height must be above 0 and at
    // most the half width.
    const double radius = (halfWidth * halfWidth + halfHeight * halfHeight) / (2 * halfHeight);
    const double distance = radius - halfHeight;
    return Paint(x - halfWidth, y - halfHeight, x + halfWidth, y + halfHeight, [=](double px, double py) {
        return std::hypot(px - x, py - y - distance) <= radius &&
               std::hypot(px - x, py - y + distance) <= radius;
    });
}

VoShapePen& VoShapePen::Polygon(std::initializer_list<VoPointPrecise> points) {
    const std::span corners(points.begin(), points.size());
    const auto isInside = [=](double x, double y) {
        int sides = 0; // on which the place lies, of each edge
        for (std::size_t i = 0; i < corners.size(); ++i) {
            const VoPointPrecise a = corners[i], b = corners[(i + 1) % corners.size()];
            // The sign of the cross product tells the side. A place on different sides of two
            // edges collects both bits, which make 3. Corners may run in either direction, but at
            // least three are needed.
            sides |= (b.x - a.x) * (y - a.y) - (b.y - a.y) * (x - a.x) > 0 ? 1 : 2;
        }
        return sides != 3;
    };
    return Paint(0, 0, pixels_ / scale_, pixels_ / scale_, isInside);
}

VoShapePen& VoShapePen::Line(std::span<const VoPointPrecise> points, double thickness) {
    const double radius = thickness / 2;
    for (std::size_t i = 1; i < points.size(); ++i) {
        const VoPointPrecise a = points[i - 1], b = points[i], way = {b.x - a.x, b.y - a.y};
        const double squaredLength = way.x * way.x + way.y * way.y;
        Paint(std::min(a.x, b.x) - radius, std::min(a.y, b.y) - radius, std::max(a.x, b.x) + radius,
              std::max(a.y, b.y) + radius, [=](double x, double y) {
                  // Nearest point of the segment, as a share of its length. Clamping to the ends
                  // makes them round. Neighboring points must differ, or the length would be 0.
                  const double share =
                      std::clamp(((x - a.x) * way.x + (y - a.y) * way.y) / squaredLength, 0.0, 1.0);
                  return std::hypot(x - a.x - share * way.x, y - a.y - share * way.y) <= radius;
              });
    }
    return *this;
}

VoShapePen& VoShapePen::Arc(double x, double y, double radius, double from, double to, double thickness) {
    constexpr int kSteps = 24;
    std::vector<VoPointPrecise> points;
    for (int i = 0; i <= kSteps; ++i) {
        const double angle = (from + (to - from) * i / kSteps) * std::numbers::pi / 180;
        points.push_back({x + radius * std::cos(angle), y + radius * std::sin(angle)});
    }
    return Line(points, thickness);
}

std::uint8_t VoShapePen::GetCoverage(int x, int y) const {
    int count = 0;
    for (int row = y * kFine; row < (y + 1) * kFine; ++row) {
        // A row of samples holds pixels_ * kFine entries, so this is the first sample of the pixel
        // in that row.
        const auto first = samples_.begin() + (row * pixels_ + x) * kFine;
        count += static_cast<int>(std::count(first, first + kFine, 1));
    }
    // 32 of the 64 samples give 127, and all of them give exactly 255.
    return static_cast<std::uint8_t>(count * 255 / (kFine * kFine));
}

VoAlphaMask VoShapePen::MakeMask() const {
    VoAlphaMask mask(pixels_, pixels_);
    std::vector<VoAlphaMaskRun> runs;
    for (int y = 0; y < pixels_; ++y)
        for (int x = 0; x < pixels_; ++x) {
            const std::uint8_t coverage = GetCoverage(x, y);
            mask.SetValue(x, y, coverage);
            if (coverage != 0)
                runs.push_back({y, x, x});
        }
    mask.SetRuns(runs);
    return mask;
}

void VoShapePen::DrawOn(VoBitmap& picture, VoColor color) const {
    for (int y = 0; y < pixels_; ++y) {
        const auto row = picture.GetRow(y);
        for (int x = 0; x < pixels_; ++x) {
            const int coverage = VoScaleAlpha(GetCoverage(x, y), color.alpha);
            VoColor& pixel = row[x];
            // Opacity of the color laid over the pixel. It can't exceed 255, because the pixel
            // only adds to what the coverage leaves free.
            const int alpha = coverage + pixel.alpha * (255 - coverage) / 255;
            if (alpha == 0)
                continue;
            const auto mix = [&](int over, int under) {
                return static_cast<std::uint8_t>((over * coverage + under * (alpha - coverage)) / alpha);
            };
            pixel.red = mix(color.red, pixel.red);
            pixel.green = mix(color.green, pixel.green);
            pixel.blue = mix(color.blue, pixel.blue);
            pixel.alpha = static_cast<std::uint8_t>(alpha);
        }
    }
}

/*
 * Converts shapes given in units into pixels with smooth edges. Each shape method describes itself
 * by a bounding rectangle and a test for single places, and hands both to FillSamples; an arc
 * first becomes a line of short segments. Only boxes are aligned to whole pixels, while curves,
 * lines and polygons keep their exact places. CreateMask and DrawOn read the samples as they are
 * at the time of the call, so the shapes have to come first.
 */
#include "host/look/shape_rasterizer.h"

// The result isn't a place: x is the first pixel edge and y the last one. From 3 units on, both
// ends are rounded separately, so boxes that share a coordinate also share the edge. The length
// can then differ by a pixel between equal boxes, which would be noticeable in thin ones.
VoPoint VoShapeRasterizer::SnapToPixels(double start, double end) const {
    constexpr double kMaxThinLength = 3;
    const int firstPixel = static_cast<int>(std::lround(start * pixelsPerUnit_));
    if (end - start >= kMaxThinLength)
        return {firstPixel, static_cast<int>(std::lround(end * pixelsPerUnit_))};
    // Depends only on the length, not on the place. A length of 1 unit at 1.5 pixels per unit
    // gives 1.9 and thus 1 pixel; at 2 pixels per unit, it gives 2.
    return {firstPixel, firstPixel + std::max(1, static_cast<int>((end - start) * pixelsPerUnit_ + 0.4))};
}

VoShapeRasterizer& VoShapeRasterizer::Box(double left, double top, double right, double bottom,
                                          double cornerRadius) {
    const VoPoint columns = SnapToPixels(left, right), rows = SnapToPixels(top, bottom);
    // The test captures copies of the parameters, so they must have their aligned values before it
    // is created.
    left = columns.x / pixelsPerUnit_, right = columns.y / pixelsPerUnit_;
    top = rows.x / pixelsPerUnit_, bottom = rows.y / pixelsPerUnit_;
    return FillSamples(left, top, right, bottom, [=](double x, double y) {
        if (x < left || x > right || y < top || y > bottom)
            return false;
        // Distances beyond the centers of the corner circles, or 0 between them. With a radius of
        // 0, both are 0 everywhere in the box, which leaves the corners square.
        const double dx = std::max({left + cornerRadius - x, x - right + cornerRadius, 0.0});
        const double dy = std::max({top + cornerRadius - y, y - bottom + cornerRadius, 0.0});
        return dx * dx + dy * dy <= cornerRadius * cornerRadius || dx == 0 || dy == 0;
    });
}

VoShapeRasterizer& VoShapeRasterizer::Ellipse(double x, double y, double radiusX, double radiusY) {
    return FillSamples(x - radiusX, y - radiusY, x + radiusX, y + radiusY,
                       [=](double sampleX, double sampleY) {
                           // Dividing by the radii turns the ellipse into a circle of radius 1. If
                           // a radius is 0, the comparison fails for every sample and nothing is
                           // drawn.
                           return std::hypot((sampleX - x) / radiusX, (sampleY - y) / radiusY) <= 1;
                       });
}

VoShapeRasterizer& VoShapeRasterizer::Lens(double x, double y, double halfWidth, double halfHeight) {
    // Follows from a circle that passes through the tips, halfWidth from the middle, and has its
    // highest point at halfHeight. For 3 and 1, the radius is 10 / 2 = 5 and the offset 4; the tip
    // is then hypot(3, 4) = 5 from both centers.
    const double radius = (halfWidth * halfWidth + halfHeight * halfHeight) / (2 * halfHeight);
    const double centerOffset = radius - halfHeight;
    return FillSamples(x - halfWidth, y - halfHeight, x + halfWidth, y + halfHeight,
                       [=](double sampleX, double sampleY) {
                           return std::hypot(sampleX - x, sampleY - y - centerOffset) <= radius &&
                                  std::hypot(sampleX - x, sampleY - y + centerOffset) <= radius;
                       });
}

VoShapeRasterizer& VoShapeRasterizer::Polygon(std::initializer_list<VoPointPrecise> points) {
    const std::span corners(points.begin(), points.size());
    const auto isInside = [=](double x, double y) {
        // Bits 0 and 1 stand for the two sides of an edge. A point inside the polygon is on the same side of
        // all edges.
        int sides = 0;
        for (std::size_t i = 0; i < corners.size(); ++i) {
            // The remainder connects the last corner with the first one and closes the outline.
            const VoPointPrecise a = corners[i], b = corners[(i + 1) % corners.size()];
            sides |= (b.x - a.x) * (y - a.y) - (b.y - a.y) * (x - a.x) > 0 ? 1 : 2;
        }
        return sides != 3;
    };
    // The bounds are the whole bitmap in units, so the corners don't have to be searched for their
    // extremes.
    return FillSamples(0, 0, pixelSize_ / pixelsPerUnit_, pixelSize_ / pixelsPerUnit_, isInside);
}

VoShapeRasterizer& VoShapeRasterizer::Line(std::span<const VoPointPrecise> points, double thickness) {
    const double radius = thickness / 2;
    // Each segment is drawn with round ends, which overlap at the joints and fill the gaps there.
    // A single point has no segment and draws nothing.
    for (std::size_t i = 1; i < points.size(); ++i) {
        const VoPointPrecise a = points[i - 1], b = points[i], delta = {b.x - a.x, b.y - a.y};
        const double squaredLength = delta.x * delta.x + delta.y * delta.y;
        FillSamples(std::min(a.x, b.x) - radius, std::min(a.y, b.y) - radius, std::max(a.x, b.x) + radius,
                    std::max(a.y, b.y) + radius, [=](double x, double y) {
                        // Projects the place onto the segment. From (0, 0) to (4, 0), the place
                        // (1, 1) gives 4 / 16 = 0.25, so the nearest point is (1, 0) at a distance
                        // of 1. Equal neighboring points would divide by zero.
                        const double fraction =
                            std::clamp(((x - a.x) * delta.x + (y - a.y) * delta.y) / squaredLength, 0.0, 1.0);
                        return std::hypot(x - a.x - fraction * delta.x, y - a.y - fraction * delta.y) <=
                               radius;
                    });
    }
    return *this;
}

VoShapeRasterizer& VoShapeRasterizer::Arc(double x, double y, double radius, double startDegrees,
                                          double endDegrees, double thickness) {
    constexpr int kSegmentCount = 24;
    std::vector<VoPointPrecise> points;
    // Includes both ends, so 24 segments have 25 points. An arc of 90 degrees advances by 3.75
    // degrees per segment. The radius leads to the middle of the stroke, which extends by half the
    // thickness to either side.
    for (int i = 0; i <= kSegmentCount; ++i) {
        const double angle =
            (startDegrees + (endDegrees - startDegrees) * i / kSegmentCount) * std::numbers::pi / 180;
        points.push_back({x + radius * std::cos(angle), y + radius * std::sin(angle)});
    }
    return Line(points, thickness);
}

std::uint8_t VoShapeRasterizer::GetCoverage(int x, int y) const {
    int count = 0;
    for (int row = y * kOversampling; row < (y + 1) * kOversampling; ++row) {
        const auto first = samples_.begin() + (row * pixelSize_ + x) * kOversampling;
        count += static_cast<int>(std::count(first, first + kOversampling, 1));
    }
    // Multiplying before dividing keeps the fraction: half of the samples give 127, and all of
    // them exactly 255.
    return static_cast<std::uint8_t>(count * 255 / (kOversampling * kOversampling));
}

VoAlphaMask VoShapeRasterizer::CreateMask() const {
    VoAlphaMask mask(pixelSize_, pixelSize_);
    std::vector<VoAlphaMaskRun> runs;
    for (int y = 0; y < pixelSize_; ++y)
        for (int x = 0; x < pixelSize_; ++x) {
            const std::uint8_t coverage = GetCoverage(x, y);
            mask.SetCoverage(x, y, coverage);
            if (coverage != 0)
                runs.push_back({y, x, x});
        }
    mask.LimitDrawingToRuns(runs);
    return mask;
}

void VoShapeRasterizer::DrawOn(VoBitmap& bitmap, VoColor color) const {
    for (int y = 0; y < pixelSize_; ++y) {
        const auto row = bitmap.GetRow(y);
        for (int x = 0; x < pixelSize_; ++x) {
            // The opacity of the color reduces the coverage, so both act as one alpha value from
            // here on.
            const int coverage = VoScaleAlpha(GetCoverage(x, y), color.alpha);
            VoColor& pixel = row[x];
            const int alpha = coverage + pixel.alpha * (255 - coverage) / 255;
            // Shape and pixel are both fully transparent here, and mix would divide by zero.
            if (alpha == 0)
                continue;
            // Weights the colors by their part of the resulting opacity, because they aren't
            // premultiplied. Over a transparent pixel, alpha equals the coverage, so the
            // background has no weight. A coverage of 128 over an opaque pixel gives weights of
            // 128 and 127.
            const auto mix = [&](int foreground, int background) {
                return static_cast<std::uint8_t>((foreground * coverage + background * (alpha - coverage)) /
                                                 alpha);
            };
            pixel.red = mix(color.red, pixel.red);
            pixel.green = mix(color.green, pixel.green);
            pixel.blue = mix(color.blue, pixel.blue);
            pixel.alpha = static_cast<std::uint8_t>(alpha);
        }
    }
}

#pragma once

#include "graphics/alpha_mask.h"
#include "graphics/bitmap.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>
#include <numbers>
#include <span>
#include <vector>

/// A rasterizer for shapes in one color, for example for icons. Coordinates are in units of a square grid,
/// which can have any size in pixels.
///
/// The edges of boxes are aligned to whole pixels, so that they are sharp. All other edges are antialiased
/// with 8 x 8 samples for each pixel.
class VoShapeRasterizer {
public:
    VoShapeRasterizer(double gridSize, int pixelSize)
        : pixelSize_(pixelSize), pixelsPerUnit_(pixelSize / gridSize),
          samples_(static_cast<std::size_t>(pixelSize * pixelSize * kOversampling * kOversampling)) {}

    /// Cuts the following shapes out of the previous ones.
    VoShapeRasterizer& BeginSubtracting() { return SetFillValue(0); }
    /// Adds the following shapes to the previous ones. This is the initial mode.
    VoShapeRasterizer& BeginAdding() { return SetFillValue(1); }

    VoShapeRasterizer& Box(double left, double top, double right, double bottom, double cornerRadius = 0);
    VoShapeRasterizer& Disc(double x, double y, double radius) { return Ellipse(x, y, radius, radius); }
    VoShapeRasterizer& Ellipse(double x, double y, double radiusX, double radiusY);
    /// Draws a shape like an eye: the intersection of two circles, one above the other.
    VoShapeRasterizer& Lens(double x, double y, double halfWidth, double halfHeight);
    /// Draws a convex polygon.
    VoShapeRasterizer& Polygon(std::initializer_list<VoPointPrecise> points);
    /// Draws connected lines with round ends and joints.
    VoShapeRasterizer& Line(std::span<const VoPointPrecise> points, double thickness = 2);
    VoShapeRasterizer& Line(std::initializer_list<VoPointPrecise> points, double thickness = 2) {
        return Line(std::span(points.begin(), points.size()), thickness);
    }
    /// Draws a circular arc. Angles are clockwise, and 0 is on the right.
    VoShapeRasterizer& Arc(double x, double y, double radius, double startDegrees, double endDegrees,
                           double thickness = 2);

    std::uint8_t GetCoverage(int x, int y) const;
    VoAlphaMask CreateMask() const;
    /// Draws the shape on a bitmap of the same size.
    void DrawOn(VoBitmap& bitmap, VoColor color) const;

private:
    static constexpr int kOversampling = 8;

    VoShapeRasterizer& SetFillValue(std::uint8_t value) {
        fillValue_ = value;
        return *this;
    }
    /// Converts a range from grid units to whole pixels. Short ranges of equal length get the same number of
    /// pixels everywhere, so that thin lines have the same thickness.
    VoPoint SnapToPixels(double start, double end) const;
    /// Sets all samples in a rectangle of the grid for which `isInside(x, y)` returns true.
    template <class Inside>
    VoShapeRasterizer& FillSamples(double left, double top, double right, double bottom, Inside isInside) {
        const int end = pixelSize_ * kOversampling;
        const double sampleSize = 1 / (pixelsPerUnit_ * kOversampling);
        const auto toSampleIndex = [&](double position) {
            return std::clamp(static_cast<int>(position / sampleSize), 0, end);
        };
        for (int y = toSampleIndex(top); y < std::min(end, toSampleIndex(bottom) + 1); ++y)
            for (int x = toSampleIndex(left); x < std::min(end, toSampleIndex(right) + 1); ++x)
                if (isInside((x + 0.5) * sampleSize, (y + 0.5) * sampleSize))
                    samples_[y * end + x] = fillValue_;
        return *this;
    }

    int pixelSize_;
    double pixelsPerUnit_;
    std::uint8_t fillValue_ = 1;
    std::vector<std::uint8_t> samples_;
};

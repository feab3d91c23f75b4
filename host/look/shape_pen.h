#pragma once

#include "graphics/alpha_mask.h"
#include "graphics/bitmap.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>
#include <numbers>
#include <span>
#include <vector>

/// Draws shapes into a small picture of one colour, at any scale. Places are those of a square grid; straight
/// edges come to lie between pixels, so that they stay sharp. The pixels are sampled eight times as finely.
class VoShapePen {
public:
    VoShapePen(double gridSize, int pixelSize)
        : pixels_(pixelSize), scale_(pixelSize / gridSize),
          samples_(static_cast<std::size_t>(pixelSize * pixelSize * kFine * kFine)) {}

    /// What is drawn from now on is cut out of what is there, or added again.
    VoShapePen& Cut() { return SetValue(0); }
    VoShapePen& Add() { return SetValue(1); }

    VoShapePen& Box(double left, double top, double right, double bottom, double radius = 0);
    VoShapePen& Disc(double x, double y, double radius) { return Ellipse(x, y, radius, radius); }
    VoShapePen& Ellipse(double x, double y, double radiusX, double radiusY);
    /// Where two circles overlap, one above the other.
    VoShapePen& Lens(double x, double y, double halfWidth, double halfHeight);
    /// Of convex corners only.
    VoShapePen& Polygon(std::initializer_list<VoPointPrecise> points);
    /// With round ends and joints.
    VoShapePen& Line(std::span<const VoPointPrecise> points, double thickness = 2);
    VoShapePen& Line(std::initializer_list<VoPointPrecise> points, double thickness = 2) {
        return Line(std::span(points.begin(), points.size()), thickness);
    }
    /// Degrees run clockwise from the right.
    VoShapePen& Arc(double x, double y, double radius, double from, double to, double thickness = 2);

    std::uint8_t GetCoverage(int x, int y) const;
    VoAlphaMask MakeMask() const;
    /// Lays the shape over a picture of its size.
    void DrawOn(VoBitmap& picture, VoColor color) const;

private:
    static constexpr int kFine = 8;

    VoShapePen& SetValue(std::uint8_t value) {
        value_ = value;
        return *this;
    }
    /// Places a length of the grid between pixels; what is thin has the same thickness everywhere.
    VoPoint Snap(double first, double last) const;
    /// Asks for every sample in a part of the grid whether it lies inside.
    template <class Inside>
    VoShapePen& Paint(double left, double top, double right, double bottom, Inside isInside) {
        const int end = pixels_ * kFine;
        const double step = 1 / (scale_ * kFine);
        const auto first = [&](double place) { return std::clamp(static_cast<int>(place / step), 0, end); };
        for (int y = first(top); y < std::min(end, first(bottom) + 1); ++y)
            for (int x = first(left); x < std::min(end, first(right) + 1); ++x)
                if (isInside((x + 0.5) * step, (y + 0.5) * step))
                    samples_[y * end + x] = value_;
        return *this;
    }

    int pixels_;
    double scale_;
    std::uint8_t value_ = 1;
    std::vector<std::uint8_t> samples_;
};

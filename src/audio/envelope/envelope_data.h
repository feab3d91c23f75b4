#pragma once

#include "audio/envelope/envelope_types.h"
#include "core/memory/memory_hooks.h"

#include <cstdint>

class VoXMLItem;

enum VoEnvelopePointFlags : std::uint8_t {
    kVoPointFixedX = 1,
    kVoPointFixedY = 2,
    kVoPointLockSides = 4,    ///< `smoothX1` applies to both sides of the corner
    kVoPointProportional = 8, ///< the smoothing extends equally far to both sides
    kVoPointSelected = 16,
};

struct VoEnvelopePoint {
    double x = 0.0;
    double y = 0.0;
    std::uint8_t flags = kVoPointLockSides | kVoPointProportional;
    // The curvature of the curve to the next point, from -1 to 1. 0 gives a straight line. Only the type
    // "Free 1" uses `cx`: its curve bends towards a point that `cx` moves horizontally and `c` vertically.
    double cx = 0.0;
    double c = 0.0;
    // How far the smoothing of the corner extends on each side: from 0 (not at all) to 1 (halfway to the
    // neighboring point).
    double smoothX1 = 0.0; ///< left side
    double smoothX2 = 0.0; ///< right side
    VoEnvelopeType type = VoEnvelopeType::kMode2;
    VoEnvelopeSmoothingType smoothingType = VoEnvelopeSmoothingType::kMode1;

    friend bool operator==(const VoEnvelopePoint&, const VoEnvelopePoint&) = default;
};

/// A curve that the user draws. Instruments use it as a volume envelope, and effects as a transfer function.
/// `VoEnvelopeComputer` computes its values.
///
/// The points must be sorted by x, which `Normalize` ensures. While one thread changes the curve, no other
/// thread may read it.
struct VoEnvelopeData {
    struct Span {
        double left;
        double right;
    };

    VoVector<VoEnvelopePoint> points = {};
    double xMin = 0.0;
    double xMax = 1.0;
    double yMin = 0.0;
    double yMax = 1.0;

    /// Adds a point at each end of the x range. In editors, these points can only be moved vertically.
    void AddEndPoints(double firstY, double lastY);
    /// Multiplies the x range, and the x of all points, by `factor`.
    void ScaleX(double factor);
    void ScaleY(double factor);
    /// Clamps the points to the ranges and sorts them by x. If two neighboring points have the same x or are
    /// in the wrong order, moves the first point to just before the second one.
    void Normalize();
    void SortPoints();
    /// If the curve ends with several points at 0, makes it constant between them. Otherwise a smooth curve
    /// would fall below 0 after the first of these points. A rounded corner at this point would then lead
    /// below 0, so the volume would reach 0 too early.
    void FlattenSilentEnd();

    /// Returns the value at `x`. For many values, create a `VoEnvelopeComputer`, which is faster.
    double ValueAt(double x) const;
    /// Returns the index of the last point at or before `x`. Returns -1 before the first point. At and after
    /// the last point, returns the number of points.
    int FindPointBefore(double x) const;
    /// Returns the largest range that the smoothing of a corner can cover: halfway to both neighbors.
    Span GetPointSpan(int index) const;
    /// Returns the range that the smoothing of a corner covers.
    Span GetSmoothingArea(int index) const;

    /// Replaces the "Point" elements in `item` by the current points. Doesn't save the ranges.
    void Save(VoXMLItem& item) const;
    void Load(const VoXMLItem& item);

    friend bool operator==(const VoEnvelopeData&, const VoEnvelopeData&) = default;
};

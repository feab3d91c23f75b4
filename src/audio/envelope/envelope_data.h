#pragma once

#include "audio/envelope/envelope_types.h"
#include "core/memory/memory_hooks.h"

#include <cstdint>

class VoXMLItem;

enum VoEnvelopePointFlags : std::uint8_t {
    kVoPointFixedX = 1,
    kVoPointFixedY = 2,
    kVoPointLockSides = 4,    ///< both sides of the corner are smoothed as the left one says
    kVoPointProportional = 8, ///< the smoothing reaches equally far on both sides
    kVoPointSelected = 16,
};

struct VoEnvelopePoint {
    double x = 0.0;
    double y = 0.0;
    std::uint8_t flags = kVoPointLockSides | kVoPointProportional;
    // How the curve to the next point bends, each from -1 to 1, with 0 for straight. Only "Free 1" uses cx.
    double cx = 0.0;
    double c = 0.0;
    // How much of the way to the middle between this point and its neighbour is rounded, from 0 to 1.
    double smoothX1 = 0.0; ///< to the left
    double smoothX2 = 0.0; ///< to the right
    VoEnvelopeType type = VoEnvelopeType::kMode2;
    VoEnvelopeSmoothingType smoothingType = VoEnvelopeSmoothingType::kMode1;

    friend bool operator==(const VoEnvelopePoint&, const VoEnvelopePoint&) = default;
};

/// A drawn curve: what instruments play as volume over time, effects use as a transfer function, and editors
/// edit. `VoEnvelopeComputer` turns it into values.
///
/// The owner keeps the points in ascending x, which `Normalize` sees to, and changes apart from reads.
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

    /// Adds a point at either end of the x range that editors don't move sideways.
    void AddEndPoints(double firstY, double lastY);
    /// Stretches the points and the range.
    void ScaleX(double factor);
    void ScaleY(double factor);
    /// Limits the points to the ranges and puts them in order. Points never share an x: of two, the first
    /// moves a little to the left.
    void Normalize();
    void SortPoints();
    /// Keeps a volume at 0 from where all further points are 0. Smooth segments would go on falling there, and a
    /// rounded corner before them would end too early.
    void EndInSilence();

    /// For single values; many of them come faster from one `VoEnvelopeComputer`.
    double ValueAt(double x) const;
    /// The index of the last point at or before `x`: -1 before the first point, the number of points after
    /// the last.
    int FindPointBefore(double x) const;
    /// How far the smoothing of a corner may reach: halfway to the neighbours.
    Span GetPointSpan(int index) const;
    /// How far it does reach.
    Span GetSmoothingArea(int index) const;

    /// Writes the points as "Point" children in place of those that the element has. The ranges are the
    /// owner's business.
    void Save(VoXMLItem& item) const;
    void Load(const VoXMLItem& item);

    friend bool operator==(const VoEnvelopeData&, const VoEnvelopeData&) = default;
};

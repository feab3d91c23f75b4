#pragma once

#include "audio/envelope/envelope_computer.h"
#include "audio/envelope/envelope_types.h"
#include "gui/editors/graph.h"

/// Describes how the user can bend a segment of an envelope by dragging its curvature handle.
struct VoCurvatureTraits {
    bool isAdjustableX;
    bool isAdjustableY;
    /// If true, the handle is in the middle of the curve, and the user drags it up or down to change the
    /// curvature. If false, the position of the handle between the ends of the segment determines the
    /// curvature.
    bool isHandleOnCurve;
    const char* description;

    bool HasHandle() const { return isAdjustableX || isAdjustableY; }
    /// Returns whether the segment that begins at `point` is bent.
    bool HasCurvature(const VoEnvelopePoint& point) const;
};
const VoCurvatureTraits& VoGetCurvatureTraits(VoEnvelopeType type);

/// Converts between the values of an envelope and the pixels of a graph editor. Finds the positions of points
/// and handles, and the point or handle under the mouse. A segment has the index of the point at which it
/// begins. The `HitTest…` functions return an index, or -1 if nothing is found.
class VoEnvelopeView {
public:
    /// `curve` must be computed from `data`. `scale` is the scale factor of the screen, which also enlarges
    /// points and handles.
    VoEnvelopeView(const VoEnvelopeData& data, const VoEnvelopeComputer& curve, const VoGraphAxis& xAxis,
                   const VoGraphAxis& yAxis, double scale)
        : data_(data), curve_(curve), xAxis_(xAxis), yAxis_(yAxis), scale_(scale) {}

    int ScalePixels(int pixels) const { return static_cast<int>(pixels * scale_); }
    VoPointPrecise ToPixel(double x, double y) const { return {xAxis_.ToPixel(x), yAxis_.ToPixel(y)}; }
    VoPointPrecise ToValue(VoPoint pixel) const { return {xAxis_.ToValue(pixel.x), yAxis_.ToValue(pixel.y)}; }
    VoPointPrecise GetPointPixel(int index) const;
    /// Returns whether a segment has a curvature handle. A segment that is narrower than a pixel has no
    /// handle, because the handle could cover the points at its ends.
    bool HasCurvatureHandle(int segment) const;
    VoPointPrecise GetCurvatureHandlePixel(int segment) const;
    struct SmoothingBar {
        double left;
        double right;
    };
    /// Returns the ends of the bar that shows how far the corner at a point is smoothed. The bar has a
    /// minimal length, so that the user can always drag its ends.
    SmoothingBar GetSmoothingBar(int point) const;

    int HitTestPoint(VoPoint pixel) const;
    /// Returns the segment whose curvature handle is at `pixel`.
    int HitTestCurvatureHandle(VoPoint pixel) const;
    /// Returns the point whose smoothing bar is at `pixel`.
    int HitTestSmoothingBar(VoPoint pixel) const;
    /// Returns the segment whose line passes through `pixel`.
    int HitTestLine(VoPoint pixel) const;

private:
    const VoEnvelopePoint& GetPoint(int index) const { return data_.points[index]; }
    int GetPointCount() const { return static_cast<int>(data_.points.size()); }

    const VoEnvelopeData& data_;
    const VoEnvelopeComputer& curve_;
    VoGraphAxis xAxis_;
    VoGraphAxis yAxis_;
    double scale_;
};

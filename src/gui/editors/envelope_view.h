#pragma once

#include "audio/envelope/envelope_computer.h"
#include "audio/envelope/envelope_types.h"
#include "gui/editors/graph.h"

/// How a person may bend a segment of an envelope, by the handle that it has.
struct VoCurvatureKind {
    bool movesX;
    bool movesY;
    bool isOnCurve; ///< in the middle of the segment; else the handle lies where the curvature says
    const char* description;

    bool HasHandle() const { return movesX || movesY; }
    /// Whether it bends at all.
    bool IsBent(const VoEnvelopePoint& point) const;
};
const VoCurvatureKind& VoGetCurvatureKind(VoEnvelopeType type);

/// An envelope on the pixels of a graph editor: where its points and handles lie, and what is under the mouse.
/// What isn't found is -1.
class VoEnvelopeView {
public:
    /// `curve` is made of the data. What a person takes hold of grows with the scale of the screen.
    VoEnvelopeView(const VoEnvelopeData& data, const VoEnvelopeComputer& curve, const VoGraphAxis& x,
                   const VoGraphAxis& y, double scale)
        : data_(data), curve_(curve), x_(x), y_(y), scale_(scale) {}

    int Scale(int pixels) const { return static_cast<int>(pixels * scale_); }
    VoPointPrecise ToPixel(double x, double y) const { return {x_.ToPixel(x), y_.ToPixel(y)}; }
    VoPointPrecise ToValue(VoPoint pixel) const { return {x_.ToValue(pixel.x), y_.ToValue(pixel.y)}; }
    VoPointPrecise GetPoint(int index) const;
    /// Of the segment that begins at a point.
    /// A jump, which is narrower than a pixel, has none: it would hide the point.
    bool HasHandle(int segment) const;
    VoPointPrecise GetHandle(int segment) const;
    struct Bar {
        double left;
        double right;
    };
    /// The columns in which a point's corner is smoothed. There is always something to take hold of.
    Bar GetSmoothingBar(int point) const;

    int FindPoint(VoPoint pixel) const;
    /// Answers the segment.
    int FindHandle(VoPoint pixel) const;
    /// Answers the point.
    int FindSmoothingBar(VoPoint pixel) const;
    /// The segment whose curve passes there.
    int FindSegment(VoPoint pixel) const;

private:
    const VoEnvelopePoint& At(int index) const { return data_.points[index]; }
    int GetCount() const { return static_cast<int>(data_.points.size()); }

    const VoEnvelopeData& data_;
    const VoEnvelopeComputer& curve_;
    VoGraphAxis x_;
    VoGraphAxis y_;
    double scale_;
};

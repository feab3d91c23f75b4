#pragma once

#include "audio/envelope/envelope_curve.h"
#include "audio/envelope/envelope_data.h"

/// The curve of an envelope, prepared for fast evaluation. Call `Build` again when the data has changed.
/// Several threads may read the same object.
///
/// Smooth curves may overshoot the y range. Their values are clamped to the range, as in the editors.
class VoEnvelopeComputer {
public:
    explicit VoEnvelopeComputer(const VoEnvelopeData& data = {}) { Build(data); }

    /// Computes the curve from the points of the envelope. If a point has an invalid type, throws "Invalid
    /// control point type." and keeps the old curve.
    void Build(const VoEnvelopeData& data);

    /// Returns the value at `x`. Before the first point, the value is that of the first point. After the last
    /// point, it is that of the last point. Without any points, the value is the middle of the y range.
    double ValueAt(double x) const;
    /// Writes the values at x, x + step, x + 2 * step and so on. `step` must be greater than 0.
    template <class Number>
    void Fill(Number* out, int count, double x, double step) const;
    /// Replaces each position by the value of the envelope at this position. This is fastest if consecutive
    /// positions are in the same segment.
    void ConvertPositionsToValues(double* positions, int count) const;
    /// Returns the x from which the curve stays 0, so that a sound can end there. Returns infinity if the
    /// last point isn't 0, or if there are fewer than two points.
    ///
    /// Call `VoEnvelopeData::FlattenSilentEnd` before `Build`. Otherwise the result may be wrong, because
    /// only the points are checked, not the curve between them.
    double GetSilentFrom() const { return silentFrom_; }

private:
    const VoEnvelopeSegment& FindSegment(double x) const;
    /// Clamps the values of a smooth segment to the y range.
    template <class Number>
    void ClampToRange(const VoEnvelopeSegment& segment, Number* values, int count) const;

    VoVector<VoEnvelopeSegment> segments_; ///< never empty; the last segment has no end
    double minimum_, maximum_;
    double silentFrom_;
};

extern template void VoEnvelopeComputer::Fill(float* out, int count, double x, double step) const;
extern template void VoEnvelopeComputer::Fill(double* out, int count, double x, double step) const;

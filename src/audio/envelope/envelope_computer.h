#pragma once

#include "audio/envelope/envelope_curve.h"
#include "audio/envelope/envelope_data.h"

/// An envelope compiled for playing: a value costs a few multiplications. Where a smooth curve swings out of the y
/// range, it is held at the edge, as editors cut it off there. It is a snapshot; later changes of the data need a new
/// build. Reading changes nothing, so several threads may share one.
class VoEnvelopeComputer {
public:
    explicit VoEnvelopeComputer(const VoEnvelopeData& data = {}) { Build(data); }

    /// On failure ("Invalid control point type.") the old curve stays.
    void Build(const VoEnvelopeData& data);

    /// Before the first point the envelope keeps that point's value, and after the last one the last one's.
    /// Without points it is the middle of the y range.
    double ValueAt(double x) const;
    /// Writes the values at x, x + step, x + 2 * step and so on; `step` has to be above 0.
    template <class Number>
    void Fill(Number* out, int count, double x, double step) const;
    /// Replaces places by the values there, fastest where neighbours lie in the same segment.
    void Read(double* places, int count) const;
    /// The x from which all points are 0, where sounds end; infinite when the last point isn't.
    double GetSilentFrom() const { return silentFrom_; }

private:
    const VoEnvelopeSegment& FindSegment(double x) const;
    /// Keeps the values of a segment within the range.
    template <class Number>
    void Hold(const VoEnvelopeSegment& segment, Number* values, int count) const;

    VoVector<VoEnvelopeSegment> segments_; ///< at least one, the last one without an end
    double lowest_, highest_;
    double silentFrom_;
};

extern template void VoEnvelopeComputer::Fill(float* out, int count, double x, double step) const;
extern template void VoEnvelopeComputer::Fill(double* out, int count, double x, double step) const;

#pragma once

#include "audio/envelope/envelope_data.h"

#include <initializer_list>

/// A curve that the user draws for an effect. It is saved in the "graph" element of the settings.
class VoDrawnCurve {
public:
    /// Creates an initial curve with points at the heights `yValues`, which are evenly distributed over the x
    /// range. In editors, the first and the last point can only be moved vertically.
    VoDrawnCurve(const VoEnvelopeData& ranges, std::initializer_list<double> yValues);

    const VoEnvelopeData& GetData() const { return data_; }
    void SetData(const VoEnvelopeData& data) { data_ = data; }
    bool IsInitial() const { return data_ == initial_; }

    void Save(VoXMLItem& settings) const;
    /// Loads the curve. If the settings contain fewer than two points, restores the initial curve.
    void Load(const VoXMLItem& settings);

private:
    VoEnvelopeData initial_;
    VoEnvelopeData data_;
};

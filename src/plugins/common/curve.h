#pragma once

#include "audio/envelope/envelope_data.h"

#include <initializer_list>

/// A curve that the user draws for an effect, in the "graph" element of its settings.
class VoDrawnCurve {
public:
    /// Starts with points of these heights, evenly over the x range. Editors don't move the outer ones
    /// sideways.
    VoDrawnCurve(const VoEnvelopeData& ranges, std::initializer_list<double> heights);

    const VoEnvelopeData& GetData() const { return data_; }
    void SetData(const VoEnvelopeData& data) { data_ = data; }

    void Save(VoXMLItem& settings) const;
    /// Settings with fewer than two points bring the initial curve back.
    void Load(const VoXMLItem& settings);

private:
    VoEnvelopeData initial_;
    VoEnvelopeData data_;
};

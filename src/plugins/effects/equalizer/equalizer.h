#pragma once

#include "audio/dsp/biquad_filter.h"
#include "audio/dsp/changing_filters.h"

#include <array>

/// One band as the user sets it.
struct VoEqualizerBand {
    /// 0.05 is the widest band, 20 the narrowest.
    double GetQ() const;
    void SetQ(double q);

    double pitch = 3.0; ///< decimal logarithm of the frequency in Hz
    double gain = 0.0;  ///< dB
    double width = 0.0; ///< 0 to 1, as far as the ends of the band are from its point in the panel
    VoFilterType type = VoFilterType::kPeak;
    bool isEnabled = true;
};

using VoEqualizerBands = std::array<VoEqualizerBand, 6>;

/// Filters sound by one band after the other.
class VoEqualizer {
public:
    using Filters = VoChangingFilters<VoBiquadFilter, std::tuple_size_v<VoEqualizerBands>>::Filters;

    static Filters Design(const VoEqualizerBands& bands, double sampleRate);
    void SetFilters(const Filters& filters) { filters_.Set(filters); }

    void Process(const VoChannels& input, VoChannels output);

private:
    VoChangingFilters<VoBiquadFilter, std::tuple_size_v<VoEqualizerBands>> filters_;
};

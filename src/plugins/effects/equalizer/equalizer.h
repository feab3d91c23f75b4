#pragma once

#include "audio/dsp/biquad_filter.h"
#include "audio/dsp/changing_filters.h"
#include "audio/dsp/filter_type.h"

#include <array>

/// One band as the user sets it.
struct VoEqualizerBand {
    // As far as the panel goes: 20 Hz and 20 kHz, and dB.
    static constexpr double kLowestPitch = 1.3010299956639813, kHighestPitch = 4.3010299956639813;
    static constexpr double kHighestGain = 24.0;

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

/// Only the fourth is on. The others stand ready above and below the line.
VoEqualizerBands VoMakeInitialBands();

/// Filters sound by one band after the other.
class VoEqualizer {
public:
    using Filters = VoChangingFilters<VoBiquadFilter, std::tuple_size_v<VoEqualizerBands>>::Filters;

    static Filters Design(const VoEqualizerBands& bands, double sampleRate);
    void SetFilters(const Filters& filters) { filters_.Set(filters); }
    /// Goes on from silence, at that rate.
    void Clear(int sampleRate) { filters_.Clear(sampleRate); }

    void Process(const VoChannels& input, VoChannels output);

private:
    VoChangingFilters<VoBiquadFilter, std::tuple_size_v<VoEqualizerBands>> filters_;
};

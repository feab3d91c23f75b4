#pragma once

#include "audio/dsp/biquad_filter.h"
#include "audio/dsp/crossfading_filter_chain.h"
#include "audio/dsp/filter_type.h"

#include <array>

struct VoEqualizerBand {
    // The ranges of the controls in the panel: 20 Hz to 20 kHz, and -24 dB to 24 dB.
    static constexpr double kMinLogFrequency = 1.3010299956639813, kMaxLogFrequency = 4.3010299956639813;
    static constexpr double kMaxGain = 24.0;

    /// Returns the Q factor, from 0.05 for the widest band to 20 for the narrowest.
    double GetQ() const;
    void SetQ(double q);

    double logFrequency = 3.0; ///< base-10 logarithm of the frequency in Hz
    double gain = 0.0;         ///< dB
    double width = 0.0;        ///< from 0 (narrowest) to 1 (widest)
    VoFilterType type = VoFilterType::kPeak;
    bool isEnabled = true;
};

using VoEqualizerBands = std::array<VoEqualizerBand, 6>;

/// Returns the bands of a new equalizer. Only the fourth band is enabled. The other bands already have a
/// gain, which applies when the user enables them.
VoEqualizerBands VoGetInitialBands();

/// A parametric equalizer, which applies the filters of all enabled bands.
class VoEqualizer {
public:
    using Filters = VoCrossfadingFilterChain<VoBiquadFilter, std::tuple_size_v<VoEqualizerBands>>::Filters;

    static Filters DesignFilters(const VoEqualizerBands& bands, double sampleRate);
    void SetFilters(const Filters& filters) { filters_.SetFilters(filters); }
    /// Resets the filter states. `sampleRate` is in Hz.
    void Clear(int sampleRate) { filters_.Reset(sampleRate); }

    void Process(const VoChannels& input, VoChannels output);

private:
    VoCrossfadingFilterChain<VoBiquadFilter, std::tuple_size_v<VoEqualizerBands>> filters_;
};

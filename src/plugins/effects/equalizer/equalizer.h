#pragma once

#include "audio/dsp/biquad_filter.h"
#include "audio/dsp/channels.h"

#include <array>
#include <vector>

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

/// Filters sound in as many stages as bands are enabled, one after the other.
class VoEqualizer {
public:
    using Stages = std::vector<VoBiquadFilter>;

    static Stages Design(const VoEqualizerBands& bands, double sampleRate);
    /// What rings in a stage rings on in the new one at its place. At most as many as there are bands.
    void ExchangeStages(Stages& stages) { stages_.swap(stages); }

    void Process(const VoChannels& input, VoChannels output);

private:
    Stages stages_;
    VoBiquadFilter::State states_[std::tuple_size_v<VoEqualizerBands>][kVoMaxChannels];
};

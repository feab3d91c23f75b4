#include "plugins/effects/equalizer/equalizer.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double kNarrowestQ = 20.0, kWidestQ = 0.05;

} // namespace

double VoEqualizerBand::GetQ() const {
    return std::lerp(kNarrowestQ, kWidestQ, std::pow(width, 0.25));
}

void VoEqualizerBand::SetQ(double q) {
    width = std::pow((kNarrowestQ - std::clamp(q, kWidestQ, kNarrowestQ)) / (kNarrowestQ - kWidestQ), 4.0);
}

VoEqualizerBands VoMakeInitialBands() {
    VoEqualizerBands bands;
    for (std::size_t i = 0; i < bands.size(); ++i) {
        bands[i].pitch = std::lerp(VoEqualizerBand::kLowestPitch, VoEqualizerBand::kHighestPitch,
                                   static_cast<double>(i + 1) / 8.0);
        bands[i].gain = i == 3 ? 0.0 : i % 2 == 0 ? 6.0 : -6.0;
        bands[i].SetQ(0.6);
        bands[i].isEnabled = i == 3;
    }
    return bands;
}

VoEqualizer::Filters VoEqualizer::Design(const VoEqualizerBands& bands, double sampleRate) {
    Filters filters;
    for (std::size_t i = 0; i < bands.size(); ++i)
        if (const VoEqualizerBand& band = bands[i]; band.isEnabled)
            filters[i].emplace().Design(band.type, band.gain, std::pow(10.0, band.pitch), sampleRate,
                                        band.GetQ());
    return filters;
}

void VoEqualizer::Process(const VoChannels& input, VoChannels output) {
    input.CopyTo(0, input.GetLength(), output, 0);
    filters_.Process(output);
}

/*
 * Turns band settings into filters and runs audio through them. DesignFilters is static and
 * touches no equalizer, so a caller can do the costly part first and hand over the finished result
 * with SetFilters. Process then applies the filters to its output buffer.
 */
#include "plugins/effects/equalizer/equalizer.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double kMaxQ = 20.0, kMinQ = 0.05;

} // namespace

double VoEqualizerBand::GetQ() const {
    return std::lerp(kMaxQ, kMinQ, std::pow(width, 0.25));
}

// Inverts GetQ. The clamp keeps the base of the power between 0 and 1: a Q of 0.6 gives (19.4 /
// 19.95)^4, a width of about 0.894, from which GetQ gets 0.6 again.
void VoEqualizerBand::SetQ(double q) {
    width = std::pow((kMaxQ - std::clamp(q, kMinQ, kMaxQ)) / (kMaxQ - kMinQ), 4.0);
}

VoEqualizerBands VoGetInitialBands() {
    VoEqualizerBands bands;
    for (std::size_t i = 0; i < bands.size(); ++i) {
        // Spaces the bands evenly on the logarithmic scale, in eighths of the range: the first is
        // at about 47 Hz, the fourth at 632 Hz and the sixth at 3557 Hz.
        bands[i].logFrequency =
            std::lerp(VoEqualizerBand::kMinLogFrequency, VoEqualizerBand::kMaxLogFrequency,
                      static_cast<double>(i + 1) / 8.0);
        bands[i].gain = i == 3 ? 0.0 : i % 2 == 0 ? 6.0 : -6.0;
        bands[i].SetQ(0.6);
        bands[i].isEnabled = i == 3;
    }
    return bands;
}

VoEqualizer::Filters VoEqualizer::DesignFilters(const VoEqualizerBands& bands, double sampleRate) {
    // A disabled band leaves its slot empty, so a filter has the same index as its band.
    Filters filters;
    for (std::size_t i = 0; i < bands.size(); ++i)
        if (const VoEqualizerBand& band = bands[i]; band.isEnabled)
            filters[i].emplace().Design(band.type, band.gain, std::pow(10.0, band.logFrequency), sampleRate,
                                        band.GetQ());
    return filters;
}

void VoEqualizer::Process(const VoChannels& input, VoChannels output) {
    // The filter chain works in place, so the input has to be in the output buffer first.
    input.CopyTo(0, input.GetLength(), output, 0);
    filters_.Process(output);
}

/*
 * Turns the drawn curve into one factor for each value of a spectrum, by which the FFT processor's
 * callback multiplies the audio. The callback reads `gains_` directly, so UpdateParameters or
 * SetFormat must have filled it before audio is processed. Both compute a complete new table first
 * and then swap it in.
 */
#include "plugins/effects/graphical_equalizer/graphical_equalizer_plugin.h"

#include "audio/envelope/envelope_computer.h"
#include "plugins/common/plugin_entry.h"
#include "plugins/common/shared_parameters.h"

#include <algorithm>
#include <cmath>

namespace {

// The values are indices into `kParameters`, so both must have the same order. The assertion below
// checks only the count.
enum Parameter { kDepth, kParameterCount };

constexpr VoParameterSpec kParameters[] = {
    VoDepthParameter("depth", 1.0),
};
static_assert(std::size(kParameters) == kParameterCount);

} // namespace

VoGraphicalEqualizerAudioEffectPlugin::VoGraphicalEqualizerAudioEffectPlugin()
    : VoCurvePlugin(kParameters, {{.xMin = 1.0, .xMax = std::log10(20000.0), .yMax = 2.0}, {1.0, 1.0}}) {}

std::vector<float> VoGraphicalEqualizerAudioEffectPlugin::ComputeGains() const {
    const VoEnvelopeComputer response(GetCurve());
    const double depth = GetParameter(kDepth).GetClampedReal();
    std::vector<float> gains;
    for (int i = 0; i < kFrameSize; ++i) {
        // The spectrum contains two values for each bin: the real and the imaginary part. So the frequency
        // rises by half a bin per value.
        const double frequency = static_cast<double>(i) * GetSampleRate() / (2 * kFrameSize);
        // The lower limit of 1 Hz avoids the logarithm of 0 for the first value. Depth is applied
        // before squaring: a curve value of 2 at depth 0.5 gives 1.5, so a gain of 2.25, while
        // depth 0 gives 1 everywhere.
        const double gain = std::lerp(1.0, response.ValueAt(std::log10(std::max(1.0, frequency))), depth);
        gains.push_back(static_cast<float>(gain * gain));
    }
    return gains;
}

void VoGraphicalEqualizerAudioEffectPlugin::UpdateParameters() {
    std::vector<float> gains = ComputeGains();
    // Only the swap needs the lock. The old table is freed after the unlock, because `gains` was
    // declared before `lock`.
    const VoScopedLock lock(GetPluginLock());
    gains_.swap(gains);
}

void VoGraphicalEqualizerAudioEffectPlugin::SetFormat() {
    // The frequency of each value depends on the sample rate, so a new format needs new gains even
    // if the curve is the same.
    std::vector<float> gains = ComputeGains();
    processor_.SetFormat(GetChannelCount());
    gains_.swap(gains);
}

VO_PLUGIN_ENTRY(GraphicalEqualizer, AudioEffect)

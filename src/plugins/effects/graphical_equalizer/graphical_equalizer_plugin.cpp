#include "audio/dsp/fft_crossfade_processor.h"
#include "audio/dsp/vector_ops.h"
#include "audio/envelope/envelope_computer.h"
#include "plugins/common/curve_plugin.h"
#include "plugins/common/entry.h"
#include "plugins/common/shared_parameters.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace {

enum Parameter { kDepth };

constexpr VoParameterSpec kParameters[] = {
    VoDepthParameter("depth", 1.0),
};

constexpr int kFrameSize = 4096;

/// Gives the sound a drawn frequency response. The curve holds square roots of gains over decimal logarithms
/// of frequencies.
class VoGraphicalEqualizerAudioEffectPlugin final : public VoCurvePlugin {
public:
    VoGraphicalEqualizerAudioEffectPlugin()
        : VoCurvePlugin(kParameters, 1,
                        {{.xMin = 1.0, .xMax = std::log10(20000.0), .yMax = 2.0}, {1.0, 1.0}}) {}

    void UpdateParameters() override {
        const VoEnvelopeComputer response(GetCurve());
        const double depth = GetParameter(kDepth).GetLimitedReal();
        std::vector<float> gains;
        for (int i = 0; i < kFrameSize; ++i) {
            // Real and imaginary parts take turns in the spectrum, so each value is half a bin from the next.
            const double frequency = static_cast<double>(i) * GetSampleRate() / (2 * kFrameSize);
            const double gain = std::lerp(1.0, response.ValueAt(std::log10(std::max(1.0, frequency))), depth);
            gains.push_back(static_cast<float>(gain * gain));
        }
        const VoScopedLock lock(GetLock());
        gains_.swap(gains);
    }

protected:
    void SetFormat() override {
        processor_.SetFormat(GetChannelCount());
        UpdateParameters();
    }

    void Process(const VoChannels& input, VoChannels output) override { processor_.Process(input, output); }
    bool IsSilent() const override { return processor_.IsSilent(); }
    int GetLatency() const override { return processor_.GetLatency(); }

private:
    std::vector<float> gains_; ///< of the values of a spectrum
    VoAudioFFTProcessorCrossFade processor_{kFrameSize, [this](int, float* spectrum, int size) {
                                                VoVectorMultiply(spectrum, spectrum, gains_.data(), size);
                                            }};
};

} // namespace

VO_PLUGIN_ENTRY(GraphicalEqualizer, AudioEffect)

#pragma once

#include "audio/dsp/fft_crossfade_processor.h"
#include "audio/dsp/vector_ops.h"
#include "plugins/common/curve_plugin.h"

#include <vector>

/// An effect whose frequency response the user draws. The curve maps the base-10 logarithm of the frequency
/// to the square root of the gain.
class VoGraphicalEqualizerAudioEffectPlugin final : public VoCurvePlugin {
public:
    VoGraphicalEqualizerAudioEffectPlugin();

    void UpdateParameters() override;

protected:
    void SetFormat() override;
    void Process(const VoChannels& input, VoChannels output) override { processor_.Process(input, output); }
    bool IsSilent() const override { return processor_.IsSilent(); }
    int GetLatency() const override { return processor_.GetLatency(); }

private:
    static constexpr int kFrameSize = 4096;

    std::vector<float> ComputeGains() const;

    std::vector<float> gains_; ///< gains for the real and imaginary parts of a spectrum
    VoAudioFFTProcessorCrossFade processor_{kFrameSize, [this](int, float* spectrum, int size) {
                                                VoVectorMultiply(spectrum, spectrum, gains_.data(), size);
                                            }};
};

#pragma once

#include "audio/dsp/fft_crossfade_processor.h"
#include "audio/dsp/vector_ops.h"
#include "plugins/common/curve_plugin.h"

#include <vector>

/// Gives the sound a drawn frequency response. The curve holds square roots of gains over decimal logarithms
/// of frequencies.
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

    std::vector<float> MakeGains() const;

    std::vector<float> gains_; ///< of the values of a spectrum
    VoAudioFFTProcessorCrossFade processor_{kFrameSize, [this](int, float* spectrum, int size) {
                                                VoVectorMultiply(spectrum, spectrum, gains_.data(), size);
                                            }};
};

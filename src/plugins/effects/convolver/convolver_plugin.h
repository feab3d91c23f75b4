#pragma once

#include "plugins/common/curve_plugin.h"
#include "plugins/effects/convolver/convolver.h"

/// An FIR filter whose coefficients the user draws as a curve. The right end of the curve is the coefficient
/// for the current sample, so the curve is the impulse response in reverse.
class VoConvolverAudioEffectPlugin final : public VoCurvePlugin {
public:
    VoConvolverAudioEffectPlugin();

    void UpdateParameters() override;
    /// Returns the length of the impulse response in samples. Any thread may call this function.
    int GetCoefficientCount() const;

protected:
    void Clear() override { convolver_.Clear(GetSampleRate()); }
    void Process(const VoChannels& input, VoChannels output) override;

private:
    VoConvolver convolver_;
    bool areCoefficientsNew_ = false; ///< true until the next block uses the new coefficients
};

#pragma once

#include "plugins/common/curve_plugin.h"
#include "plugins/effects/wave_shaper/wave_shaper.h"

/// Distorts the sound as the user draws it. Both axes of the curve are square roots of amplitudes.
class VoWaveShaperAudioEffectPlugin final : public VoCurvePlugin {
public:
    VoWaveShaperAudioEffectPlugin();

    void UpdateParameters() override;

protected:
    void Process(const VoChannels& input, VoChannels output) override;

private:
    VoWaveShaper shaper_{GetCurve()};
};

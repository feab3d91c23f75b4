#include "plugins/common/curve_plugin.h"
#include "plugins/common/entry.h"
#include "plugins/common/shared_parameters.h"
#include "plugins/effects/wave_shaper/wave_shaper.h"

namespace {

enum Parameter { kDepth };

constexpr VoParameterSpec kParameters[] = {
    VoDepthParameter("Depth", 0.5),
};

/// Distorts the sound as the user draws it. Both axes of the curve are square roots of amplitudes.
class VoWaveShaperAudioEffectPlugin final : public VoCurvePlugin {
public:
    VoWaveShaperAudioEffectPlugin() : VoCurvePlugin(kParameters, 1, {{}, {0.0, 1.0}}) {}

    void UpdateParameters() override {
        VoWaveShaper shaper(GetCurve());
        const VoScopedLock lock(GetLock());
        std::swap(shaper_, shaper);
    }

protected:
    void Process(const VoChannels& input, VoChannels output) override {
        shaper_.Process(input, output, GetParameter(kDepth).GetLimitedReal());
    }

private:
    VoWaveShaper shaper_{GetCurve()};
};

} // namespace

VO_PLUGIN_ENTRY(WaveShaper, AudioEffect)

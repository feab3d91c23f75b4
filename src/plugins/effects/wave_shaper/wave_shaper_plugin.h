#pragma once

#include "core/memory/shared_objects.h"
#include "plugins/common/curve_plugin.h"
#include "plugins/common/fading_settings.h"
#include "plugins/effects/wave_shaper/wave_shaper.h"

/// Distorts the sound as the user draws it. Both axes of the curve are square roots of amplitudes.
class VoWaveShaperAudioEffectPlugin final : public VoCurvePlugin {
public:
    VoWaveShaperAudioEffectPlugin();

    void UpdateParameters() override;

protected:
    void Clear() override { settings_.Clear(GetSampleRate()); }
    void Process(const VoChannels& input, VoChannels output) override;

private:
    struct Settings {
        bool operator==(const Settings&) const = default;

        std::shared_ptr<const VoWaveShaper> shaper;
        double depth = 0.0;
    };

    VoSharedObjects<VoWaveShaper> shapers_;
    std::shared_ptr<const VoWaveShaper> shaper_;
    VoFadingSettings<Settings> settings_;
};

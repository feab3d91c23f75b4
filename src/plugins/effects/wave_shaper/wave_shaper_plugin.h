#pragma once

#include "core/memory/release_pool.h"
#include "plugins/common/crossfading_settings.h"
#include "plugins/common/curve_plugin.h"
#include "plugins/effects/wave_shaper/wave_shaper.h"

/// An effect that distorts sound with a curve that the user draws. Both axes of the curve are square roots of
/// amplitudes.
class VoWaveShaperAudioEffectPlugin final : public VoCurvePlugin {
public:
    VoWaveShaperAudioEffectPlugin();

    void UpdateParameters() override;

protected:
    void Clear() override { settings_.Reset(GetSampleRate()); }
    void Process(const VoChannels& input, VoChannels output) override;

private:
    struct Settings {
        bool operator==(const Settings&) const = default;

        std::shared_ptr<const VoWaveShaper> shaper;
        double depth = 0.0;
    };

    VoReleasePool<VoWaveShaper> shapers_;
    std::shared_ptr<const VoWaveShaper> shaper_;
    VoCrossfadingSettings<Settings> settings_;
};

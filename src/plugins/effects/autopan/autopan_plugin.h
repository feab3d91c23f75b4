#pragma once

#include "plugins/common/fading_settings.h"
#include "plugins/common/modulation_plugin.h"
#include "plugins/effects/autopan/autopan.h"

/// Lets the sound wander between the sides.
class VoAutopanAudioEffectPlugin final : public VoModulationPlugin {
public:
    VoAutopanAudioEffectPlugin();

    void UpdateParameters() override;

protected:
    void Clear() override { settings_.Clear(GetSampleRate()); }
    void Process(const VoChannels& input, VoChannels output) override;
    void Skip(int frames) override {
        Clear();
        autopan_.phase.Advance(frames);
    }

private:
    struct Settings {
        bool operator==(const Settings&) const = default;

        double depth = 0.0;
        std::shared_ptr<const VoWave> wave;
    };

    VoAutopan autopan_;
    VoFadingSettings<Settings, VoAutopan> settings_;
};

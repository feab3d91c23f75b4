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
    void Clear() override { depth_.Clear(); }
    void Process(const VoChannels& input, VoChannels output) override;
    void Skip(int frames) override {
        depth_.Clear();
        autopan_.phase.Advance(frames);
    }

private:
    VoAutopan autopan_;
    VoFadingSettings<double, VoAutopan> depth_;
};

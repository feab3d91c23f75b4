/*
 * Declares the autopan plugin, which combines a panner that holds the running phase with an object
 * that crossfades between settings.
 */
#pragma once

#include "plugins/common/crossfading_settings.h"
#include "plugins/common/modulation_plugin.h"
#include "plugins/effects/autopan/autopan.h"

/// An effect that pans stereo sound from side to side.
class VoAutopanAudioEffectPlugin final : public VoModulationPlugin {
public:
    VoAutopanAudioEffectPlugin();

    void UpdateParameters() override;

protected:
    void Clear() override { settings_.Reset(GetSampleRate()); }
    void Process(const VoChannels& input, VoChannels output) override;
    // The phase still advances, so that the wave keeps running during skipped frames.
    void Skip(int frames) override {
        Clear();
        autopan_.phase.Advance(frames);
    }

private:
    struct Settings {
        // Waves are compared by pointer, so an identical wave in another object counts as a
        // change.
        bool operator==(const Settings&) const = default;

        double depth = 0.0;
        std::shared_ptr<const VoWavetable> wave;
    };

    VoAutopan autopan_;
    VoCrossfadingSettings<Settings, VoAutopan> settings_;
};

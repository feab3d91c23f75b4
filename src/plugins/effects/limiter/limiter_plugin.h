#pragma once

#include "audio/plugin/effect_plugin.h"
#include "core/memory/release_pool.h"
#include "plugins/common/crossfading_settings.h"
#include "plugins/effects/limiter/limiter.h"

#include <atomic>

/// An effect that limits peaks by distorting them.
class VoLimiterAudioEffectPlugin final : public VoAudioEffectPlugin {
public:
    VoLimiterAudioEffectPlugin();

    void UpdateParameters() override;
    void SaveSettings(VoXMLItem& settings) const override;
    void LoadSettings(const VoXMLItem& settings) override;

    // Functions for panels. Any thread may call them.

    VoLimiter CreateLimiter() const { return VoLimiter(GetThreshold(), GetShape()); }
    /// Returns the largest positive sample of the amplified input, smoothed for display. It is only updated
    /// while a panel is open.
    float GetInputLevel() const { return inputLevel_; }

protected:
    void Clear() override { settings_.Reset(GetSampleRate()); }
    void Process(const VoChannels& input, VoChannels output) override;

private:
    double GetThreshold() const;
    VoLimiter::Shape GetShape() const;
    void UpdateInputLevel(const VoChannels& input);

    struct Settings {
        bool operator==(const Settings&) const = default;

        std::shared_ptr<const VoLimiter> limiter;
        float gain = 1.0f;
        float evenHarmonics = 0.0f;
    };

    VoReleasePool<VoLimiter> limiters_;
    Settings nextSettings_; ///< written only under the plug-in lock
    VoCrossfadingSettings<Settings> settings_;
    std::atomic<float> inputLevel_ = 0.0f;
};

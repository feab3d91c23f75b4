#pragma once

#include "audio/plugin/effect_plugin.h"
#include "core/memory/shared_objects.h"
#include "plugins/common/fading_settings.h"
#include "plugins/effects/limiter/limiter.h"

#include <atomic>

/// Softens peaks by bending the wave.
class VoLimiterAudioEffectPlugin final : public VoAudioEffectPlugin {
public:
    VoLimiterAudioEffectPlugin();

    void UpdateParameters() override;
    void SaveSettings(VoXMLItem& settings) const override;
    void LoadSettings(const VoXMLItem& settings) override;

    // For panels, on any thread.
    /// The curve that the parameters ask for.
    VoLimiter MakeLimiter() const { return VoLimiter(GetThreshold(), GetShape()); }
    /// Where the sound moves on the curve, about as long as the eye holds it. It is followed while a panel is open.
    float GetLevel() const { return level_; }

protected:
    void Clear() override { settings_.Clear(GetSampleRate()); }
    void Process(const VoChannels& input, VoChannels output) override;

private:
    double GetThreshold() const;
    VoLimiter::Shape GetShape() const;
    void FollowLevel(const VoChannels& input);

    struct Settings {
        bool operator==(const Settings&) const = default;

        std::shared_ptr<const VoLimiter> limiter;
        float gain = 1.0f;
        float evenHarmonics = 0.0f;
    };

    VoSharedObjects<VoLimiter> limiters_;
    Settings next_; ///< changes under both locks
    VoFadingSettings<Settings> settings_;
    std::atomic<float> level_ = 0.0f;
};

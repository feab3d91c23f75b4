#pragma once

#include "audio/plugin/effect_plugin.h"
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
    void Process(const VoChannels& input, VoChannels output) override;

private:
    double GetThreshold() const;
    VoLimiter::Shape GetShape() const;
    void FollowLevel(const VoChannels& input);

    VoLimiter limiter_{1.0, VoLimiter::Shape::kSoft1};
    float gain_ = 1.0f;
    std::atomic<float> level_ = 0.0f;
};

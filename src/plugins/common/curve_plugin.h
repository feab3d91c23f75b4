#pragma once

#include "audio/plugin/effect_plugin.h"
#include "core/memory/exchange_scope.h"
#include "plugins/common/curve.h"

#include <utility>

/// Base of the effects that follow a drawn curve, which their settings keep.
class VoCurvePlugin : public VoAudioEffectPlugin {
public:
    void SaveSettings(VoXMLItem& settings) const override {
        VoPlugin::SaveSettings(settings);
        curve_.Save(settings);
    }
    void LoadSettings(const VoXMLItem& settings) override {
        VoDrawnCurve curve = curve_;
        curve.Load(settings);
        const VoExchangeScope exchange([&] { std::swap(curve_, curve); });
        VoPlugin::LoadSettings(settings);
    }

    /// Under the edit lock.
    const VoEnvelopeData& GetCurve() const { return curve_.GetData(); }
    void SetCurve(const VoEnvelopeData& curve) { curve_.SetData(curve); }

protected:
    VoCurvePlugin(std::span<const VoParameterSpec> parameters, VoDrawnCurve curve)
        : VoAudioEffectPlugin(parameters), curve_(std::move(curve)) {
        SetThirdStatus();
    }

private:
    VoDrawnCurve curve_;
};

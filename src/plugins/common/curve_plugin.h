#pragma once

#include "audio/plugin/effect_plugin.h"
#include "core/memory/swap_with_rollback.h"
#include "plugins/common/drawn_curve.h"

#include <utility>

/// The base class of effects with a curve that the user draws. It saves and loads the curve.
class VoCurvePlugin : public VoAudioEffectPlugin {
public:
    void SaveSettings(VoXMLItem& settings) const override {
        VoPlugin::SaveSettings(settings);
        curve_.Save(settings);
    }
    void LoadSettings(const VoXMLItem& settings) override {
        VoDrawnCurve curve = curve_;
        curve.Load(settings);
        const VoSwapWithRollback exchange([&] { std::swap(curve_, curve); });
        VoPlugin::LoadSettings(settings);
    }

    // Call the functions for the curve under the edit lock.
    const VoEnvelopeData& GetCurve() const { return curve_.GetData(); }
    void SetCurve(const VoEnvelopeData& curve) { curve_.SetData(curve); }
    bool HasInitialCurve() const { return curve_.IsInitial(); }

protected:
    VoCurvePlugin(std::span<const VoParameterSpec> parameters, VoDrawnCurve curve)
        : VoAudioEffectPlugin(parameters), curve_(std::move(curve)) {
        SetThirdStatusByte();
    }

private:
    VoDrawnCurve curve_;
};

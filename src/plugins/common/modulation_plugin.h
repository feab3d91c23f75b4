#pragma once

#include "audio/dsp/signal_generator.h"
#include "audio/plugin/effect_plugin.h"

#include <cmath>
#include <vector>

/// Base of the effects that move with waves, whose shapes the user edits. Each shape is offered to the host,
/// and kept in an element of the settings.
class VoModulationPlugin : public VoAudioEffectPlugin {
public:
    void SaveSettings(VoXMLItem& settings) const override;
    void LoadSettings(const VoXMLItem& settings) override;

    int GetShapeCount() const { return static_cast<int>(shapes_.size()); }
    /// Changes under the edit lock. Its wave is exchanged between blocks.
    const VoSignalGenerator& GetShape(int index = 0) const { return shapes_[index]; }
    void SetShape(int index, const VoSignalGenerator& shape) { shapes_[index] = shape; }
    /// Lets the host find the open editor of a shape. Null: it is about to end.
    void PublishShapeEditor(int index, VoControl* editor);

protected:
    struct ShapeSpec {
        VoString caption; ///< for the host
        VoString element;
    };

    VoModulationPlugin(std::span<const VoParameterSpec> parameters,
                       std::vector<ShapeSpec> shapes = {{"Shape", "shape"}});

    /// Periods that an oscillator moves on with every frame, for a parameter that holds the logarithm of its
    /// rate.
    double GetPhaseStep(int parameter) const {
        return std::pow(10.0, GetParameter(parameter).GetLimitedReal()) / GetSampleRate();
    }

private:
    std::vector<ShapeSpec> specs_;
    std::vector<VoSignalGenerator> shapes_;
    VoVector<VoPluginGeneratorEntry> entries_;
    VoControl* editor_ = nullptr; ///< of the only shape, while it is open
};

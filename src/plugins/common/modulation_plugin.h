#pragma once

#include "audio/dsp/signal_generator.h"
#include "audio/plugin/effect_plugin.h"

#include <cmath>
#include <vector>

/// The base class of effects with oscillators. The user can edit the shapes of their waves, both in the panel
/// and in the host. The settings contain an element for each shape.
class VoModulationPlugin : public VoAudioEffectPlugin {
public:
    void SaveSettings(VoXMLItem& settings) const override;
    void LoadSettings(const VoXMLItem& settings) override;

    int GetShapeCount() const { return static_cast<int>(shapes_.size()); }
    /// Returns the generator of a wave. It only changes under the edit lock. A new wave replaces the old one
    /// between two blocks.
    const VoSignalGenerator& GetShape(int index = 0) const { return shapes_[index]; }
    void SetShape(int index, const VoSignalGenerator& shape) { shapes_[index] = shape; }
    /// Tells the host which control edits a shape. Pass null before the control is destroyed.
    void ExposeShapeEditorToHost(int index, VoControl* editor);

protected:
    struct ShapeSpec {
        VoString caption; ///< displayed by the host
        VoString element;
    };

    VoModulationPlugin(std::span<const VoParameterSpec> parameters,
                       std::vector<ShapeSpec> shapes = {{"Shape", "shape"}});

    /// Returns the number of periods per frame. The parameter contains the decimal logarithm of a frequency
    /// in Hz.
    double GetPhaseStep(int parameterIndex) const {
        return std::pow(10.0, GetParameter(parameterIndex).GetClampedReal()) / GetSampleRate();
    }

private:
    std::vector<ShapeSpec> specs_;
    std::vector<VoSignalGenerator> shapes_;
    VoVector<VoPluginGeneratorEntry> entries_;
    VoControl* editor_ = nullptr; ///< the open editor, if there is only one shape
};

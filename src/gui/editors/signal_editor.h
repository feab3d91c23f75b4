#pragma once

#include "audio/dsp/signal_generator.h"
#include "gui/control/panel.h"

class VoTracker;

/// Displays the waveform of a signal generator. The user can choose a predefined shape, mix two neighboring
/// shapes, and add a custom shape.
class VoSignalGeneratorEditor final : public VoPanel {
public:
    /// Edits `generator`, which must outlive the control. If it is null, the control creates its own
    /// generator.
    explicit VoSignalGeneratorEditor(VoControl* parent, const VoString& name = {},
                                     VoSignalGenerator* generator = nullptr);

    const VoSignalGenerator& GetGenerator() const { return generator_; }

    /// Updates the display after other code has changed the generator.
    void Invalidate() override;
    VoString GetDisplayText() const override;
    VoPoint ComputeMinimalSize() override;
    std::uint8_t GetPlasticity() const override { return kVoStretchBoth; }
    void PaintContent(VoDrawer& drawer) const override;
    bool HasOwnHelp() const override { return true; }
    void GetHelpText(VoXMLItem& hint) const override;
    void LoadXmlAttributes(const VoXMLItem& element) override;
    bool SaveState(VoXMLItem& state) const override;
    void LoadState(const VoXMLItem& state) override;

private:
    void ShowShapeMenu();
    void EditShape();
    /// Rebuilds and displays the waveform after the user has changed a value.
    void OnValueChanged();

    std::unique_ptr<VoSignalGenerator> ownGenerator_;
    VoSignalGenerator& generator_;
    VoTracker* shapeSlider_;
    VoTracker* depthSlider_;
};

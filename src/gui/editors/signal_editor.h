#pragma once

#include "audio/dsp/signal_generator.h"
#include "gui/control/panel.h"

class VoTracker;

/// Shows a wave, and lets a person choose its shape, mix it with the next one and draw one.
class VoSignalGeneratorEditor final : public VoPanel {
public:
    /// Edits a generator in place, which outlives the control. Without one the control has its own.
    explicit VoSignalGeneratorEditor(VoControl* parent, const VoString& name = {},
                                     VoSignalGenerator* generator = nullptr);

    const VoSignalGenerator& GetGenerator() const { return generator_; }

    /// The generator has another wave: shows it.
    void Invalidate() override;
    VoString GetShownText() const override;
    VoPoint ComputeMinimalSize() override;
    std::uint8_t GetPlasticity() const override { return kVoPlasticBoth; }
    void PaintContent(VoDrawer& drawer) const override;
    bool HasOwnHelp() const override { return true; }
    void GetHelpText(VoXMLItem& hint) const override;
    void LoadXmlAttributes(const VoXMLItem& element) override;
    bool SaveState(VoXMLItem& state) const override;
    void LoadState(const VoXMLItem& state) override;

private:
    void ShowShapeMenu();
    void EditShape();
    /// A person has changed what the wave is made of.
    void UpdateWave();

    std::unique_ptr<VoSignalGenerator> own_;
    VoSignalGenerator& generator_;
    VoTracker* shape_;
    VoTracker* depth_;
};

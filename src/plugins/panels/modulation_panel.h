#pragma once

#include "plugins/effects/autopan/autopan_plugin.h"
#include "plugins/panels/settings_panel.h"

class VoSignalGeneratorEditor;

/// Shows and edits the wave that an effect moves with, or each of several.
class VoModulationPanel : public VoSettingsPanel {
public:
    explicit VoModulationPanel(VoModulationPlugin& plugin)
        : VoModulationPanel(plugin, "signaleditor",
                            "<name>Signal graph</name> defines low frequency oscillator shape.") {}

protected:
    /// Name and help of the control for a single wave.
    VoModulationPanel(VoModulationPlugin& plugin, const char* name, const char* help)
        : VoSettingsPanel(plugin), plugin_(plugin), name_(name), help_(help),
          shapes_(static_cast<std::size_t>(plugin.GetShapeCount())) {}

    void ReadSettings() override;
    void Build(VoControl& parent) override;
    void OnClosed() override;

private:
    VoSignalGeneratorEditor& AddShape(VoControl& parent, const VoString& name, int index);

    VoModulationPlugin& plugin_;
    const char* name_;
    const char* help_;
    std::vector<VoSignalGenerator> shapes_; ///< what the controls edit
};

class VoAutopanPanel final : public VoModulationPanel {
public:
    explicit VoAutopanPanel(VoAutopanAudioEffectPlugin& plugin)
        : VoModulationPanel(plugin, "SignalEditor",
                            "<name>Signal editor</name> defines low frequency oscillator shape.") {}
};

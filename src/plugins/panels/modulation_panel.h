#pragma once

#include "plugins/effects/autopan/autopan_plugin.h"
#include "plugins/panels/settings_panel.h"

class VoSignalGeneratorEditor;

/// Shows the waves of an effect's oscillators, and lets the user edit them.
class VoModulationPanel : public VoSettingsPanel {
public:
    explicit VoModulationPanel(VoModulationPlugin& plugin)
        : VoModulationPanel(plugin, "signaleditor",
                            "<name>Signal graph</name> defines low frequency oscillator shape.") {}

protected:
    /// `name` and `help` are for the editor of an effect that has only one wave.
    VoModulationPanel(VoModulationPlugin& plugin, const char* name, const char* help)
        : VoSettingsPanel(plugin), plugin_(plugin), name_(name), help_(help),
          shapes_(static_cast<std::size_t>(plugin.GetShapeCount())) {}

    void ReadSettings() override;
    void CreateControls(VoControl& parent) override;
    void OnClosed() override;

private:
    VoSignalGeneratorEditor& AddShapeEditor(VoControl& parent, const VoString& name, int index);

    VoModulationPlugin& plugin_;
    const char* name_;
    const char* help_;
    std::vector<VoSignalGenerator> shapes_; ///< copies of the plug-in's waves
};

class VoAutopanPanel final : public VoModulationPanel {
public:
    explicit VoAutopanPanel(VoAutopanAudioEffectPlugin& plugin)
        : VoModulationPanel(plugin, "SignalEditor",
                            "<name>Signal editor</name> defines low frequency oscillator shape.") {}
};

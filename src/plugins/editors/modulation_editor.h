#pragma once

#include "plugins/editors/editor_panel.h"
#include "plugins/effects/autopan/autopan_plugin.h"

class VoSignalGeneratorEditor;

/// Shows and edits the wave that an effect moves with, or each of several.
class VoModulationEditor : public VoEditorPanel {
public:
    explicit VoModulationEditor(VoModulationPlugin& plugin)
        : VoModulationEditor(plugin, "signaleditor",
                             "<name>Signal graph</name> defines low frequency oscillator shape.") {}

protected:
    /// Name and help of the control for a single wave.
    VoModulationEditor(VoModulationPlugin& plugin, const char* name, const char* help)
        : VoEditorPanel(plugin), plugin_(plugin), name_(name), help_(help),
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

class VoAutopanEditor final : public VoModulationEditor {
public:
    explicit VoAutopanEditor(VoAutopanAudioEffectPlugin& plugin)
        : VoModulationEditor(plugin, "SignalEditor",
                             "<name>Signal editor</name> defines low frequency oscillator shape.") {}
};

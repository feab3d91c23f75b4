#pragma once

#include "gui/control/panel.h"
#include "gui/editors/envelope_graph.h"
#include "gui/editors/preset_manager.h"

/// A window in which the user draws an envelope or chooses a preset. Its change event reports every change.
/// If the window doesn't return `VoModalValue::kOk`, the caller must restore the old envelope.
class VoEnvelopeEditor final : public VoWindow {
public:
    VoEnvelopeEditor(const VoString& name, const VoString& caption, const VoEnvelopeData& envelope);
    ~VoEnvelopeEditor() override;

    const VoEnvelopeData& GetData() const { return graph_.GetData(); }

    bool HasOwnHelp() const override { return true; }
    void GetHelpText(VoXMLItem& hint) const override;

private:
    VoEnvelopeGraph graph_;
    const VoControl* graphEditor_;
    std::unique_ptr<VoPresetManager> presets_;
};

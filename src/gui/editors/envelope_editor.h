#pragma once

#include "gui/control/panel.h"
#include "gui/editors/envelope_graph.h"
#include "gui/editors/preset_manager.h"

/// A window in which a person draws an envelope, with presets to begin from. Its change event tells of every
/// change; whoever shows it takes the envelope back unless the answer is `VoModalValue::kOk`.
class VoEnvelopeEditor final : public VoWindow {
public:
    VoEnvelopeEditor(const VoString& name, const VoString& caption, const VoEnvelopeData& envelope);
    ~VoEnvelopeEditor() override;

    const VoEnvelopeData& GetData() const { return graph_.GetData(); }

    /// Tells how to draw.
    bool HasOwnHelp() const override { return true; }
    void GetHelpText(VoXMLItem& hint) const override;

private:
    VoEnvelopeGraph graph_;
    const VoControl* editor_;
    std::unique_ptr<VoPresetManager> presets_;
};

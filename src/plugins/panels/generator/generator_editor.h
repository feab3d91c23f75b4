#pragma once

#include "audio/generators/generator_object.h"
#include "gui/control/panel.h"
#include "gui/controls/tracker.h"
#include "gui/editors/envelope_graph.h"

/// The controls for one object of the synthesizer: a sound source, a filter or an envelope. The controls edit
/// the object directly, and fire its `changed` event after every edit. The object and the `VoGeneratorEditor`
/// must outlive the controls.
class VoGeneratorEditor : public VoObject {
public:
    /// Adds the controls to `parent`, one below the other.
    virtual void CreateControls(VoControl& parent) = 0;
    /// Updates the controls after the settings of the synthesizer have changed.
    virtual void UpdateControls() {}
    void SetVisible(bool isVisible);

protected:
    /// Registers a control, so that `SetVisible` shows and hides it. Only controls that were added directly
    /// to the parent need this.
    template <class Control>
    Control& RegisterControl(Control& control) {
        controls_.emplace_back(&control);
        return control;
    }

private:
    /// The registered controls. If the host has destroyed a control, its link is null.
    std::vector<VoLink<VoControl>> controls_;
};

/// Connects a graph to the envelope that it edits. Whenever the user changes the curve, it is copied to
/// `envelope`, and the `changed` event of `object` is fired.
void VoConnectEnvelopeGraph(VoEnvelopeGraph& graph, VoEnvelopeData& envelope, VoAudioGeneratorObject& object);

/// Adds a slider with a label. The slider fires the `changed` event of `object` when the user moves it.
VoTracker& VoAddGeneratorSlider(VoPanel& panel, VoAudioGeneratorObject& object, const VoString& label,
                                const VoString& name, std::shared_ptr<VoValue> value, const VoString& help);

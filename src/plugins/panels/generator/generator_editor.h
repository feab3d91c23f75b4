#pragma once

#include "audio/generators/generator_object.h"
#include "gui/control/panel.h"
#include "gui/controls/tracker.h"
#include "gui/editors/envelope_graph.h"

/// The controls of one object of a synthesizer. They edit the object in place, and its event tells of every
/// edit. The object and this outlive them.
class VoGeneratorEditor : public VoObject {
public:
    /// Makes the controls, one below the other.
    virtual void Build(VoControl& parent) = 0;
    /// The object has other settings.
    virtual void ShowSettings() {}
    void SetVisible(bool isVisible);

protected:
    /// For those that lie in the parent itself.
    template <class Control>
    Control& Keep(Control& control) {
        controls_.emplace_back(&control);
        return control;
    }

private:
    std::vector<VoLink<VoControl>> controls_; ///< of the present parent and, empty, of former ones
};

/// Takes over into an object what a person draws, and lets the object tell of it.
void VoPassOnEnvelope(VoEnvelopeGraph& graph, VoEnvelopeData& envelope, VoAudioGeneratorObject& object);

/// Adds a tracker behind a label, and lets the object pass on what a person does with it.
VoTracker& VoAddGeneratorTracker(VoPanel& panel, VoAudioGeneratorObject& object, const VoString& label,
                                 const VoString& name, std::shared_ptr<VoValue> value, const VoString& help);

/*
 * Implements what the generator editors share: the visibility of their controls, and the
 * connections from graphs and sliders to the edited object.
 */
#include "plugins/panels/generator/generator_editor.h"

void VoGeneratorEditor::SetVisible(bool isVisible) {
    // Links to destroyed controls have to go first, because the loop calls each remaining control
    // without a check.
    std::erase_if(controls_, [](const VoLink<VoControl>& control) { return !control; });
    for (VoControl* const control : controls_)
        control->SetVisible(isVisible);
}

void VoConnectEnvelopeGraph(VoEnvelopeGraph& graph, VoEnvelopeData& envelope,
                            VoAudioGeneratorObject& object) {
    graph.notifiesWhileDragging = false;
    // The handler refers to the graph and the envelope, so both must outlive the connection.
    graph.GetChangeEvent().Connect(object.changed, [&] { envelope = graph.GetData(); });
    VoForwardNotification(graph.GetChangeEvent(), object.changed);
}

VoTracker& VoAddGeneratorSlider(VoPanel& panel, VoAudioGeneratorObject& object, const VoString& label,
                                const VoString& name, std::shared_ptr<VoValue> value, const VoString& help) {
    auto& slider = panel.Add<VoTracker>(object.typeName + name, std::move(value));
    slider.SetHelp(help);
    VoForwardNotification(slider.GetChangeEvent(), object.changed);
    panel.AddLabeledControl(label, slider);
    return slider;
}

#include "plugins/panels/generator/generator_editor.h"

void VoGeneratorEditor::SetVisible(bool isVisible) {
    std::erase_if(controls_, [](const VoLink<VoControl>& control) { return !control; });
    for (VoControl* const control : controls_)
        control->SetVisible(isVisible);
}

void VoPassOnEnvelope(VoEnvelopeGraph& graph, VoEnvelopeData& envelope, VoAudioGeneratorObject& object) {
    graph.notifiesAtOnce = false;
    graph.GetChangeEvent().Connect(object.changed, [&] { envelope = graph.GetData(); });
    VoForwardNotification(graph.GetChangeEvent(), object.changed);
}

VoTracker& VoAddGeneratorTracker(VoPanel& panel, VoAudioGeneratorObject& object, const VoString& label,
                                 const VoString& name, std::shared_ptr<VoValue> value, const VoString& help) {
    auto& tracker = panel.Add<VoTracker>(object.typeName + name, std::move(value));
    tracker.SetHelp(help);
    VoForwardNotification(tracker.GetChangeEvent(), object.changed);
    panel.AddLabeledControl(label, tracker);
    return tracker;
}

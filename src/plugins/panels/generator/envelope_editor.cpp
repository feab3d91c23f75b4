/*
 * Lets the user edit the volume envelope of a filter as a graph. The constructor connects the
 * graph to the filter, and CreateControls only places this graph in a new editor, so creating the
 * controls again doesn't connect it twice.
 */
#include "plugins/panels/generator/envelope_editor.h"

#include "audio/envelope/envelope_hint.h"
#include "core/text/formatter.h"
#include "core/text/translation.h"
#include "data/values/unit_text.h"
#include "gui/editors/graph_editor.h"

VoVolumeEnvelopeEditor::VoVolumeEnvelopeEditor(VoEnvelopeAudioFilter& filter)
    : filter_(filter), graph_(filter.volume) {
    // The length is read for each hint, so hints follow later changes. The lambda keeps `this`, so
    // the object must stay at its address.
    graph_.formatPoint = [this](const VoEnvelopePoint& point) {
        return VoEnvelopeHintTimeVolume(point, filter_.GetLength());
    };
    VoConnectEnvelopeGraph(graph_, filter_.volume, filter_);
}

void VoVolumeEnvelopeEditor::CreateControls(VoControl& parent) {
    const VoString source = filter_.GetDescription();
    const VoString caption = source + " " + filter_.name;
    auto& editor = RegisterControl(parent.Add<VoGraphEditor>(filter_.typeName + "volume"));
    editor.SetLabelsVisible(VoAxis::kHorizontal, false);
    editor.SetMinimalClientSize({0, 140});
    editor.SetCaption(caption, VoCaptionType::kSmall);
    editor.AddGraph(graph_);
    editor.SetFormatter(VoAxis::kVertical, VoGraphTextPowerVolume);
    editor.SetHelp(VoFormat(
        VoTranslate("<name>{0} graph</name> defines volume envelope for <reference>{1}</reference>."),
        caption, source));
}

#include "plugins/editors/sampler_editor.h"

#include "core/text/translation.h"

void VoSamplerEditor::Build(VoControl& parent) {
    VoSampleEditor::Build(parent);
    auto& envelope = parent.Add<VoGraphEditor>("envelope");
    envelope.SetCaption(VoTranslate("Envelope"));
    envelope.SetHelp(VoTranslate("<name>Envelope graph</name> defines resulting sample volume envelope."));
    envelope.SetMinimalClientSize({0, 130});
    waveform_.AddTo(envelope);
    parent.SetClientControl(&envelope);
    PlayFirstFile();
}

void VoSamplerEditor::ShowSettings() {
    VoSampleEditor::ShowSettings();
    waveform_.Show(sample);
}

/*
 * Extends the sample panel with a waveform, which is handed the current sample each time the
 * settings are shown.
 */
#include "plugins/editors/scratcher_editor.h"

#include "core/text/translation.h"

void VoScratcherEditor::ReadSettings() {
    VoSampleEditor::ReadSettings();
}

void VoScratcherEditor::Build(VoControl& parent) {
    VoSampleEditor::Build(parent);
    PlayFirstFile();
}

void VoScratcherEditor::ShowSettings() {
    VoSampleEditor::ShowSettings();
    waveform_.Show(sample);
}

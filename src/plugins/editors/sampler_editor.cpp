/*
 * Adds a volume editor to the inherited sample controls, then plays the first file.
 */
#include "plugins/editors/sampler_editor.h"

void VoSamplerEditor::Build(VoControl& parent) {
    VoSampleEditor::Build(parent);
    parent.SetClientControl(&AddVolumeEditor(parent, "envelope", 130));
    PlayFirstFile();
}

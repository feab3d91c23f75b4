/*
 * Puts the volume curve below the sample controls and loads the initial file.
 */
#include "plugins/panels/sampler_panel.h"

void VoSamplerPanel::CreateControls(VoControl& parent) {
    VoSamplePanel::CreateControls(parent);
    parent.SetClientControl(&AddVolumeEditor(parent, "envelope", 130));
    LoadInitialFile();
}

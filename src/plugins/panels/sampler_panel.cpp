#include "plugins/panels/sampler_panel.h"

void VoSamplerPanel::Build(VoControl& parent) {
    VoSamplePanel::Build(parent);
    parent.SetClientControl(&AddVolumeEditor(parent, "envelope", 130));
    ReadFileOnOpening();
}

/*
 * Declares the editor of a band-pass filter, which refers to the filter and changes its settings
 * in place.
 */
#pragma once

#include "audio/generators/band_pass_filter.h"
#include "plugins/panels/generator/generator_editor.h"

class VoBandPassEditor final : public VoGeneratorEditor {
public:
    explicit VoBandPassEditor(VoBandPassAudioFilter& filter) : filter_(filter) {}

    void CreateControls(VoControl& parent) override;

private:
    VoBandPassAudioFilter& filter_;
};

/*
 * Keeps a reference to an envelope filter it does not own, so the filter must outlive the editor.
 */
#pragma once

#include "audio/generators/envelope_filter.h"
#include "plugins/editors/generator/generator_editor.h"

class VoEnvelopeEditor final : public VoGeneratorEditor {
public:
    explicit VoEnvelopeEditor(VoEnvelopeAudioFilter& filter) : filter_(filter) {}

    void Build(VoControl& parent) override;

private:
    VoEnvelopeAudioFilter& filter_;
};

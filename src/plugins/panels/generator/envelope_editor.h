#pragma once

#include "audio/generators/envelope_filter.h"
#include "gui/editors/envelope_graph.h"
#include "plugins/panels/generator/generator_editor.h"

/// The volume over the length of a note.
class VoVolumeEnvelopeEditor final : public VoGeneratorEditor {
public:
    explicit VoVolumeEnvelopeEditor(VoEnvelopeAudioFilter& filter);

    void Build(VoControl& parent) override;
    void ShowSettings() override { graph_.SetData(filter_.volume); }

private:
    VoEnvelopeAudioFilter& filter_;
    VoEnvelopeGraph graph_;
};

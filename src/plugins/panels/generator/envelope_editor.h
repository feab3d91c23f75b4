/*
 * Declares an editor that owns the envelope graph but only refers to the filter.
 */
#pragma once

#include "audio/generators/envelope_filter.h"
#include "gui/editors/envelope_graph.h"
#include "plugins/panels/generator/generator_editor.h"

/// The editor for the volume envelope of a note.
class VoVolumeEnvelopeEditor final : public VoGeneratorEditor {
public:
    explicit VoVolumeEnvelopeEditor(VoEnvelopeAudioFilter& filter);

    void CreateControls(VoControl& parent) override;
    // Copies from the filter to the graph, the opposite direction of VoConnectEnvelopeGraph.
    void UpdateControls() override { graph_.SetData(filter_.volume); }

private:
    VoEnvelopeAudioFilter& filter_;
    VoEnvelopeGraph graph_;
};

#pragma once

#include "gui/editors/graph_editor.h"
#include "gui/editors/waveform.h"

/// A graph editor over the waveform of what an instrument plays. Below the waveform lies nothing; curves come
/// after it.
class VoSoundBackground {
public:
    /// Adds the waveform as the editor's next graph.
    void AddTo(VoGraphEditor& editor);
    /// Null shows nothing, and keeps hands off.
    void Show(std::shared_ptr<const VoSampleBuffer> sound);
    /// Seconds that the sound lasts.
    double GetDuration() const { return duration_; }

private:
    VoAudioImageGraph waveform_;
    VoLink<VoGraphEditor> editor_;
    double duration_ = 0;
};

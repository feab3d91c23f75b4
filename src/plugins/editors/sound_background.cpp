/*
 * Links a sound to the waveform and the enabled state of a graph editor.
 */
#include "plugins/editors/sound_background.h"

void VoSoundBackground::AddTo(VoGraphEditor& editor) {
    editor_ = &editor;
    editor.AddGraph(waveform_);
}

void VoSoundBackground::Show(std::shared_ptr<const VoSampleBuffer> sound) {
    // Must precede the move below. For example, 88200 samples at 44100 Hz last 2 seconds.
    duration_ = sound ? static_cast<double>(sound->GetLength()) / sound->GetSampleRate() : 0;
    if (editor_)
        editor_->SetEnabled(sound != nullptr);
    waveform_.SetSound(std::move(sound), editor_);
}

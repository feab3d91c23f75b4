#pragma once

#include "audio/generators/generator_object.h"

#include <vector>

/// Combines objects one after the other, each as its `mixerInput` says. The first that is switched on begins,
/// whatever its mode; a note ends when nothing that was added sounds any more and the delays are empty.
///
/// Whatever changes during a note fades. An input that is switched on joins with the next one. One that is switched
/// off sounds on as long as an added one before it that is on, unless it swings the delay.
class VoMixerAudioFilter final : public VoAudioGeneratorObject {
public:
    VoMixerAudioFilter() : VoAudioGeneratorObject("Mixer", "Mixer") {}

    VoString GetDescription() const override;
    void SetFormat(int channelCount, int sampleRate) override;
    double GetLength() const override;
    std::unique_ptr<VoVoice> CreateVoice(double gain, double pitch) const override;
    void Save(VoXMLItem& item) const override;
    Commit Load(const VoXMLItem& item) override;
    void SubscribeChanged(const VoHandler<VoOnNotifyParams>& handler) override;

    /// One input with what the mixer knows of it, as panels copy and paste it.
    static void SaveInput(const VoAudioGeneratorObject& input, VoXMLItem& item);
    [[nodiscard]] static Commit LoadInput(VoAudioGeneratorObject& input, const VoXMLItem& item);

    /// Else every input counts as being in the middle.
    bool isPanEnabled = true;
    /// The instrument's, which adds them before the first note.
    std::vector<VoAudioGeneratorObject*> inputs;
};

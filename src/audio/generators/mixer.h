#pragma once

#include "audio/generators/generator_object.h"

#include <vector>

/// A mixer that applies its inputs one after the other. The `VoMixerMode` of an input determines whether it
/// is added to the mix, multiplies the mix or delays it. The first enabled input is always added. A note ends
/// when all added inputs have ended and no delayed sound is left.
///
/// If `mixerInput` changes during a note, the sound crossfades. There are three special cases:
/// - An input that was disabled when the note started stays silent until the next note, even if the user
///   enables it.
/// - An input that delays the mix stops immediately when the user disables it.
/// - Any other input that the user disables continues to play as long as there is an enabled input before it
///   that is added to the mix and hasn't ended.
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

    /// Saves an input, including its `mixerInput`. Panels use this function to copy an input to the
    /// clipboard.
    static void SaveInput(const VoAudioGeneratorObject& input, VoXMLItem& item);
    [[nodiscard]] static Commit LoadInput(VoAudioGeneratorObject& input, const VoXMLItem& item);

    /// If false, the mixer ignores the pan of its inputs.
    bool isPanEnabled = true;
    /// The inputs of the mixer. The instrument owns them, and adds them before the first note.
    std::vector<VoAudioGeneratorObject*> inputs;
};

#include "audio/generators/mixer.h"

#include "audio/dsp/crossfade.h"
#include "audio/dsp/modulated_delay.h"
#include "audio/dsp/vector_ops.h"
#include "data/xml/item.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace {

void AddToMix(VoChannels mix, const VoChannels& sound, float volume, float pan) {
    if (mix.GetChannelCount() == 2 && pan != 0)
        VoVectorPanStereoAdd(mix[0], mix[1], sound[0], sound[1], mix.GetLength(), volume, pan);
    else
        for (int channel = 0; channel < mix.GetChannelCount(); ++channel)
            VoVectorScaleAdd(mix[channel], sound[channel], mix.GetLength(), volume);
}

/// The settings of one mixer input, as a note currently uses them.
struct MixSettings {
    std::optional<VoMixerMode> mode; ///< empty if the input isn't mixed
    float volume = 0, pan = 0;

    bool operator==(const MixSettings&) const = default;
};

/// An input of the mixer that was enabled when the note started.
struct MixerInput {
    MixerInput(const VoAudioGeneratorObject& object, double gain, double pitch)
        : settings(object.mixerInput), voice(object.CreateVoice(gain, pitch)),
          remainingFrames(object.GetLengthInFrames()) {}

    const VoMixerInputSettings& settings;
    std::unique_ptr<VoVoice> voice;
    int remainingFrames; ///< frames until the input ends; filter tails may continue after that
    bool isPlaying = true;
    MixSettings mixSettings, previousMixSettings; ///< the previous settings fade out after a change
    /// The delay lines for the current and the previous settings. They only exist if the input was a delay
    /// modulator when the note started.
    std::optional<VoModulatedDelay> delay, previousDelay;
};

class MixerVoice final : public VoVoice {
public:
    MixerVoice(const VoMixerAudioFilter& mixer, int channelCount, int sampleRate, double gain, double pitch)
        : mixer_(mixer), channelCount_(channelCount) {
        for (const VoAudioGeneratorObject* object : mixer.inputs) {
            if (!object->mixerInput.enabled)
                continue;
            // A delay modulator has the same strength in soft and loud notes, so its gain is always 1.
            const bool isModulator =
                !inputs_.empty() && object->mixerInput.mode == VoMixerMode::kModulateDelay;
            MixerInput& input = inputs_.emplace_back(*object, isModulator ? 1.0 : gain, pitch);
            if (isModulator)
                for (auto* delay : {&input.delay, &input.previousDelay})
                    delay->emplace().SetChannelCount(channelCount);
        }
        UpdateMixSettings();
        crossfade_ = VoCrossfade(sampleRate);
    }

    bool Render(VoChannels output) override {
        // If the format has changed since the note started, the output may have more channels than the note.
        // The additional channels stay silent.
        if (output.GetChannelCount() > channelCount_)
            output.Clear();
        int done = 0;
        while (done < output.GetLength() && isPlaying_) {
            const int frames = GetFramesToNextEnd(std::min(output.GetLength() - done, kVoMaxBlockFrames));
            const VoLocalBlock<kVoMaxBlockFrames> mix(channelCount_, frames);
            const auto play = [&](int begin, int end) { Mix(mix.GetBlock(begin, end - begin)); };
            crossfade_.ProcessSegments(
                frames, [&] { UpdateMixSettings(); }, play, play);
            mix.CopyTo(0, frames, output, done);
            done += frames;
        }
        if (done < output.GetLength())
            output.GetBlock(done, output.GetLength() - done).Clear();
        return isPlaying_;
    }

private:
    void UpdateMixSettings() {
        const auto first = std::ranges::find_if(
            mixer_.inputs, [](const VoAudioGeneratorObject* object) { return object->mixerInput.enabled; });
        // Whether an input before the current one is enabled, is added to the mix, and hasn't ended. If so,
        // the current input continues to play even if it is disabled, unless it delays the mix.
        bool hasActiveInput = false;
        bool hasChanged = false;
        for (MixerInput& input : inputs_) {
            const auto& [isOn, volume, pan, ownMode] = input.settings;
            const VoMixerMode mode =
                isOn && &(*first)->mixerInput == &input.settings ? VoMixerMode::kAdd : ownMode;
            input.previousMixSettings = std::exchange(input.mixSettings, {});
            if (isOn || (hasActiveInput && input.remainingFrames > 0 && mode != VoMixerMode::kModulateDelay))
                input.mixSettings = {mode, static_cast<float>(volume),
                                     mixer_.isPanEnabled ? static_cast<float>(pan) : 0};
            hasActiveInput |= isOn && input.remainingFrames > 0 && mode == VoMixerMode::kAdd;
            hasChanged |= input.mixSettings != input.previousMixSettings;
        }
        if (hasChanged)
            crossfade_.StartImmediately();
    }

    bool IsCrossfading(const MixerInput& input) const {
        return !crossfade_.IsOver() && input.mixSettings != input.previousMixSettings;
    }
    bool IsAudible(const MixerInput& input) const {
        return input.mixSettings.mode || (IsCrossfading(input) && input.previousMixSettings.mode);
    }

    /// Returns the length of the next block: `maxFrames`, or less if a disabled input is still playing. The
    /// block then ends as soon as any input ends, because a disabled input must stop together with the
    /// enabled input before it.
    int GetFramesToNextEnd(int maxFrames) const {
        const auto isOffButAudible = [&](const MixerInput& input) {
            return !input.settings.enabled && IsAudible(input);
        };
        if (std::ranges::any_of(inputs_, isOffButAudible))
            for (const MixerInput& input : inputs_)
                if (input.remainingFrames > 0 && IsAudible(input))
                    maxFrames = std::min(maxFrames, input.remainingFrames);
        return maxFrames;
    }

    void Mix(VoChannels mix) {
        VoLocalBlock<kVoMaxBlockFrames> inputSound(channelCount_, mix.GetLength());
        mix.Clear();
        isPlaying_ = false;
        for (MixerInput& input : inputs_) {
            if (!IsAudible(input) && !input.delay)
                continue;
            if (input.isPlaying && IsAudible(input)) {
                input.isPlaying = input.voice->Render(inputSound);
                input.remainingFrames = std::max(input.remainingFrames - mix.GetLength(), 0);
            } else {
                inputSound.Clear();
            }
            if (IsCrossfading(input))
                CrossfadeInput(mix, inputSound, input);
            else
                MixInput(input.mixSettings, mix, inputSound, input.isPlaying, input.delay);
        }
    }

    void CrossfadeInput(VoChannels mix, VoChannels sound, MixerInput& input) {
        const VoLocalBlock<kVoMaxBlockFrames> oldMix(mix.GetChannelCount(), mix.GetLength());
        const VoLocalBlock<kVoMaxBlockFrames> oldSound(mix.GetChannelCount(), mix.GetLength());
        mix.CopyTo(0, mix.GetLength(), oldMix, 0);
        sound.CopyTo(0, mix.GetLength(), oldSound, 0);
        if (input.delay)
            input.previousDelay->CopyStateFrom(*input.delay);
        MixInput(input.previousMixSettings, oldMix, oldSound, input.isPlaying, input.previousDelay);
        MixInput(input.mixSettings, mix, sound, input.isPlaying, input.delay);
        crossfade_.Mix(oldMix, mix);
    }

    void MixInput(const MixSettings& mixSettings, VoChannels mix, VoChannels sound, bool isPlaying,
                  std::optional<VoModulatedDelay>& delay) {
        if (delay && mixSettings.mode != VoMixerMode::kModulateDelay)
            delay->Write(mix);
        if (mixSettings.mode == VoMixerMode::kAdd) {
            AddToMix(mix, sound, mixSettings.volume, mixSettings.pan);
            isPlaying_ |= isPlaying;
        } else if (mixSettings.mode == VoMixerMode::kMultiply) {
            sound.ApplyVolumePan(mixSettings.volume, mixSettings.pan);
            for (int channel = 0; channel < mix.GetChannelCount(); ++channel)
                for (int i = 0; i < mix.GetLength(); ++i)
                    mix[channel][i] *= sound[channel][i] + (1 - mixSettings.volume);
        } else if (mixSettings.mode == VoMixerMode::kModulateDelay && delay) {
            sound.ApplyVolumePan(mixSettings.volume, mixSettings.pan);
            ModulateDelay(*delay, mix, sound);
            isPlaying_ = isPlaying_ || !delay->IsSilent(0);
        }
    }

    /// Delays the mix. The delay is 4 frames where the modulator is 1, and longer where the modulator is
    /// lower.
    void ModulateDelay(VoModulatedDelay& delay, VoChannels mix, const VoChannels& modulator) {
        const int depth = static_cast<int>(std::clamp(200 * mixer_.mixerInput.volume, 0.0, 201.0)); // frames
        for (int channel = 0; channel < mix.GetChannelCount(); ++channel) {
            double delays[kVoMaxBlockFrames];
            for (int i = 0; i < mix.GetLength(); ++i)
                delays[i] = 4 + depth * (1.0 - std::clamp(modulator[channel][i], -1.0F, 1.0F));
            delay.Process(channel, mix[channel], mix[channel], mix.GetLength(), delays);
        }
    }

    const VoMixerAudioFilter& mixer_;
    std::vector<MixerInput> inputs_;
    int channelCount_;
    VoCrossfade crossfade_; ///< from the previous to the current settings of the inputs
    bool isPlaying_ = true;
};

} // namespace

VoString VoMixerAudioFilter::GetDescription() const {
    VoString description;
    for (const VoAudioGeneratorObject* input : inputs) {
        if (input != inputs.front())
            description.Append(" & ");
        description.Append(input->GetDescription());
    }
    return description;
}

void VoMixerAudioFilter::SetFormat(int channelCount, int sampleRate) {
    VoAudioGeneratorObject::SetFormat(channelCount, sampleRate);
    for (VoAudioGeneratorObject* input : inputs)
        input->SetFormat(channelCount, sampleRate);
}

double VoMixerAudioFilter::GetLength() const {
    double length = 0.0;
    for (const VoAudioGeneratorObject* input : inputs)
        length = std::max(length, input->GetLength());
    return length;
}

std::unique_ptr<VoVoice> VoMixerAudioFilter::CreateVoice(double gain, double pitch) const {
    return std::make_unique<MixerVoice>(*this, GetChannelCount(), GetSampleRate(), gain, pitch);
}

void VoMixerAudioFilter::Save(VoXMLItem& item) const {
    for (const VoAudioGeneratorObject* input : inputs)
        SaveInput(*input, item.RecreateSubItem(input->typeName));
}

VoAudioGeneratorObject::Commit VoMixerAudioFilter::Load(const VoXMLItem& item) {
    std::vector<Commit> commits;
    for (VoAudioGeneratorObject* input : inputs) {
        std::optional<VoXMLItem> renamed;
        commits.push_back(LoadInput(*input, item.GetNestedSettings(input->typeName, renamed)));
    }
    return [commits = std::move(commits)] {
        for (const Commit& commit : commits)
            commit();
    };
}

void VoMixerAudioFilter::SaveInput(const VoAudioGeneratorObject& input, VoXMLItem& item) {
    input.Save(item);
    item.SetInteger("enabled", input.mixerInput.enabled);
    item.SetNumber("volume", input.mixerInput.volume);
    item.SetNumber("pan", input.mixerInput.pan);
    item.SetInteger("mixermode", static_cast<int>(input.mixerInput.mode));
}

VoAudioGeneratorObject::Commit VoMixerAudioFilter::LoadInput(VoAudioGeneratorObject& input,
                                                             const VoXMLItem& item) {
    const VoMixerInputSettings next = {
        .enabled = item.GetInteger("enabled", 1),
        .volume = static_cast<float>(std::clamp(item.GetNumber("volume", 1.0), 0.0, 2.0)),
        .pan = static_cast<float>(std::clamp(item.GetNumber("pan", 0.0), -1.0, 1.0)),
        .mode = static_cast<VoMixerMode>(std::clamp(item.GetInteger("mixermode", 0), 0, 2)),
    };
    return [&input, next, commit = input.Load(item)] {
        input.mixerInput = next;
        commit();
    };
}

void VoMixerAudioFilter::SubscribeChanged(const VoHandler<VoOnNotifyParams>& handler) {
    VoAudioGeneratorObject::SubscribeChanged(handler);
    for (VoAudioGeneratorObject* input : inputs)
        input->SubscribeChanged(handler);
}

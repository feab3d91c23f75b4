#include "audio/generators/mixer.h"

#include "audio/dsp/fade.h"
#include "audio/dsp/modulated_delay.h"
#include "audio/dsp/vector_ops.h"
#include "data/xml/item.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace {

void Add(VoChannels mix, const VoChannels& sound, float volume, float pan) {
    if (mix.GetChannelCount() == 2 && pan != 0)
        VoVectorPanStereoAdd(mix[0], mix[1], sound[0], sound[1], mix.GetLength(), volume, pan);
    else
        for (int channel = 0; channel < mix.GetChannelCount(); ++channel)
            VoVectorScaleAdd(mix[channel], sound[channel], mix.GetLength(), volume);
}

/// How a note takes an input into its mix.
struct Taking {
    std::optional<VoMixerMode> mode; ///< none: not at all
    float volume = 0, pan = 0;

    bool operator==(const Taking&) const = default;
};

/// An input of the mixer that was on as the note began.
struct Input {
    Input(const VoAudioGeneratorObject& object, double gain, double pitch)
        : settings(object.mixerInput), voice(object.CreateVoice(gain, pitch)),
          left(object.GetLengthInFrames()) {}

    const VoMixerInput& settings;
    std::unique_ptr<VoVoice> voice;
    int left; ///< frames of its length; a filter may ring on
    bool isPlaying = true;
    Taking taking, before; ///< a change fades from one to the other
    /// Only a modulator has them from the start of the note.
    std::optional<VoModulatedDelay> delay, delayBefore;
};

class MixerVoice final : public VoVoice {
public:
    MixerVoice(const VoMixerAudioFilter& mixer, int channelCount, int sampleRate, double gain, double pitch)
        : mixer_(mixer), channelCount_(channelCount) {
        for (const VoAudioGeneratorObject* object : mixer.inputs) {
            if (!object->mixerInput.enabled)
                continue;
            // A modulator is as strong in a soft note as in a loud one.
            const bool isModulator =
                !inputs_.empty() && object->mixerInput.mode == VoMixerMode::kModulateDelay;
            Input& input = inputs_.emplace_back(*object, isModulator ? 1.0 : gain, pitch);
            if (isModulator)
                for (auto* delay : {&input.delay, &input.delayBefore})
                    delay->emplace().SetChannelCount(channelCount);
        }
        FollowSettings();
        fade_ = VoFade(sampleRate);
    }

    bool Render(VoChannels output) override {
        // A note that began in another format may have fewer channels.
        if (output.GetChannelCount() > channelCount_)
            output.Clear();
        int done = 0;
        while (done < output.GetLength() && isPlaying_) {
            const int frames = GetFramesToNextEnd(std::min(output.GetLength() - done, kVoPartFrames));
            const VoLocalBlock<kVoPartFrames> mix(channelCount_, frames);
            const auto play = [&](int begin, int end) { Mix(mix.GetPart(begin, end - begin)); };
            fade_.Walk(
                frames, [&] { FollowSettings(); }, play, play);
            mix.CopyTo(0, frames, output, done);
            done += frames;
        }
        if (done < output.GetLength())
            output.GetPart(done, output.GetLength() - done).Clear();
        return isPlaying_;
    }

private:
    void FollowSettings() {
        const auto first = std::ranges::find_if(
            mixer_.inputs, [](const VoAudioGeneratorObject* object) { return object->mixerInput.enabled; });
        bool isLed = false; // by an input that is on and hasn't ended
        bool isChanging = false;
        for (Input& input : inputs_) {
            const auto& [isOn, volume, pan, ownMode] = input.settings;
            const VoMixerMode mode =
                isOn && &(*first)->mixerInput == &input.settings ? VoMixerMode::kAdd : ownMode;
            input.before = std::exchange(input.taking, {});
            if (isOn || (isLed && input.left > 0 && mode != VoMixerMode::kModulateDelay))
                input.taking = {mode, static_cast<float>(volume),
                                mixer_.isPanEnabled ? static_cast<float>(pan) : 0};
            isLed |= isOn && input.left > 0 && mode == VoMixerMode::kAdd;
            isChanging |= input.taking != input.before;
        }
        if (isChanging)
            fade_.StartSettled();
    }

    bool IsFading(const Input& input) const { return !fade_.IsOver() && input.taking != input.before; }
    bool IsHeard(const Input& input) const {
        return input.taking.mode || (IsFading(input) && input.before.mode);
    }

    /// An input that is off ends with the one that leads it.
    int GetFramesToNextEnd(int most) const {
        const auto isLed = [&](const Input& input) { return !input.settings.enabled && IsHeard(input); };
        if (std::ranges::any_of(inputs_, isLed))
            for (const Input& input : inputs_)
                if (input.left > 0 && IsHeard(input))
                    most = std::min(most, input.left);
        return most;
    }

    void Mix(VoChannels mix) {
        VoLocalBlock<kVoPartFrames> sound(channelCount_, mix.GetLength()); // of one input
        mix.Clear();
        isPlaying_ = false;
        for (Input& input : inputs_) {
            if (!IsHeard(input) && !input.delay)
                continue;
            if (input.isPlaying && IsHeard(input)) {
                input.isPlaying = input.voice->Render(sound);
                input.left = std::max(input.left - mix.GetLength(), 0);
            } else {
                sound.Clear();
            }
            if (IsFading(input))
                Fade(mix, sound, input);
            else
                Take(input.taking, mix, sound, input.isPlaying, input.delay);
        }
    }

    void Fade(VoChannels mix, VoChannels sound, Input& input) {
        const VoLocalBlock<kVoPartFrames> oldMix(mix.GetChannelCount(), mix.GetLength());
        const VoLocalBlock<kVoPartFrames> oldSound(mix.GetChannelCount(), mix.GetLength());
        mix.CopyTo(0, mix.GetLength(), oldMix, 0);
        sound.CopyTo(0, mix.GetLength(), oldSound, 0);
        if (input.delay)
            input.delayBefore->TakeOver(*input.delay);
        Take(input.before, oldMix, oldSound, input.isPlaying, input.delayBefore);
        Take(input.taking, mix, sound, input.isPlaying, input.delay);
        fade_.Mix(oldMix, mix);
    }

    void Take(const Taking& how, VoChannels mix, VoChannels sound, bool isPlaying,
              std::optional<VoModulatedDelay>& delay) {
        if (delay && how.mode != VoMixerMode::kModulateDelay)
            delay->Keep(mix);
        if (how.mode == VoMixerMode::kAdd) {
            Add(mix, sound, how.volume, how.pan);
            isPlaying_ |= isPlaying;
        } else if (how.mode == VoMixerMode::kMultiply) {
            sound.ApplyVolumePan(how.volume, how.pan);
            for (int channel = 0; channel < mix.GetChannelCount(); ++channel)
                for (int i = 0; i < mix.GetLength(); ++i)
                    mix[channel][i] *= sound[channel][i] + (1 - how.volume);
        } else if (how.mode == VoMixerMode::kModulateDelay && delay) {
            sound.ApplyVolumePan(how.volume, how.pan);
            SwingDelay(*delay, mix, sound);
            isPlaying_ = isPlaying_ || !delay->IsSilent(0);
        }
    }

    /// The delay is shortest, 4 frames, where the modulator is 1.
    void SwingDelay(VoModulatedDelay& delay, VoChannels mix, const VoChannels& sound) {
        const int depth = static_cast<int>(std::clamp(200 * mixer_.mixerInput.volume, 0.0, 201.0)); // frames
        for (int channel = 0; channel < mix.GetChannelCount(); ++channel) {
            double delays[kVoPartFrames];
            for (int i = 0; i < mix.GetLength(); ++i)
                delays[i] = 4 + depth * (1.0 - std::clamp(sound[channel][i], -1.0F, 1.0F));
            delay.Process(channel, mix[channel], mix[channel], mix.GetLength(), delays);
        }
    }

    const VoMixerAudioFilter& mixer_;
    std::vector<Input> inputs_;
    int channelCount_;
    VoFade fade_; ///< between the ways in which the inputs are taken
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
        SaveInput(*input, item.ReplaceSubItems(input->typeName));
}

VoAudioGeneratorObject::Commit VoMixerAudioFilter::Load(const VoXMLItem& item) {
    std::vector<Commit> commits;
    for (VoAudioGeneratorObject* input : inputs) {
        std::optional<VoXMLItem> renamed;
        commits.push_back(LoadInput(*input, item.GetInnerSettings(input->typeName, renamed)));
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
    const VoMixerInput next = {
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

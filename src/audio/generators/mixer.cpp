#include "audio/generators/mixer.h"

#include "audio/dsp/fade.h"
#include "audio/dsp/modulated_delay.h"
#include "audio/dsp/vector_ops.h"
#include "data/xml/item.h"

#include <algorithm>
#include <optional>

namespace {

void Add(VoChannels mix, const VoChannels& sound, float volume, float pan) {
    if (mix.GetChannelCount() == 2 && pan != 0)
        VoVectorPanStereoAdd(mix[0], mix[1], sound[0], sound[1], mix.GetLength(), volume, pan);
    else
        for (int channel = 0; channel < mix.GetChannelCount(); ++channel)
            VoVectorScaleAdd(mix[channel], sound[channel], mix.GetLength(), volume);
}

/// Goes to what a person sets during a note, frame by frame.
class Glide {
public:
    Glide(double value, int length) : value_(value), target_(value), length_(length) {}

    double GetValue() const { return value_; }
    /// Moves on by a frame. False when it is there.
    bool Follow(double target) {
        if (target != target_)
            left_ = length_;
        target_ = target;
        if (left_ == 0)
            return false;
        value_ += (target_ - value_) / left_;
        if (--left_ == 0)
            value_ = target_;
        return true;
    }

private:
    double value_, target_;
    int length_; ///< frames
    int left_ = 0;
};

class MixerVoice final : public VoVoice {
public:
    MixerVoice(const VoMixerAudioFilter& mixer, int channelCount, int sampleRate, double gain, double pitch)
        : mixer_(mixer) {
        mix_.Allocate(channelCount, kVoPartFrames);
        sound_.Allocate(channelCount, kVoPartFrames);
        bool isFirst = true;
        for (const VoAudioGeneratorObject* object : mixer.inputs) {
            Input& input = inputs_.emplace_back(object->mixerInput, VoFade::GetFrames(sampleRate));
            if (!input.how.enabled)
                continue;
            // A modulator is as strong in a soft note as in a loud one.
            const bool isModulator = !isFirst && input.how.mode == VoMixerMode::kModulateDelay;
            input.voice = object->CreateVoice(isModulator ? 1.0 : gain, pitch);
            if (isModulator)
                input.delay.emplace().SetChannelCount(channelCount);
            isFirst = false;
        }
    }

    bool Render(VoChannels output) override {
        // A note that began in another format may have fewer channels.
        if (output.GetChannelCount() > mix_.GetChannelCount())
            output.Clear();
        int done = 0;
        while (done < output.GetLength() && isPlaying_) {
            const int frames = FollowGains() ? 1 : std::min(output.GetLength() - done, kVoPartFrames);
            Mix(mix_.GetPart(0, frames));
            mix_.CopyTo(0, frames, output, done);
            done += frames;
        }
        if (done < output.GetLength())
            output.GetPart(done, output.GetLength() - done).Clear();
        return isPlaying_;
    }

private:
    struct Input {
        Input(const VoMixerInput& settings, int fade)
            : how(settings), volume(settings.volume, fade), pan(settings.pan, fade) {}

        const VoMixerInput& how;
        Glide volume, pan;
        std::unique_ptr<VoVoice> voice; ///< null when the input was off as the note began
        std::optional<VoModulatedDelay> delay;
        bool isPlaying = true;
    };

    /// Whether they still change.
    bool FollowGains() {
        bool isChanging = false;
        for (Input& input : inputs_) {
            isChanging |= input.volume.Follow(input.how.volume);
            isChanging |= input.pan.Follow(input.how.pan);
        }
        return isChanging;
    }

    void Mix(VoChannels mix) {
        VoChannels sound = sound_.GetPart(0, mix.GetLength());
        mix.Clear();
        isPlaying_ = false;
        bool isFirst = true;
        bool isLed = false; // by an input that is on and still sounds
        for (Input& input : inputs_) {
            if (!isLed && !input.how.enabled)
                continue;
            const VoMixerMode mode = isFirst ? VoMixerMode::kAdd : input.how.mode;
            isFirst = false;
            if (!input.voice)
                continue;
            if (!input.how.enabled && (mode == VoMixerMode::kModulateDelay || !input.isPlaying))
                continue;
            isLed |= input.how.enabled && input.isPlaying && mode == VoMixerMode::kAdd;
            if (input.isPlaying)
                input.isPlaying = input.voice->Render(sound);
            else
                sound.Clear();
            Combine(mix, sound, input, mode);
        }
    }

    void Combine(VoChannels mix, VoChannels sound, Input& input, VoMixerMode mode) {
        const auto volume = static_cast<float>(input.volume.GetValue());
        const auto pan = mixer_.isPanEnabled ? static_cast<float>(input.pan.GetValue()) : 0;
        switch (mode) {
        case VoMixerMode::kAdd:
            Add(mix, sound, volume, pan);
            isPlaying_ |= input.isPlaying;
            break;
        case VoMixerMode::kMultiply:
            sound.ApplyVolumePan(volume, pan);
            for (int channel = 0; channel < mix.GetChannelCount(); ++channel)
                for (int i = 0; i < mix.GetLength(); ++i)
                    mix[channel][i] *= sound[channel][i] + (1 - volume);
            break;
        case VoMixerMode::kModulateDelay:
            if (input.delay) {
                sound.ApplyVolumePan(volume, pan);
                SwingDelay(*input.delay, mix, sound);
                isPlaying_ = isPlaying_ || !input.delay->IsSilent(0);
            }
            break;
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
    VoSampleBuffer mix_;
    VoSampleBuffer sound_; ///< of one input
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

#pragma once

#include "audio/dsp/sample_buffer.h"
#include "audio/generators/generator_object.h"

#include <functional>
#include <vector>

/// A source with a known signal. `signal(i)` returns frame i of the first channel. Each further channel is
/// half as loud as the previous one.
class TestObject final : public VoAudioGeneratorObject {
public:
    TestObject(const VoString& testName, int frameCount, std::function<double(int frame)> testSignal)
        : VoAudioGeneratorObject(testName, testName), frames(frameCount), signal(std::move(testSignal)) {}

    double GetLength() const override { return static_cast<double>(frames) / GetSampleRate(); }
    std::unique_ptr<VoVoice> CreateVoice(double gain, double) const override {
        return std::make_unique<Voice>(*this, gain);
    }
    void Save(VoXMLItem&) const override {}
    Commit Load(const VoXMLItem&) override {
        return [] {};
    }

    int frames;
    std::function<double(int frame)> signal;

private:
    class Voice final : public VoVoice {
    public:
        Voice(const TestObject& object, double gain) : object_(object), gain_(gain) {}

        bool Render(VoChannels output) override {
            for (int i = 0; i < output.GetLength(); ++i, ++position_) {
                double sample = position_ < object_.frames ? gain_ * object_.signal(position_) : 0.0;
                for (int channel = 0; channel < output.GetChannelCount(); ++channel, sample *= 0.5)
                    output[channel][i] = static_cast<float>(sample);
            }
            return position_ < object_.frames;
        }

    private:
        const TestObject& object_;
        double gain_;
        int position_ = 0;
    };
};

/// Returns the next `frames` frames of a voice, rendered in blocks of `block` frames.
inline VoSampleBuffer PlayVoice(VoVoice& voice, int channelCount, int frames, int block) {
    VoSampleBuffer sound;
    sound.Allocate(channelCount, frames);
    for (int done = 0; done < frames; done += block)
        voice.Render(sound.GetBlock(done, block));
    return sound;
}

/// Renders a voice with two channels until it ends. Returns the first channel.
inline std::vector<float> PlayToTheEnd(VoVoice& voice, int block) {
    std::vector<float> sound;
    VoSampleBuffer output;
    output.Allocate(2, block);
    for (bool isPlaying = true; isPlaying;) {
        isPlaying = voice.Render(output);
        sound.insert(sound.end(), output[0], output[0] + block);
    }
    return sound;
}

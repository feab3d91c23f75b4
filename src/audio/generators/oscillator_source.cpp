#include "audio/generators/oscillator_source.h"

#include "audio/dsp/fade.h"
#include "audio/envelope/envelope_computer.h"
#include "data/xml/item.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>
#include <utility>

namespace {

double PowerOf10(double exponent) {
    return std::exp(exponent * std::numbers::ln10);
}

/// The same place in the first period.
double WithinPeriod(double phase) {
    return phase - std::trunc(phase);
}

/// 300 Hz throughout.
VoEnvelopeData MakeFrequencyCurve() {
    VoEnvelopeData frequency{.yMin = std::log10(20.0), .yMax = std::log10(10000.0)};
    frequency.AddEndPoints(std::log10(300.0), std::log10(300.0));
    return frequency;
}

VoEnvelopeData StretchX(VoEnvelopeData data, double factor) {
    data.ScaleX(factor);
    return data;
}

class OscillatorVoice final : public VoSourceVoice {
public:
    OscillatorVoice(const VoOscillatorAudioSource& source, int frames, int sampleRate, double gain,
                    double pitch)
        : VoSourceVoice(frames), generator_(source.generator), fade_(sampleRate),
          gain_(static_cast<float>(gain)), cyclesPerHertz_(pitch / sampleRate), phase_(source.phase),
          wave_(generator_.sound) {
        const auto& points = source.frequency.points;
        if (points.size() == 2 && points[0].y == points[1].y)
            step_ = WithinPeriod(PowerOf10(points[0].y) * cyclesPerHertz_);
        else
            frequency_.emplace(StretchX(source.frequency, frames));
    }

private:
    void Generate(float* out, int frames) override {
        const auto exchange = [&] {
            if (wave_ == generator_.sound)
                return;
            before_ = std::exchange(wave_, generator_.sound);
            fade_.StartSettled();
        };
        const auto fade = [&](int begin, int end) {
            double waves[kVoPartFrames], old[kVoPartFrames];
            Read(waves, old, end - begin);
            VoLocalBlock<kVoPartFrames> oldSound(1, end - begin);
            float* const sound = out + begin;
            Amplify(old, oldSound[0], end - begin);
            Amplify(waves, sound, end - begin);
            fade_.Mix(oldSound, VoChannels(&sound, 1, end - begin));
        };
        const auto play = [&](int begin, int end) {
            VoForEachPart(end - begin, [&](int done, int count) {
                double waves[kVoPartFrames];
                Read(waves, nullptr, count);
                Amplify(waves, out + begin + done, count);
            });
        };
        fade_.Walk(frames, exchange, fade, play);
    }

    void Amplify(const double* waves, float* out, int frames) const {
        for (int i = 0; i < frames; ++i)
            out[i] = static_cast<float>(waves[i] * gain_);
    }

    /// Writes at most `kVoPartFrames` of the wave, and of the one before it unless `old` is null.
    void Read(double* waves, double* old, int frames) {
        if (!frequency_) {
            wave_->Fill(waves, frames, phase_, step_);
            if (old)
                before_->Fill(old, frames, phase_, step_);
            phase_ = WithinPeriod(phase_ + frames * step_);
            return;
        }
        frequency_->Fill(waves, frames, position_, 1.0);
        position_ += frames;
        for (int i = 0; i < frames; ++i) {
            const double step = PowerOf10(waves[i]) * cyclesPerHertz_;
            waves[i] = phase_;
            phase_ = WithinPeriod(phase_ + step);
        }
        if (old) {
            std::copy_n(waves, frames, old);
            before_->Read(old, frames);
        }
        wave_->Read(waves, frames);
    }

    const VoSignalGenerator& generator_;
    VoFade fade_; ///< from the wave `before_` to `wave_`
    float gain_;
    double cyclesPerHertz_;                       ///< for every frame
    std::optional<VoEnvelopeComputer> frequency_; ///< over frames, once somebody has drawn a curve
    double step_ = 0.0;                           ///< in cycles
    double phase_;                                ///< in cycles
    int position_ = 0;
    std::shared_ptr<const VoWave> wave_, before_;
};

} // namespace

VoOscillatorAudioSource::VoOscillatorAudioSource()
    : VoAudioSource("Oscillator", "Oscillator"), frequency(MakeFrequencyCurve()) {}

std::unique_ptr<VoVoice> VoOscillatorAudioSource::CreateVoice(double gain, double pitch) const {
    return std::make_unique<OscillatorVoice>(*this, GetLengthInFrames(), GetSampleRate(), gain, pitch);
}

void VoOscillatorAudioSource::Save(VoXMLItem& item) const {
    SaveLength(item);
    item.SetNumber("phase", phase);
    item.SetNumber("shape", generator.position);
    generator.Save(item.ReplaceSubItems("shape"));
    frequency.Save(item.ReplaceSubItems("frequency"));
}

VoAudioGeneratorObject::Commit VoOscillatorAudioSource::Load(const VoXMLItem& item) {
    const double nextLength = LoadLength(item);
    const double nextPhase = std::clamp(item.GetNumber("phase", 0.0), 0.0, 1.0);
    VoSignalGenerator nextGenerator = generator;
    if (const VoXMLItem* shape = item.FindSubItem("shape")) {
        nextGenerator.Load(*shape);
    } else {
        nextGenerator.position = item.GetNumber("shape", generator.position);
        nextGenerator.Rebuild();
    }
    VoEnvelopeData nextFrequency = MakeFrequencyCurve();
    if (const VoXMLItem* curve = item.FindSubItem("frequency"))
        nextFrequency.Load(*curve);
    return [=, this]() mutable {
        length = nextLength;
        phase = nextPhase;
        std::swap(frequency, nextFrequency);
        generator.Swap(nextGenerator);
    };
}

void VoOscillatorAudioSource::CopyFrom(const VoAudioGeneratorObject& other) {
    VoAudioSource::CopyFrom(other);
    const auto& source = dynamic_cast<const VoOscillatorAudioSource&>(other);
    phase = source.phase;
    frequency = source.frequency;
    generator = source.generator;
}

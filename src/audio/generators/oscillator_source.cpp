#include "audio/generators/oscillator_source.h"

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
    OscillatorVoice(const VoOscillatorAudioSource& source, int frames, double gain, double cyclesPerHertz)
        : VoSourceVoice(frames), generator_(source.generator), gain_(static_cast<float>(gain)),
          cyclesPerHertz_(cyclesPerHertz), phase_(source.phase), wave_(generator_.waveNumber),
          before_(wave_) {
        const auto& points = source.frequency.points;
        if (points.size() == 2 && points[0].y == points[1].y)
            step_ = WithinPeriod(PowerOf10(points[0].y) * cyclesPerHertz);
        else
            frequency_.emplace(StretchX(source.frequency, frames));
    }

private:
    static constexpr int kChunk = 256;

    void Generate(float* out, int frames) override {
        double waves[kChunk];
        for (int done = 0; done < frames; done += kChunk) {
            const int chunk = std::min(frames - done, kChunk);
            Read(waves, chunk);
            for (int i = 0; i < chunk; ++i)
                out[done + i] = static_cast<float>(waves[i] * gain_);
        }
    }

    void Read(double* waves, int frames) {
        if (fade_ == 0 && wave_ != generator_.waveNumber) {
            before_ = std::exchange(wave_, generator_.waveNumber);
            fade_ = kChunk;
        }
        const VoWave &wave = generator_.GetWave(wave_), &before = generator_.GetWave(before_);
        double old[kChunk];
        if (frequency_) {
            frequency_->Fill(waves, frames, position_, 1.0);
            position_ += frames;
            for (int i = 0; i < frames; ++i) {
                const double step = PowerOf10(waves[i]) * cyclesPerHertz_;
                waves[i] = old[i] = phase_;
                phase_ = WithinPeriod(phase_ + step);
            }
            wave.Read(waves, frames);
            if (fade_ > 0)
                before.Read(old, frames);
        } else {
            wave.Fill(waves, frames, phase_, step_);
            if (fade_ > 0)
                before.Fill(old, frames, phase_, step_);
            phase_ = WithinPeriod(phase_ + frames * step_);
        }
        for (int i = 0; i < frames && fade_ > 0; ++i, --fade_)
            waves[i] += (old[i] - waves[i]) * fade_ / kChunk;
    }

    const VoSignalGenerator& generator_; ///< a new wave fades in
    float gain_;
    double cyclesPerHertz_;                       ///< for every frame
    std::optional<VoEnvelopeComputer> frequency_; ///< over frames, once somebody has drawn a curve
    double step_ = 0.0;                           ///< in cycles
    double phase_;                                ///< in cycles
    int position_ = 0;
    std::uint32_t wave_, before_; ///< numbers of the generator's
    int fade_ = 0;                ///< frames in which the one before is heard, too
};

} // namespace

VoOscillatorAudioSource::VoOscillatorAudioSource()
    : VoAudioSource("Oscillator", "Oscillator"), frequency(MakeFrequencyCurve()) {}

std::unique_ptr<VoVoice> VoOscillatorAudioSource::CreateVoice(double gain, double pitch) const {
    return std::make_unique<OscillatorVoice>(*this, GetLengthInFrames(), gain, pitch / GetSampleRate());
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
    return [=, this] {
        length = nextLength;
        phase = nextPhase;
        frequency = nextFrequency;
        generator = nextGenerator;
    };
}

void VoOscillatorAudioSource::CopyFrom(const VoAudioGeneratorObject& other) {
    VoAudioSource::CopyFrom(other);
    const auto& source = dynamic_cast<const VoOscillatorAudioSource&>(other);
    phase = source.phase;
    frequency = source.frequency;
    generator = source.generator;
}

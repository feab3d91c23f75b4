/*
 * Plays a wavetable whose frequency is constant or follows a curve over the note. Each voice keeps
 * its phase from block to block, turns phases into wave values and scales them by the gain. When
 * the generator's shared wave is replaced during a note, the voice crossfades from the old wave to
 * the new one. Loading first builds the new settings in local copies, and the returned commit then
 * moves them into the source.
 */
#include "audio/generators/oscillator_source.h"

#include "audio/dsp/crossfade.h"
#include "audio/envelope/envelope_computer.h"
#include "data/xml/item.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>
#include <utility>

namespace {

// Uses 10^x = e^(x * ln 10), so an exponent of 3 gives 1000.
double PowerOf10(double exponent) {
    return std::exp(exponent * std::numbers::ln10);
}

/// Removes the whole periods from a phase.
double WrapPhase(double phase) {
    // Truncation rounds toward zero, so 1.3 becomes 0.3 and -1.3 becomes -0.3.
    return phase - std::trunc(phase);
}

/// Returns a curve with a constant frequency of 300 Hz.
VoEnvelopeData MakeDefaultFrequencyCurve() {
    VoEnvelopeData frequency{.yMin = std::log10(20.0), .yMax = std::log10(10000.0)};
    frequency.AddEndPoints(std::log10(300.0), std::log10(300.0));
    return frequency;
}

// Takes the curve by value, so scaling leaves the source's own curve unchanged for later notes.
VoEnvelopeData CopyWithScaledX(VoEnvelopeData data, double factor) {
    data.ScaleX(factor);
    return data;
}

class OscillatorVoice final : public VoSourceVoice {
public:
    OscillatorVoice(const VoOscillatorAudioSource& source, int frames, int sampleRate, double gain,
                    double pitch)
        : VoSourceVoice(frames), generator_(source.generator), crossfade_(sampleRate),
          gain_(static_cast<float>(gain)), phaseStepPerHertz_(pitch / sampleRate), phase_(source.phase),
          wave_(generator_.sharedWave) {
        const auto& points = source.frequency.points;
        // A flat curve with two points needs only one step for the whole note. At 300 Hz, a pitch
        // of 1 and 48000 frames per second, the step is 300 / 48000 = 0.00625 periods.
        if (points.size() == 2 && points[0].y == points[1].y)
            phaseStep_ = WrapPhase(PowerOf10(points[0].y) * phaseStepPerHertz_);
        else
            frequency_.emplace(CopyWithScaledX(source.frequency, frames));
    }

private:
    void Generate(float* out, int frames) override {
        const auto applyChanges = [&] {
            // Comparing pointers is enough to detect a new wave, because `wave_` keeps the old one
            // alive and its address can't be reused.
            if (wave_ == generator_.sharedWave)
                return;
            previousWave_ = std::exchange(wave_, generator_.sharedWave);
            crossfade_.StartImmediately();
        };
        const auto processFading = [&](int begin, int end) {
            // These arrays limit a fading segment to `kVoMaxBlockFrames` frames. `processNew` has
            // no such limit, because it splits its segment into blocks.
            double waves[kVoMaxBlockFrames], oldWaves[kVoMaxBlockFrames];
            // Reads both waves in one call, because each call advances the phase. Two calls would
            // put the waves at different phases.
            ReadWaves(waves, oldWaves, end - begin);
            VoLocalBlock<kVoMaxBlockFrames> oldSound(1, end - begin);
            float* const sound = out + begin;
            Amplify(oldWaves, oldSound[0], end - begin);
            Amplify(waves, sound, end - begin);
            crossfade_.Mix(oldSound, VoChannels(&sound, 1, end - begin));
        };
        const auto processNew = [&](int begin, int end) {
            VoForEachBlock(end - begin, [&](int done, int count) {
                double waves[kVoMaxBlockFrames];
                ReadWaves(waves, nullptr, count);
                Amplify(waves, out + begin + done, count);
            });
        };
        crossfade_.ProcessSegments(frames, applyChanges, processFading, processNew);
    }

    void Amplify(const double* waves, float* out, int frames) const {
        for (int i = 0; i < frames; ++i)
            out[i] = static_cast<float>(waves[i] * gain_);
    }

    /// Writes up to `kVoMaxBlockFrames` values of the current wave to `waves`. If `oldWaves` isn't null, also
    /// writes the values of the previous wave to it.
    void ReadWaves(double* waves, double* oldWaves, int frames) {
        if (!frequency_) {
            wave_->Render(waves, frames, phase_, phaseStep_);
            if (oldWaves)
                previousWave_->Render(oldWaves, frames, phase_, phaseStep_);
            // Advances only after both waves were rendered from the same phase. From 0.9, 64
            // frames with a step of 0.00625 lead to 1.3, which wraps to 0.3.
            phase_ = WrapPhase(phase_ + frames * phaseStep_);
            return;
        }
        // `waves` is reused: it first holds logarithms of frequencies, then phases, and finally
        // wave values.
        frequency_->Fill(waves, frames, position_, 1.0);
        position_ += frames;
        for (int i = 0; i < frames; ++i) {
            const double step = PowerOf10(waves[i]) * phaseStepPerHertz_;
            // Stores the phase before adding the step, so that the note's first frame has exactly
            // the start phase.
            waves[i] = phase_;
            phase_ = WrapPhase(phase_ + step);
        }
        // Must come before the conversion of `waves`, which overwrites the phases that the old
        // wave also needs.
        if (oldWaves) {
            std::copy_n(waves, frames, oldWaves);
            previousWave_->ConvertPhasesToValues(oldWaves, frames);
        }
        wave_->ConvertPhasesToValues(waves, frames);
    }

    // Refers to the source's generator, so the source must outlive the voice.
    const VoSignalGenerator& generator_;
    VoCrossfade crossfade_; ///< from `previousWave_` to `wave_`
    float gain_;
    double phaseStepPerHertz_;                    ///< periods per frame at 1 Hz
    std::optional<VoEnvelopeComputer> frequency_; ///< empty if the frequency is constant
    double phaseStep_ = 0.0;                      ///< periods per frame, if the frequency is constant
    double phase_;                                ///< periods
    // Counts frames, like the curve's scaled x axis. Stays 0 if the frequency is constant.
    int position_ = 0;
    std::shared_ptr<const VoWavetable> wave_, previousWave_;
};

} // namespace

VoOscillatorAudioSource::VoOscillatorAudioSource()
    : VoAudioSource("Oscillator", "Oscillator"), frequency(MakeDefaultFrequencyCurve()) {}

std::unique_ptr<VoVoice> VoOscillatorAudioSource::CreateVoice(double gain, double pitch) const {
    return std::make_unique<OscillatorVoice>(*this, GetLengthInFrames(), GetSampleRate(), gain, pitch);
}

void VoOscillatorAudioSource::Save(VoXMLItem& item) const {
    SaveLength(item);
    item.SetNumber("phase", phase);
    // Stored in addition to the sub-item of the same name. `Load` uses this number only if the
    // sub-item is missing.
    item.SetNumber("shape", generator.position);
    generator.Save(item.RecreateSubItem("shape"));
    frequency.Save(item.RecreateSubItem("frequency"));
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
    // Without a saved curve, the result is the default of 300 Hz, not the curve that the source
    // has now.
    VoEnvelopeData nextFrequency = MakeDefaultFrequencyCurve();
    if (const VoXMLItem* curve = item.FindSubItem("frequency"))
        nextFrequency.Load(*curve);
    // Must be mutable, because the swaps change the captured copies. Run the commit only once: a
    // second run would swap the old frequency curve back.
    return [=, this]() mutable {
        length = nextLength;
        phase = nextPhase;
        std::swap(frequency, nextFrequency);
        generator.Swap(nextGenerator);
    };
}

void VoOscillatorAudioSource::CopyFrom(const VoAudioGeneratorObject& other) {
    VoAudioSource::CopyFrom(other);
    // `other` must be an oscillator too, otherwise the cast throws `std::bad_cast`.
    const auto& source = dynamic_cast<const VoOscillatorAudioSource&>(other);
    phase = source.phase;
    frequency = source.frequency;
    generator = source.generator;
}

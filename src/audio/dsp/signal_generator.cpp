/*
 * Turns the generator's settings into one period of a wave and reads it at given phases. `Rebuild`
 * blends two neighboring shapes with the drawn curve, scales the result and hands it to
 * `SwapWave`, which replaces the wave under the lock. Changed settings don't affect the wave until
 * `Rebuild` runs, so the constructor and `Load` end with it. Both reading methods of the wavetable
 * use `ReadTable`, which works in blocks and interpolates two samples at a time.
 */
#include "audio/dsp/signal_generator.h"

#include "audio/dsp/for_each_block.h"
#include "audio/dsp/sample_pair.h"
#include "audio/dsp/vector_ops.h"
#include "audio/envelope/envelope_computer.h"
#include "core/simd.h"
#include "core/thread/lock.h"
#include "data/xml/item.h"

#include <utility>

namespace {

constexpr int kTableLength = VoSignalShapes::kLength;

/// Reads a periodic table with linear interpolation. `getPosition(i)` returns the table position for
/// `out[i]`, in samples.
template <class GetPosition>
[[gnu::always_inline]] inline void ReadTable(const float* table, double* out, int count,
                                             GetPosition getPosition) {
    VoForEachBlock(count, [=](int begin, int frames) VO_ALWAYS_INLINE {
        int samples[kVoMaxBlockFrames];
        // Stores the interpolation fractions in `out`, where the results replace them later.
        double* const fractions = out + begin;
        for (int i = 0; i < frames; ++i) {
            const double tablePosition = getPosition(begin + i);
            const int sample = static_cast<int>(tablePosition);
            // The mask wraps the index into the period, which requires a table length that is a
            // power of two. Phase 1.25 is position 10240, which becomes sample 2048. The fraction
            // below needs the index before wrapping.
            samples[i] = sample & (kTableLength - 1);
            fractions[i] = tablePosition - sample;
        }
        const auto interpolateTwo = [&](int i, int j) {
            const VoSamplePair a = VoLoadConsecutivePair(table + samples[i]);
            const VoSamplePair b = VoLoadConsecutivePair(table + samples[j]);
            const VoSamplePair fraction = {fractions[i], fractions[j]};
            const VoSamplePair values =
                VoSamplePair{a[0], b[0]} * (1.0 - fraction) + VoSamplePair{a[1], b[1]} * fraction;
            fractions[i] = values[0];
            fractions[j] = values[1];
        };
        for (int i = 1; i < frames; i += 2)
            interpolateTwo(i - 1, i);
        // The last sample of an odd block is paired with itself, which stores the same value
        // twice.
        if (frames % 2 != 0)
            interpolateTwo(frames - 1, frames - 1);
    });
}

} // namespace

VO_VECTORIZED void VoWavetable::Render(double* out, int count, double phase, double phaseStep) const {
    ReadTable(table.data(), out, count,
              [=, begin = phase * kTableLength, tableStep = phaseStep * kTableLength](int i) {
                  return begin + i * tableStep;
              });
}

VO_VECTORIZED void VoWavetable::ConvertPhasesToValues(double* phases, int count) const {
    // Works in place, because `ReadTable` reads each phase before it stores the fraction at the
    // same index.
    ReadTable(table.data(), phases, count, [=](int i) { return phases[i] * kTableLength; });
}

VoSignalGenerator::VoSignalGenerator() {
    constexpr auto kFixed = static_cast<std::uint8_t>(kVoPointFixedX | kVoPointFixedY);
    envelope.yMin = -1.0;
    envelope.AddEndPoints(0.0, 0.0);
    for (VoEnvelopePoint& end : envelope.points)
        end.flags |= kFixed;
    envelope.points.insert(envelope.points.begin() + 1, {{.x = 0.25, .y = 1.0}, {.x = 0.75, .y = -1.0}});
    Rebuild();
}

VoSignalGenerator::VoSignalGenerator(const VoSignalGenerator& other)
    : wave(other.wave), position(other.position), rate(other.rate), cycles(other.cycles),
      envelope(other.envelope), envelopeDepth(other.envelopeDepth) {
    sharedWave = sharedWaves.Create(wave);
}

VoSignalGenerator& VoSignalGenerator::operator=(VoSignalGenerator other) noexcept {
    Swap(other);
    return *this;
}

void VoSignalGenerator::Swap(VoSignalGenerator& other) noexcept {
    std::swap(position, other.position);
    std::swap(rate, other.rate);
    std::swap(cycles, other.cycles);
    std::swap(envelope, other.envelope);
    std::swap(envelopeDepth, other.envelopeDepth);
    // The pool's objects must come along with the shared wave, since `other` may be a temporary
    // that is about to be destroyed.
    sharedWaves.TakeObjectsFrom(other.sharedWaves);
    SwapWave(other.wave, other.sharedWave);
}

void VoSignalGenerator::SwapWave(VoWavetable& next,
                                 std::shared_ptr<const VoWavetable>& nextSharedWave) noexcept {
    // Compares before locking, to hold the lock only briefly. If the table is the same,
    // `sharedWave` stays, so its users needn't crossfade. The old wave and pointer leave through
    // the parameters, so the caller destroys them after the lock is released.
    const bool hasChanged = next.table != wave.table;
    const VoScopedLock hold(lock);
    std::swap(wave, next);
    if (hasChanged)
        sharedWave.swap(nextSharedWave);
}

void VoSignalGenerator::Rebuild() {
    constexpr float kMinNormalizedPeak = 0.1F; // waves with a lower peak aren't raised to full level
    position = std::clamp(position, 0.0, VoSignalShapes::kCount - 1.0);

    const auto [index, fraction] = VoSignalShapes::SplitPosition(position);
    // With a rate of 2 and 4 cycles, the period is 2 units of time and the step is 4096 samples.
    VoWavetable next{.period = cycles / rate, .step = rate / cycles * kTableLength, .fraction = fraction};
    float* const table = next.table.data();
    const auto renderEnvelope = [&](float* samples) {
        VoEnvelopeComputer(envelope).Fill(samples, kTableLength, 0.0, 1.0 / kTableLength);
    };
    // Near both ends of the mix range, only one source is rendered, because the other would have a
    // share of about 1/100,000 at most.
    if (envelopeDepth >= 0.99999) {
        renderEnvelope(table);
    } else {
        VoVectorCrossFade(table, VoSignalShapes::GetShape(index).data(), static_cast<float>(1.0 - fraction),
                          VoSignalShapes::GetShape(index + 1).data(), static_cast<float>(fraction),
                          kTableLength);
        if (envelopeDepth >= 1e-5) {
            VoSignalShapes::Shape drawn;
            renderEnvelope(drawn.data());
            VoVectorCrossFade(table, table, static_cast<float>(1.0 - envelopeDepth), drawn.data(),
                              static_cast<float>(envelopeDepth), kTableLength);
        }
    }
    // A peak of 0.5 is raised to 1, but a peak of 0.02 only to 0.2. The minimum also avoids a
    // division by zero if the wave is silent.
    VoVectorScaleInPlace(table, kTableLength,
                         1.0F / std::max(VoVectorPeak(table, kTableLength), kMinNormalizedPeak));
    // Must follow the scaling, so that the repeated sample matches the first one.
    table[kTableLength] = table[0];
    std::shared_ptr<const VoWavetable> nextSharedWave = sharedWaves.Create(next);
    SwapWave(next, nextSharedWave);
}

void VoSignalGenerator::Save(VoXMLItem& item) const {
    item.SetNumber("value", position);
    item.SetNumber("EnvelopeDepth", envelopeDepth);
    envelope.Save(item.GetOrCreateSubItem("Envelope"));
}

// `rate` and `cycles` aren't stored, so the generator keeps its own. A missing position or curve
// also keeps the current one, while a missing depth becomes 0.
void VoSignalGenerator::Load(const VoXMLItem& item) {
    position = item.GetNumber("value", position);
    envelopeDepth = item.GetNumber("EnvelopeDepth", 0.0);
    if (const VoXMLItem* drawn = item.FindSubItem("Envelope"))
        envelope.Load(*drawn);
    Rebuild();
}

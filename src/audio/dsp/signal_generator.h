#pragma once

#include "audio/dsp/signal_shapes.h"
#include "audio/envelope/envelope_data.h"
#include "core/memory/release_pool.h"

#include <array>
#include <cmath>
#include <cstddef>
#include <type_traits>

class VoSynchronizer;

/// A table with one period of a wave, which is read with linear interpolation.
struct VoWavetable {
    double period = 1.0;   ///< duration of the table, in the unit of time of `VoSignalGenerator::rate`
    double step = 0.0;     ///< table samples per unit of time
    double fraction = 0.0; ///< mix ratio of the second of the two blended shapes, from 0 to 1
    /// One period of the wave. The last sample repeats the first one, so that interpolation always finds a
    /// next sample.
    std::array<float, VoSignalShapes::kLength + 1> table = {};

    /// Writes the values of the wave at the phases `phase`, `phase + phaseStep` and so on. Phases are in
    /// periods and must be between 0 and 200,000, because larger ones would overflow the table index.
    void Render(double* out, int count, double phase, double phaseStep) const;
    /// Replaces each phase by the value of the wave at this phase. Phases are in periods, from 0 to 200,000.
    void ConvertPhasesToValues(double* phases, int count) const;
};

/// A generator of a periodic wave, for modulation effects and oscillators. The wave is a blend of two
/// neighboring shapes and a curve that the user draws.
///
/// Hosts and panels change the members from `position` to `envelopeDepth` directly, and then call `Rebuild`.
class VoSignalGenerator {
public:
    VoSignalGenerator();
    /// Copies all members except `lock`. Assigning and swapping don't change `lock`, either.
    VoSignalGenerator(const VoSignalGenerator& other);
    VoSignalGenerator& operator=(VoSignalGenerator other) noexcept;
    void Swap(VoSignalGenerator& other) noexcept;

    VoWavetable wave;
    double position = VoSignalShapes::kSine; ///< index of the shape, 0 to 15; fractions blend two shapes
    double rate = 1.0;                       ///< periods per unit of time; the host chooses the unit
    std::int32_t cycles = 1;                 ///< divisor of `rate`: the period is `cycles / rate`
    VoEnvelopeData envelope;                 ///< the drawn curve of one period, with x from 0 to 1
    double envelopeDepth = 0.0;              ///< mix ratio of the drawn curve, from 0 to 1
    /// The lock that is held while `wave` and `sharedWave` are replaced, or null. Another thread must hold
    /// the same lock while it uses them. Otherwise it could read a pointer that is being changed, or play
    /// parts of the old and of the new wave in one block.
    VoSynchronizer* lock = nullptr;
    /// A copy of the wave for the voices and effects that play it. When the wave changes, a voice or effect
    /// keeps its old copy until it has crossfaded to the new one.
    std::shared_ptr<const VoWavetable> sharedWave;
    VoReleasePool<VoWavetable> sharedWaves; ///< owns the copies, so that the audio thread never frees memory

    void Rebuild();

    double ValueAtPhase(double phase) const {
        double value;
        wave.Render(&value, 1, phase - std::floor(phase), 0.0);
        return value;
    }
    double ValueAtTime(double time) const { return ValueAtPhase(time * wave.step / VoSignalShapes::kLength); }
    /// Returns the time since the start of the period that contains `time`.
    double WrapTime(double time) const { return std::fmod(time, wave.period); }

    void Save(VoXMLItem& item) const;
    void Load(const VoXMLItem& item);

private:
    void SwapWave(VoWavetable& next, std::shared_ptr<const VoWavetable>& nextSharedWave) noexcept;
};
static_assert(std::is_standard_layout_v<VoSignalGenerator> && offsetof(VoWavetable, table) == 24);

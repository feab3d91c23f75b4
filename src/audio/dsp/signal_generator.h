#pragma once

#include "audio/dsp/signal_shapes.h"
#include "audio/envelope/envelope_data.h"
#include "core/memory/shared_objects.h"

#include <array>
#include <cmath>
#include <cstddef>
#include <type_traits>

class VoSynchronizer;

/// One period of a wave, ready to be played.
struct VoWave {
    double period = 1.0;   ///< of time that the table takes
    double step = 0.0;     ///< samples of the table per unit of time
    double fraction = 0.0; ///< of the second of the two shapes that it was blended from
    /// The last sample is the first one again, so that any place between two samples has both.
    std::array<float, VoSignalShapes::kLength + 1> table = {};

    /// Writes the wave at `phase`, `phase + phaseStep` and so on. All of these are periods from 0 to 200,000.
    void Fill(double* out, int count, double phase, double phaseStep) const;
    /// Replaces such phases by the wave there.
    void Read(double* phases, int count) const;
};

/// Makes a wave from two neighbouring shapes and a drawn curve: what modulation effects follow and
/// oscillators play. Hosts and panels edit it in place: set what follows `wave`, then call `Rebuild`.
class VoSignalGenerator {
public:
    VoSignalGenerator();
    /// The lock stays with each generator.
    VoSignalGenerator(const VoSignalGenerator& other);
    VoSignalGenerator& operator=(VoSignalGenerator other) noexcept;
    void Swap(VoSignalGenerator& other) noexcept;

    VoWave wave;
    double position = VoSignalShapes::kSine; ///< among the shapes, from 0 to 15
    double rate = 1.0;                       ///< periods per unit of time
    std::int32_t cycles = 1;                 ///< divides the rate
    VoEnvelopeData envelope;                 ///< the drawn curve, from 0 to 1
    double envelopeDepth = 0.0;              ///< its share in the wave, from 0 to 1
    /// Held while a new wave takes the place of the old one. Owners that play on another thread set it to the
    /// lock that they hold meanwhile, and so play either the one or the other.
    VoSynchronizer* lock = nullptr;
    /// The wave for those who play it. Each keeps it until it has faded into the next one, however many are made
    /// meanwhile.
    std::shared_ptr<const VoWave> sound;
    VoSharedObjects<VoWave> sounds;

    void Rebuild();

    double ValueAtPhase(double phase) const {
        double value;
        wave.Fill(&value, 1, phase - std::floor(phase), 0.0);
        return value;
    }
    double ValueAtTime(double time) const { return ValueAtPhase(time * wave.step / VoSignalShapes::kLength); }
    /// The same place in the first period.
    double WrapTime(double time) const { return std::fmod(time, wave.period); }

    void Save(VoXMLItem& item) const;
    void Load(const VoXMLItem& item);

private:
    void ExchangeWave(VoWave& next, std::shared_ptr<const VoWave>& nextSound) noexcept;
};
static_assert(std::is_standard_layout_v<VoSignalGenerator> && offsetof(VoWave, table) == 24);

#include "audio/dsp/signal_generator.h"

#include "audio/dsp/parts.h"
#include "audio/dsp/sample_pair.h"
#include "audio/dsp/vector_ops.h"
#include "audio/envelope/envelope_computer.h"
#include "core/thread/lock.h"
#include "core/wide.h"
#include "data/xml/item.h"

#include <utility>

namespace {

constexpr int kTableLength = VoSignalShapes::kLength;

/// Reads a table, which goes on for ever, between its samples.
template <class GetPlace>
[[gnu::always_inline]] inline void ReadTable(const float* table, double* out, int count, GetPlace getPlace) {
    VoForEachPart(count, [=](int begin, int frames) VO_INLINED {
        int samples[kVoPartFrames];
        double* const ways = out + begin; // from a sample to the next
        for (int i = 0; i < frames; ++i) {
            const double place = getPlace(begin + i);
            const int sample = static_cast<int>(place);
            samples[i] = sample & (kTableLength - 1);
            ways[i] = place - sample;
        }
        const auto readTwo = [&](int i, int j) {
            const VoSamplePair a = VoLoadNeighbours(table + samples[i]);
            const VoSamplePair b = VoLoadNeighbours(table + samples[j]);
            const VoSamplePair way = {ways[i], ways[j]};
            const VoSamplePair values =
                VoSamplePair{a[0], b[0]} * (1.0 - way) + VoSamplePair{a[1], b[1]} * way;
            ways[i] = values[0];
            ways[j] = values[1];
        };
        for (int i = 1; i < frames; i += 2)
            readTwo(i - 1, i);
        if (frames % 2 != 0)
            readTwo(frames - 1, frames - 1);
    });
}

} // namespace

VO_WIDE void VoWave::Fill(double* out, int count, double phase, double phaseStep) const {
    ReadTable(
        table.data(), out, count,
        [=, begin = phase * kTableLength, way = phaseStep * kTableLength](int i) { return begin + i * way; });
}

VO_WIDE void VoWave::Read(double* phases, int count) const {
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
    sound = sounds.Make(wave);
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
    sounds.TakeOver(other.sounds);
    ExchangeWave(other.wave, other.sound);
}

void VoSignalGenerator::ExchangeWave(VoWave& next, std::shared_ptr<const VoWave>& nextSound) noexcept {
    const bool isOther = next.table != wave.table;
    const VoScopedLock hold(lock);
    std::swap(wave, next);
    if (isOther)
        sound.swap(nextSound);
}

void VoSignalGenerator::Rebuild() {
    constexpr float kQuietest = 0.1F; // quieter waves aren't raised to full level
    position = std::clamp(position, 0.0, VoSignalShapes::kCount - 1.0);

    const auto [index, fraction] = VoSignalShapes::SplitPosition(position);
    VoWave next{.period = cycles / rate, .step = rate / cycles * kTableLength, .fraction = fraction};
    float* const table = next.table.data();
    const auto draw = [&](float* samples) {
        VoEnvelopeComputer(envelope).Fill(samples, kTableLength, 0.0, 1.0 / kTableLength);
    };
    if (envelopeDepth >= 0.99999) {
        draw(table);
    } else {
        VoVectorCrossFade(table, VoSignalShapes::Get(index).data(), static_cast<float>(1.0 - fraction),
                          VoSignalShapes::Get(index + 1).data(), static_cast<float>(fraction), kTableLength);
        if (envelopeDepth >= 1e-5) {
            VoSignalShapes::Shape drawn;
            draw(drawn.data());
            VoVectorCrossFade(table, table, static_cast<float>(1.0 - envelopeDepth), drawn.data(),
                              static_cast<float>(envelopeDepth), kTableLength);
        }
    }
    VoVectorScaleInPlace(table, kTableLength, 1.0F / std::max(VoVectorPeak(table, kTableLength), kQuietest));
    table[kTableLength] = table[0];
    std::shared_ptr<const VoWave> nextSound = sounds.Make(next);
    ExchangeWave(next, nextSound);
}

void VoSignalGenerator::Save(VoXMLItem& item) const {
    item.SetNumber("value", position);
    item.SetNumber("EnvelopeDepth", envelopeDepth);
    envelope.Save(item.GetOrCreateSubItem("Envelope"));
}

void VoSignalGenerator::Load(const VoXMLItem& item) {
    position = item.GetNumber("value", position);
    envelopeDepth = item.GetNumber("EnvelopeDepth", 0.0);
    if (const VoXMLItem* drawn = item.FindSubItem("Envelope"))
        envelope.Load(*drawn);
    Rebuild();
}

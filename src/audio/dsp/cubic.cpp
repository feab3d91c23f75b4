/*
 * Reads a channel between its samples, four places at a time in the lanes of a vector. `Read`
 * passes full groups to `ReadFour`, and fills up a shorter last group so that the same formula
 * serves it.
 */
#include "audio/dsp/cubic.h"

#include "core/wide.h"

#include <algorithm>
#include <cstring>

namespace {

constexpr int kAtOnce = 4;
using Floats = float __attribute__((vector_size(kAtOnce * sizeof(float))));

Floats Load(const float* source) {
    Floats floats;
    std::memcpy(&floats, source, sizeof floats);
    return floats;
}

/// Reads four places at once.
Floats ReadFour(const float* channel, const int* samples, Floats way) {
    // The samples around each place, and from these all that lie before the places, and so on.
    const auto around = [&](int place) { return Load(channel + samples[place] - 1); };
    // Each load takes one sample before the place's own and two behind it, even where `way` is 0.
    // The shuffles then turn rows into columns: lane 0 of each result comes from `a`, lane 1 from
    // `b`.
    const Floats a = around(0), b = around(1), c = around(2), d = around(3);
    const Floats abLow = __builtin_shufflevector(a, b, 0, 4, 1, 5);
    const Floats cdLow = __builtin_shufflevector(c, d, 0, 4, 1, 5);
    const Floats abHigh = __builtin_shufflevector(a, b, 2, 6, 3, 7);
    const Floats cdHigh = __builtin_shufflevector(c, d, 2, 6, 3, 7);
    const Floats before = __builtin_shufflevector(abLow, cdLow, 0, 1, 4, 5);
    const Floats first = __builtin_shufflevector(abLow, cdLow, 2, 3, 6, 7);
    const Floats second = __builtin_shufflevector(abHigh, cdHigh, 0, 1, 4, 5);
    const Floats after = __builtin_shufflevector(abHigh, cdHigh, 2, 3, 6, 7);

    // A straight line from the first to the second, bent as the sound bends at either.
    const Floats back = 1 - way;
    const Floats firstBend = (before - first) + (second - first);
    const Floats secondBend = (first - second) + (after - second);
    // Example: the samples 0, 1, 1, 0 at a `way` of 0.5 give a line at 1 and two bends of -1, so
    // 1.125 comes out. Where `way` is 0 or 1, the bends drop out and the sample itself remains.
    return (back * first + way * second) - 0.5F * way * back * (back * firstBend + way * secondBend);
}

} // namespace

VO_WIDE void VoPlaces::Read(const float* channel, float* out, int count) const {
    int i = 0;
    for (; i + kAtOnce <= count; i += kAtOnce) {
        const Floats samples = ReadFour(channel, samples_ + i, Load(ways_ + i));
        std::memcpy(out + i, &samples, sizeof samples);
    }
    if (i == count)
        return;
    int lastSamples[kAtOnce];
    Floats lastWays = {};
    for (int lane = 0; lane < kAtOnce; ++lane) {
        // With 6 places, the last lanes hold places 4, 5, 5 and 5. Entries from `count` on may not
        // have been set, and must not be used as positions.
        const int place = std::min(i + lane, count - 1);
        lastSamples[lane] = samples_[place];
        lastWays[lane] = ways_[place];
    }
    const Floats samples = ReadFour(channel, lastSamples, lastWays);
    std::memcpy(out + i, &samples, static_cast<std::size_t>(count - i) * sizeof(float));
}

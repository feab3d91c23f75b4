#include "audio/dsp/real_fft.h"

#include "audio/dsp/fft_turns.h"
#include "core/wide.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>
#include <numbers>

// A Cooley-Tukey FFT, decimated in time: by eight for the vectors of the processor, then by two since real samples are
// packed in pairs as complex numbers. What is left is a Stockham FFT of radix 4, which needs no reordering.
//
// The samples are taken as eight signals, each of which has every eighth sample. Sixteen samples as they lie in
// memory, a row, are then eight pairs, one of each signal: its next even sample and its next odd one. Vectors of eight
// floats work on all signals alike, with pairs as complex numbers, and no sample leaves its column until each signal
// has its spectrum. Only the last step joins columns:
//
//     samples --TransformRows--> spectra of the pairs
//             --JoinEvenAndOdd--> spectra of the signals
//             --JoinSignals--> spectrum of all samples
//
// The inverse takes these steps backwards. Where the processor has vectors of four floats, they take a row in halves.
// All functions that pass vectors are inlined, so how that would be done doesn't matter (-Wno-psabi).

namespace {

using Four = float __attribute__((vector_size(16)));
using Eight = float __attribute__((vector_size(32)));
template <class Lanes>
constexpr int kLanes = sizeof(Lanes) / sizeof(float);

/// In floats.
constexpr int kRow = 16;
constexpr int kHalfRow = kRow / 2;

template <class Lanes>
VO_INLINED inline Lanes Load(const float* floats) {
    Lanes lanes;
    std::memcpy(&lanes, floats, sizeof lanes);
    return lanes;
}

template <class Lanes>
VO_INLINED inline void Store(float* floats, const Lanes& lanes) {
    std::memcpy(floats, &lanes, sizeof lanes);
}

/// As many complex numbers as `Lanes` has floats, or one.
template <class Lanes>
struct Complex {
    Lanes real, imaginary;

    VO_INLINED Complex operator+(const Complex& other) const {
        return {real + other.real, imaginary + other.imaginary};
    }
    VO_INLINED Complex operator-(const Complex& other) const {
        return {real - other.real, imaginary - other.imaginary};
    }
    template <class Factor>
    VO_INLINED Complex operator*(const VoTurn<Factor>& turn) const {
        return {real * turn.cosine - imaginary * turn.sine, real * turn.sine + imaginary * turn.cosine};
    }
    VO_INLINED Complex Conjugate() const { return {real, -imaginary}; }
    VO_INLINED Complex TurnQuarter() const { return {-imaginary, real}; }
    VO_INLINED Complex TurnEighth() const {
        constexpr float kRoot = std::numbers::sqrt2_v<float> / 2;
        return {(real - imaginary) * kRoot, (real + imaginary) * kRoot};
    }
};

template <class Lanes>
VO_INLINED inline Complex<Lanes> LoadRow(const float* row) {
    return {Load<Lanes>(row), Load<Lanes>(row + kHalfRow)};
}

template <class Lanes>
VO_INLINED inline void StoreRow(float* row, const Complex<Lanes>& numbers) {
    Store(row, numbers.real);
    Store(row + kHalfRow, numbers.imaginary);
}

/// Replaces numbers by their spectrum: the sums of all after number k has turned by 0, k, 2k ... quarters.
template <class Lanes>
VO_INLINED inline void TransformFour(Complex<Lanes>& a, Complex<Lanes>& b, Complex<Lanes>& c,
                                     Complex<Lanes>& d) {
    const Complex<Lanes> evenSum = a + c, evenDifference = a - c;
    const Complex<Lanes> oddSum = b + d, oddDifference = (b - d).TurnQuarter();
    a = evenSum + oddSum;
    b = evenDifference + oddDifference;
    c = evenSum - oddSum;
    d = evenDifference - oddDifference;
}

/// The same by eighths.
template <class Lanes>
VO_INLINED inline void TransformEight(Complex<Lanes> (&numbers)[8]) {
    auto [a, b, c, d, e, f, g, h] = numbers;
    TransformFour(a, c, e, g);
    TransformFour(b, d, f, h);
    d = d.TurnEighth();
    f = f.TurnQuarter();
    h = h.TurnEighth().TurnQuarter();
    const Complex<Lanes> spectrum[] = {a + b, c + d, e + f, g + h, a - b, c - d, e - f, g - h};
    std::copy(spectrum, spectrum + 8, numbers);
}

/// One stage of the Stockham FFT of all rows: takes four rows that lie a quarter of the data apart, and leaves them
/// `distance` floats apart, at first one row and in each stage four times as much. So the last stage leaves the
/// spectrum in order. Runs of `distance` floats turn alike before the next stage; the first one doesn't turn and is
/// done without `kTurn`, the others with it.
template <class Lanes, bool kTurn>
VO_INLINED inline void TransformByFour(const float* rows, float* result, int size, int distance) {
    const int quarter = size / 4;
    const int shift = std::countr_zero(static_cast<unsigned>(distance));
    const int end = kTurn ? quarter : distance;
    for (int i = kTurn ? distance : 0; i < end; i += kRow) {
        const int run = kTurn ? i & -distance : 0;
        const VoTurn<float>(&turns)[3] = kVoRowTurns.at[(quarter + run) >> shift];
        const float* from = rows + i;
        float* to = result + i + 3 * run;
        for (int lane = 0; lane < kHalfRow;
             lane += kLanes<Lanes>, from += kLanes<Lanes>, to += kLanes<Lanes>) {
            Complex<Lanes> a = LoadRow<Lanes>(from), b = LoadRow<Lanes>(from + quarter);
            Complex<Lanes> c = LoadRow<Lanes>(from + 2 * quarter), d = LoadRow<Lanes>(from + 3 * quarter);
            TransformFour(a, b, c, d);
            StoreRow(to, a);
            StoreRow(to + distance, kTurn ? b * turns[0] : b);
            StoreRow(to + 2 * distance, kTurn ? c * turns[1] : c);
            StoreRow(to + 3 * distance, kTurn ? d * turns[2] : d);
        }
    }
}

/// The last stage, where only two rows are left for it.
template <class Lanes>
VO_INLINED inline void TransformByTwo(const float* rows, float* result, int size) {
    const int half = size / 2;
    for (int i = 0; i < half; i += kLanes<Lanes>) {
        const Lanes a = Load<Lanes>(rows + i), b = Load<Lanes>(rows + half + i);
        Store(result + i, a + b);
        Store(result + half + i, a - b);
    }
}

/// Each stage moves the rows to the other of two places.
template <class Lanes>
VO_INLINED inline void TransformRows(float* rows, float* other, int size) {
    int distance = kRow;
    for (; 4 * distance <= size; distance *= 4) {
        TransformByFour<Lanes, false>(rows, other, size, distance);
        TransformByFour<Lanes, true>(rows, other, size, distance);
        std::swap(rows, other);
    }
    if (distance < size)
        TransformByTwo<Lanes>(rows, other, size);
}

/// Whether the last stage leaves the rows where the first one found them.
bool ComeBack(int size) {
    const int stages = (std::countr_zero(static_cast<unsigned>(size / kRow)) + 1) / 2;
    return stages % 2 == 0;
}

/// From the spectra of the pairs to those of the signals, which have one row more. Bin k and its mirror image from the
/// end are the sum and the difference of the even samples' spectrum and the odd samples' one, which is turned by half
/// a pair. The way back differs in the direction of that turn; it leaves the bins in mirrored order, which makes an
/// inverse transform of the forward one.
template <class Lanes, bool kInverse>
VO_INLINED inline void JoinEvenAndOdd(const float* rows, float* result, int size) {
    const int middle = size / 2;
    for (int lane = 0; lane < kHalfRow;
         lane += kLanes<Lanes>, rows += kLanes<Lanes>, result += kLanes<Lanes>) {
        const Complex<Lanes> first = LoadRow<Lanes>(rows);
        if (kInverse) {
            const Lanes last = Load<Lanes>(rows + size);
            StoreRow(result, Complex<Lanes>{(first.real + last) * 0.5f, (first.real - last) * 0.5f});
        } else {
            StoreRow(result, Complex<Lanes>{first.real + first.imaginary, Lanes{}});
            StoreRow(result + size, Complex<Lanes>{first.real - first.imaginary, Lanes{}});
        }
        StoreRow(result + middle,
                 LoadRow<Lanes>(rows + middle)); // its own mirror image, the same on both sides
        for (int i = kRow; i < middle; i += kRow) {
            const Complex<Lanes> bins = LoadRow<Lanes>(rows + i);
            const Complex<Lanes> images = LoadRow<Lanes>(rows + size - i).Conjugate();
            // The difference holds the odd samples' spectrum times i, hence sine before cosine.
            const VoTurn<float>& turn = kVoRowTurns.at[(middle + i) / kRow][0];
            const VoTurn<float> half = {turn.sine * 0.5f, turn.cosine * (kInverse ? 0.5f : -0.5f)};
            const Complex<Lanes> sum = bins + images;
            const Complex<Lanes> even = {sum.real * 0.5f, sum.imaginary * 0.5f};
            const Complex<Lanes> odd = (bins - images) * half;
            StoreRow(result + (kInverse ? size - i : i), even + odd);
            StoreRow(result + (kInverse ? i : size - i), (even - odd).Conjugate());
        }
    }
}

/// Those of a signal for as many bins as there are lanes.
template <class Lanes>
VO_INLINED inline VoTurn<Lanes> LoadTurns(unsigned place, int signal) {
    const VoSignalTurns::Eight& turns = kVoSignalTurns.at[place / 8][signal - 1];
    return {Load<Lanes>(&turns.cosine[place % 8]), Load<Lanes>(&turns.sine[place % 8])};
}

/// Picks from every four lanes of `a`, which count from 0, and the same four of `b`, which count from 4.
template <int... kFrom, class Lanes>
VO_INLINED inline Lanes Pick(const Lanes& a, const Lanes& b) {
    if constexpr (kLanes<Lanes> == 4)
        return __builtin_shufflevector(a, b, kFrom...);
    else
        return __builtin_shufflevector(a, b, (kFrom < 4 ? kFrom : kFrom + 4)...,
                                       (kFrom < 4 ? kFrom + 4 : kFrom + 8)...);
}

/// Four floats, and if there is room for them those `distance` further on.
template <class Lanes>
VO_INLINED inline Lanes LoadFours(const float* floats, int distance) {
    if constexpr (kLanes<Lanes> == 4)
        return Load<Four>(floats);
    else
        return __builtin_shufflevector(Load<Four>(floats), Load<Four>(floats + distance), 0, 1, 2, 3, 4, 5, 6,
                                       7);
}

template <class Lanes>
VO_INLINED inline void StoreFours(float* floats, int distance, const Lanes& lanes) {
    if constexpr (kLanes<Lanes> == 4) {
        Store(floats, lanes);
    } else {
        Store(floats, __builtin_shufflevector(lanes, lanes, 0, 1, 2, 3));
        Store(floats + distance, __builtin_shufflevector(lanes, lanes, 4, 5, 6, 7));
    }
}

template <class Lanes>
VO_INLINED inline void Transpose(Lanes (&lines)[4]) {
    const Lanes a = Pick<0, 4, 1, 5>(lines[0], lines[1]), b = Pick<2, 6, 3, 7>(lines[0], lines[1]);
    const Lanes c = Pick<0, 4, 1, 5>(lines[2], lines[3]), d = Pick<2, 6, 3, 7>(lines[2], lines[3]);
    lines[0] = Pick<0, 1, 4, 5>(a, c);
    lines[1] = Pick<2, 3, 6, 7>(a, c);
    lines[2] = Pick<0, 1, 4, 5>(b, d);
    lines[3] = Pick<2, 3, 6, 7>(b, d);
}

/// Reads four columns of as many rows as there are lanes.
template <class Lanes>
VO_INLINED inline void LoadColumns(const float* rows, Lanes (&columns)[4]) {
    for (int i = 0; i < 4; ++i)
        columns[i] = LoadFours<Lanes>(rows + i * kRow, 4 * kRow);
    Transpose(columns);
}

template <class Lanes>
VO_INLINED inline void StoreColumns(float* rows, Lanes (&columns)[4]) {
    Transpose(columns);
    for (int i = 0; i < 4; ++i)
        StoreFours(rows + i * kRow, 4 * kRow, columns[i]);
}

/// In the packed spectrum, real and imaginary parts take turns. Bins from `bin` on:
template <class Lanes>
VO_INLINED inline Complex<Lanes> LoadBins(const float* bin) {
    const Lanes a = LoadFours<Lanes>(bin, 8), b = LoadFours<Lanes>(bin + 4, 8);
    return {Pick<0, 2, 4, 6>(a, b), Pick<1, 3, 5, 7>(a, b)};
}

template <class Lanes>
VO_INLINED inline void StoreBins(float* bin, const Complex<Lanes>& bins) {
    StoreFours(bin, 8, Pick<0, 4, 1, 5>(bins.real, bins.imaginary));
    StoreFours(bin + 4, 8, Pick<2, 6, 3, 7>(bins.real, bins.imaginary));
}

/// Bins from `bin` down.
template <class Lanes>
VO_INLINED inline Complex<Lanes> LoadBinsDown(const float* bin) {
    const Lanes a = LoadFours<Lanes>(bin - 2, -8), b = LoadFours<Lanes>(bin - 6, -8);
    return {Pick<2, 0, 6, 4>(a, b), Pick<3, 1, 7, 5>(a, b)};
}

template <class Lanes>
VO_INLINED inline void StoreBinsDown(float* bin, const Complex<Lanes>& bins) {
    const Lanes a = Pick<0, 4, 1, 5>(bins.real, bins.imaginary),
                b = Pick<2, 6, 3, 7>(bins.real, bins.imaginary);
    StoreFours(bin - 2, -8, Pick<2, 3, 0, 1>(a, a));
    StoreFours(bin - 6, -8, Pick<2, 3, 0, 1>(b, b));
}

/// From the spectra of the signals to that of the whole. Its bins that lie an eighth of the sample rate apart are the
/// spectrum of one bin of the eight signals, each of which is turned by as much as it comes later. Those beyond half
/// the sample rate are the mirror images of others.
template <class Lanes>
VO_INLINED inline void JoinSignals(const float* rows, float* data, int size) {
    const int eighth = size / 4; // two floats a bin
    for (int bin = 1; bin <= size / kRow; bin += kLanes<Lanes>) {
        const unsigned place = size / kRow + bin - 1;
        Complex<Lanes> bins[8];
#pragma GCC unroll 2
        for (int half = 0; half < 8; half += 4) {
            Lanes real[4], imaginary[4];
            LoadColumns(rows + bin * kRow + half, real);
            LoadColumns(rows + bin * kRow + kHalfRow + half, imaginary);
            for (int i = 0; i < 4; ++i) {
                const int signal = half + i;
                bins[signal] = {real[i], imaginary[i]};
                if (signal > 0)
                    bins[signal] = bins[signal] * LoadTurns<Lanes>(place, signal);
            }
        }
        TransformEight(bins);
        for (int i = 0; i < 4; ++i) {
            StoreBins(data + i * eighth + 2 * bin, bins[i]);
            StoreBinsDown(data + (i + 1) * eighth - 2 * bin, bins[7 - i].Conjugate());
        }
    }
    Complex<float> sums[8]; // 0 Hz
    for (int i = 0; i < 8; ++i)
        sums[i] = {rows[i], 0};
    TransformEight(sums);
    data[0] = sums[0].real;
    data[1] = sums[4].real;
    for (int i = 1; i < 4; ++i) {
        data[i * eighth] = sums[i].real;
        data[i * eighth + 1] = sums[i].imaginary;
    }
}

/// The same back. All numbers are conjugates, as the sums turn the other way.
template <class Lanes>
VO_INLINED inline void SplitSignals(const float* data, float* rows, int size) {
    const int eighth = size / 4;
    Complex<float> sums[8];
    sums[0] = {data[0], 0};
    sums[4] = {data[1], 0};
    for (int i = 1; i < 4; ++i) {
        sums[8 - i] = {data[i * eighth], data[i * eighth + 1]};
        sums[i] = sums[8 - i].Conjugate();
    }
    TransformEight(sums);
    for (int i = 0; i < 8; ++i)
        rows[i] = sums[i].real;
    for (int bin = 1; bin <= size / kRow; bin += kLanes<Lanes>) {
        const unsigned place = size / kRow + bin - 1;
        Complex<Lanes> bins[8];
        for (int i = 0; i < 4; ++i) {
            bins[i] = LoadBins<Lanes>(data + i * eighth + 2 * bin).Conjugate();
            bins[7 - i] = LoadBinsDown<Lanes>(data + (i + 1) * eighth - 2 * bin);
        }
        TransformEight(bins);
#pragma GCC unroll 2
        for (int half = 0; half < 8; half += 4) {
            Lanes real[4], imaginary[4];
            for (int i = 0; i < 4; ++i) {
                const int signal = half + i;
                if (signal > 0)
                    bins[signal] = bins[signal] * LoadTurns<Lanes>(place, signal);
                real[i] = bins[signal].real;
                imaginary[i] = -bins[signal].imaginary;
            }
            StoreColumns(rows + bin * kRow + half, real);
            StoreColumns(rows + bin * kRow + kHalfRow + half, imaginary);
        }
    }
}

/// With a row for half the sample rate.
struct Rows {
    alignas(64) float floats[kVoMaxFFTSize + kRow];
};

template <class Lanes>
VO_INLINED inline void TransformForward(int size, float* data) {
    Rows rows;
    TransformRows<Lanes>(data, rows.floats, size);
    JoinEvenAndOdd<Lanes, false>(ComeBack(size) ? data : rows.floats, rows.floats, size);
    JoinSignals<Lanes>(rows.floats, data, size);
}

template <class Lanes>
VO_INLINED inline void TransformBack(int size, float* data) {
    Rows rows;
    SplitSignals<Lanes>(data, rows.floats, size);
    float* const start = ComeBack(size) ? data : rows.floats;
    JoinEvenAndOdd<Lanes, true>(rows.floats, start, size);
    TransformRows<Lanes>(start, start == data ? rows.floats : data, size);
}

VO_TAKES_EIGHTS void TransformForwardByEights(int size, float* data) {
    TransformForward<Eight>(size, data);
}

VO_TAKES_EIGHTS void TransformBackByEights(int size, float* data) {
    TransformBack<Eight>(size, data);
}

/// How sample number `sample` goes into place `place` of the packed spectrum, and comes out of it.
double PackedWave(int size, int place, int sample) {
    if (place < 2)
        return place == 1 && sample % 2 == 1 ? -1 : 1;
    const double angle = 2 * std::numbers::pi * (place / 2) * sample / size;
    return place % 2 == 0 ? std::cos(angle) : std::sin(angle);
}

/// Smaller sizes don't fill four lanes, or eight.
constexpr int kSmallest = 4 * kRow;
constexpr int kSmallestForEight = 8 * kRow;

/// The transforms by their definition.
template <bool kInverse>
void TransformSmall(int size, float* data) {
    double result[kSmallest] = {};
    for (int place = 0; place < size; ++place)
        for (int sample = 0; sample < size; ++sample) {
            const double wave = PackedWave(size, place, sample);
            if (kInverse)
                result[sample] += data[place] * wave * (place < 2 ? 0.5 : 1.0);
            else
                result[place] += data[sample] * wave;
        }
    std::transform(result, result + size, data, [](double value) { return static_cast<float>(value); });
}

} // namespace

void VoRealFFTForward(int size, float* data) {
    if (size < kSmallest)
        TransformSmall<false>(size, data);
    else if (size >= kSmallestForEight && VoCanTakeEights())
        TransformForwardByEights(size, data);
    else
        TransformForward<Four>(size, data);
}

void VoRealFFTInverse(int size, float* data) {
    if (size < kSmallest)
        TransformSmall<true>(size, data);
    else if (size >= kSmallestForEight && VoCanTakeEights())
        TransformBackByEights(size, data);
    else
        TransformBack<Four>(size, data);
}

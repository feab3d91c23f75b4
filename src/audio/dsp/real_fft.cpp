#include "audio/dsp/real_fft.h"

#include "audio/dsp/twiddle_factors.h"
#include "core/simd.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>
#include <numbers>

// This file contains a Cooley-Tukey FFT with decimation in time, which uses SIMD vectors of eight floats.
//
// The samples are treated as eight interleaved signals: the first signal consists of the samples 0, 8, 16 and
// so on. A vector contains one sample of each signal, so all signals are transformed at once.
//
// Each signal is transformed as complex numbers: its even samples are the real parts, and its odd samples are
// the imaginary parts. Sixteen consecutive samples therefore contain one complex number of each signal. They
// are called a row. The rows are transformed by a Stockham FFT of radix 4, which needs no reordering.
//
// The forward transform has three steps:
//
//     samples --TransformRows--> spectra of the complex numbers
//             --JoinEvenAndOdd--> spectra of the eight signals
//             --JoinSignals--> spectrum of all samples
//
// The inverse transform takes these steps in reverse order. If the processor only has vectors of four floats,
// each row is processed in two halves.
//
// This file is compiled with -Wno-psabi, which disables a warning about passing vectors to functions. This is
// safe, because all these functions are inlined.

namespace {

using FourFloats = float __attribute__((vector_size(16)));
using EightFloats = float __attribute__((vector_size(32)));
template <class Lanes>
constexpr int kLanes = sizeof(Lanes) / sizeof(float);

/// The number of floats in a row: eight real parts, followed by eight imaginary parts.
constexpr int kRowLength = 16;
constexpr int kHalfRowLength = kRowLength / 2;

template <class Lanes>
VO_ALWAYS_INLINE inline Lanes Load(const float* floats) {
    Lanes lanes;
    std::memcpy(&lanes, floats, sizeof lanes);
    return lanes;
}

template <class Lanes>
VO_ALWAYS_INLINE inline void Store(float* floats, const Lanes& lanes) {
    std::memcpy(floats, &lanes, sizeof lanes);
}

/// A SIMD vector of complex numbers, with one number for each float in `Lanes`. If `Lanes` is `float`, this
/// is a single complex number.
template <class Lanes>
struct Complex {
    Lanes real, imaginary;

    VO_ALWAYS_INLINE Complex operator+(const Complex& other) const {
        return {real + other.real, imaginary + other.imaginary};
    }
    VO_ALWAYS_INLINE Complex operator-(const Complex& other) const {
        return {real - other.real, imaginary - other.imaginary};
    }
    template <class Factor>
    VO_ALWAYS_INLINE Complex operator*(const VoTwiddleFactor<Factor>& factor) const {
        return {real * factor.cosine - imaginary * factor.sine,
                real * factor.sine + imaginary * factor.cosine};
    }
    VO_ALWAYS_INLINE Complex Conjugate() const { return {real, -imaginary}; }
    VO_ALWAYS_INLINE Complex RotateBy90Degrees() const { return {-imaginary, real}; }
    VO_ALWAYS_INLINE Complex RotateBy45Degrees() const {
        constexpr float kRoot = std::numbers::sqrt2_v<float> / 2;
        return {(real - imaginary) * kRoot, (real + imaginary) * kRoot};
    }
};

template <class Lanes>
VO_ALWAYS_INLINE inline Complex<Lanes> LoadRow(const float* row) {
    return {Load<Lanes>(row), Load<Lanes>(row + kHalfRowLength)};
}

template <class Lanes>
VO_ALWAYS_INLINE inline void StoreRow(float* row, const Complex<Lanes>& numbers) {
    Store(row, numbers.real);
    Store(row + kHalfRowLength, numbers.imaginary);
}

/// Replaces four complex numbers by their discrete Fourier transform (a radix-4 butterfly).
template <class Lanes>
VO_ALWAYS_INLINE inline void ApplyRadix4Butterfly(Complex<Lanes>& a, Complex<Lanes>& b, Complex<Lanes>& c,
                                                  Complex<Lanes>& d) {
    const Complex<Lanes> evenSum = a + c, evenDifference = a - c;
    const Complex<Lanes> oddSum = b + d, oddDifference = (b - d).RotateBy90Degrees();
    a = evenSum + oddSum;
    b = evenDifference + oddDifference;
    c = evenSum - oddSum;
    d = evenDifference - oddDifference;
}

/// Replaces eight complex numbers by their discrete Fourier transform (a radix-8 butterfly).
template <class Lanes>
VO_ALWAYS_INLINE inline void ApplyRadix8Butterfly(Complex<Lanes> (&numbers)[8]) {
    auto [a, b, c, d, e, f, g, h] = numbers;
    ApplyRadix4Butterfly(a, c, e, g);
    ApplyRadix4Butterfly(b, d, f, h);
    d = d.RotateBy45Degrees();
    f = f.RotateBy90Degrees();
    h = h.RotateBy45Degrees().RotateBy90Degrees();
    const Complex<Lanes> spectrum[] = {a + b, c + d, e + f, g + h, a - b, c - d, e - f, g - h};
    std::copy(spectrum, spectrum + 8, numbers);
}

/// Computes one radix-4 stage of the Stockham FFT. Combines four rows that are a quarter of the data apart,
/// and writes the results `distance` floats apart. `distance` is one row in the first stage, and four times
/// as large in each further stage.
///
/// All rows in a run of `distance` floats have the same twiddle factors, which are 1 in the first run. So
/// each stage needs two calls:
/// - Without `kUsesTwiddleFactors`, the function only processes the first run, and skips the multiplications.
/// - With `kUsesTwiddleFactors`, it processes all other runs.
template <class Lanes, bool kUsesTwiddleFactors>
VO_ALWAYS_INLINE inline void ComputeRadix4Stage(const float* rows, float* result, int size, int distance) {
    const int quarter = size / 4;
    const int shift = std::countr_zero(static_cast<unsigned>(distance));
    const int end = kUsesTwiddleFactors ? quarter : distance;
    for (int i = kUsesTwiddleFactors ? distance : 0; i < end; i += kRowLength) {
        const int run = kUsesTwiddleFactors ? i & -distance : 0;
        const VoTwiddleFactor<float>(&factors)[3] = kVoRowTwiddleFactors.factors[(quarter + run) >> shift];
        const float* from = rows + i;
        float* to = result + i + 3 * run;
        for (int lane = 0; lane < kHalfRowLength;
             lane += kLanes<Lanes>, from += kLanes<Lanes>, to += kLanes<Lanes>) {
            Complex<Lanes> a = LoadRow<Lanes>(from), b = LoadRow<Lanes>(from + quarter);
            Complex<Lanes> c = LoadRow<Lanes>(from + 2 * quarter), d = LoadRow<Lanes>(from + 3 * quarter);
            ApplyRadix4Butterfly(a, b, c, d);
            StoreRow(to, a);
            StoreRow(to + distance, kUsesTwiddleFactors ? b * factors[0] : b);
            StoreRow(to + 2 * distance, kUsesTwiddleFactors ? c * factors[1] : c);
            StoreRow(to + 3 * distance, kUsesTwiddleFactors ? d * factors[2] : d);
        }
    }
}

/// Computes a final stage of radix 2, which is only needed if the number of rows isn't a power of four.
template <class Lanes>
VO_ALWAYS_INLINE inline void ComputeRadix2Stage(const float* rows, float* result, int size) {
    const int half = size / 2;
    for (int i = 0; i < half; i += kLanes<Lanes>) {
        const Lanes a = Load<Lanes>(rows + i), b = Load<Lanes>(rows + half + i);
        Store(result + i, a + b);
        Store(result + half + i, a - b);
    }
}

/// Computes the Stockham FFT of all rows. Each stage reads one of the two buffers and writes the other.
template <class Lanes>
VO_ALWAYS_INLINE inline void TransformRows(float* rows, float* otherBuffer, int size) {
    int distance = kRowLength;
    for (; 4 * distance <= size; distance *= 4) {
        ComputeRadix4Stage<Lanes, false>(rows, otherBuffer, size, distance);
        ComputeRadix4Stage<Lanes, true>(rows, otherBuffer, size, distance);
        std::swap(rows, otherBuffer);
    }
    if (distance < size)
        ComputeRadix2Stage<Lanes>(rows, otherBuffer, size);
}

/// Returns whether `TransformRows` leaves its result in `rows`, not in `otherBuffer`.
bool IsResultInFirstBuffer(int size) {
    const int stages = (std::countr_zero(static_cast<unsigned>(size / kRowLength)) + 1) / 2;
    return stages % 2 == 0;
}

/// Computes the spectra of the eight interleaved signals from the result of `TransformRows`, in which the
/// spectra of the even and of the odd samples are mixed. The computation has three steps:
/// - Separate the two spectra.
/// - Multiply the spectrum of the odd samples by twiddle factors, because these samples come later.
/// - Add the two spectra to get bin k, and subtract them to get bin n - k, where n is the number of rows.
///
/// The result has n + 1 rows, for the bins from 0 to n. The last bin is at half the signals' sample rate.
///
/// With `kInverse`, the function does the reverse, and writes the rows in mirrored order. The mirrored order
/// turns `TransformRows` into an inverse transform.
template <class Lanes, bool kInverse>
VO_ALWAYS_INLINE inline void JoinEvenAndOdd(const float* rows, float* result, int size) {
    const int middle = size / 2;
    for (int lane = 0; lane < kHalfRowLength;
         lane += kLanes<Lanes>, rows += kLanes<Lanes>, result += kLanes<Lanes>) {
        const Complex<Lanes> first = LoadRow<Lanes>(rows);
        if (kInverse) {
            const Lanes last = Load<Lanes>(rows + size);
            StoreRow(result, Complex<Lanes>{(first.real + last) * 0.5f, (first.real - last) * 0.5f});
        } else {
            StoreRow(result, Complex<Lanes>{first.real + first.imaginary, Lanes{}});
            StoreRow(result + size, Complex<Lanes>{first.real - first.imaginary, Lanes{}});
        }
        // The middle bin is its own mirror image, so this step doesn't change it.
        StoreRow(result + middle, LoadRow<Lanes>(rows + middle));
        for (int i = kRowLength; i < middle; i += kRowLength) {
            const Complex<Lanes> bins = LoadRow<Lanes>(rows + i);
            const Complex<Lanes> images = LoadRow<Lanes>(rows + size - i).Conjugate();
            // The odd samples are imaginary parts, so their spectrum has an additional factor i. Swapping the
            // sine and the cosine of the twiddle factor removes the factor i, or adds it with `kInverse`.
            const VoTwiddleFactor<float>& factor = kVoRowTwiddleFactors.factors[(middle + i) / kRowLength][0];
            const VoTwiddleFactor<float> oddFactor = {factor.sine * 0.5f,
                                                      factor.cosine * (kInverse ? 0.5f : -0.5f)};
            const Complex<Lanes> sum = bins + images;
            const Complex<Lanes> even = {sum.real * 0.5f, sum.imaginary * 0.5f};
            const Complex<Lanes> odd = (bins - images) * oddFactor;
            StoreRow(result + (kInverse ? size - i : i), even + odd);
            StoreRow(result + (kInverse ? i : size - i), (even - odd).Conjugate());
        }
    }
}

/// Loads the twiddle factors for one of the eight interleaved signals: one factor for each element of a
/// vector, starting at `index` of the table. `signal` is from 1 to 7, because signal 0 needs no twiddle
/// factors.
template <class Lanes>
VO_ALWAYS_INLINE inline VoTwiddleFactor<Lanes> LoadTwiddleFactors(unsigned index, int signal) {
    const VoSignalTwiddleFactors::EightFactors& factors =
        kVoSignalTwiddleFactors.factors[index / 8][signal - 1];
    return {Load<Lanes>(&factors.cosine[index % 8]), Load<Lanes>(&factors.sine[index % 8])};
}

/// Shuffles the elements of the vectors `a` and `b` into a new vector. In `kFrom`, 0 to 3 are the elements of
/// `a`, and 4 to 7 are those of `b`. A vector of eight floats is shuffled as two separate groups of four.
template <int... kFrom, class Lanes>
VO_ALWAYS_INLINE inline Lanes Shuffle(const Lanes& a, const Lanes& b) {
    if constexpr (kLanes<Lanes> == 4)
        return __builtin_shufflevector(a, b, kFrom...);
    else
        return __builtin_shufflevector(a, b, (kFrom < 4 ? kFrom : kFrom + 4)...,
                                       (kFrom < 4 ? kFrom + 4 : kFrom + 8)...);
}

/// Loads four floats. A vector of eight floats also gets the four floats at `floats + distance`.
template <class Lanes>
VO_ALWAYS_INLINE inline Lanes LoadFours(const float* floats, int distance) {
    if constexpr (kLanes<Lanes> == 4)
        return Load<FourFloats>(floats);
    else
        return __builtin_shufflevector(Load<FourFloats>(floats), Load<FourFloats>(floats + distance), 0, 1, 2,
                                       3, 4, 5, 6, 7);
}

template <class Lanes>
VO_ALWAYS_INLINE inline void StoreFours(float* floats, int distance, const Lanes& lanes) {
    if constexpr (kLanes<Lanes> == 4) {
        Store(floats, lanes);
    } else {
        Store(floats, __builtin_shufflevector(lanes, lanes, 0, 1, 2, 3));
        Store(floats + distance, __builtin_shufflevector(lanes, lanes, 4, 5, 6, 7));
    }
}

template <class Lanes>
VO_ALWAYS_INLINE inline void Transpose(Lanes (&lines)[4]) {
    const Lanes a = Shuffle<0, 4, 1, 5>(lines[0], lines[1]), b = Shuffle<2, 6, 3, 7>(lines[0], lines[1]);
    const Lanes c = Shuffle<0, 4, 1, 5>(lines[2], lines[3]), d = Shuffle<2, 6, 3, 7>(lines[2], lines[3]);
    lines[0] = Shuffle<0, 1, 4, 5>(a, c);
    lines[1] = Shuffle<2, 3, 6, 7>(a, c);
    lines[2] = Shuffle<0, 1, 4, 5>(b, d);
    lines[3] = Shuffle<2, 3, 6, 7>(b, d);
}

/// Loads four neighboring columns, each into its own vector. Element i of a vector is from row i.
template <class Lanes>
VO_ALWAYS_INLINE inline void LoadColumns(const float* rows, Lanes (&columns)[4]) {
    for (int i = 0; i < 4; ++i)
        columns[i] = LoadFours<Lanes>(rows + i * kRowLength, 4 * kRowLength);
    Transpose(columns);
}

template <class Lanes>
VO_ALWAYS_INLINE inline void StoreColumns(float* rows, Lanes (&columns)[4]) {
    Transpose(columns);
    for (int i = 0; i < 4; ++i)
        StoreFours(rows + i * kRowLength, 4 * kRowLength, columns[i]);
}

/// Loads consecutive bins, starting at `bin`. In the spectrum, real and imaginary parts alternate.
template <class Lanes>
VO_ALWAYS_INLINE inline Complex<Lanes> LoadBins(const float* bin) {
    const Lanes a = LoadFours<Lanes>(bin, 8), b = LoadFours<Lanes>(bin + 4, 8);
    return {Shuffle<0, 2, 4, 6>(a, b), Shuffle<1, 3, 5, 7>(a, b)};
}

template <class Lanes>
VO_ALWAYS_INLINE inline void StoreBins(float* bin, const Complex<Lanes>& bins) {
    StoreFours(bin, 8, Shuffle<0, 4, 1, 5>(bins.real, bins.imaginary));
    StoreFours(bin + 4, 8, Shuffle<2, 6, 3, 7>(bins.real, bins.imaginary));
}

/// Loads consecutive bins in reverse order: first `bin`, then the bin before it and so on.
template <class Lanes>
VO_ALWAYS_INLINE inline Complex<Lanes> LoadBinsDown(const float* bin) {
    const Lanes a = LoadFours<Lanes>(bin - 2, -8), b = LoadFours<Lanes>(bin - 6, -8);
    return {Shuffle<2, 0, 6, 4>(a, b), Shuffle<3, 1, 7, 5>(a, b)};
}

template <class Lanes>
VO_ALWAYS_INLINE inline void StoreBinsDown(float* bin, const Complex<Lanes>& bins) {
    const Lanes a = Shuffle<0, 4, 1, 5>(bins.real, bins.imaginary),
                b = Shuffle<2, 6, 3, 7>(bins.real, bins.imaginary);
    StoreFours(bin - 2, -8, Shuffle<2, 3, 0, 1>(a, a));
    StoreFours(bin - 6, -8, Shuffle<2, 3, 0, 1>(b, b));
}

/// Computes the spectrum of all samples from the spectra of the eight interleaved signals, with a radix-8
/// butterfly for each bin. Before that, multiplies the spectra by twiddle factors, because each signal starts
/// one sample after the previous one.
///
/// A butterfly gives eight bins of the spectrum, an eighth of the sample rate apart. The bins above half the
/// sample rate are stored as their mirror images.
template <class Lanes>
VO_ALWAYS_INLINE inline void JoinSignals(const float* rows, float* data, int size) {
    const int eighth = size / 4; // floats in an eighth of the full spectrum: size / 8 bins of two floats
    for (int bin = 1; bin <= size / kRowLength; bin += kLanes<Lanes>) {
        const unsigned index = size / kRowLength + bin - 1;
        Complex<Lanes> bins[8];
#pragma GCC unroll 2
        for (int half = 0; half < 8; half += 4) {
            Lanes real[4], imaginary[4];
            LoadColumns(rows + bin * kRowLength + half, real);
            LoadColumns(rows + bin * kRowLength + kHalfRowLength + half, imaginary);
            for (int i = 0; i < 4; ++i) {
                const int signal = half + i;
                bins[signal] = {real[i], imaginary[i]};
                if (signal > 0)
                    bins[signal] = bins[signal] * LoadTwiddleFactors<Lanes>(index, signal);
            }
        }
        ApplyRadix8Butterfly(bins);
        for (int i = 0; i < 4; ++i) {
            StoreBins(data + i * eighth + 2 * bin, bins[i]);
            StoreBinsDown(data + (i + 1) * eighth - 2 * bin, bins[7 - i].Conjugate());
        }
    }
    // Joins the bins at 0 Hz separately, because one of the results is the bin at half the sample rate. It is
    // stored in `data[1]`.
    Complex<float> sums[8];
    for (int i = 0; i < 8; ++i)
        sums[i] = {rows[i], 0};
    ApplyRadix8Butterfly(sums);
    data[0] = sums[0].real;
    data[1] = sums[4].real;
    for (int i = 1; i < 4; ++i) {
        data[i * eighth] = sums[i].real;
        data[i * eighth + 1] = sums[i].imaginary;
    }
}

/// Reverses `JoinSignals`. Conjugates the numbers before and after each butterfly, which turns it into an
/// inverse butterfly.
template <class Lanes>
VO_ALWAYS_INLINE inline void SplitSignals(const float* data, float* rows, int size) {
    const int eighth = size / 4;
    Complex<float> sums[8];
    sums[0] = {data[0], 0};
    sums[4] = {data[1], 0};
    for (int i = 1; i < 4; ++i) {
        sums[8 - i] = {data[i * eighth], data[i * eighth + 1]};
        sums[i] = sums[8 - i].Conjugate();
    }
    ApplyRadix8Butterfly(sums);
    for (int i = 0; i < 8; ++i)
        rows[i] = sums[i].real;
    for (int bin = 1; bin <= size / kRowLength; bin += kLanes<Lanes>) {
        const unsigned index = size / kRowLength + bin - 1;
        Complex<Lanes> bins[8];
        for (int i = 0; i < 4; ++i) {
            bins[i] = LoadBins<Lanes>(data + i * eighth + 2 * bin).Conjugate();
            bins[7 - i] = LoadBinsDown<Lanes>(data + (i + 1) * eighth - 2 * bin);
        }
        ApplyRadix8Butterfly(bins);
#pragma GCC unroll 2
        for (int half = 0; half < 8; half += 4) {
            Lanes real[4], imaginary[4];
            for (int i = 0; i < 4; ++i) {
                const int signal = half + i;
                if (signal > 0)
                    bins[signal] = bins[signal] * LoadTwiddleFactors<Lanes>(index, signal);
                real[i] = bins[signal].real;
                imaginary[i] = -bins[signal].imaginary;
            }
            StoreColumns(rows + bin * kRowLength + half, real);
            StoreColumns(rows + bin * kRowLength + kHalfRowLength + half, imaginary);
        }
    }
}

/// A buffer for the largest transform. The additional row contains the last bin of each of the eight
/// interleaved signals.
struct Rows {
    alignas(64) float floats[kVoMaxFFTSize + kRowLength];
};

template <class Lanes>
VO_ALWAYS_INLINE inline void TransformForward(int size, float* data) {
    Rows rows;
    TransformRows<Lanes>(data, rows.floats, size);
    JoinEvenAndOdd<Lanes, false>(IsResultInFirstBuffer(size) ? data : rows.floats, rows.floats, size);
    JoinSignals<Lanes>(rows.floats, data, size);
}

template <class Lanes>
VO_ALWAYS_INLINE inline void TransformInverse(int size, float* data) {
    Rows rows;
    SplitSignals<Lanes>(data, rows.floats, size);
    float* const start = IsResultInFirstBuffer(size) ? data : rows.floats;
    JoinEvenAndOdd<Lanes, true>(rows.floats, start, size);
    TransformRows<Lanes>(start, start == data ? rows.floats : data, size);
}

VO_AVX2 void TransformForwardWithEightLanes(int size, float* data) {
    TransformForward<EightFloats>(size, data);
}

VO_AVX2 void TransformInverseWithEightLanes(int size, float* data) {
    TransformInverse<EightFloats>(size, data);
}

/// Returns one sample of the cosine or sine wave that an element of the spectrum represents.
double ComputeBasisWave(int size, int element, int sample) {
    if (element < 2)
        return element == 1 && sample % 2 == 1 ? -1 : 1;
    const double angle = 2 * std::numbers::pi * (element / 2) * sample / size;
    return element % 2 == 0 ? std::cos(angle) : std::sin(angle);
}

/// The smallest transform sizes that can use vectors of four floats and of eight floats.
constexpr int kMinSizeForFourLanes = 4 * kRowLength;
constexpr int kMinSizeForEightLanes = 8 * kRowLength;

/// Computes a small transform directly from the definition of the Fourier transform, without an FFT.
template <bool kInverse>
void TransformDirectly(int size, float* data) {
    double result[kMinSizeForFourLanes] = {};
    for (int element = 0; element < size; ++element)
        for (int sample = 0; sample < size; ++sample) {
            const double wave = ComputeBasisWave(size, element, sample);
            if (kInverse)
                result[sample] += data[element] * wave * (element < 2 ? 0.5 : 1.0);
            else
                result[element] += data[sample] * wave;
        }
    std::transform(result, result + size, data, [](double value) { return static_cast<float>(value); });
}

} // namespace

void VoRealFFTForward(int size, float* data) {
    if (size < kMinSizeForFourLanes)
        TransformDirectly<false>(size, data);
    else if (size >= kMinSizeForEightLanes && VoHasAVX2())
        TransformForwardWithEightLanes(size, data);
    else
        TransformForward<FourFloats>(size, data);
}

void VoRealFFTInverse(int size, float* data) {
    if (size < kMinSizeForFourLanes)
        TransformDirectly<true>(size, data);
    else if (size >= kMinSizeForEightLanes && VoHasAVX2())
        TransformInverseWithEightLanes(size, data);
    else
        TransformInverse<FourFloats>(size, data);
}

#include "audio/dsp/real_fft.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <numbers>

#include <emmintrin.h>

// Half as many complex numbers hold the samples, even ones as real, odd ones as imaginary parts. Their
// transform is the value of a polynomial with these coefficients at every root of x^n = 1. As
//
//     x^n - c^4 = (x^(n/4) - c) (x^(n/4) + c) (x^(n/4) - ic) (x^(n/4) + ic)
//
// a stage replaces a run of n coefficients by four runs of a quarter the length, which have the same values
// at the roots of the four factors. One c serves a whole run, so four neighbours are worked on at once. The
// runs come to lie in bit-reversed order; the last stage, which splits the neighbours themselves, puts them
// right on its way. Then the spectra of even and odd samples are told apart and joined to that of the real
// signal.

namespace {

/// A point of the unit circle.
struct Turn {
    double cosine = 1;
    double sine = 0;

    constexpr Turn operator*(const Turn& other) const {
        return {cosine * other.cosine - sine * other.sine, cosine * other.sine + sine * other.cosine};
    }
};

/// A quarter turn divided by 2^halvings, by the sine and cosine series.
constexpr Turn DivideQuarterTurn(int halvings) {
    const double angle = std::numbers::pi / 2 / static_cast<double>(1 << halvings);
    Turn turn;
    double term = 1;
    for (int i = 1; i < 24; i += 2) {
        term *= angle / i;
        turn.sine += term;
        term *= -angle / (i + 1);
        turn.cosine += term;
    }
    return turn;
}

/// At n + k, for every power of two n: k / n of a quarter turn.
struct NaturalTurns {
    constexpr NaturalTurns() {
        std::array<Turn, kVoMaxFFTSize / 2 + 1> turns;
        Turn half;
        for (unsigned i = 2; i < turns.size(); ++i) {
            if (std::has_single_bit(i))
                half = DivideQuarterTurn(std::countr_zero(i));
            turns[i] = i % 2 == 0 ? turns[i / 2] : turns[i / 2] * half;
        }
        for (unsigned i = 0; i < turns.size(); ++i) {
            cosine[i] = static_cast<float>(turns[i].cosine);
            sine[i] = static_cast<float>(turns[i].sine);
        }
    }

    std::array<float, kVoMaxFFTSize / 2 + 1> cosine{};
    std::array<float, kVoMaxFFTSize / 2 + 1> sine{};
};
constexpr NaturalTurns kTurns;

/// Cosine and sine of the factors c, c^2 and c^3 of every run, which are the same in all stages and for all
/// sizes.
struct RunFactors {
    constexpr RunFactors() {
        std::array<Turn, kVoMaxFFTSize / 32> turns;
        for (unsigned run = 0; run < turns.size(); ++run) {
            const unsigned top = std::bit_floor(run);
            if (run > 0)
                turns[run] = turns[run - top] * DivideQuarterTurn(std::countr_zero(top) + 1);
            Turn power;
            for (int i = 0; i < 3; ++i) {
                power = power * turns[run];
                ofRun[run][2 * i] = static_cast<float>(power.cosine);
                ofRun[run][2 * i + 1] = static_cast<float>(power.sine);
            }
        }
    }

    alignas(32) float ofRun[kVoMaxFFTSize / 32][8] = {};
};
constexpr RunFactors kFactors;

/// Four complex numbers.
struct Quad {
    __m128 real, imaginary;

    Quad operator+(const Quad& other) const { return {real + other.real, imaginary + other.imaginary}; }
    Quad operator-(const Quad& other) const { return {real - other.real, imaginary - other.imaginary}; }
    Quad operator*(const Quad& other) const {
        return {real * other.real - imaginary * other.imaginary,
                real * other.imaginary + imaginary * other.real};
    }
};

/// Between the stages a quad lies as four real parts and four imaginary ones.
constexpr int kQuad = 8;

Quad Load(const float* quad) {
    return {_mm_load_ps(quad), _mm_load_ps(quad + 4)};
}

void Store(float* quad, const Quad& value) {
    _mm_store_ps(quad, value.real);
    _mm_store_ps(quad + 4, value.imaginary);
}

/// Outside, real and imaginary parts take turns.
Quad LoadPairs(const float* pairs) {
    const __m128 low = _mm_loadu_ps(pairs);
    const __m128 high = _mm_loadu_ps(pairs + 4);
    return {_mm_shuffle_ps(low, high, _MM_SHUFFLE(2, 0, 2, 0)),
            _mm_shuffle_ps(low, high, _MM_SHUFFLE(3, 1, 3, 1))};
}

void StorePairs(float* pairs, const Quad& value) {
    _mm_storeu_ps(pairs, _mm_unpacklo_ps(value.real, value.imaginary));
    _mm_storeu_ps(pairs + 4, _mm_unpackhi_ps(value.real, value.imaginary));
}

Quad Reverse(const Quad& value) {
    return {_mm_shuffle_ps(value.real, value.real, _MM_SHUFFLE(0, 1, 2, 3)),
            _mm_shuffle_ps(value.imaginary, value.imaginary, _MM_SHUFFLE(0, 1, 2, 3))};
}

Quad Conjugate(const Quad& value) {
    return {value.real, -value.imaginary};
}

/// With real and imaginary parts exchanged on the way in and out, the forward transform is the inverse one.
template <bool kExchange>
Quad ExchangeIf(const Quad& value) {
    return kExchange ? Quad{value.imaginary, value.real} : value;
}

/// Replaces the coefficients of a + bx + cx^2 + dx^3 by the values at 1, -1, i and -i.
void Evaluate(Quad& a, Quad& b, Quad& c, Quad& d) {
    const Quad evenSum = a + c;
    const Quad evenDifference = a - c;
    const Quad oddSum = b + d;
    const Quad oddDifference = b - d;
    const Quad turned = {-oddDifference.imaginary, oddDifference.real};
    a = evenSum + oddSum;
    b = evenSum - oddSum;
    c = evenDifference + turned;
    d = evenDifference - turned;
}

/// Splits the whole polynomial into two or four runs, so that stages by four can do the rest. Answers how
/// many.
template <bool kInverse>
int SplitWhole(const float* data, float* runs, int quads) {
    const auto load = [&](int offset) { return ExchangeIf<kInverse>(LoadPairs(data + offset)); };
    if (std::countr_zero(static_cast<unsigned>(quads)) % 2 == 1) {
        const int half = quads / 2 * kQuad;
        for (int i = 0; i < half; i += kQuad) {
            const Quad a = load(i);
            const Quad b = load(i + half);
            Store(runs + i, a + b);
            Store(runs + i + half, a - b);
        }
        return 2;
    }
    const int quarter = quads / 4 * kQuad;
    for (int i = 0; i < quarter; i += kQuad) {
        Quad a = load(i);
        Quad b = load(i + quarter);
        Quad c = load(i + 2 * quarter);
        Quad d = load(i + 3 * quarter);
        Evaluate(a, b, c, d);
        Store(runs + i, a);
        Store(runs + i + quarter, b);
        Store(runs + i + 2 * quarter, c);
        Store(runs + i + 3 * quarter, d);
    }
    return 4;
}

template <int kLane>
__m128 Broadcast(__m128 lanes) {
    return _mm_castsi128_ps(_mm_shuffle_epi32(_mm_castps_si128(lanes), kLane * 0x55));
}

/// One stage: every run becomes four of `quarter` floats.
void SplitRuns(float* data, int runs, int quarter) {
    for (int run = 0; run < runs; ++run, data += 4 * quarter) {
        const __m128 factors = _mm_load_ps(kFactors.ofRun[run]);
        const __m128 moreFactors = _mm_load_ps(kFactors.ofRun[run] + 4);
        const Quad factor1 = {Broadcast<0>(factors), Broadcast<1>(factors)};
        const Quad factor2 = {Broadcast<2>(factors), Broadcast<3>(factors)};
        const Quad factor3 = {Broadcast<0>(moreFactors), Broadcast<1>(moreFactors)};
        for (float* quad = data; quad < data + quarter; quad += kQuad) {
            Quad a = Load(quad);
            Quad b = Load(quad + quarter) * factor1;
            Quad c = Load(quad + 2 * quarter) * factor2;
            Quad d = Load(quad + 3 * quarter) * factor3;
            Evaluate(a, b, c, d);
            Store(quad, a);
            Store(quad + quarter, b);
            Store(quad + 2 * quarter, c);
            Store(quad + 3 * quarter, d);
        }
    }
}

/// The last stage. Takes the four runs of one quad whose results are neighbours, and writes those in their
/// order.
template <bool kInverse>
void SplitQuads(const float* runs, float* data, int quads) {
    const int quarter = quads / 4 * kQuad;
    unsigned mirrored = 0;
    for (int i = 0; i < quads; i += 4) {
        const float* quad = runs + mirrored * kQuad;
        Quad a = Load(quad);
        Quad b = Load(quad + 2 * quarter);
        Quad c = Load(quad + quarter);
        Quad d = Load(quad + 3 * quarter);
        _MM_TRANSPOSE4_PS(a.real, b.real, c.real, d.real);
        _MM_TRANSPOSE4_PS(a.imaginary, b.imaginary, c.imaginary, d.imaginary);
        const Quad factor = {_mm_loadu_ps(&kTurns.cosine[quads + i]), _mm_loadu_ps(&kTurns.sine[quads + i])};
        const Quad squared = factor * factor;
        b = b * factor;
        c = c * squared;
        d = d * (squared * factor);
        Evaluate(a, b, c, d);
        float* out = data + 2 * i;
        StorePairs(out, ExchangeIf<kInverse>(a));
        StorePairs(out + quarter, ExchangeIf<kInverse>(c));
        StorePairs(out + 2 * quarter, ExchangeIf<kInverse>(b));
        StorePairs(out + 3 * quarter, ExchangeIf<kInverse>(d));
        // Counts on from the highest bit down.
        unsigned bit = static_cast<unsigned>(quads) / 8;
        for (; (mirrored & bit) != 0; bit /= 2)
            mirrored ^= bit;
        mirrored |= bit;
    }
}

/// The transform of size / 2 complex numbers.
template <bool kInverse>
void TransformPairs(int size, float* data) {
    alignas(64) float runs[kVoMaxFFTSize];
    const int quads = size / kQuad;
    for (int count = SplitWhole<kInverse>(data, runs, quads); count < quads; count *= 4)
        SplitRuns(runs, count, size / count / 4);
    SplitQuads<kInverse>(runs, data, quads);
}

/// Between the transform of the pairs and the spectrum of the signal: bin k and its mirror image from the end
/// are the sum and the difference of the even samples' spectrum and the odd samples' one, which is turned by
/// half a sample. The way back differs only in the direction of that turn.
template <bool kInverse>
void JoinEvenAndOdd(int size, float* data) {
    const __m128 half = _mm_set1_ps(0.5f);
    const __m128 turnSign = _mm_set1_ps(kInverse ? 0.5f : -0.5f);
    const int middle = size / 2;
    const float kept[] = {data[middle], data[middle + 1]}; // its own mirror image, the same on both sides
    for (int bin = 1; bin < size / 4; bin += 4) {
        float* low = data + 2 * bin;
        float* high = data + size - 2 * bin - 6;
        const Quad bins = LoadPairs(low);
        const Quad images = Conjugate(Reverse(LoadPairs(high)));
        // The difference holds the odd samples' spectrum times i, hence sine before cosine.
        const Quad turn = {_mm_loadu_ps(&kTurns.sine[size / 4 + bin]) * half,
                           _mm_loadu_ps(&kTurns.cosine[size / 4 + bin]) * turnSign};
        const Quad sum = bins + images;
        const Quad even = {sum.real * half, sum.imaginary * half};
        const Quad odd = (bins - images) * turn;
        StorePairs(low, even + odd);
        StorePairs(high, Reverse(Conjugate(even - odd)));
    }
    data[middle] = kept[0];
    data[middle + 1] = kept[1];
}

/// How sample number `sample` goes into place `place` of the packed spectrum, and comes out of it.
double PackedWave(int size, int place, int sample) {
    if (place < 2)
        return place == 1 && sample % 2 == 1 ? -1 : 1;
    const double angle = 2 * std::numbers::pi * (place / 2) * sample / size;
    return place % 2 == 0 ? std::cos(angle) : std::sin(angle);
}

/// Smaller sizes don't fill the stages.
constexpr int kSmallest = 32;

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
    if (size < kSmallest) {
        TransformSmall<false>(size, data);
        return;
    }
    TransformPairs<false>(size, data);
    const float even = data[0];
    const float odd = data[1];
    data[0] = even + odd;
    data[1] = even - odd;
    JoinEvenAndOdd<false>(size, data);
}

void VoRealFFTInverse(int size, float* data) {
    if (size < kSmallest) {
        TransformSmall<true>(size, data);
        return;
    }
    const float sum = data[0];
    const float difference = data[1];
    data[0] = (sum + difference) * 0.5f;
    data[1] = (sum - difference) * 0.5f;
    JoinEvenAndOdd<true>(size, data);
    TransformPairs<true>(size, data);
}

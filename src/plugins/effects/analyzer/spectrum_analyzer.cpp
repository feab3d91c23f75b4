/*
 * Mixes sound down to one channel, passes it through optional filters and an FFT, and turns each
 * resulting spectrum into display points. `Feed` supplies the FFT reader, and `OnSpectrum`
 * receives its spectra. They go into the ring buffer `history_`, from which a moving average is
 * kept up to date; the peaks follow that average. `spectrumCount_` counts all spectra since the
 * last clearing, and its remainder gives the slot in the ring.
 */
#include "plugins/effects/analyzer/spectrum_analyzer.h"

#include "audio/dsp/vector_ops.h"
#include "core/rounding.h"

#include <algorithm>
#include <cmath>

namespace {

void ComputeMagnitudes(const float* spectrum, int binCount, float scale, float* magnitudes) {
    for (int bin = 0; bin < binCount; ++bin) {
        const float real = spectrum[2 * bin] * scale;
        const float imaginary = spectrum[2 * bin + 1] * scale;
        // A NaN would stick in the moving average, since subtracting it later does not remove it.
        magnitudes[bin] = VoSanitizeAmplitude(std::sqrt(real * real + imaginary * imaginary));
    }
}

/// Converts the bins of a spectrum to display points. At low frequencies, the points are closer together than
/// the bins, so their values are interpolated. At high frequencies, each point gets the average of all bins
/// since the previous point.
void MapBinsToDisplay(const float* magnitudes, const std::array<float, kVoDisplayPointCount>& binPositions,
                      VoDisplaySpectrum& display) {
    std::size_t point = 0;
    for (; point < binPositions.size(); ++point) {
        const float binPosition = binPositions[point];
        // Leaves the loop once neighboring points are more than one bin apart, which happens near
        // bin 148 whatever the FFT size. The test on `point` also ensures that the next loop has a
        // previous point.
        if (point > 0 && binPosition - 1.0f > binPositions[point - 1])
            break;
        const auto bin = static_cast<std::size_t>(binPosition);
        display[point] =
            std::lerp(magnitudes[bin], magnitudes[bin + 1], binPosition - static_cast<float>(bin));
    }
    for (; point < binPositions.size(); ++point) {
        const auto begin = static_cast<int>(binPositions[point - 1]);
        const auto end = static_cast<int>(binPositions[point]);
        // Points in this loop are more than a bin apart until `Settings` limits them to the
        // highest frequency. From there on they coincide, and the division below would be by zero.
        if (begin == end)
            break;
        display[point] = VoVectorSum(magnitudes + begin, end - begin) / static_cast<float>(end - begin);
    }
    // The remaining points are above half the sample rate, where there are no bins.
    std::fill(display.begin() + static_cast<std::ptrdiff_t>(point), display.end(), 0.0f);
}

} // namespace

VoPsychoacousticFilters VoDesignPsychoacousticFilters(double sampleRate) {
    VoPsychoacousticFilters filters;
    filters[0].Design(VoFilterType::kHighPass, 0.0, 74.0, sampleRate, 0.44);
    filters[1].Design(VoFilterType::kHighPass, 0.0, 20.0, sampleRate, 0.75);
    filters[2].Design(VoFilterType::kLowShelf, -14.4, 135.0, sampleRate, 0.42);
    filters[3].Design(VoFilterType::kHighShelf, 15.4105, 3964.0, sampleRate, 0.43);
    filters[4].Design(VoFilterType::kHighShelf, 2.0337, 15500.0, sampleRate, 0.48);
    return filters;
}

// With 4096 samples and an overlap of 0.5, a spectrum is due every 2048 frames, so 0.1 seconds at
// 48000 Hz average 2 spectra. The count is at least 1, because other functions divide by it.
VoSpectrumAnalyzer::Settings::Settings(int fftSize, double overlapFraction, double averageTime,
                                       double sampleRate)
    : overlap(overlapFraction) {
    const double framesPerSpectrum = (1.0 - overlap) * fftSize;
    averagedSpectrumCount = std::clamp<std::size_t>(
        VoTruncate<std::size_t>(averageTime * sampleRate / framesPerSpectrum), 1, kMaxAveragedSpectra);
    // Stays 1 Hz below half the sample rate, so that the last position falls short of bin `size /
    // 2`. At 48000 Hz and 4096 samples it is about 2047.9, and the interpolation reads bins 2047
    // and 2048.
    const double maxFrequency = std::max(0.0, (sampleRate - 2.0) / 2.0);
    for (std::size_t point = 0; point < binPositions.size(); ++point)
        binPositions[point] =
            static_cast<float>(std::min(VoGetDisplayPointFrequency(static_cast<int>(point)), maxFrequency) *
                               fftSize / sampleRate);
}

void VoSpectrumAnalyzer::Configure(const Settings& settings, VoSignalWindow& window) {
    settings_ = settings;
    SetOverlap(settings.overlap);
    SwapWindow(window);
    psychoacousticStates_ = {};
    // Needs the new settings, as they determine how many stored spectra count and their weight.
    RecomputeAverage();
}

// A single-channel mode picks the same channel twice, so the two halves add up to full level.
// Sound with one channel uses it for every mode; there must be at least one. The filter states
// carry over from block to block, so the division into blocks leaves no seams.
void VoSpectrumAnalyzer::Feed(const VoChannels& sound, VoAnalyzerChannelMode channelMode, float gain) {
    constexpr int kMaxBlockFrames = 512;
    const int last = sound.GetChannelCount() - 1;
    const float* first = sound[channelMode == VoAnalyzerChannelMode::kRight ? std::min(1, last) : 0];
    const float* second = sound[channelMode == VoAnalyzerChannelMode::kLeft ? 0 : std::min(1, last)];
    float mixed[kMaxBlockFrames];
    for (int start = 0; start < sound.GetLength(); start += kMaxBlockFrames) {
        const int frames = std::min(kMaxBlockFrames, sound.GetLength() - start);
        VoVectorCrossFade(mixed, first + start, 0.5f * gain, second + start, 0.5f * gain, frames);
        if (settings_.psychoacousticFilters)
            for (std::size_t i = 0; i < psychoacousticStates_.size(); ++i)
                (*settings_.psychoacousticFilters)[i].Process(psychoacousticStates_[i], mixed, mixed, frames);
        VoAudioFFTReader::Feed(mixed, frames);
    }
}

void VoSpectrumAnalyzer::ClearAverage() {
    spectrumCount_ = 0;
    average_ = {};
}

void VoSpectrumAnalyzer::RecomputeAverage() {
    average_ = {};
    // Goes from the oldest to the newest: after 10 spectra with an average over 4, it adds those
    // with the indices 6 to 9.
    for (std::size_t age = std::min(spectrumCount_, settings_.averagedSpectrumCount); age > 0; --age)
        AddSpectrumToAverage(spectrumCount_ - age, 1.0f);
}

void VoSpectrumAnalyzer::AddSpectrumToAverage(std::size_t spectrumIndex, float factor) {
    // Divides by the full count even while fewer spectra exist, so after a clearing the average
    // rises gradually: the first of 4 contributes a quarter.
    VoVectorScaleAdd(average_.data(), history_[spectrumIndex % history_.size()].data(),
                     static_cast<int>(average_.size()),
                     factor / static_cast<float>(settings_.averagedSpectrumCount));
}

void VoSpectrumAnalyzer::OnSpectrum(int size, const float* spectrum) {
    float magnitudes[kVoMaxFFTSize / 2 + 1];
    ComputeMagnitudes(spectrum, size / 2, 1.0f / GetWindow().GetSum(), magnitudes);
    magnitudes[size / 2] = 0.0f; // the interpolation of the last bin also reads this value
    MapBinsToDisplay(magnitudes, settings_.binPositions, history_[spectrumCount_ % history_.size()]);
    const std::size_t newest = spectrumCount_++;
    if (spectrumCount_ % settings_.averagedSpectrumCount == 0) {
        RecomputeAverage(); // removes accumulated rounding errors
    } else {
        AddSpectrumToAverage(newest, 1.0f);
        // With an average over 4, spectrum 4 comes in and spectrum 0 goes out. The latter must
        // still be in `history_`, which therefore needs more slots than there are averaged
        // spectra.
        if (newest >= settings_.averagedSpectrumCount)
            AddSpectrumToAverage(newest - settings_.averagedSpectrumCount, -1.0f);
    }
    // Peaks fall by 1 percent per spectrum, to half after about 69, so a larger overlap makes them
    // fall faster in time.
    for (std::size_t point = 0; point < peaks_.size(); ++point)
        peaks_[point] = std::max(peaks_[point] * 0.99f, average_[point]);
}

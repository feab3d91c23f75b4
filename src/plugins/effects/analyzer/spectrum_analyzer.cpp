#include "plugins/effects/analyzer/spectrum_analyzer.h"

#include "audio/dsp/vector_ops.h"
#include "core/rounding.h"

#include <algorithm>
#include <cmath>

namespace {

/// The amplitude that each bin stands for.
void MeasureBins(const float* spectrum, int bins, float scale, float* magnitudes) {
    for (int bin = 0; bin < bins; ++bin) {
        const float real = spectrum[2 * bin] * scale;
        const float imaginary = spectrum[2 * bin + 1] * scale;
        magnitudes[bin] = VoDropWildAmplitude(std::sqrt(real * real + imaginary * imaginary));
    }
}

/// Points that lie closer than the bins get a value between two of them. From the first wider step on, each
/// gets the mean of the bins since the point before.
void SpreadOverDisplay(const float* magnitudes, const std::array<float, kVoDisplayPoints>& places,
                       VoDisplaySpectrum& display) {
    std::size_t point = 0;
    for (; point < places.size(); ++point) {
        const float place = places[point];
        if (point > 0 && place - 1.0f > places[point - 1])
            break;
        const auto bin = static_cast<std::size_t>(place);
        display[point] = std::lerp(magnitudes[bin], magnitudes[bin + 1], place - static_cast<float>(bin));
    }
    for (; point < places.size(); ++point) {
        const auto begin = static_cast<int>(places[point - 1]);
        const auto end = static_cast<int>(places[point]);
        if (begin == end)
            break;
        display[point] = VoVectorSum(magnitudes + begin, end - begin) / static_cast<float>(end - begin);
    }
    // Above half the sample rate there is nothing.
    std::fill(display.begin() + static_cast<std::ptrdiff_t>(point), display.end(), 0.0f);
}

} // namespace

VoEar VoDesignEar(double sampleRate) {
    VoEar ear;
    ear[0].Design(VoFilterType::kHighPass, 0.0, 74.0, sampleRate, 0.44);
    ear[1].Design(VoFilterType::kHighPass, 0.0, 20.0, sampleRate, 0.75);
    ear[2].Design(VoFilterType::kLowShelf, -14.4, 135.0, sampleRate, 0.42);
    ear[3].Design(VoFilterType::kHighShelf, 15.4105, 3964.0, sampleRate, 0.43);
    ear[4].Design(VoFilterType::kHighShelf, 2.0337, 15500.0, sampleRate, 0.48);
    return ear;
}

VoSpectrumAnalyzer::Settings::Settings(int frameSize, double frameOverlap, double averageTime,
                                       double sampleRate)
    : overlap(frameOverlap) {
    const double step = (1.0 - overlap) * frameSize;
    averageLength =
        std::clamp<std::size_t>(VoTruncate<std::size_t>(averageTime * sampleRate / step), 1, kLongestAverage);
    const double highest = std::max(0.0, (sampleRate - 2.0) / 2.0);
    for (std::size_t point = 0; point < places.size(); ++point)
        places[point] = static_cast<float>(std::min(VoGetDisplayFrequency(static_cast<int>(point)), highest) *
                                           frameSize / sampleRate);
}

void VoSpectrumAnalyzer::SetUp(const Settings& settings, VoSignalWindow& window) {
    settings_ = settings;
    SetOverlap(settings.overlap);
    ExchangeWindow(window);
    earStates_ = {};
    AverageHistory();
}

void VoSpectrumAnalyzer::Feed(const VoChannels& sound, VoAnalyzedChannels channels, float gain) {
    constexpr int kPart = 512;
    const int last = sound.GetChannelCount() - 1;
    const float* first = sound[channels == VoAnalyzedChannels::kRight ? std::min(1, last) : 0];
    const float* second = sound[channels == VoAnalyzedChannels::kLeft ? 0 : std::min(1, last)];
    float mixed[kPart];
    for (int start = 0; start < sound.GetLength(); start += kPart) {
        const int frames = std::min(kPart, sound.GetLength() - start);
        VoVectorCrossFade(mixed, first + start, 0.5f * gain, second + start, 0.5f * gain, frames);
        if (settings_.ear)
            for (std::size_t i = 0; i < earStates_.size(); ++i)
                (*settings_.ear)[i].Process(earStates_[i], mixed, mixed, frames);
        VoAudioFFTReader::Feed(mixed, frames);
    }
}

void VoSpectrumAnalyzer::ClearAverage() {
    frameCount_ = 0;
    average_ = {};
}

void VoSpectrumAnalyzer::AverageHistory() {
    average_ = {};
    for (std::size_t back = std::min(frameCount_, settings_.averageLength); back > 0; --back)
        AddToAverage(frameCount_ - back, 1.0f);
}

void VoSpectrumAnalyzer::AddToAverage(std::size_t frame, float times) {
    VoVectorScaleAdd(average_.data(), history_[frame % history_.size()].data(),
                     static_cast<int>(average_.size()), times / static_cast<float>(settings_.averageLength));
}

void VoSpectrumAnalyzer::OnSpectrum(int size, const float* spectrum) {
    float magnitudes[kVoMaxFFTSize / 2 + 1];
    MeasureBins(spectrum, size / 2, 1.0f / GetWindow().GetSum(), magnitudes);
    magnitudes[size / 2] = 0.0f; // the neighbour of the last bin
    SpreadOverDisplay(magnitudes, settings_.places, history_[frameCount_ % history_.size()]);
    const std::size_t newest = frameCount_++;
    if (frameCount_ % settings_.averageLength == 0) {
        AverageHistory(); // before rounding errors add up
    } else {
        AddToAverage(newest, 1.0f);
        if (newest >= settings_.averageLength)
            AddToAverage(newest - settings_.averageLength, -1.0f);
    }
    for (std::size_t point = 0; point < peaks_.size(); ++point)
        peaks_[point] = std::max(peaks_[point] * 0.99f, average_[point]);
}

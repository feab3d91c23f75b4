#include "audio/dsp/fft_reader.h"

#include "audio/dsp/vector_ops.h"

#include <algorithm>
#include <utility>

VoAudioFFTReader::VoAudioFFTReader() : window_(4096, VoSignalWindowType::kHann) {}

void VoAudioFFTReader::ExchangeWindow(VoSignalWindow& window) {
    std::swap(window_, window);
    fill_ = std::min(fill_, GetFFTSize());
}

void VoAudioFFTReader::SetOverlap(double overlap) {
    overlap_ = overlap > 0 ? std::min(overlap, 1.0) : 0;
}

void VoAudioFFTReader::Feed(const float* samples, int count) {
    while (count > 0) {
        const int taken = std::min(GetFFTSize() - fill_, count);
        std::copy_n(samples, taken, frame_.data() + fill_);
        samples += taken;
        count -= taken;
        Advance(taken);
    }
}

void VoAudioFFTReader::FeedSilence(int count) {
    while (count > 0) {
        const int taken = std::min(GetFFTSize() - fill_, count);
        std::fill_n(frame_.data() + fill_, taken, 0.0f);
        count -= taken;
        Advance(taken);
    }
}

void VoAudioFFTReader::Advance(int count) {
    const int size = GetFFTSize();
    fill_ += count;
    if (fill_ < size)
        return;
    VoVectorMultiply(spectrum_.data(), frame_.data(), window_.GetSamples(), size);
    VoRealFFTForward(size, spectrum_.data());
    OnSpectrum(size, spectrum_.data());
    fill_ = std::min(static_cast<int>(size * overlap_), size - 1);
    std::copy_n(frame_.data() + size - fill_, fill_, frame_.data());
}

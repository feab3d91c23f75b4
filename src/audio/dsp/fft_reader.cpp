/*
 * Gathers samples in `frame_` until it is full, then passes the windowed spectrum to `OnSpectrum`
 * and keeps the overlap as the start of the next frame.
 */
#include "audio/dsp/fft_reader.h"

#include "audio/dsp/vector_ops.h"

#include <algorithm>
#include <utility>

VoAudioFFTReader::VoAudioFFTReader() : window_(4096, VoSignalWindowType::kHann) {}

void VoAudioFFTReader::SwapWindow(VoSignalWindow& window) {
    std::swap(window_, window);
    // A shorter window can leave the frame exactly full. The next `Feed` then first copies 0
    // samples, which completes that frame.
    sampleCount_ = std::min(sampleCount_, GetFFTSize());
}

void VoAudioFFTReader::SetOverlap(double overlap) {
    // NaN also becomes 0.
    overlap_ = overlap > 0 ? std::min(overlap, 1.0) : 0;
}

void VoAudioFFTReader::Feed(const float* samples, int count) {
    while (count > 0) {
        const int copied = std::min(GetFFTSize() - sampleCount_, count);
        std::copy_n(samples, copied, frame_.data() + sampleCount_);
        samples += copied;
        count -= copied;
        OnSamplesAdded(copied);
    }
}

void VoAudioFFTReader::FeedSilence(int count) {
    while (count > 0) {
        const int copied = std::min(GetFFTSize() - sampleCount_, count);
        std::fill_n(frame_.data() + sampleCount_, copied, 0.0f);
        count -= copied;
        OnSamplesAdded(copied);
    }
}

void VoAudioFFTReader::OnSamplesAdded(int count) {
    const int size = GetFFTSize();
    sampleCount_ += count;
    if (sampleCount_ < size)
        return;
    // Leaves `frame_` itself unwindowed, because its end is reused below.
    VoVectorMultiply(spectrum_.data(), frame_.data(), window_.GetSamples(), size);
    VoRealFFTForward(size, spectrum_.data());
    OnSpectrum(size, spectrum_.data());
    // An overlap of 0.75 keeps 3072 of 4096 samples. Even at 1.0 one place stays free, or `Feed`
    // would loop forever.
    sampleCount_ = std::min(static_cast<int>(size * overlap_), size - 1);
    std::copy_n(frame_.data() + size - sampleCount_, sampleCount_, frame_.data());
}

/*
 * Manages the memory of a multichannel sample buffer, with one separate block per channel.
 * `Resize` lets `Reserve` provide the memory and then writes the silent frames around the samples.
 * `Allocate`, `Free` and the assignment instead swap with a second buffer, whose destruction frees
 * the old blocks. The pointers, length, capacity and largest used length describe the same blocks,
 * so `SwapSamples` exchanges them together.
 */
#include "audio/dsp/sample_buffer.h"

#include "audio/dsp/vector_ops.h"
#include "platform/large_pages.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

/// The number of floats in memory before the first frame: one silent frame, and three unused floats that keep
/// the first frame aligned.
constexpr int kLeadingFloats = 4;

} // namespace

VoSampleBuffer::VoSampleBuffer() {
    channelCount_ = 1;
}

VoSampleBuffer::VoSampleBuffer(const VoSampleBuffer& other)
    : VoHostAllocated(), VoChannels(), sampleRate_(other.sampleRate_), bitDepth_(other.bitDepth_),
      peak_(other.peak_) {
    Allocate(other.channelCount_, other.length_);
    other.CopyTo(0, length_, *this, 0);
}

VoSampleBuffer::VoSampleBuffer(VoSampleBuffer&& other) noexcept : VoSampleBuffer() {
    Swap(other);
}

VoSampleBuffer& VoSampleBuffer::operator=(VoSampleBuffer other) noexcept {
    Swap(other);
    return *this;
}

void VoSampleBuffer::Swap(VoSampleBuffer& other) noexcept {
    SwapSamples(other);
    std::swap(sampleRate_, other.sampleRate_);
    std::swap(bitDepth_, other.bitDepth_);
    std::swap(peak_, other.peak_);
}

void VoSampleBuffer::SwapSamples(VoSampleBuffer& other) noexcept {
    std::swap(channels_, other.channels_);
    std::swap(channelCount_, other.channelCount_);
    std::swap(length_, other.length_);
    std::swap(memory_, other.memory_);
    std::swap(capacity_, other.capacity_);
    std::swap(maxUsedLength_, other.maxUsedLength_);
}

void VoSampleBuffer::Free() {
    VoSampleBuffer empty;
    empty.channelCount_ = channelCount_;
    SwapSamples(empty);
}

void VoSampleBuffer::Allocate(int channelCount, int frames) {
    channelCount = std::clamp(channelCount, 0, kVoMaxChannels);
    frames = std::max(frames, 0);
    if (channelCount == channelCount_ && frames == length_)
        return;
    // Swapping only the samples keeps the sample rate, bit depth and stored peak. The new capacity
    // is exactly `frames`, even if the old blocks were larger.
    VoSampleBuffer fresh;
    fresh.channelCount_ = channelCount;
    fresh.Resize(frames);
    SwapSamples(fresh);
}

void VoSampleBuffer::SetFormat(int channelCount, int sampleRate, int frames, bool clear) {
    Allocate(channelCount, frames);
    sampleRate_ = sampleRate;
    if (clear)
        Clear();
}

void VoSampleBuffer::Resize(int frames, bool clearNew) {
    if (frames < 1) {
        // Keeps the memory and `capacity_`. Resetting `maxUsedLength_` makes a later `clearNew`
        // treat every frame as new.
        length_ = maxUsedLength_ = 0;
        return;
    }
    Reserve(frames);
    for (int channel = 0; channel < channelCount_; ++channel) {
        float* samples = channels_[channel];
        if (clearNew && frames > maxUsedLength_)
            std::fill(samples + length_, samples + frames, 0.0f);
        // The frame after the end is inside the block, because `Reserve` adds one float for it.
        // Cutting 200 frames to 100 overwrites frame 100, so it is silent after growing back.
        samples[-1] = samples[frames] = 0;
    }
    length_ = frames;
    maxUsedLength_ = std::max(maxUsedLength_, frames);
}

void VoSampleBuffer::Reserve(int frames) {
    if (frames <= capacity_)
        return;
    for (int channel = 0; channel < channelCount_; ++channel) {
        const std::size_t size = (kLeadingFloats + static_cast<std::size_t>(frames) + 1) * sizeof(float);
        auto* block = static_cast<float*>(VoReallocateMemory(memory_[channel].get(), size));
        // The reallocation has already dealt with the old block, so the pointer gives it up
        // without freeing it. Otherwise, `reset` would free it again.
        static_cast<void>(memory_[channel].release());
        memory_[channel].reset(block);
        VoUseLargePages(block, size);
        channels_[channel] = block + kLeadingFloats;
    }
    capacity_ = frames;
}

float VoSampleBuffer::ComputePeak() {
    peak_ = 0;
    for (int channel = 0; channel < channelCount_; ++channel)
        peak_ = std::max(peak_, VoVectorPeak(channels_[channel], length_));
    return peak_;
}

void VoSampleBuffer::ScaleToLevel(float level) {
    // Skips a peak that is 0, denormal, infinite or NaN, because the division below needs a usable
    // divisor. A peak of 0.5 and a level of 1 give the factor 2.
    if (!std::isnormal(peak_))
        return;
    for (int channel = 0; channel < channelCount_; ++channel)
        VoVectorScaleInPlace(channels_[channel], length_, level / peak_);
}

void VoSampleBuffer::Append(const VoChannels& source, int offset, int count) {
    if (offset < 0 || count < 0 || offset >= source.GetLength() || source.GetChannelCount() == 0)
        return;
    const int available = source.GetLength() - offset;
    const int frames = count == 0 ? available : std::min(count, available);
    const int end = length_;
    Resize(end + frames);
    for (int channel = 0; channel < channelCount_; ++channel)
        std::copy_n(source[channel % source.GetChannelCount()] + offset, frames, channels_[channel] + end);
}

void VoSampleBuffer::RemoveFront(int frames) {
    if (frames <= 0)
        return;
    const int remaining = std::max(length_ - frames, 0);
    // Copying forwards works although the ranges may overlap, because the destination is before
    // the source. When 3 of 10 frames are removed, frames 3 to 9 move to 0 to 6.
    for (int channel = 0; channel < channelCount_; ++channel)
        std::copy_n(channels_[channel] + length_ - remaining, remaining, channels_[channel]);
    Resize(remaining);
}

void VoSampleBuffer::RotateRight(int frames) {
    // Rotating 10 frames by 13 is the same as by 3. The check for length 0 avoids a division by
    // zero, and a negative `frames` moves nothing.
    const int tail = length_ == 0 ? 0 : frames % length_;
    for (int channel = 0; tail > 0 && channel < channelCount_; ++channel)
        std::rotate(channels_[channel], channels_[channel] + length_ - tail, channels_[channel] + length_);
}

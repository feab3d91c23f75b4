#pragma once

#include "audio/dsp/channels.h"
#include "core/memory/tag_table.h"
#include "core/text/string.h"

#include <array>
#include <memory>

/// Sound with memory of its own: a decoded file, a rendered voice, a delay line, a queue between two stages.
/// Wherever somebody only works on the samples, pass it as the `VoChannels` that it is.
///
/// A frame of silence lies before the first frame and after the last, so interpolation may read the frames -1
/// and `GetLength()`. Allocating doesn't clear; `Clear` does.
class VoSampleBuffer : public VoHostAllocated, public VoChannels {
public:
    /// One channel without frames at 44100 Hz.
    VoSampleBuffer();
    VoSampleBuffer(const VoSampleBuffer& other);
    VoSampleBuffer(VoSampleBuffer&& other) noexcept;
    VoSampleBuffer& operator=(VoSampleBuffer other) noexcept;

    int GetSampleRate() const { return sampleRate_; }
    void SetSampleRate(int rate) { sampleRate_ = rate; }
    /// Bit depth of the source that the sound was read from.
    int GetBits() const { return bits_; }
    void SetBits(int bits) { bits_ = bits; }
    /// The largest magnitude, as it was last measured or read from a file.
    float GetPeak() const { return peak_; }
    void SetPeak(float peak) { peak_ = peak; }

    // These belong to the buffer alone: its sound goes elsewhere without them.
    const VoString& GetName() const { return name_; }
    void SetName(const VoString& name) { name_ = name; }
    VoTagTable& GetTags() { return tags_; }
    const VoTagTable& GetTags() const { return tags_; }

    /// Gives all memory back. The number of channels stays.
    void Free();
    /// Keeps the sound when both are as they were, else drops it.
    void Allocate(int channelCount, int frames);
    /// As `Allocate`, with the sample rate; `clear` silences what is there.
    void SetFormat(int channelCount, int sampleRate, int frames, bool clear);
    /// Within the largest length since the buffer was last empty, old frames come back as they were. Frames
    /// beyond it are silent with `clearNew`, else undefined. A length below 1 empties the buffer.
    void Resize(int frames, bool clearNew = false);
    /// Lets the buffer grow to so many frames without allocating, for use on the audio thread.
    void Reserve(int frames);

    float ComputePeak();
    /// Brings the peak, as it was last measured, to `level`. The stored peak stays.
    void ScaleToLevel(float level);

    /// Adds frames of `source` at the end; a count of 0, or one that is too large, takes all from `offset`
    /// on. Missing channels repeat those that the source has.
    void Append(const VoChannels& source, int offset, int count);
    void RemoveFront(int frames);
    /// The last `frames` frames move to the front.
    void RotateRight(int frames);

private:
    struct FreeBlock {
        void operator()(float* block) const noexcept { VoFreeMemory(block); }
    };

    void Swap(VoSampleBuffer& other) noexcept;
    void SwapChannels(VoSampleBuffer& other) noexcept;

    std::array<std::unique_ptr<float, FreeBlock>, kVoMaxChannels> blocks_;
    int capacity_ = 0; ///< frames that every block has room for
    int written_ = 0;  ///< frames that may hold sound, some of them beyond the length
    int sampleRate_ = 44100;
    int bits_ = 16;
    float peak_ = 0;
    VoString name_;
    VoTagTable tags_;
};

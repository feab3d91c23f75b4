#pragma once

#include "audio/dsp/channels.h"
#include "core/memory/tag_table.h"
#include "core/text/string.h"

#include <array>
#include <memory>

/// A buffer that owns its samples, for example those of a decoded file or a delay line. Functions that take
/// `VoChannels` also accept a buffer.
///
/// The buffer has an additional silent frame before the first frame and after the last one. So interpolation
/// may read the frames -1 and `GetLength()`. New samples are uninitialized until `Clear` is called.
class VoSampleBuffer : public VoHostAllocated, public VoChannels {
public:
    /// Creates an empty buffer with one channel at 44100 Hz.
    VoSampleBuffer();
    VoSampleBuffer(const VoSampleBuffer& other);
    VoSampleBuffer(VoSampleBuffer&& other) noexcept;
    VoSampleBuffer& operator=(VoSampleBuffer other) noexcept;

    int GetSampleRate() const { return sampleRate_; }
    void SetSampleRate(int rate) { sampleRate_ = rate; }
    /// Returns the bit depth of the source that the sound was read from.
    int GetBitDepth() const { return bitDepth_; }
    void SetBitDepth(int bitDepth) { bitDepth_ = bitDepth; }
    /// Returns the peak level that `ComputePeak` or `SetPeak` has stored. Later changes of the samples don't
    /// affect it.
    float GetPeak() const { return peak_; }
    void SetPeak(float peak) { peak_ = peak; }

    // The name and the tags belong to the buffer, not to its sound. Copying, moving or assigning a buffer
    // doesn't transfer them.
    const VoString& GetName() const { return name_; }
    void SetName(const VoString& name) { name_ = name; }
    VoTagTable& GetTags() { return tags_; }
    const VoTagTable& GetTags() const { return tags_; }

    /// Frees all samples and keeps the number of channels.
    void Free();
    /// Sets the number of channels and the length. If either of them changes, the old samples are lost, and
    /// the new ones are uninitialized.
    void Allocate(int channelCount, int frames);
    /// Calls `Allocate` and sets the sample rate. With `clear`, also clears the samples.
    void SetFormat(int channelCount, int sampleRate, int frames, bool clear);
    /// Changes the length. A length below 1 empties the buffer, and discards all samples.
    ///
    /// Frames that are cut off return when the buffer becomes longer again. They have their old samples, but
    /// the first of them is silent. Frames beyond the largest length since the buffer was last empty are
    /// uninitialized. If there are such frames, `clearNew` clears all added frames, including those that
    /// return.
    void Resize(int frames, bool clearNew = false);
    /// Allocates memory for `frames` frames. Afterwards, `Resize` can change the length up to `frames`
    /// without allocating memory, as the audio thread requires.
    void Reserve(int frames);

    float ComputePeak();
    /// Scales the samples so that their peak changes from `GetPeak` to `level`. Doesn't update the stored
    /// peak.
    void ScaleToLevel(float level);

    /// Appends `count` frames of `source`, starting at `offset`. If `count` is 0 or too large, appends all
    /// frames from `offset` to the end. If `source` has fewer channels than the buffer, they are repeated.
    void Append(const VoChannels& source, int offset, int count);
    void RemoveFront(int frames);
    /// Moves the last `frames` frames to the front.
    void RotateRight(int frames);

private:
    struct FreeBlock {
        void operator()(float* block) const noexcept { VoFreeMemory(block); }
    };

    void Swap(VoSampleBuffer& other) noexcept;
    void SwapSamples(VoSampleBuffer& other) noexcept;

    std::array<std::unique_ptr<float, FreeBlock>, kVoMaxChannels> memory_;
    int capacity_ = 0;      ///< allocated frames per channel
    int maxUsedLength_ = 0; ///< largest length since the buffer was last empty, in frames
    int sampleRate_ = 44100;
    int bitDepth_ = 16;
    float peak_ = 0;
    VoString name_;
    VoTagTable tags_;
};

#pragma once

/// The largest number of channels that can be processed. `VoChannels` ignores any further channels.
constexpr int kVoMaxChannels = 8;

/// A view of up to eight channels of sound. The samples belong to another object, for example to the host or
/// to a `VoSampleBuffer`. The view can change them, but can't free or resize them.
///
/// Functions that only read samples take a `const VoChannels&`. Functions that change samples take a
/// `VoChannels`.
class VoChannels {
public:
    /// Creates a view of `frames` frames of each array in `channels`, starting at `offset`.
    VoChannels(float* const* channels, int channelCount, int frames, int offset = 0);
    VoChannels(const VoChannels&) = default;
    VoChannels& operator=(const VoChannels&) = delete;

    int GetChannelCount() const { return channelCount_; }
    /// Returns the length in frames.
    int GetLength() const { return length_; }
    float* operator[](int channel) { return channels_[channel]; }
    const float* operator[](int channel) const { return channels_[channel]; }
    /// Returns a view of `count` frames, starting at `begin`. The view is shorter if the sound ends earlier.
    VoChannels GetBlock(int begin, int count) const;

    void Clear();
    /// Returns whether no sample is louder than `threshold`.
    bool IsSilent(float threshold) const;
    /// Returns whether the last two frames are silent. One frame isn't enough, because it may be a zero
    /// crossing.
    bool EndsInSilence(float threshold) const { return GetBlock(length_ - 2, 2).IsSilent(threshold); }
    /// Multiplies the samples by `volume`. If the sound is stereo, also pans it as `VoPanMatrix` describes.
    void ApplyVolumePan(float volume, float pan);
    /// Applies a linear gain ramp from frame `begin` to frame `end` (inclusive). All other frames stay
    /// unchanged. The ramp may begin before the sound and end after it.
    void Fade(int begin, double beginGain, int end, double endGain);
    /// Copies up to `count` frames, from `offset` in this sound to `targetOffset` in `target`. Stops where
    /// one of the sounds ends, and copies only the channels that exist in both sounds.
    void CopyTo(int offset, int count, VoChannels target, int targetOffset) const;

protected:
    VoChannels() = default;

    float* channels_[kVoMaxChannels] = {};
    int channelCount_ = 0;
    int length_ = 0;
};

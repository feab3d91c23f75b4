#pragma once

/// What keeps something for every channel has room for so many; blocks of sound leave out the rest.
constexpr int kVoMaxChannels = 8;

/// Up to eight channels of sound in memory that belongs to somebody else: a block of the host's, or what a
/// `VoSampleBuffer` holds. Whoever gets it can change the samples, but neither free nor resize them. Pass it
/// as `const VoChannels&` to read and by value to write.
class VoChannels {
public:
    /// The frames from `offset` on of each array.
    VoChannels(float* const* channels, int channelCount, int frames, int offset = 0);
    VoChannels(const VoChannels&) = default;
    VoChannels& operator=(const VoChannels&) = delete;

    int GetChannelCount() const { return channelCount_; }
    /// In frames.
    int GetLength() const { return length_; }
    float* operator[](int channel) { return channels_[channel]; }
    const float* operator[](int channel) const { return channels_[channel]; }
    /// `frames` frames from `offset` on, or those that there are.
    VoChannels GetPart(int offset, int frames) const;

    void Clear();
    /// Whether no sample is louder than `threshold`.
    bool IsSilent(float threshold) const;
    /// The same for the last two, which no wave crosses zero with.
    bool EndsSilent(float threshold) const { return GetPart(length_ - 2, 2).IsSilent(threshold); }
    /// Pans as `VoVectorPanStereo` does; a pan counts only between two channels.
    void ApplyVolumePan(float volume, float pan);
    /// A straight gain ramp from frame `begin` to frame `end`, both included. Either may lie outside the
    /// sound, which then gets its part of the ramp. Frames beside the ramp keep their level.
    void Fade(int begin, double beginGain, int end, double endGain);
    /// Copies what both sides have room for.
    void CopyTo(int offset, int count, VoChannels target, int targetOffset) const;

protected:
    VoChannels() = default;

    float* channels_[kVoMaxChannels] = {};
    int channelCount_ = 0;
    int length_ = 0;
};

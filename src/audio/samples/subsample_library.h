#pragma once

#include "core/stream/stream.h"

#include <array>
#include <memory>
#include <mutex>
#include <vector>

/// A short sound that only contains one frequency band. It is stored as a series of spectra without the other
/// bands.
class VoSubSampleRecord {
public:
    /// The number of floats in a spectrum with all bands, which has the format of `VoRealFFTForward`. A
    /// spectrum gives the same number of frames of sound. The sounds of consecutive spectra overlap by half.
    static constexpr int kSpectrumSize = 8192;

    int GetChannelCount() const { return channelCount_; }
    /// Returns the length in frames.
    int GetLength() const { return length_; }
    /// Adds one of the record's spectra to `spectrum`, which contains all bands. The record's band starts at
    /// the index `offset` of `spectrum`, and is cut off where `spectrum` ends. If the record has too few
    /// channels, they are repeated.
    void MixInto(float* spectrum, int spectrumIndex, int channel, std::int64_t offset, float gain) const;

private:
    friend class VoSubSampleLibrary;

    int spectrumCount_ = 0;
    int length_ = 0;
    int channelCount_ = 0;
    int width_ = 0; ///< number of floats in each of the record's spectra
    std::int64_t offset_ = 0;
    std::vector<float> data_; ///< one channel after the other; empty until the record is loaded
};

/// The sounds that the subsample synthesizer mixes. There are ten groups, one for each band of the frequency
/// range. Spectra are only loaded when they are needed.
class VoSubSampleLibrary {
public:
    static constexpr int kGroupCount = 10;

    struct Group {
        int offset = 0; ///< index of the band's first float in a spectrum with all bands
        int width = 0;
        std::vector<VoSubSampleRecord> records;
    };

    explicit VoSubSampleLibrary(std::unique_ptr<VoStream> file);

    int GetSampleRate() const { return sampleRate_; }
    const Group& GetGroup(int index) const { return groups_[index]; }
    /// Returns a record. Loads its spectra if necessary, and keeps them in memory. If the index is invalid,
    /// throws "Invalid subsample index."
    const VoSubSampleRecord& LoadRecord(int group, int index);

private:
    void ReadGroup(Group& group);

    std::mutex mutex_; ///< lets only one thread at a time load a record
    std::unique_ptr<VoStream> file_;
    std::int64_t dataStart_ = 0;
    int sampleRate_ = 0;
    std::array<Group, kGroupCount> groups_;
};

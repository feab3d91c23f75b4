#pragma once

#include "core/stream/stream.h"

#include <array>
#include <memory>
#include <mutex>
#include <vector>

/// A short sound within one band of the spectrum, as a row of partial spectra.
class VoSubSampleRecord {
public:
    /// Whole spectra are packed as `VoRealFFTForward` leaves them; each sounds for as many frames and begins
    /// in the middle of the one before.
    static constexpr int kSpectrumSize = 8192;

    int GetChannelCount() const { return channelCount_; }
    /// In frames, as far as its spectra sound.
    int GetLength() const { return length_; }
    /// Adds one of its spectra to a whole one, from `column` on. What lies outside of it is left out. Missing
    /// channels repeat those that the record has.
    void MixInto(float* whole, int index, int channel, std::int64_t column, float gain) const;

private:
    friend class VoSubSampleLibrary;

    int spectrumCount_ = 0;
    int length_ = 0;
    int channelCount_ = 0;
    int width_ = 0; ///< floats of each partial spectrum
    std::int64_t offset_ = 0;
    std::vector<float> data_; ///< channel after channel, empty until somebody needs it
};

/// The sounds of which the subsample synthesizer mixes its own, in a group for each of ten bands. The spectra
/// stay in the file until they are needed.
class VoSubSampleLibrary {
public:
    static constexpr int kGroupCount = 10;

    struct Group {
        int column = 0; ///< where its band begins in a spectrum
        int width = 0;
        std::vector<VoSubSampleRecord> records;
    };

    explicit VoSubSampleLibrary(std::unique_ptr<VoStream> file);

    int GetSampleRate() const { return sampleRate_; }
    const Group& GetGroup(int index) const { return groups_[index]; }
    /// A record with its spectra, which stay from then on. Raises "Invalid subsample index."
    const VoSubSampleRecord& LoadRecord(int group, int index);

private:
    void ReadGroup(Group& group);

    std::mutex mutex_; ///< of the file and of the spectra while they are read
    std::unique_ptr<VoStream> file_;
    std::int64_t dataStart_ = 0;
    int sampleRate_ = 0;
    std::array<Group, kGroupCount> groups_;
};

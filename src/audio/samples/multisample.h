#pragma once

#include "audio/dsp/sample_buffer.h"
#include "core/thread/thread.h"
#include "data/resources/large_resource_library.h"

#include <deque>
#include <optional>
#include <vector>

/// One hit or note of a multisample as all its microphones recorded it, a track each.
class VoMultiSampleRecord {
public:
    /// Loudness beside the last record of the multisample.
    double GetRMS() const { return rms_; }
    /// False while there are at most the first seconds.
    bool IsLoaded() const { return isLoaded_.load(std::memory_order_acquire); }
    /// As much of a track as there is by now, which may be nothing. It doesn't change any more, so a block
    /// may go on playing it when the record is loaded meanwhile.
    const VoSampleBuffer& GetSound(int track) const {
        return IsLoaded() ? sounds_[track] : GetBeginning(track);
    }
    /// What there was before the record was loaded.
    const VoSampleBuffer& GetBeginning(int track) const { return beginnings_[track]; }

private:
    friend class VoMultiSample;

    /// Where the sound of a track lies.
    struct File {
        const VoXMLItem* element;
        int channelCount;
        int length; ///< in frames
        int bits;
    };

    double rms_ = 0;
    std::vector<File> files_;
    std::vector<VoSampleBuffer> beginnings_;
    std::vector<VoSampleBuffer> sounds_; ///< written before `isLoaded_` is set
    std::atomic<bool> isLoaded_ = false;
};

/// An instrument recorded hit by hit, from soft to loud, with several microphones. The first seconds of each
/// loudness are there at once, so that playing can begin; a thread of its own loads the rest when a voice
/// asks for it.
class VoMultiSample {
public:
    static constexpr int kMaxTracks = 16;
    static constexpr double kUnlimited = 1.7e308;

    struct Track {
        VoString name;
        double volume;
        double pan;
    };
    /// Recordings of one loudness, to choose from.
    struct Group {
        double rms; ///< of its last record
        int first;
        int last;
    };

    /// Reads the index and the first seconds. Records are cut and faded out after `maximalLength` seconds.
    VoMultiSample(std::unique_ptr<VoStream> file, double maximalLength);
    ~VoMultiSample() { StopLoading(); }
    VoMultiSample(const VoMultiSample&) = delete;
    VoMultiSample& operator=(const VoMultiSample&) = delete;

    int GetSampleRate() const { return sampleRate_; }
    /// Of the longest record, in frames.
    int GetLength() const { return length_; }
    /// So many frames of the first seconds are as in the whole record. Then they fade out, for notes that outrun the disk.
    int GetSteadyLength() const;
    const std::vector<Track>& GetTracks() const { return tracks_; }
    const std::vector<Group>& GetGroups() const { return groups_; }
    const std::deque<VoMultiSampleRecord>& GetRecords() const { return records_; }

    /// Lets the loader bring the records from `first` to `last` into memory. For the audio thread.
    void RequestLoad(int first, int last);
    /// Brings a record into memory now. Raises when the file doesn't have it; it is then as it was.
    void LoadSample(int record);
    /// What stands for the whole instrument in a picture: the loudest track of its last record, whole.
    const VoSampleBuffer& LoadDisplaySound();
    /// Tells that something can't be read, once for all that can't. For a catch block.
    void ReportDamage() noexcept;
    /// Ends the loader; no request is served any more. False when it is still at work after so many milliseconds.
    bool StopLoading(std::uint32_t timeout = kVoWaitForever);

private:
    struct Range {
        int first;
        int last;
        friend bool operator==(const Range&, const Range&) = default;
    };

    void ReadIndex(const VoXMLItem& index, double maximalLength);
    void ReadRecord(const VoXMLItem& element, VoMultiSampleRecord& record) const;
    /// Of all records, whole and in every channel.
    std::int64_t CountSamples() const;
    void LoadSample(VoMultiSampleRecord& record, int mostFrames);
    std::uint32_t Run(const VoThread& thread);

    std::mutex fileMutex_; ///< of the library's file and of the records while they are loaded
    VoLargeResourceLibrary library_;
    int sampleRate_ = 0;
    int maximalFrames_ = 0;
    int length_ = 0;
    int displayedTrack_ = 0;
    std::vector<Track> tracks_;
    std::deque<VoMultiSampleRecord> records_;
    std::vector<Group> groups_;

    std::atomic<bool> isDamageTold_ = false;

    std::mutex requestMutex_;
    std::condition_variable requested_;
    std::deque<Range> requests_;
    std::optional<VoThread> loader_;
};

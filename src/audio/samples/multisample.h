#pragma once

#include "audio/dsp/sample_buffer.h"
#include "core/thread/thread.h"
#include "data/resources/large_resource_library.h"

#include <deque>
#include <optional>
#include <vector>

/// A recording of a single note. Each track contains the sound of one microphone.
class VoMultiSampleRecord {
public:
    /// Returns the RMS level as a fraction of the level of the loudest record, which is the last one in the
    /// file.
    double GetRMS() const { return rms_; }
    /// Returns whether the whole record is in memory, and not only its preloaded start.
    bool IsLoaded() const { return isLoaded_.load(std::memory_order_acquire); }
    /// Returns the sound of a track. Until the record is loaded, this is only the preloaded start, or an
    /// empty sound. The returned sound never changes, so a voice can continue to play it when the rest has
    /// been loaded.
    const VoSampleBuffer& GetSound(int track) const {
        return IsLoaded() ? sounds_[track] : GetPreloadedSound(track);
    }
    /// Returns the preloaded start of a track, or an empty sound.
    const VoSampleBuffer& GetPreloadedSound(int track) const { return preloadedSounds_[track]; }

private:
    friend class VoMultiSample;

    /// The position and the format of a track in the file.
    struct TrackFile {
        const VoXMLItem* element;
        int channelCount;
        int length; ///< frames
        int bitDepth;
    };

    double rms_ = 0;
    std::vector<TrackFile> files_;
    std::vector<VoSampleBuffer> preloadedSounds_;
    std::vector<VoSampleBuffer> sounds_; ///< only valid if `isLoaded_` is true
    std::atomic<bool> isLoaded_ = false;
};

/// The recordings of an instrument, from soft to loud notes. Recordings of the same loudness form a velocity
/// layer.
///
/// The start of the first record in each velocity layer is preloaded, so that notes can start immediately. A
/// separate thread loads whole records when `RequestLoad` is called.
class VoMultiSample {
public:
    static constexpr int kMaxTracks = 16;
    static constexpr double kUnlimited = 1.7e308;

    struct Track {
        VoString name;
        double volume;
        double pan;
    };
    /// A group of records with the same loudness. Each note plays one of them.
    struct VelocityLayer {
        double rms; ///< loudness of the layer's last record; louder notes play the next layer
        int firstRecord;
        int lastRecord;
    };

    /// Reads the index and preloads the start of the first record in each velocity layer. Records that are
    /// longer than `maximalLength` seconds are shortened and fade out.
    VoMultiSample(std::unique_ptr<VoStream> file, double maximalLength);
    ~VoMultiSample() { StopLoading(); }
    VoMultiSample(const VoMultiSample&) = delete;
    VoMultiSample& operator=(const VoMultiSample&) = delete;

    int GetSampleRate() const { return sampleRate_; }
    /// Returns the length of the longest record, in frames.
    int GetLength() const { return length_; }
    /// Returns the frame at which the preloaded sound starts to fade out. The fade-out is only audible if the
    /// rest of the record isn't loaded in time.
    int GetPreloadFadeOutStart() const;
    const std::vector<Track>& GetTracks() const { return tracks_; }
    const std::vector<VelocityLayer>& GetVelocityLayers() const { return velocityLayers_; }
    const std::deque<VoMultiSampleRecord>& GetRecords() const { return records_; }

    /// Asks the loader thread to load the records from `first` to `last` (inclusive). The audio thread may
    /// call this function.
    void RequestLoad(int first, int last);
    /// Loads a whole record on the calling thread. If the record is damaged, throws an exception and leaves
    /// it unchanged.
    void LoadSample(int record);
    /// Returns the sound that panels display for the whole instrument: the loudest track of the loudest
    /// record, which is the last one. Loads the record first if necessary.
    const VoSampleBuffer& LoadSoundForDisplay();
    /// Reports the current exception to the host. Call this function in a `catch` block. Only the first call
    /// has an effect, so that a damaged file causes a single report.
    void ReportLoadingFailure() noexcept;
    /// Stops the loader thread, so that further requests have no effect. Returns false if the thread is still
    /// running after `timeout` milliseconds.
    bool StopLoading(std::uint32_t timeout = kVoWaitForever);

private:
    struct Range {
        int first;
        int last;
        friend bool operator==(const Range&, const Range&) = default;
    };

    void ReadIndex(const VoXMLItem& index, double maximalLength);
    void ReadRecord(const VoXMLItem& element, VoMultiSampleRecord& record) const;
    /// Returns the number of samples in all channels of all records.
    std::int64_t CountSamples() const;
    void LoadSample(VoMultiSampleRecord& record, int maxFrames);
    std::uint32_t Run(const VoThread& thread);

    std::mutex fileMutex_; ///< lets only one thread at a time load a record
    VoLargeResourceLibrary library_;
    int sampleRate_ = 0;
    int maximalFrames_ = 0;
    int length_ = 0;
    int displayedTrack_ = 0;
    std::vector<Track> tracks_;
    std::deque<VoMultiSampleRecord> records_;
    std::vector<VelocityLayer> velocityLayers_;

    std::atomic<bool> isFailureReported_ = false;

    std::mutex requestMutex_;
    std::condition_variable requestAdded_;
    std::deque<Range> requests_;
    std::optional<VoThread> loader_;
};

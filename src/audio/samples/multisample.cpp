/*
 * Reads the index of a library of recorded notes into tracks, records and velocity layers, and
 * loads the sounds in two stages. The constructor preloads the start of each layer's first record,
 * and only then starts the loader thread. Later requests reach that thread through a queue, but a
 * caller can also load a record directly. Both ways end in the private `LoadSample`, which
 * publishes complete sounds through an atomic flag. One mutex serializes the loading and another
 * one protects the queue.
 */
#include "audio/samples/multisample.h"

#include "audio/files/pcm.h"
#include "audio/files/sample_limits.h"
#include "core/error/exception.h"
#include "core/rounding.h"

#include <algorithm>
#include <limits>
#include <utility>

namespace {

/// The length of the preloaded sound, and the time at which it starts to fade out.
constexpr double kPreloadedSeconds = 2.5, kPreloadFadeOutStartSeconds = 2.4;
/// The highest valid ratio between the size of the decoded records and the size of the file. Files above this
/// ratio are damaged, because real recordings can't be compressed that much.
constexpr std::int64_t kMaxCompressionRatio = 100;
/// The time at which a record starts to fade out if it was shortened to the maximal length. If the middle of
/// the shortened record is earlier, the fade-out starts there.
constexpr double kLatestFadeOutStartSeconds = 4;

[[noreturn]] void ThrowInvalidField() {
    VoThrowInvalidFile("Multisample contains invalid fields.");
}

// The value is compared as a 64-bit number before it is narrowed, so 4294967297 is rejected and
// doesn't wrap around to 1.
int ReadInteger(const VoXMLItem& element, const VoString& name, int minimum,
                int maximum = std::numeric_limits<int>::max()) {
    const std::int64_t value = element.GetRequiredAttribute(name).ToInteger64();
    if (value < minimum || value > maximum)
        ThrowInvalidField();
    return static_cast<int>(value);
}

} // namespace

VoMultiSample::VoMultiSample(std::unique_ptr<VoStream> file, double maximalLength) {
    const std::int64_t fileSize = file->GetSize();
    library_.Open(std::move(file));
    ReadIndex(library_.GetIndex(), maximalLength);
    // The index of a file with 1,000,000 bytes may declare at most 25,000,000 samples. This is
    // checked before any buffer is allocated from these lengths.
    if (CountSamples() > fileSize * kMaxCompressionRatio / std::int64_t{sizeof(float)})
        ThrowInvalidField();
    for (const VelocityLayer& layer : velocityLayers_)
        LoadSample(records_[layer.firstRecord], VoTruncate<int>(kPreloadedSeconds * sampleRate_));
    // The thread starts last, because it uses the records, which `ReadIndex` fills without a lock.
    loader_.emplace([this](VoThread& thread) { return Run(thread); });
    loader_->Start();
}

void VoMultiSample::ReadIndex(const VoXMLItem& index, double maximalLength) {
    sampleRate_ = ReadInteger(index, "samplerate", 1, kVoMaxSampleRate);
    maximalFrames_ = VoTruncate<int>(maximalLength * sampleRate_);

    VoXMLItemIterator<const VoXMLItem> tracks(index, "track");
    while (const VoXMLItem* track = tracks.Next())
        tracks_.push_back({track->GetRequiredAttribute("name"),
                           track->GetRequiredAttribute("volume").ToDouble(),
                           track->GetRequiredAttribute("pan").ToDouble()});
    if (tracks_.size() > kMaxTracks)
        ThrowInvalidField();

    std::int64_t groupNumber = 0;
    VoXMLItemIterator<const VoXMLItem> records(index, "sample");
    while (const VoXMLItem* record = records.Next()) {
        const int number = static_cast<int>(records_.size());
        const std::int64_t previousGroup =
            std::exchange(groupNumber, record->GetRequiredAttribute("group").ToInteger64());
        // Only neighboring records with the same group number share a layer: the groups 1, 1, 2
        // give one layer with the records 0 to 1 and one with record 2. The first record starts a
        // layer even if its group is 0.
        if (velocityLayers_.empty() || groupNumber != previousGroup)
            velocityLayers_.push_back({0, number, number});
        velocityLayers_.back().lastRecord = number;
        length_ = std::max(length_, ReadInteger(*record, "length", 0));
        displayedTrack_ = ReadInteger(*record, "maxrmsindex", 0, static_cast<int>(tracks_.size()) - 1);
        // The record is built in place, because its atomic member can't be copied or moved.
        ReadRecord(*record, records_.emplace_back());
    }
    if (records_.empty())
        VoThrow("Empty multisample.");
    length_ = std::min(length_, maximalFrames_);

    // The level is copied first, because the loop also divides the last record. Levels of 0.1, 0.2
    // and 0.4 become 0.25, 0.5 and 1. If the last level is 0, all levels stay as they are.
    if (const double loudest = records_.back().rms_; loudest != 0)
        for (VoMultiSampleRecord& record : records_)
            record.rms_ /= loudest;
    for (VelocityLayer& layer : velocityLayers_)
        layer.rms = records_[layer.lastRecord].rms_;
}

void VoMultiSample::ReadRecord(const VoXMLItem& element, VoMultiSampleRecord& record) const {
    record.rms_ = element.GetRequiredAttribute("rms").ToDouble();
    record.preloadedSounds_.resize(tracks_.size());
    VoXMLItemIterator<const VoXMLItem> files(element, "file");
    while (const VoXMLItem* file = files.Next()) {
        const int bits = ReadInteger(*file, "bps", 8, 32);
        if (bits % 8 != 0)
            ThrowInvalidField();
        // The files must be in the same order as the tracks, because `LoadSample` pairs them by
        // index.
        record.files_.push_back(
            {file, ReadInteger(*file, "channels", 1, kVoMaxChannels), ReadInteger(*file, "length", 0), bits});
    }
}

std::int64_t VoMultiSample::CountSamples() const {
    std::int64_t count = 0;
    for (const VoMultiSampleRecord& record : records_)
        for (const VoMultiSampleRecord::TrackFile& file : record.files_)
            count += std::int64_t{file.length} * file.channelCount;
    return count;
}

int VoMultiSample::GetPreloadFadeOutStart() const {
    return VoTruncate<int>(kPreloadFadeOutStartSeconds * sampleRate_);
}

void VoMultiSample::LoadSample(int record) {
    LoadSample(records_.at(static_cast<std::size_t>(record)), std::numeric_limits<int>::max());
}

void VoMultiSample::LoadSample(VoMultiSampleRecord& record, int maxFrames) {
    const std::scoped_lock guard(fileMutex_);
    // Checked under the lock, so a thread that has waited while another one loaded this record
    // doesn't read it again.
    if (record.IsLoaded())
        return;
    if (record.files_.size() < tracks_.size())
        VoThrow("Sample is not available.");
    bool isComplete = true;
    std::vector<VoSampleBuffer> sounds;
    for (std::size_t track = 0; track < tracks_.size(); ++track) {
        // The finished tracks are still in a local vector, so a stop leaves the record unchanged.
        if (loader_ && loader_->IsStopRequested())
            return; // the multisample isn't used any more
        const VoMultiSampleRecord::TrackFile& file = record.files_[track];
        const int length = std::min(file.length, maximalFrames_);
        // At 44100 Hz, a preload has at most 110250 frames, which are 441000 bytes in 16-bit
        // stereo. A record that isn't longer is already complete after the preload and goes to
        // `sounds_`.
        const int frames = std::min(length, maxFrames);
        const std::int64_t size = std::int64_t{frames} * file.channelCount * (file.bitDepth / 8);
        VoSampleBuffer sound = VoReadPCM(*library_.OpenEntry(*file.element), size,
                                         {file.channelCount, file.bitDepth, true}, "Could not load samples.");
        sound.SetSampleRate(sampleRate_);
        // With a limit of 10 seconds, the fade-out starts after 4 seconds. With a limit of 6
        // seconds, it starts after 3.
        if (length < file.length)
            sound.Fade(std::min(length / 2, VoTruncate<int>(kLatestFadeOutStartSeconds * sampleRate_)), 1,
                       length, 0);
        if (frames < length) {
            sound.Fade(GetPreloadFadeOutStart(), 1, frames, 0);
            isComplete = false;
        }
        sounds.push_back(std::move(sound));
    }
    (isComplete ? record.sounds_ : record.preloadedSounds_) = std::move(sounds);
    // The flag must be set after the sounds are stored. The release order makes them visible to a
    // thread that reads true in `IsLoaded`.
    record.isLoaded_.store(isComplete, std::memory_order_release);
}

const VoSampleBuffer& VoMultiSample::LoadSoundForDisplay() {
    LoadSample(static_cast<int>(records_.size()) - 1);
    return records_.back().GetSound(displayedTrack_);
}

void VoMultiSample::ReportLoadingFailure() noexcept {
    if (!isFailureReported_.exchange(true))
        VoReportFailure("VoMultiSample");
}

void VoMultiSample::RequestLoad(int first, int last) {
    const std::scoped_lock guard(requestMutex_);
    const Range range{first, last};
    // Only an identical range that is still waiting is dropped. `Run` removes a range before
    // loading it, so the same range can be queued again in the meantime, but its loaded records
    // are then skipped.
    if (std::ranges::find(requests_, range) != requests_.end())
        return;
    requests_.push_back(range);
    requestAdded_.notify_one();
}

bool VoMultiSample::StopLoading(std::uint32_t timeout) {
    {
        const std::scoped_lock guard(requestMutex_);
        // The stop is requested under the lock, so it can't fall between the loader's check and
        // its sleep, where the notification would be lost.
        if (loader_)
            loader_->RequestStop();
        requestAdded_.notify_one();
    }
    // Waits without the lock, because the loader needs it to wake up. After a timeout, the thread
    // object is kept, so the caller can try again.
    if (loader_ && !loader_->Wait(timeout))
        return false;
    loader_.reset();
    return true;
}

std::uint32_t VoMultiSample::Run(const VoThread& thread) {
    std::unique_lock guard(requestMutex_);
    for (;;) {
        requestAdded_.wait(guard, [&] { return thread.IsStopRequested() || !requests_.empty(); });
        if (thread.IsStopRequested())
            return 0;
        const Range range = requests_.front();
        requests_.pop_front();
        // Files are read without this lock, so `RequestLoad` doesn't have to wait for them.
        guard.unlock();
        for (int record = range.first; record <= range.last && !thread.IsStopRequested(); ++record)
            try {
                LoadSample(record);
            } catch (...) {
                ReportLoadingFailure(); // continues, because the other records may be valid
            }
        guard.lock();
    }
}

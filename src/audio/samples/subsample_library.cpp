/*
 * Reads a library of stored spectra and adds them to a spectrum that is being mixed. The
 * constructor reads and checks only the headers and record tables, and remembers where the data
 * starts. `LoadRecord` reads the data of a record when it is first needed and keeps it in memory.
 * `MixInto` works on this data, so a record has to be loaded before it can be heard.
 */
#include "audio/samples/subsample_library.h"

#include "audio/dsp/channels.h"
#include "audio/dsp/vector_ops.h"
#include "audio/files/sample_limits.h"
#include "core/error/exception.h"

#include <algorithm>

namespace {

/// The fields of a record as they are stored in the file. The 64-bit offset is divided into two fields,
/// because it isn't aligned.
struct RecordFields {
    std::int32_t spectrumCount;
    std::int32_t length;
    std::int32_t channelCount;
    std::uint32_t offsetLow;
    std::int32_t offsetHigh;
    std::int32_t reserved[2];
};
// The table is read directly into an array of this struct, so its size must match the stored one.
// A 64-bit field after three 32-bit ones would be padded, and the struct would grow to 32 bytes.
static_assert(sizeof(RecordFields) == 28);

void ThrowIfInvalid(bool isValid, const VoString& message) {
    if (!isValid)
        VoThrowInvalidFile(message);
}

/// The maximal length of a record, and the maximal total length of all channels of a mixed sound.
constexpr int kMaxMinutes = 10;

constexpr char kInvalidFields[] = "Subsample library contains invalid fields.";
constexpr char kInvalidData[] = "Subsample library contains invalid data.";

} // namespace

void VoSubSampleRecord::MixInto(float* spectrum, int spectrumIndex, int channel, std::int64_t offset,
                                float gain) const {
    // Cuts off the part of the band that an offset moves out of the spectrum. With an offset of
    // -10, the first 10 values are skipped and value 10 goes to the start of the spectrum.
    const std::int64_t first = std::max<std::int64_t>(0, -offset);
    const std::int64_t last = std::min<std::int64_t>(width_, kSpectrumSize - offset);
    // After its last spectrum, a record adds nothing, so shorter records can be mixed with longer
    // ones.
    if (first >= last || spectrumIndex >= spectrumCount_ || data_.empty())
        return;
    // The data contains all spectra of the first channel, then those of the next. With 2 channels
    // and 100 spectra, spectrum 5 of channel 1 is row 105. Channel 3 would use the same row.
    const std::int64_t row = std::int64_t{channel % channelCount_} * spectrumCount_ + spectrumIndex;
    VoVectorScaleAdd(spectrum + offset + first, data_.data() + row * width_ + first,
                     static_cast<int>(last - first), gain);
}

VoSubSampleLibrary::VoSubSampleLibrary(std::unique_ptr<VoStream> file) : file_(std::move(file)) {
    sampleRate_ = file_->ReadNumber<std::int32_t>();
    ThrowIfInvalid(sampleRate_ >= 22050 && sampleRate_ <= 192000, kInvalidFields);
    std::array<std::byte, 72> unused;
    file_->ReadExactly(unused);
    for (Group& group : groups_)
        ReadGroup(group);
    // The data follows the last record table, and the offsets of the records count from here.
    dataStart_ = file_->GetPosition();

    std::int64_t length = 0, channelCount = 1;
    for (const Group& group : groups_)
        for (const VoSubSampleRecord& record : group.records) {
            length = std::max<std::int64_t>(length, record.length_);
            channelCount = std::max<std::int64_t>(channelCount, record.channelCount_);
        }
    // The longest record and the one with the most channels may be different, but a mix can
    // contain both. At 48000 Hz, the limit is 28,800,000, which is 10 minutes in mono or 5 in
    // stereo.
    ThrowIfInvalid(length * channelCount <= std::int64_t{kMaxMinutes} * 60 * sampleRate_, kInvalidData);
}

void VoSubSampleLibrary::ReadGroup(Group& group) {
    std::array<std::int32_t, 5> header; // the last two values are unused
    file_->ReadExactly(std::as_writable_bytes(std::span(header)));
    const auto [offset, width, count, unused1, unused2] = header;
    // The count is checked before it determines the size of the record table.
    ThrowIfInvalid(width >= 1 && width <= VoSubSampleRecord::kSpectrumSize && offset >= 0 &&
                       offset < VoSubSampleRecord::kSpectrumSize && count >= 0 && count <= 10000,
                   kInvalidFields);
    group.offset = offset;
    group.width = width;

    std::vector<RecordFields> records(static_cast<std::size_t>(count));
    file_->ReadExactly(std::as_writable_bytes(std::span(records)));
    for (const RecordFields& fields : records) {
        ThrowIfInvalid(fields.length <= kMaxMinutes * 60 * sampleRate_ && fields.spectrumCount >= 0 &&
                           fields.channelCount >= 1 && fields.channelCount <= kVoMaxChannels &&
                           fields.offsetHigh >= 0,
                       kInvalidData);
        VoSubSampleRecord& record = group.records.emplace_back();
        record.spectrumCount_ = fields.spectrumCount;
        // Limits the length to that of the stored spectra, whose sounds overlap by half, and one silent
        // spectrum. The sound of the last stored spectrum fades out into this silence.
        const std::int64_t maxLength = fields.spectrumCount == 0 ? 0
                                                                 : (std::int64_t{fields.spectrumCount} + 2) *
                                                                       (VoSubSampleRecord::kSpectrumSize / 2);
        // Three spectra allow at most 5 / 2 = 2.5 times the spectrum size. A negative length
        // becomes 0.
        record.length_ = static_cast<int>(std::clamp<std::int64_t>(fields.length, 0, maxLength));
        record.channelCount_ = fields.channelCount;
        record.width_ = width;
        // The low half is unsigned, so its top bit can't spread into the high half. High 1 and low
        // 16 give 4294967312.
        record.offset_ = std::int64_t{fields.offsetHigh} << 32 | fields.offsetLow;
    }
}

const VoSubSampleRecord& VoSubSampleLibrary::LoadRecord(int group, int index) {
    std::vector<VoSubSampleRecord>& records = groups_.at(static_cast<std::size_t>(group)).records;
    if (index < 0 || index >= std::ssize(records))
        VoThrow(VoTranslate("Invalid subsample index."));
    VoSubSampleRecord& record = records[index];
    const std::int64_t count = std::int64_t{record.channelCount_} * record.spectrumCount_ * record.width_;

    // The lock keeps `Seek` and `ReadExactly` together, because all records share the position of
    // one file. It also prevents two threads from filling the same record.
    const std::scoped_lock guard(mutex_);
    if (std::ssize(record.data_) == count)
        return record;
    // Checked before the allocation, so a wrong count can't request more memory than the rest of
    // the file would fill. Subtracting the offset and dividing the available size avoid overflows
    // that adding and multiplying could cause.
    const std::int64_t available = file_->GetSize() - dataStart_ - record.offset_;
    ThrowIfInvalid(available >= 0 && count <= available / std::int64_t{sizeof(float)}, kInvalidData);
    std::vector<float> data(static_cast<std::size_t>(count));
    file_->Seek(dataStart_ + record.offset_);
    file_->ReadExactly(std::as_writable_bytes(std::span(data)));
    // The highest value in the spectrum of a valid sound.
    constexpr float kMaxValue = kVoMaxSampleLevel * VoSubSampleRecord::kSpectrumSize;
    for (float& value : data)
        value = VoSanitizeSample(value, kMaxValue);
    // Stored only after everything has been read. If reading fails, the record stays empty, and
    // the next call tries again.
    record.data_ = std::move(data);
    return record;
}

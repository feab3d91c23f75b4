#include "audio/samples/subsample_library.h"

#include "audio/dsp/channels.h"
#include "audio/dsp/vector_ops.h"
#include "audio/files/limits.h"
#include "core/error/exception.h"

#include <algorithm>

namespace {

/// As it lies in the file, which doesn't align its 64-bit offset.
struct RecordFields {
    std::int32_t spectrumCount;
    std::int32_t length;
    std::int32_t channelCount;
    std::uint32_t offsetLow;
    std::int32_t offsetHigh;
    std::int32_t reserved[2];
};
static_assert(sizeof(RecordFields) == 28);

void Check(bool isValid, const VoString& message) {
    if (!isValid)
        VoThrowInvalidFile(message);
}

/// Of a record, and of the largest sound that a library can make, all channels together.
constexpr int kLongestMinutes = 10;

constexpr char kInvalidFields[] = "Subsample library contains invalid fields.";
constexpr char kInvalidData[] = "Subsample library contains invalid data.";

} // namespace

void VoSubSampleRecord::MixInto(float* whole, int index, int channel, std::int64_t column, float gain) const {
    const std::int64_t first = std::max<std::int64_t>(0, -column);
    const std::int64_t last = std::min<std::int64_t>(width_, kSpectrumSize - column);
    if (first >= last || index >= spectrumCount_ || data_.empty())
        return;
    const std::int64_t row = std::int64_t{channel % channelCount_} * spectrumCount_ + index;
    VoVectorScaleAdd(whole + column + first, data_.data() + row * width_ + first,
                     static_cast<int>(last - first), gain);
}

VoSubSampleLibrary::VoSubSampleLibrary(std::unique_ptr<VoStream> file) : file_(std::move(file)) {
    sampleRate_ = file_->ReadNumber<std::int32_t>();
    Check(sampleRate_ >= 22050 && sampleRate_ <= 192000, kInvalidFields);
    std::array<std::byte, 72> unused;
    file_->ReadExactly(unused);
    for (Group& group : groups_)
        ReadGroup(group);
    dataStart_ = file_->GetPosition();

    std::int64_t length = 0, channelCount = 1;
    for (const Group& group : groups_)
        for (const VoSubSampleRecord& record : group.records) {
            length = std::max<std::int64_t>(length, record.length_);
            channelCount = std::max<std::int64_t>(channelCount, record.channelCount_);
        }
    Check(length * channelCount <= std::int64_t{kLongestMinutes} * 60 * sampleRate_, kInvalidData);
}

void VoSubSampleLibrary::ReadGroup(Group& group) {
    std::array<std::int32_t, 5> header; // the last two are unused
    file_->ReadExactly(std::as_writable_bytes(std::span(header)));
    const auto [column, width, count, unused1, unused2] = header;
    Check(width >= 1 && width <= VoSubSampleRecord::kSpectrumSize && column >= 0 &&
              column < VoSubSampleRecord::kSpectrumSize && count >= 0 && count <= 10000,
          kInvalidFields);
    group.column = column;
    group.width = width;

    std::vector<RecordFields> records(static_cast<std::size_t>(count));
    file_->ReadExactly(std::as_writable_bytes(std::span(records)));
    for (const RecordFields& fields : records) {
        Check(fields.length <= kLongestMinutes * 60 * sampleRate_ && fields.spectrumCount >= 0 &&
                  fields.channelCount >= 1 && fields.channelCount <= kVoMaxChannels && fields.offsetHigh >= 0,
              kInvalidData);
        VoSubSampleRecord& record = group.records.emplace_back();
        record.spectrumCount_ = fields.spectrumCount;
        // Each spectrum begins in the middle of the one before, and so does the silence behind the last.
        const std::int64_t heard = fields.spectrumCount == 0 ? 0
                                                             : (std::int64_t{fields.spectrumCount} + 2) *
                                                                   (VoSubSampleRecord::kSpectrumSize / 2);
        record.length_ = static_cast<int>(std::clamp<std::int64_t>(fields.length, 0, heard));
        record.channelCount_ = fields.channelCount;
        record.width_ = width;
        record.offset_ = std::int64_t{fields.offsetHigh} << 32 | fields.offsetLow;
    }
}

const VoSubSampleRecord& VoSubSampleLibrary::LoadRecord(int group, int index) {
    std::vector<VoSubSampleRecord>& records = groups_.at(static_cast<std::size_t>(group)).records;
    if (index < 0 || index >= std::ssize(records))
        VoThrow(VoTranslate("Invalid subsample index."));
    VoSubSampleRecord& record = records[index];
    const std::int64_t count = std::int64_t{record.channelCount_} * record.spectrumCount_ * record.width_;

    const std::scoped_lock guard(mutex_);
    if (std::ssize(record.data_) == count)
        return record;
    const std::int64_t rest = file_->GetSize() - dataStart_ - record.offset_;
    Check(rest >= 0 && count <= rest / std::int64_t{sizeof(float)}, kInvalidData);
    std::vector<float> data(static_cast<std::size_t>(count));
    file_->Seek(dataStart_ + record.offset_);
    file_->ReadExactly(std::as_writable_bytes(std::span(data)));
    constexpr float kLoudest = kVoLoudestSample * VoSubSampleRecord::kSpectrumSize; // that add up to a value
    for (float& value : data)
        value = VoLimitSample(value, kLoudest);
    record.data_ = std::move(data);
    return record;
}

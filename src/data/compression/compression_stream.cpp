#include "data/compression/compression_stream.h"

#include "core/error/exception.h"

#include <algorithm>
#include <bzlib.h>
#include <zlib.h>

namespace {

enum class Progress { kGoingOn, kEnd, kFailed };

/// What both codecs have in common. The fields of the libraries' records have the same names.
template <class Record>
struct CodecState {
    Record record{};
    bool isPacking = false;

    void SetInput(std::span<const std::byte> bytes) {
        record.next_in = reinterpret_cast<decltype(record.next_in)>(const_cast<std::byte*>(bytes.data()));
        record.avail_in = static_cast<unsigned>(bytes.size());
    }
    void SetOutput(std::span<std::byte> bytes) {
        record.next_out = reinterpret_cast<decltype(record.next_out)>(bytes.data());
        record.avail_out = static_cast<unsigned>(bytes.size());
    }
};

/// The libraries count in 32 bits.
template <class Byte>
std::span<Byte> LimitToRecord(std::span<Byte> bytes) {
    return bytes.first(std::min<std::size_t>(bytes.size(), 1 << 30));
}

} // namespace

struct VoZLibCodec : CodecState<z_stream> {
    static constexpr char kNotFinished[] = "ZLIB stream has not been terminated.";

    ~VoZLibCodec() { isPacking ? deflateEnd(&record) : inflateEnd(&record); }

    bool Start(VoPacking packing, int level) {
        isPacking = packing == VoPacking::kPack;
        return (isPacking ? deflateInit(&record, level) : inflateInit(&record)) == Z_OK;
    }
    Progress Pack(bool isFinishing) { return Judge(deflate(&record, isFinishing ? Z_FINISH : Z_NO_FLUSH)); }
    Progress Unpack() { return Judge(inflate(&record, Z_SYNC_FLUSH)); }

    static Progress Judge(int result) {
        // A buffer error only says that there was nothing to do yet.
        return result == Z_OK || result == Z_BUF_ERROR ? Progress::kGoingOn
               : result == Z_STREAM_END                ? Progress::kEnd
                                                       : Progress::kFailed;
    }
};

struct VoBZIPCodec : CodecState<bz_stream> {
    static constexpr char kNotFinished[] = "BZIP2 stream has not been terminated.";

    ~VoBZIPCodec() { isPacking ? BZ2_bzCompressEnd(&record) : BZ2_bzDecompressEnd(&record); }

    bool Start(VoPacking packing, int level) {
        constexpr int kWorkFactor = 30;
        isPacking = packing == VoPacking::kPack;
        return (isPacking ? BZ2_bzCompressInit(&record, level, 0, kWorkFactor)
                          : BZ2_bzDecompressInit(&record, 0, 0)) == BZ_OK;
    }
    Progress Pack(bool isFinishing) {
        return Judge(BZ2_bzCompress(&record, isFinishing ? BZ_FINISH : BZ_RUN));
    }
    Progress Unpack() { return Judge(BZ2_bzDecompress(&record)); }

    static Progress Judge(int result) {
        return result < 0 ? Progress::kFailed : result == BZ_STREAM_END ? Progress::kEnd : Progress::kGoingOn;
    }
};

template <class Codec>
VoCompressionStream<Codec>::VoCompressionStream() = default;

template <class Codec>
VoCompressionStream<Codec>::VoCompressionStream(VoStream& target, VoPacking packing, int level) {
    Open(target, packing, level);
}

template <class Codec>
VoCompressionStream<Codec>::~VoCompressionStream() = default;

template <class Codec>
void VoCompressionStream<Codec>::Open(VoStream& target, VoPacking packing, int level) {
    Close();
    auto codec = std::make_unique<Codec>();
    if (!codec->Start(packing, std::clamp((level - 1) / 10, 0, 9)))
        VoThrow(VoTranslate(packing == VoPacking::kPack ? VoString("Could not initialize deflating.")
                                                        : VoString("Could not initialize inflating.")),
                kVoCannotOpen);
    codec_ = std::move(codec);
    target_ = &target;
    position_ = 0;
    isAtEnd_ = false;
}

template <class Codec>
void VoCompressionStream<Codec>::Close() {
    if (codec_ && codec_->isPacking)
        VoThrow(Codec::kNotFinished, kVoBadData);
    codec_.reset();
    target_ = nullptr;
}

template <class Codec>
Codec& VoCompressionStream<Codec>::GetCodec() {
    if (!codec_)
        VoThrow(VoTranslate("Compression stream is not initialized."), kVoNotOpen);
    return *codec_;
}

template <class Codec>
bool VoCompressionStream<Codec>::WriteBlock(Codec& codec, bool isFinishing) {
    codec.SetOutput(buffer_);
    const Progress progress = codec.Pack(isFinishing);
    if (progress == Progress::kFailed)
        VoThrow("Data could not be compressed.", isFinishing ? kVoGeneralFailure : kVoBadData);
    target_->Write(std::span(buffer_).first(buffer_.size() - codec.record.avail_out));
    return progress == Progress::kEnd;
}

template <class Codec>
void VoCompressionStream<Codec>::Write(std::span<const std::byte> bytes) {
    Codec& codec = GetCodec();
    if (!codec.isPacking)
        VoStream::Write(bytes);
    while (!bytes.empty()) {
        const auto part = LimitToRecord(bytes);
        codec.SetInput(part);
        while (codec.record.avail_in > 0)
            WriteBlock(codec, false);
        position_ += static_cast<std::int64_t>(part.size());
        bytes = bytes.subspan(part.size());
    }
}

template <class Codec>
void VoCompressionStream<Codec>::Finish() {
    Codec& codec = GetCodec();
    if (!codec.isPacking)
        VoThrowNotImplemented("finish stream");
    codec.SetInput({});
    while (!WriteBlock(codec, true)) {
    }
    codec_.reset();
}

template <class Codec>
std::size_t VoCompressionStream<Codec>::Read(std::span<std::byte> buffer) {
    Codec& codec = GetCodec();
    if (codec.isPacking)
        return VoStream::Read(buffer);
    std::size_t filled = 0;
    while (filled < buffer.size() && !isAtEnd_) {
        if (codec.record.avail_in == 0)
            codec.SetInput(std::span(buffer_).first(target_->Read(buffer_)));
        const bool hasInput = codec.record.avail_in > 0;
        const auto room = LimitToRecord(buffer.subspan(filled));
        codec.SetOutput(room);
        const Progress progress = codec.Unpack();
        const std::size_t count = room.size() - codec.record.avail_out;
        const bool isCut = !hasInput && count == 0 && progress == Progress::kGoingOn;
        if (progress == Progress::kFailed || isCut)
            VoThrow(VoTranslate("Source compressed stream has invalid content."), kVoBadData);
        isAtEnd_ = progress == Progress::kEnd;
        filled += count;
    }
    position_ += static_cast<std::int64_t>(filled);
    return filled;
}

template <class Codec>
void VoCompressionStream<Codec>::Flush() {
    if (!target_)
        GetCodec();
    target_->Flush();
}

template class VoCompressionStream<VoZLibCodec>;
template class VoCompressionStream<VoBZIPCodec>;

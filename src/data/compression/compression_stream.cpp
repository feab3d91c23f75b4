/*
 * Compresses or decompresses a stream piece by piece through zlib or bzip2. Two codec structs give
 * both libraries the same interface and the same three status values, and the stream template
 * drives either of them. When compressing, `Write` and `Finish` send the codec's output through
 * `buffer_` to the target. When decompressing, `Read` fills `buffer_` from the target and lets the
 * codec write straight into the caller's memory. The presence of `codec_` decides whether the
 * stream is open, and its `isCompressing` decides which calls are accepted.
 */
#include "data/compression/compression_stream.h"

#include "core/error/exception.h"

#include <algorithm>
#include <bzlib.h>
#include <zlib.h>

namespace {

enum class CodecStatus { kInProgress, kFinished, kFailed };

/// The common part of the codecs for zlib and bzip2. It works for both, because `z_stream` and `bz_stream`
/// have members with the same names.
template <class LibraryStream>
struct CodecBase {
    // Starts zeroed, because both libraries take their default allocators from null members, and
    // the end functions free nothing while the state is null. After initialization, the library's
    // state points back to this struct, so a codec must not be moved in memory.
    LibraryStream stream{};
    bool isCompressing = false;

    void SetInput(std::span<const std::byte> bytes) {
        // The libraries declare the input pointer as non-const but only read through it.
        // `decltype` picks the pointer type of each library.
        stream.next_in = reinterpret_cast<decltype(stream.next_in)>(const_cast<std::byte*>(bytes.data()));
        stream.avail_in = static_cast<unsigned>(bytes.size());
    }
    void SetOutput(std::span<std::byte> bytes) {
        stream.next_out = reinterpret_cast<decltype(stream.next_out)>(bytes.data());
        stream.avail_out = static_cast<unsigned>(bytes.size());
    }
};

/// Returns at most the first gigabyte, because zlib and bzip2 count bytes in 32 bits.
template <class Byte>
std::span<Byte> LimitSize(std::span<Byte> bytes) {
    // A span of 3 GiB is therefore handled in three rounds by the callers' loops.
    return bytes.first(std::min<std::size_t>(bytes.size(), 1 << 30));
}

} // namespace

struct VoZLibCodec : CodecBase<z_stream> {
    static constexpr char kNotFinishedMessage[] = "ZLIB stream has not been terminated.";

    ~VoZLibCodec() { isCompressing ? deflateEnd(&stream) : inflateEnd(&stream); }

    bool Initialize(VoCompressionMode mode, int level) {
        isCompressing = mode == VoCompressionMode::kCompress;
        return (isCompressing ? deflateInit(&stream, level) : inflateInit(&stream)) == Z_OK;
    }
    CodecStatus Compress(bool isFinishing) {
        return ToStatus(deflate(&stream, isFinishing ? Z_FINISH : Z_NO_FLUSH));
    }
    CodecStatus Decompress() { return ToStatus(inflate(&stream, Z_SYNC_FLUSH)); }

    // A stream that needs a preset dictionary also counts as failed, because `Z_NEED_DICT` is none
    // of the accepted results.
    static CodecStatus ToStatus(int result) {
        // `Z_BUF_ERROR` isn't a failure: zlib only needs more input or more space for output.
        return result == Z_OK || result == Z_BUF_ERROR ? CodecStatus::kInProgress
               : result == Z_STREAM_END                ? CodecStatus::kFinished
                                                       : CodecStatus::kFailed;
    }
};

struct VoBZIPCodec : CodecBase<bz_stream> {
    static constexpr char kNotFinishedMessage[] = "BZIP2 stream has not been terminated.";

    ~VoBZIPCodec() { isCompressing ? BZ2_bzCompressEnd(&stream) : BZ2_bzDecompressEnd(&stream); }

    bool Initialize(VoCompressionMode mode, int level) {
        constexpr int kWorkFactor = 30;
        isCompressing = mode == VoCompressionMode::kCompress;
        return (isCompressing ? BZ2_bzCompressInit(&stream, level, 0, kWorkFactor)
                              : BZ2_bzDecompressInit(&stream, 0, 0)) == BZ_OK;
    }
    CodecStatus Compress(bool isFinishing) {
        return ToStatus(BZ2_bzCompress(&stream, isFinishing ? BZ_FINISH : BZ_RUN));
    }
    CodecStatus Decompress() { return ToStatus(BZ2_bzDecompress(&stream)); }

    // bzip2 reports errors as negative numbers and has several positive codes for progress, so the
    // sign is enough to tell them apart.
    static CodecStatus ToStatus(int result) {
        return result < 0                ? CodecStatus::kFailed
               : result == BZ_STREAM_END ? CodecStatus::kFinished
                                         : CodecStatus::kInProgress;
    }
};

template <class Codec>
VoCompressionStream<Codec>::VoCompressionStream() = default;

template <class Codec>
VoCompressionStream<Codec>::VoCompressionStream(VoStream& target, VoCompressionMode mode, int level) {
    Open(target, mode, level);
}

// Defined here, where the codecs are complete types, because `codec_` must be able to delete them.
// It doesn't call `Close`, so destroying an unfinished compression throws nothing and leaves the
// target's data incomplete.
template <class Codec>
VoCompressionStream<Codec>::~VoCompressionStream() = default;

template <class Codec>
void VoCompressionStream<Codec>::Open(VoStream& target, VoCompressionMode mode, int level) {
    // Throws if a compression is still unfinished, and the old stream then stays open.
    Close();
    auto codec = std::make_unique<Codec>();
    // Maps 1 to 100 onto the libraries' levels: 100 gives 99 / 10 = 9, 11 gives 1, and 10 gives 0.
    if (!codec->Initialize(mode, std::clamp((level - 1) / 10, 0, 9)))
        VoThrow(VoTranslate(mode == VoCompressionMode::kCompress
                                ? VoString("Could not initialize deflating.")
                                : VoString("Could not initialize inflating.")),
                kVoCannotOpen);
    // The codec is stored only after it was initialized, so a failure leaves the stream closed.
    codec_ = std::move(codec);
    target_ = &target;
    position_ = 0;
    isAtEnd_ = false;
}

template <class Codec>
void VoCompressionStream<Codec>::Close() {
    if (codec_ && codec_->isCompressing)
        VoThrow(Codec::kNotFinishedMessage, kVoBadData);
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
bool VoCompressionStream<Codec>::WriteCompressedBytes(Codec& codec, bool isFinishing) {
    codec.SetOutput(buffer_);
    const CodecStatus status = codec.Compress(isFinishing);
    if (status == CodecStatus::kFailed)
        VoThrow("Data could not be compressed.", isFinishing ? kVoGeneralFailure : kVoBadData);
    // `avail_out` is the unused space: if 1000 of the 4096 bytes are left, 3096 are written.
    target_->Write(std::span(buffer_).first(buffer_.size() - codec.stream.avail_out));
    return status == CodecStatus::kFinished;
}

template <class Codec>
void VoCompressionStream<Codec>::Write(std::span<const std::byte> bytes) {
    Codec& codec = GetCodec();
    if (!codec.isCompressing)
        VoStream::Write(bytes);
    while (!bytes.empty()) {
        const auto input = LimitSize(bytes);
        codec.SetInput(input);
        // Each call may stop early because `buffer_` is full. When the input is used up, the codec
        // may still hold back output, which comes with later calls or `Finish`.
        while (codec.stream.avail_in > 0)
            WriteCompressedBytes(codec, false);
        position_ += static_cast<std::int64_t>(input.size());
        bytes = bytes.subspan(input.size());
    }
}

template <class Codec>
void VoCompressionStream<Codec>::Finish() {
    Codec& codec = GetCodec();
    if (!codec.isCompressing)
        VoThrowNotImplemented("finish stream");
    codec.SetInput({});
    while (!WriteCompressedBytes(codec, true)) {
    }
    // Without a codec, `Close` no longer throws. `target_` stays set, so `Flush` still works.
    codec_.reset();
}

template <class Codec>
std::size_t VoCompressionStream<Codec>::Read(std::span<std::byte> buffer) {
    Codec& codec = GetCodec();
    if (codec.isCompressing)
        return VoStream::Read(buffer);
    std::size_t filled = 0;
    while (filled < buffer.size() && !isAtEnd_) {
        // Input that is left over from an earlier call stays in `buffer_` and must be used up
        // before the buffer is refilled.
        if (codec.stream.avail_in == 0)
            codec.SetInput(std::span(buffer_).first(target_->Read(buffer_)));
        // Taken before decompressing, because the codec changes `avail_in`.
        const bool hasInput = codec.stream.avail_in > 0;
        const auto output = LimitSize(buffer.subspan(filled));
        codec.SetOutput(output);
        const CodecStatus status = codec.Decompress();
        const std::size_t count = output.size() - codec.stream.avail_out;
        // Without new input, the codec may still deliver output that it held back. Only if that
        // stops before the end of the data is the source truncated, and the loop would otherwise
        // never end.
        const bool isTruncated = !hasInput && count == 0 && status == CodecStatus::kInProgress;
        if (status == CodecStatus::kFailed || isTruncated)
            VoThrow(VoTranslate("Source compressed stream has invalid content."), kVoBadData);
        isAtEnd_ = status == CodecStatus::kFinished;
        filled += count;
    }
    position_ += static_cast<std::int64_t>(filled);
    return filled;
}

template <class Codec>
void VoCompressionStream<Codec>::Flush() {
    // `codec_` is null too whenever `target_` is null, so this call throws the error for a stream
    // that isn't open.
    if (!target_)
        GetCodec();
    target_->Flush();
}

// The templates are defined only in this file, so other files can link only the codecs
// instantiated here.
template class VoCompressionStream<VoZLibCodec>;
template class VoCompressionStream<VoBZIPCodec>;

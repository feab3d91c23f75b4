#include "core/error/exception.h"
#include "core/stream/file_stream.h"
#include "core/stream/memory_stream.h"
#include "graphics/image_reader.h"

#include <png.h>

#include <exception>
#include <limits>

namespace {

/// Larger pictures are none that anybody wants to see here.
constexpr png_uint_32 kLargestExtent = 4096;
constexpr std::int64_t kLargestFile = 128 << 20;

/// No compression makes more bytes of one.
constexpr std::uint64_t kMaxDeflateRatio = 1032;

/// libpng over a stream. The library leaves by a long jump when it fails, so it is only called within `Run`.
class PngReader {
public:
    explicit PngReader(VoStream& stream) : stream_(stream) {
        png_ = png_create_read_struct(
            PNG_LIBPNG_VER_STRING, nullptr, [](png_structp png, png_const_charp) { png_longjmp(png, 1); },
            [](png_structp, png_const_charp) {});
        if (!png_)
            VoThrow("Could not initialize libpng.");
        info_ = png_create_info_struct(png_);
        if (!info_) {
            png_destroy_read_struct(&png_, nullptr, nullptr);
            VoThrow("Could not initialize libpng info structure.");
        }
        png_set_read_fn(png_, this, [](png_structp png, png_bytep bytes, std::size_t count) {
            if (!static_cast<PngReader*>(png_get_io_ptr(png))->Read({bytes, count}))
                png_error(png, "read error");
        });
    }
    ~PngReader() { png_destroy_read_struct(&png_, &info_, nullptr); }
    PngReader(const PngReader&) = delete;
    PngReader& operator=(const PngReader&) = delete;

    /// `steps` gets libpng's two structures. It makes no object that must be destroyed.
    template <class Steps>
    void Run(Steps steps) {
        if (TryToRun(steps) || bytesLeft_ < 0)
            return;
        if (streamFailure_)
            std::rethrow_exception(streamFailure_);
        VoThrow(VoTranslate("Error loading a PNG file."));
    }

    /// Behind the last row libpng unpacks whatever else there is, for minutes where a file is made for it. So
    /// `Run` ends well after so many further bytes.
    void EndAfter(std::size_t bytes) { bytesLeft_ = static_cast<std::int64_t>(bytes); }

private:
    template <class Steps>
    bool TryToRun(const Steps& steps) {
        if (setjmp(png_jmpbuf(png_)))
            return false;
        steps(png_, info_);
        return true;
    }

    /// Keeps what the stream raises: it can't pass through libpng.
    bool Read(std::span<std::uint8_t> buffer) noexcept {
        bytesLeft_ -= std::ssize(buffer);
        if (bytesLeft_ < 0)
            return false;
        try {
            return stream_.ReadUpTo(std::as_writable_bytes(buffer)) == buffer.size();
        } catch (...) {
            streamFailure_ = std::current_exception();
            return false;
        }
    }

    VoStream& stream_;
    png_structp png_ = nullptr;
    png_infop info_ = nullptr;
    std::exception_ptr streamFailure_;
    std::int64_t bytesLeft_ = std::numeric_limits<std::int64_t>::max();
};

struct PngHeader {
    png_uint_32 width = 0;
    png_uint_32 height = 0;
    int colorType = 0;
    int passes = 0;

    bool HasPalette() const { return colorType == PNG_COLOR_TYPE_PALETTE; }
    bool IsIndexed() const { return HasPalette() || colorType == PNG_COLOR_TYPE_GRAY; }
};

/// Reads up to the pixels and has libpng make them what a bitmap holds: a byte for an index, four for a
/// colour.
PngHeader ReadHeader(png_structp png, png_infop info, std::uint64_t bytesLeft) {
    PngHeader header;
    int depth = 0;
    png_set_user_limits(png, kLargestExtent, kLargestExtent);
    // What isn't needed for the pixels is passed over: libpng would make room for as much as it claims to hold.
    constexpr int kAllOthers = -1;
    png_set_keep_unknown_chunks(png, PNG_HANDLE_CHUNK_NEVER, nullptr, kAllOthers);
    png_read_info(png, info);
    png_get_IHDR(png, info, &header.width, &header.height, &depth, &header.colorType, nullptr, nullptr,
                 nullptr);
    if (png_get_rowbytes(png, info) * std::uint64_t{header.height} / kMaxDeflateRatio > bytesLeft)
        png_error(png, "larger than its data");

    if (depth == 16)
        png_set_scale_16(png);
    if (header.HasPalette()) {
        png_set_packing(png);
    } else if (header.IsIndexed()) {
        png_set_expand_gray_1_2_4_to_8(png);
    } else {
        png_set_gray_to_rgb(png);
        png_set_bgr(png);
        png_set_filler(png, 255, PNG_FILLER_AFTER);
    }
    header.passes = png_set_interlace_handling(png);
    png_read_update_info(png, info);
    return header;
}

using ColorTable = std::array<VoColor, VoBitmap::kColorTableSize>;

void ReadColors(png_structp png, png_infop info, const PngHeader& header, ColorTable& table) {
    if (header.HasPalette()) {
        png_colorp palette = nullptr;
        int count = 0;
        png_get_PLTE(png, info, &palette, &count);
        for (int i = 0; i < count; ++i)
            table[i] = VoColor(0xff000000U | palette[i].red << 16 | palette[i].green << 8 | palette[i].blue);
    } else {
        for (std::uint32_t grey = 0; grey < table.size(); ++grey)
            table[grey] = VoColor(0xff000000 | grey * 0x010101);
    }
}

} // namespace

VoBitmap VoReadPng(VoStream& stream) {
    const auto bytesLeft = static_cast<std::uint64_t>(stream.GetSize() - stream.GetPosition());
    PngReader reader(stream);
    PngHeader header;
    ColorTable table;
    reader.Run([&](png_structp png, png_infop info) {
        header = ReadHeader(png, info, bytesLeft);
        if (header.IsIndexed())
            ReadColors(png, info, header, table);
    });

    VoBitmap bitmap;
    const int width = static_cast<int>(header.width), height = static_cast<int>(header.height);
    if (header.IsIndexed())
        bitmap.ResizeIndexed(width, height, table);
    else
        bitmap.Resize(width, height, true);
    reader.Run([&](png_structp png, png_infop info) {
        for (int pass = 1; pass <= header.passes; ++pass)
            for (int y = 0; y < height; ++y) {
                if (pass == header.passes && y == height - 1)
                    reader.EndAfter(4 * png_get_rowbytes(png, info) + 16384);
                png_read_row(png,
                             header.IsIndexed() ? bitmap.GetIndexRow(y).data()
                                                : reinterpret_cast<png_bytep>(bitmap.GetRow(y).data()),
                             nullptr);
            }
    });
    return bitmap;
}

VoBitmap VoLoadPngFile(const VoString& path) {
    VoFileStream file(path, VoOpenMode::kReadRegular);
    if (file.GetSize() > kLargestFile)
        VoThrow(VoTranslate("Error loading a PNG file."));
    VoMemoryStream content; // which may have millions of tiny chunks
    file.CopyTo(content);
    content.Seek(0);
    return VoReadPng(content);
}

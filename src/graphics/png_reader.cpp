#include "core/error/exception.h"
#include "core/stream/file_stream.h"
#include "core/stream/memory_stream.h"
#include "graphics/image_reader.h"

#include <png.h>

#include <exception>
#include <limits>

namespace {

/// The maximum width and height. No panel needs larger images.
constexpr png_uint_32 kMaxExtent = 4096;
constexpr std::int64_t kMaxFileSize = 128 << 20;

/// The highest compression ratio that the PNG format can reach.
constexpr std::uint64_t kMaxDeflateRatio = 1032;

/// Reads a stream with libpng. Functions of libpng report errors by `longjmp`, so they may only be called
/// within `Run`.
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

    /// Calls `steps` with the two structures of libpng. `steps` must not create objects with a destructor,
    /// because `longjmp` would skip the destructor.
    template <class Steps>
    void Run(Steps steps) {
        if (TryToRun(steps) || remainingBytes_ < 0)
            return;
        if (streamFailure_)
            std::rethrow_exception(streamFailure_);
        VoThrow(VoTranslate("Error loading a PNG file."));
    }

    /// Makes `Run` end without an error when libpng tries to read more than `byteCount` further bytes. After
    /// the last row, libpng decompresses all remaining data, which can take minutes for a malicious file.
    void StopAfter(std::size_t byteCount) { remainingBytes_ = static_cast<std::int64_t>(byteCount); }

private:
    template <class Steps>
    bool TryToRun(const Steps& steps) {
        if (setjmp(png_jmpbuf(png_)))
            return false;
        steps(png_, info_);
        return true;
    }

    /// Reads from the stream for libpng. Stores exceptions, because they can't be thrown through libpng.
    bool Read(std::span<std::uint8_t> buffer) noexcept {
        remainingBytes_ -= std::ssize(buffer);
        if (remainingBytes_ < 0)
            return false;
        try {
            return stream_.ReadUntilFull(std::as_writable_bytes(buffer)) == buffer.size();
        } catch (...) {
            streamFailure_ = std::current_exception();
            return false;
        }
    }

    VoStream& stream_;
    png_structp png_ = nullptr;
    png_infop info_ = nullptr;
    std::exception_ptr streamFailure_;
    std::int64_t remainingBytes_ = std::numeric_limits<std::int64_t>::max();
};

struct PngHeader {
    png_uint_32 width = 0;
    png_uint_32 height = 0;
    int colorType = 0;
    int passCount = 0;

    bool HasPalette() const { return colorType == PNG_COLOR_TYPE_PALETTE; }
    bool IsIndexed() const { return HasPalette() || colorType == PNG_COLOR_TYPE_GRAY; }
};

/// Reads everything before the pixels. Makes libpng convert the pixels to the format of `VoBitmap`, which has
/// one byte for an index and four bytes for a color.
PngHeader ReadHeader(png_structp png, png_infop info, std::uint64_t remainingBytes) {
    PngHeader header;
    int depth = 0;
    png_set_user_limits(png, kMaxExtent, kMaxExtent);
    // Skips all data that isn't needed for the pixels, because libpng would allocate as much memory as a
    // chunk claims to need.
    constexpr int kAllUnneededChunks = -1;
    png_set_keep_unknown_chunks(png, PNG_HANDLE_CHUNK_NEVER, nullptr, kAllUnneededChunks);
    png_read_info(png, info);
    png_get_IHDR(png, info, &header.width, &header.height, &depth, &header.colorType, nullptr, nullptr,
                 nullptr);
    if (png_get_rowbytes(png, info) * std::uint64_t{header.height} / kMaxDeflateRatio > remainingBytes)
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
    header.passCount = png_set_interlace_handling(png);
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
        for (std::uint32_t gray = 0; gray < table.size(); ++gray)
            table[gray] = VoColor(0xff000000 | gray * 0x010101);
    }
}

} // namespace

VoBitmap VoReadPng(VoStream& stream) {
    const auto remainingBytes = static_cast<std::uint64_t>(stream.GetSize() - stream.GetPosition());
    PngReader reader(stream);
    PngHeader header;
    ColorTable table;
    reader.Run([&](png_structp png, png_infop info) {
        header = ReadHeader(png, info, remainingBytes);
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
        for (int pass = 1; pass <= header.passCount; ++pass)
            for (int y = 0; y < height; ++y) {
                if (pass == header.passCount && y == height - 1)
                    reader.StopAfter(4 * png_get_rowbytes(png, info) + 16384);
                png_read_row(png,
                             header.IsIndexed() ? bitmap.GetIndexRow(y).data()
                                                : reinterpret_cast<png_bytep>(bitmap.GetRow(y).data()),
                             nullptr);
            }
    });
    return bitmap;
}

VoBitmap VoLoadPngFile(const VoString& path) {
    VoFileStream file(path, VoOpenMode::kReadRegularFile);
    if (file.GetSize() > kMaxFileSize)
        VoThrow(VoTranslate("Error loading a PNG file."));
    // Reads the whole file into memory first. Otherwise, a file with millions of tiny chunks would need
    // millions of small reads.
    VoMemoryStream content;
    file.CopyTo(content);
    content.Seek(0);
    return VoReadPng(content);
}

/*
 * Encodes a bitmap as a PNG in memory with libpng and writes the result to a file once encoding
 * has succeeded.
 */
#include "host/window/png_file.h"

#include "core/error/exception.h"
#include "core/text/formatter.h"
#include "host/output_file.h"

#include <png.h>
#include <vector>

void VoWritePNGFile(const std::string& path, const VoBitmap& bitmap) {
    VoValidateOutputFile(path, VoFileKind::kPicture);
    std::vector<std::uint8_t> pixels;
    // The factors are converted before they are multiplied, so that the product isn't computed as
    // `int`. Each pixel takes 4 bytes.
    pixels.reserve(static_cast<std::size_t>(bitmap.GetWidth()) *
                   static_cast<std::size_t>(bitmap.GetHeight()) * 4);
    for (int y = 0; y < bitmap.GetHeight(); ++y)
        for (const VoColor color : bitmap.GetRow(y))
            pixels.insert(pixels.end(), {color.red, color.green, color.blue, color.alpha});
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = static_cast<png_uint_32>(bitmap.GetWidth());
    image.height = static_cast<png_uint_32>(bitmap.GetHeight());
    image.format = PNG_FORMAT_RGBA;
    // The macro computes an upper limit from the width, height and format, which must be set
    // before.
    std::vector<std::byte> file(PNG_IMAGE_PNG_SIZE_MAX(image));
    png_alloc_size_t size = file.size();
    // On success, `size` holds the actual length. The row stride of 0 stands for rows without
    // padding.
    if (!png_image_write_to_memory(&image, file.data(), &size, 0, pixels.data(), 0, nullptr))
        VoThrow(VoFormat("The picture \"{0}\" can't be written: {1}.", VoString::FromUTF8(path),
                         VoString::FromUTF8(image.message)));
    VoOutputFile output(path);
    output.Write(std::span(file).first(size));
    output.Close();
}

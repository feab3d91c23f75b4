#include "gui/dialogs/file_icon.h"

#include "core/error/exception.h"
#include "core/files/file_operations.h"
#include "core/files/path.h"
#include "core/module/host_interface.h"
#include "graphics/icons.h"
#include "graphics/image_reader.h"
#include "platform/file_system.h"

#include <memory>
#include <set>
#include <string>
#include <vector>

namespace {

/// Every pixel is the average of those that it stands for, the transparent ones counting less.
VoBitmap ShrinkTo(int size, VoBitmap picture) {
    const int width = picture.GetWidth(), height = picture.GetHeight(), longest = std::max(width, height);
    if (longest <= size)
        return picture;
    const auto scale = [&](int extent) {
        return std::max(static_cast<int>(std::int64_t{extent} * size / longest), 1);
    };
    VoBitmap small(scale(width), scale(height));
    const auto start = [](int place, int count, int extent) {
        return static_cast<int>(std::int64_t{place} * extent / count);
    };
    for (int y = 0; y < small.GetHeight(); ++y)
        for (int x = 0; x < small.GetWidth(); ++x) {
            std::uint64_t red = 0, green = 0, blue = 0, alpha = 0, count = 0;
            for (int row = start(y, small.GetHeight(), height); row < start(y + 1, small.GetHeight(), height);
                 ++row)
                for (int column = start(x, small.GetWidth(), width);
                     column < start(x + 1, small.GetWidth(), width); ++column, ++count) {
                    const VoColor color = picture.GetPixel(column, row);
                    red += std::uint64_t{color.red} * color.alpha;
                    green += std::uint64_t{color.green} * color.alpha;
                    blue += std::uint64_t{color.blue} * color.alpha;
                    alpha += color.alpha;
                }
            const auto average = [](std::uint64_t sum, std::uint64_t weight) {
                return static_cast<std::uint8_t>((sum + weight / 2) / std::max<std::uint64_t>(weight, 1));
            };
            VoColor& pixel = small.GetRow(y)[x];
            pixel.red = average(red, alpha);
            pixel.green = average(green, alpha);
            pixel.blue = average(blue, alpha);
            pixel.alpha = average(alpha, count);
        }
    return small;
}

/// Null when the file is damaged. All rows that show a picture share it: a large one takes long to read, and a damaged
/// one no less.
std::shared_ptr<const VoBitmap> LoadPicture(const VoString& file, int size) {
    struct Shown {
        std::string file;
        int size;
        std::weak_ptr<const VoBitmap> picture;
    };
    static std::vector<Shown> all;
    std::erase_if(all, [](const Shown& shown) { return shown.picture.expired(); });
    static std::set<VoFileVersion> damaged;
    const std::string name = file.ToUTF8();
    const VoFileVersion version = VoGetFileVersion(name);
    if (damaged.contains(version))
        return nullptr;
    for (const Shown& shown : all)
        if (shown.file == name && shown.size == size)
            return shown.picture.lock();
    try {
        auto picture = std::make_shared<const VoBitmap>(ShrinkTo(size, VoLoadPngFile(file)));
        all.push_back({name, size, picture});
        return picture;
    } catch (const VoException&) {
        damaged.insert(version);
        return nullptr;
    }
}

} // namespace

decltype(VoContentData::image) VoLoadFileIcon(const VoString& path, int size) {
    if (!VoDirectoryExists(path))
        return VoStdIcon::kReport;
    for (VoString folder = path; !folder.IsEmpty(); folder = VoGetPathDirectory(folder)) {
        const VoString file = VoJoinPath(folder, ".directoryicon");
        if (VoPathExists(file))
            if (auto picture = LoadPicture(file, size))
                return picture;
        if (folder == "/")
            break;
    }
    return VoStdIcon::kDirectory;
}

#include "gui/dialogs/file_icon.h"

#include "core/error/exception.h"
#include "core/files/file_operations.h"
#include "core/files/path.h"
#include "core/module/host_interface.h"
#include "graphics/drawer_to_bitmap.h"
#include "graphics/image_reader.h"
#include "gui/control/style.h"

namespace {

VoBitmap ShrinkTo(int size, VoBitmap picture) {
    const int width = picture.GetWidth(), height = picture.GetHeight(), longest = std::max(width, height);
    if (longest <= size)
        return picture;
    VoBitmap small(std::max(width * size / longest, 1), std::max(height * size / longest, 1));
    VoDrawerToVoBitmap drawer(small, *VoGetWindowsConfiguration()->GetDefaultStyle());
    drawer.DrawStretchedBitmap(small.GetBounds(), picture, picture.GetBounds(), 255, VoBlendMode::kCopy);
    return small;
}

} // namespace

decltype(VoContentData::image) VoLoadFileIcon(const VoString& path, int size) {
    if (!VoDirectoryExists(path))
        return VoStdIcon::kReport;
    for (VoString folder = path; !folder.IsEmpty(); folder = VoGetPathDirectory(folder)) {
        const VoString file = VoJoinPath(folder, ".directoryicon");
        if (VoPathExists(file))
            try {
                return std::make_shared<const VoBitmap>(ShrinkTo(size, VoLoadPngFile(file)));
            } catch (const VoException&) {
                // It is no picture. One further up may be.
            }
        if (folder == "/")
            break;
    }
    return VoStdIcon::kDirectory;
}

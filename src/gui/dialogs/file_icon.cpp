#include "gui/dialogs/file_icon.h"

#include "core/error/exception.h"
#include "core/files/file_operations.h"
#include "core/files/path.h"
#include "graphics/bitmap.h"
#include "graphics/image_reader.h"

std::shared_ptr<const VoBitmap> VoLoadFileIcon(const VoString& path, int) {
    for (VoString folder = path; !folder.IsEmpty(); folder = VoGetPathDirectory(folder)) {
        const VoString file = VoJoinPath(folder, ".directoryicon");
        if (VoPathExists(file))
            try {
                return std::make_shared<const VoBitmap>(VoLoadPngFile(file));
            } catch (const VoException&) {
                // It is no picture. One further up may be.
            }
        if (folder == "/")
            break;
    }
    return nullptr;
}

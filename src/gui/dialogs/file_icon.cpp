/*
 * Picks a fixed icon for network disks and for paths that aren't folders, otherwise the nearest
 * custom icon that loads, searching from the folder itself up through its parents.
 */
#include "gui/dialogs/file_icon.h"

#include "core/error/exception.h"
#include "core/files/file_operations.h"
#include "core/files/path.h"
#include "graphics/icons.h"
#include "graphics/image_reader.h"
#include "platform/file_system.h"

decltype(VoContentData::image) VoLoadFileIcon(const VoString& path) {
    if (VoIsNetworkDisk(path.ToUTF8()))
        return VoStdIcon::kDirectory;
    if (!VoDirectoryExists(path))
        return VoStdIcon::kReport;
    for (VoString folder = path; !folder.IsEmpty(); folder = VoGetPathDirectory(folder)) {
        const VoString file = VoJoinPath(folder, ".directoryicon");
        try {
            if (VoPathExists(file))
                return std::make_shared<const VoBitmap>(VoLoadPngFile(file));
        } catch (const VoException&) {
            // Ignore a damaged icon and continue with the parent folder.
        }
        // The root is tried too, then ends the search, whatever `VoGetPathDirectory` returns for
        // "/".
        if (folder == "/")
            break;
    }
    return VoStdIcon::kDirectory;
}

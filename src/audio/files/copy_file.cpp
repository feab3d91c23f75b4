/*
 * Copies a file through two streams, and does nothing if both paths already lead to the same file.
 */
#include "audio/files/copy_file.h"

#include "core/stream/file_stream.h"

#include <filesystem>

void VoCopyFile(const VoString& source, const VoString& destination) {
    VoFileStream original(source, VoOpenMode::kRead);
    // With an error code, the comparison returns false instead of throwing if the destination
    // doesn't exist yet, and the copy proceeds.
    std::error_code missing;
    if (std::filesystem::equivalent(source.ToUTF8(), destination.ToUTF8(), missing))
        return;
    VoFileStream copy(destination, VoOpenMode::kCreate);
    original.CopyTo(copy);
    copy.Close();
}

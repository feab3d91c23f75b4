#include "core/files/copy_file.h"

#include "core/stream/file_stream.h"
#include "platform/file_system.h"

void VoCopyFile(const VoString& source, const VoString& destination) {
    VoFileStream original(source, VoOpenMode::kRead);
    if (VoGetFileIdentity(source.ToUTF8()) == VoGetFileIdentity(destination.ToUTF8()))
        return;
    VoFileStream copy(destination, VoOpenMode::kCreate);
    original.CopyTo(copy);
    copy.Close();
}

#include "core/files/file_operations.h"

#include "core/error/exception.h"
#include "core/text/formatter.h"
#include "platform/file_system.h"

namespace {

void ThrowIfFailed(std::error_code error, const VoString& message, const VoString& path) {
    if (error)
        VoThrowSystemError(VoFormat(VoTranslate(message), path), error);
}

} // namespace

bool VoPathExists(const VoString& path) {
    return path.IsEmpty() || VoSystemPathExists(path.ToUTF8());
}

bool VoDirectoryExists(const VoString& path) {
    return path.IsEmpty() || VoIsFolder(path.ToUTF8());
}

void VoCreateDirectory(const VoString& path) {
    if (!VoDirectoryExists(path))
        ThrowIfFailed(VoMakeFolder(path.ToUTF8()), "Could not create path \"{0}\".", path);
}

void VoCreatePath(const VoString& path) {
    if (VoDirectoryExists(path))
        return;
    for (int end = path.Find(u'/'); end >= 0; end = path.Find(u'/', end + 1))
        VoCreateDirectory(path.Substring(0, end));
    VoCreateDirectory(path);
}

void VoRenameFile(const VoString& from, const VoString& to) {
    if (const std::error_code error = VoMoveFile(from.ToUTF8(), to.ToUTF8()))
        VoThrowSystemError(VoFormat(VoTranslate("Could not rename file \"{0}\" to \"{1}\"."), from, to),
                           error);
}

void VoDeleteFile(const VoString& path) {
    ThrowIfFailed(VoRemoveFile(path.ToUTF8()), "Could not delete file \"{0}\".", path);
}

void VoRemoveDirectory(const VoString& path) {
    ThrowIfFailed(VoRemoveEmptyFolder(path.ToUTF8()), "Could not remove directory \"{0}\".", path);
}

void VoDeleteTree(const VoString& path) {
    std::string failed = path.ToUTF8();
    const std::error_code error = VoRemoveTree(failed);
    const VoString entry = VoString::FromUTF8(failed);
    const bool isFolder = error && VoDirectoryExists(entry) && !VoIsSymbolicLink(failed);
    ThrowIfFailed(
        error, isFolder ? VoString("Could not remove directory \"{0}\".") : "Could not delete file \"{0}\".",
        entry);
}

VoString VoGetSystemErrorText(std::error_code error) {
    return error ? VoString::FromUTF8(error.message()) : "No error description available.";
}

void VoThrowSystemError(const VoString& message, std::error_code error) {
    VoThrow(message + " " + VoGetSystemErrorText(error));
}

#pragma once

#include "core/text/string.h"

#include <system_error>

/// Functions for files and folders. On failure, they throw a `VoException` that contains the path and the
/// error message of the operating system.

/// Returns true if a file or folder exists. The empty path counts as an existing folder, so `VoCreatePath`
/// needs no special case for it.
bool VoPathExists(const VoString& path);
bool VoDirectoryExists(const VoString& path);

/// Creates a folder. Does nothing if it already exists.
void VoCreateDirectory(const VoString& path);
/// Creates a folder and its missing parent folders.
void VoCreatePath(const VoString& path);
/// Moves or renames a file or folder. Throws if `to` already exists, unless both paths are equal.
void VoRenameFile(const VoString& from, const VoString& to);
void VoDeleteFile(const VoString& path);
/// Removes an empty folder.
void VoRemoveDirectory(const VoString& path);
/// Deletes a file, or a folder with its content. Stops at the first file or folder that can't be deleted.
/// Deletes links, but not their targets. Throws for the empty path and for the root folder.
void VoDeleteTree(const VoString& path);

VoString VoGetSystemErrorText(std::error_code error);
/// Throws a `VoException` with `message`, a space and the system's description of the error.
[[noreturn]] void VoThrowSystemError(const VoString& message, std::error_code error);

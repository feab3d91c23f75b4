#pragma once

#include "core/text/string.h"

#include <system_error>

/// What can be asked about files and folders, and done to them. Failures raise a `VoException` that names the
/// path and the system's reason.

/// The empty path exists and is a folder, so that walking upwards ends there.
bool VoPathExists(const VoString& path);
bool VoDirectoryExists(const VoString& path);

/// Nothing when the folder exists.
void VoCreateDirectory(const VoString& path);
/// Creates every missing folder of the path.
void VoCreatePath(const VoString& path);
/// Moves a file or folder; never over an existing one.
void VoRenameFile(const VoString& from, const VoString& to);
void VoDeleteFile(const VoString& path);
/// The folder must be empty.
void VoRemoveDirectory(const VoString& path);
/// Deletes a folder with all that is in it, or a file, up to the first entry that can't go. Links go
/// themselves, never what they point to. The empty path and the root are refused.
void VoDeleteTree(const VoString& path);

VoString VoGetSystemErrorText(std::error_code error);
/// Raises the message, a blank and the system's reason.
[[noreturn]] void VoThrowSystemError(const VoString& message, std::error_code error);

#pragma once

#include "core/text/string.h"

#include <functional>
#include <initializer_list>

class VoControl;
class VoLayout;

/// Returns false for names that a file can't have, and for names that lead to another folder.
bool VoIsValidFileName(const VoString& name);
void VoThrowIfInvalidFileName(const VoString& name);
/// Returns whether a name ends with an extension, such as ".wav". Ignores the case, and returns false if the
/// name consists only of the extension.
bool VoHasExtension(const VoString& name, const VoString& extension);

/// The folder in which the user creates, renames or deletes something.
struct VoFileLocation {
    VoString root; ///< the user can't change files outside of this folder, not even through a link
    VoString folder;
};

// These functions ask the user for a name or a confirmation, then change the file system. If this fails, they
// show an error message. While they wait for the user, any control may be destroyed, including `owner`.

/// Asks for a name and creates a folder. Returns the name, or an empty string if no folder was created.
VoString VoCreateDirectoryWithDialog(const VoFileLocation& location, VoControl& owner);
/// Asks for a new name and renames a file or a folder. `displayName` is the old name as the user sees it. If
/// its extension is hidden, the extension is also added to the new name, unless the user has typed it.
/// Returns the new name, or an empty string if nothing was renamed.
VoString VoRenameFileWithDialog(const VoFileLocation& location, const VoString& name,
                                const VoString& displayName, VoControl& owner);
enum class VoDeletionResult { kNone, kPartial, kComplete };
/// Asks for a confirmation and deletes a file, or a folder with all its contents. Returns `kPartial` after an
/// error, because a part of the folder may have been deleted.
VoDeletionResult VoDeleteFileWithDialog(const VoFileLocation& location, const VoString& name,
                                        const VoString& displayName, VoControl& owner);

struct VoFileButton {
    const char* name;
    const char* text;
    std::function<void()> onClick;
};
/// Adds buttons to `layout` or, if it is null, to a new row at the lower edge of `owner`.
void VoAddFileButtons(VoControl& owner, VoLayout* layout, bool isFlat,
                      std::initializer_list<VoFileButton> buttons);

/*
 * The constructor either finishes with the folder locked or throws an exception that names the
 * folder, so its callers have no result to check.
 */
#include "core/files/folder_lock.h"

#include "core/error/exception.h"
#include "core/text/formatter.h"

VoFolderLock::VoFolderLock(const VoString& folder, std::chrono::milliseconds timeout) {
    if (!folder_.LockFolder(folder.ToUTF8(), timeout))
        VoThrow(
            VoFormat(VoTranslate("Another program is writing in \"{0}\" and doesn't end: nothing was saved. "
                                 "Try again when it has."),
                     folder),
            kVoCannotOpen);
}

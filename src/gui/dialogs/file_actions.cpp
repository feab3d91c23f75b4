/*
 * Asks the user for names and confirmations, then creates, renames or deletes files, and shows
 * failures in a message box instead of passing them to the caller. Creating and renaming share a
 * loop that asks again until the change succeeds or the user cancels, while a deletion is tried
 * once. The check that the folder lies within the permitted root runs after the user has answered,
 * directly before the change, because links and folders may change while a dialog is open. Owners
 * are held through links for the same reason: they may disappear meanwhile.
 */
#include "gui/dialogs/file_actions.h"

#include "core/error/exception.h"
#include "core/files/file_operations.h"
#include "core/files/path.h"
#include "core/text/formatter.h"
#include "gui/controls/button.h"
#include "gui/dialogs/message_dialog.h"
#include "gui/dialogs/text_dialog.h"
#include "gui/layout/stack.h"
#include "platform/file_system.h"

namespace {

/// Returns whether `folder` is outside of `root` after all links have been resolved.
bool IsOutsideFolder(const VoString& folder, const VoString& root) {
    // Compares identities instead of path texts, because different paths can lead to the same
    // folder. From "/r/a/b" with the root "/r", the climb visits "b", "a" and "r", then stops at
    // the match and returns false.
    const auto rootId = VoGetFileIdentity(root.ToUTF8());
    std::string path = folder.ToUTF8();
    auto folderId = VoGetFileIdentity(path);
    while (folderId && folderId != rootId) {
        // Appending ".." lets the file system resolve links. If "/r/link" points to "/x/y", then
        // "/r/link/.." is "/x", whereas cutting off the last name would wrongly give "/r".
        path += "/..";
        const auto parentId = VoGetFileIdentity(path);
        // The top folder of the file system is its own parent, so equal identities mean that the
        // climb has ended without meeting the root.
        if (parentId == folderId)
            return true;
        folderId = parentId;
    }
    return false;
}

/// Returns whether a folder contains the home folder or the current folder. Such a folder must not be
/// deleted.
bool ContainsHomeOrCurrentFolder(const VoString& folder) {
    // The arguments are swapped on purpose: if the home folder isn't outside of `folder`, then
    // `folder` contains it. A folder also counts as containing itself, so the home folder is
    // covered, too.
    return !IsOutsideFolder(VoString::FromUTF8(VoGetHomeFolder()), folder) ||
           !IsOutsideFolder(VoGetCurrentDirectory(), folder);
}

void ThrowIfOutsideRoot(const VoFileLocation& location) {
    if (IsOutsideFolder(location.folder, location.root))
        VoThrow(VoFormat(VoTranslate("\"{0}\" leads out of \"{1}\", and nothing there can be changed."),
                         location.folder, location.root));
}

/// Calls `action`. If it fails, shows the error to the user and returns false.
template <class Action>
bool RunAndShowError(VoControl* owner, Action action) {
    try {
        action();
        return true;
    } catch (const VoException& failure) {
        VoShowErrorBox(failure.GetMessage(), owner);
        return false;
    }
}

/// Asks the user for a name until `applyName` accepts it. Returns an empty string if the user cancels.
template <class Function>
VoString AskForName(const VoString& prompt, VoString name, VoControl& control, Function applyName) {
    const VoLink<VoControl> owner = &control;
    while (owner && VoEditTextDialog::Run(prompt, name, true, owner)) {
        // Only the copy is trimmed. After an error, the next dialog therefore starts with the text
        // exactly as the user typed it.
        VoString trimmed = name;
        trimmed.Trim();
        if (RunAndShowError(owner, [&] {
                // The name is checked within the action, so that an invalid name shows an error
                // and leads to another attempt, like a failed change on the disk.
                VoThrowIfInvalidFileName(trimmed);
                applyName(trimmed);
            }))
            return trimmed;
    }
    return {};
}

} // namespace

bool VoIsValidFileName(const VoString& name) {
    const bool hasSeparator = name.Find(u'/') >= 0 || name.Find(u'\\') >= 0 || name.Find(u'\0') >= 0;
    return !name.IsEmpty() && name != "." && name != ".." && !hasSeparator;
}

void VoThrowIfInvalidFileName(const VoString& name) {
    if (!VoIsValidFileName(name))
        VoThrow(VoFormat(VoTranslate("\"{0}\" can't be a name."), name));
}

// For "song.wav" and ".wav", `length` is 4 and the rest of the name matches. For the name ".wav"
// it is 0, which gives false. An empty extension or a single dot never matches.
bool VoHasExtension(const VoString& name, const VoString& extension) {
    const int length = name.GetLength() - extension.GetLength();
    return extension.GetLength() > 1 && length > 0 && VoNamesMatch(name.Substring(length), extension);
}

VoString VoCreateDirectoryWithDialog(const VoFileLocation& location, VoControl& owner) {
    return AskForName(VoTranslate("Enter new directory name"), {}, owner, [&](const VoString& name) {
        ThrowIfOutsideRoot(location);
        VoCreateDirectory(VoJoinPath(location.folder, name));
    });
}

VoString VoRenameFileWithDialog(const VoFileLocation& location, const VoString& name,
                                const VoString& displayName, VoControl& owner) {
    const VoString oldPath = VoJoinPath(location.folder, name);
    // `name` must start with `displayName`. "song.xml" displayed as "song" gives ".xml", and equal
    // names give an empty extension, which changes nothing when it is added.
    const VoString extension = name.Substring(displayName.GetLength());
    const auto addExtension = [&](const VoString& typed) {
        return VoHasExtension(typed, extension) ? typed : typed + extension;
    };
    const VoString prompt =
        VoDirectoryExists(oldPath) ? "Rename directory \"{0}\" to" : VoString("Rename file \"{0}\" to");
    const VoString newName = AskForName(
        VoFormat(VoTranslate(prompt), displayName), displayName, owner, [&](const VoString& typed) {
            ThrowIfOutsideRoot(location);
            VoRenameFile(oldPath, VoJoinPath(location.folder, addExtension(typed)));
        });
    // `AskForName` returns the text without the extension that was added for the disk, so it is
    // added again. After a cancellation the result must stay empty and not become ".xml".
    return newName.IsEmpty() ? newName : addExtension(newName);
}

VoDeletionResult VoDeleteFileWithDialog(const VoFileLocation& location, const VoString& name,
                                        const VoString& displayName, VoControl& control) {
    const VoLink<VoControl> owner = &control;
    const VoString path = VoJoinPath(location.folder, name);
    const bool isFolder = VoDirectoryExists(path);
    if (isFolder && ContainsHomeOrCurrentFolder(path)) {
        const VoString reason = VoTranslate("\"{0}\" holds your home or the current folder, and stays.");
        VoShowErrorBox(VoFormat(reason, path), owner);
        return VoDeletionResult::kNone;
    }
    const VoString question =
        isFolder ? "Are you sure you want to delete directory \"{0}\" and all subdirectories?"
                 : VoString("Are you sure you want to delete file \"{0}\"?");
    if (!VoShowQuestionBox(VoFormat(VoTranslate(question), displayName), owner, false))
        return VoDeletionResult::kNone;
    const bool isDeleted = RunAndShowError(owner, [&] {
        ThrowIfOutsideRoot(location);
        // Delete only what the question was about, even if a folder has replaced the file in the meantime.
        isFolder ? VoDeleteTree(path) : VoDeleteFile(path);
    });
    // An error gives `kPartial` even for a single file, so the caller can't conclude from it that
    // something was deleted.
    return isDeleted ? VoDeletionResult::kComplete : VoDeletionResult::kPartial;
}

void VoAddFileButtons(VoControl& owner, VoLayout* layout, bool isFlat,
                      std::initializer_list<VoFileButton> buttons) {
    const bool hasOwnLayout = !layout;
    if (hasOwnLayout) {
        layout = &owner.AddLayout<VoLayoutSide>(VoSide::kBottom);
        // Lay out the scroll bar again, so that it ends above the buttons.
        if (VoControl* const scrollBar = owner.Find("VScrollBar"))
            owner.AddLayout<VoLayoutSide>(VoSide::kRight).Place(*scrollBar);
    }
    for (const VoFileButton& specification : buttons) {
        VoButton& button = owner.Add<VoButton>(VoString::FromLiteral(specification.name),
                                               VoTranslate(VoString::FromLiteral(specification.text)));
        button.SetControlType(isFlat ? VoControlType::kNoBackground : VoControlType::kButton);
        button.GetClickEvent().Connect(owner, specification.onClick);
        // In a layout of the caller, the margins are left as they are.
        if (hasOwnLayout)
            button.GetLayoutHints().margin = {2, 2};
        layout->Place(button);
    }
}

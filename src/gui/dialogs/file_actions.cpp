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

/// Whether a folder really lies outside of another one, wherever its path passes through links.
bool LiesOutside(const VoString& folder, const VoString& root) {
    const auto inside = VoIdentifyFile(root.ToUTF8());
    std::string path = folder.ToUTF8();
    auto place = VoIdentifyFile(path);
    while (place && place != inside) {
        path += "/..";
        const auto above = VoIdentifyFile(path);
        if (above == place)
            return true;
        place = above;
    }
    return false;
}

/// Whether somebody would lose the home folder or the one where the program runs.
bool HoldsOwnFolder(const VoString& folder) {
    return !LiesOutside(VoString::FromUTF8(VoGetHomeFolder()), folder) ||
           !LiesOutside(VoGetCurrentDirectory(), folder);
}

void CheckPlace(const VoFilePlace& place) {
    if (LiesOutside(place.folder, place.root))
        VoThrow(VoFormat(VoTranslate("\"{0}\" leads out of \"{1}\", and nothing there can be changed."),
                         place.folder, place.root));
}

/// False when something failed and was told.
template <class Action>
bool Try(VoControl* owner, Action act) {
    try {
        act();
        return true;
    } catch (const VoException& failure) {
        VoShowErrorBox(failure.GetMessage(), owner);
        return false;
    }
}

/// Asks for a name until `use` accepts it. Empty when the person gives up.
template <class Use>
VoString AskForName(const VoString& prompt, VoString name, VoControl& control, Use use) {
    const VoLink<VoControl> owner = &control;
    while (owner && VoEditTextDialog::Run(prompt, name, true, owner)) {
        VoString trimmed = name;
        trimmed.Trim();
        if (Try(owner, [&] {
                VoCheckFileName(trimmed);
                use(trimmed);
            }))
            return trimmed;
    }
    return {};
}

} // namespace

bool VoIsFileName(const VoString& name) {
    const bool hasSeparator = name.Find(u'/') >= 0 || name.Find(u'\\') >= 0 || name.Find(u'\0') >= 0;
    return !name.IsEmpty() && name != "." && name != ".." && !hasSeparator;
}

void VoCheckFileName(const VoString& name) {
    if (!VoIsFileName(name))
        VoThrow(VoFormat(VoTranslate("\"{0}\" can't be a name."), name));
}

bool VoHasEnding(const VoString& name, const VoString& ending) {
    const int length = name.GetLength() - ending.GetLength();
    return ending.GetLength() > 1 && length > 0 && VoSameName(name.Substring(length), ending);
}

VoString VoCreateDirectoryByHand(const VoFilePlace& place, VoControl& owner) {
    return AskForName(VoTranslate("Enter new directory name"), {}, owner, [&](const VoString& name) {
        CheckPlace(place);
        VoCreateDirectory(VoJoinPath(place.folder, name));
    });
}

VoString VoRenameByHand(const VoFilePlace& place, const VoString& name, const VoString& shownName,
                        VoControl& owner) {
    const VoString old = VoJoinPath(place.folder, name);
    const VoString extension = name.Substring(shownName.GetLength());
    const auto complete = [&](const VoString& typed) {
        return VoHasEnding(typed, extension) ? typed : typed + extension;
    };
    const VoString prompt =
        VoDirectoryExists(old) ? "Rename directory \"{0}\" to" : VoString("Rename file \"{0}\" to");
    const VoString chosen =
        AskForName(VoFormat(VoTranslate(prompt), shownName), shownName, owner, [&](const VoString& typed) {
            CheckPlace(place);
            VoRenameFile(old, VoJoinPath(place.folder, complete(typed)));
        });
    return chosen.IsEmpty() ? chosen : complete(chosen);
}

VoDeletion VoDeleteByHand(const VoFilePlace& place, const VoString& name, const VoString& shownName,
                          VoControl& control) {
    const VoLink<VoControl> owner = &control;
    const VoString path = VoJoinPath(place.folder, name);
    const bool isFolder = VoDirectoryExists(path);
    if (isFolder && HoldsOwnFolder(path)) {
        const VoString reason = VoTranslate("\"{0}\" holds your home or the current folder, and stays.");
        VoShowErrorBox(VoFormat(reason, path), owner);
        return VoDeletion::kNone;
    }
    const VoString question =
        isFolder ? "Are you sure you want to delete directory \"{0}\" and all subdirectories?"
                 : VoString("Are you sure you want to delete file \"{0}\"?");
    if (!VoShowQuestionBox(VoFormat(VoTranslate(question), shownName), owner, false))
        return VoDeletion::kNone;
    const bool isGone = Try(owner, [&] {
        CheckPlace(place);
        // Never more than was asked about, whatever has taken the name meanwhile.
        isFolder ? VoDeleteTree(path) : VoDeleteFile(path);
    });
    return isGone ? VoDeletion::kWhole : VoDeletion::kInPart;
}

void VoAddFileButtons(VoControl& owner, VoLayout* layout, bool isFlat,
                      std::initializer_list<VoFileButton> buttons) {
    const bool isInside = !layout;
    if (isInside) {
        layout = &owner.AddLayout<VoLayoutSide>(VoSide::kBottom);
        // The scroll bar belongs to what lies above the buttons.
        if (VoControl* const scrollBar = owner.Find("VScrollBar"))
            owner.AddLayout<VoLayoutSide>(VoSide::kRight).Place(*scrollBar);
    }
    for (const VoFileButton& specification : buttons) {
        VoButton& button = owner.Add<VoButton>(VoString::FromLiteral(specification.name),
                                               VoTranslate(VoString::FromLiteral(specification.text)));
        button.SetControlType(isFlat ? VoControlType::kNoBackground : VoControlType::kButton);
        button.GetClickEvent().Connect(owner, specification.act);
        if (isInside)
            button.Hints().border = {2, 2};
        layout->Place(button);
    }
}

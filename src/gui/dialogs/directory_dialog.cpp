/*
 * Lets the user choose a folder, in a dialog with a folder tree or by typing into an edit field.
 * The field holds a path relative to `rootPath_`, and a label beside it tells when the folder
 * doesn't exist. Each edit is reported at once through the change event. `pathEnteredEvent_`
 * follows later: after a pause in typing, on Enter, or when the dialog was confirmed.
 */
#include "gui/dialogs/directory_dialog.h"

#include "core/files/file_operations.h"
#include "core/files/path.h"
#include "core/text/translation.h"
#include "gui/controls/edit.h"
#include "gui/controls/static_text.h"
#include "gui/dialogs/dialog_window.h"
#include "gui/layout/stack.h"
#include "platform/file_system.h"

VoDirectoryDialog::VoDirectoryDialog(const VoString& name, const VoString& caption, const VoString& rootPath)
    : VoWindow(nullptr, name, caption), tree_(Add<VoDirectoryTreeControl>("tree", rootPath)),
      customPanel_(Add<VoContainer>("custom")) {
    tree_.SetMinimalClientSize({300, 300});
    tree_.CreateButtons();
    SetClientControl(&tree_);
    // The temporary object may go at once, because the buttons stay in the window.
    VoDialogButtons(*this, true).ok.SetDefault();
    AddLayout<VoLayoutSide>(VoSide::kBottom).Place(customPanel_);
}

VoDirectoryEdit::VoDirectoryEdit(VoControl* parent, const VoString& name, const VoString& rootPath)
    : VoContainer(parent, name), edit_(Add<VoEdit>("path")),
      missingLabel_(Add<VoStatic>("missing", VoTranslate("No such folder"))), rootPath_(rootPath) {
    edit_.GetOptions().usesParentHelp = true;
    SetClientControl(&edit_);
    VoForwardNotification(edit_.GetChangeEvent(), GetChangeEvent());
    constexpr int kTypingPause = 500; // milliseconds
    // Waits for a pause, so that the file system isn't searched for every half-typed path.
    edit_.GetChangeEvent().Connect(*this, [this] { StartTimer(kTypingPause); });
    edit_.GetEnterEvent().Connect(*this, [this] { ConfirmPath(); });

    VoButton& select = Add<VoButton>("select", VoString("..."));
    select.GetOptions().usesParentHelp = true;
    select.GetLayoutHints().stretchFactor.x = 0;
    select.GetClickEvent().Connect(*this, [this] { ChooseDirectory(); });
    AddLayout<VoLayoutSide>(VoSide::kRight).Place(select);
    missingLabel_.GetOptions().usesParentHelp = true;
    AddLayout<VoLayoutSide>(VoSide::kRight).Place(missingLabel_);
    // The field is still empty, so this tests the root path itself.
    ShowWhetherFolderExists();
}

const VoString& VoDirectoryEdit::GetPath() const {
    return edit_.GetText();
}

VoString VoDirectoryEdit::GetFullPath() const {
    return VoGetAbsolutePath(VoExpandHomeFolder(VoJoinPath(rootPath_, GetPath())));
}

// Stores the path relative to the root and updates the label, but doesn't itself fire
// `pathEnteredEvent_`.
void VoDirectoryEdit::SetFullPath(const VoString& path) {
    edit_.SetText(VoGetRelativePath(path, rootPath_));
    ShowWhetherFolderExists();
}

void VoDirectoryEdit::ShowWhetherFolderExists() {
    // A disabled control never shows the label, and then the file system isn't asked either.
    missingLabel_.SetVisible(IsEnabled() && !VoDirectoryExists(GetFullPath()));
}

void VoDirectoryEdit::ChooseDirectory() {
    // This control can be destroyed while the modal dialog is open. The link then becomes empty,
    // and the function must return without touching any member.
    const VoLink<VoControl> self(this);
    VoDirectoryDialog dialog(GetName(), VoTranslate("Select path"), rootPath_);
    dialog.GetOptions().autoSaveState = false;
    if (rootPath_.IsEmpty() && GetPath().IsEmpty())
        dialog.GetTree().OpenFolder(VoString::FromUTF8(VoGetHomeFolder()));
    else
        dialog.GetTree().SelectAbsolutePath(VoExpandHomeFolder(GetPath()), VoNotify::kNo);
    if (dialog.ShowModal(this) != static_cast<int>(VoModalValue::kOk) || !self)
        return;
    edit_.SetText(dialog.GetTree().GetSelectedRelativePath());
    NotifyChange();
    // Reports the choice without the typing pause. It also stops a timer that the new text may
    // have started, which would report the same path again.
    ConfirmPath();
}

void VoDirectoryEdit::OnTimer() {
    // Makes the timer run out once per pause instead of repeatedly.
    StopTimer();
    ShowWhetherFolderExists();
    if (!GetPath().IsEmpty()) // otherwise the user is probably about to type another path
        pathEnteredEvent_.Fire(*VoGetWindowsConfiguration(), {nullptr, this});
}

// Unlike `OnTimer`, this also reports an empty path, because here the user has confirmed it.
void VoDirectoryEdit::ConfirmPath() {
    StopTimer();
    ShowWhetherFolderExists();
    pathEnteredEvent_.Fire(*VoGetWindowsConfiguration(), {nullptr, this});
}

// Calls the change handlers after the base class has loaded its state, so they run with the
// restored control.
void VoDirectoryEdit::LoadState(const VoXMLItem& state) {
    VoContainer::LoadState(state);
    GetChangeEvent().CallHandlersNow({nullptr, this});
}

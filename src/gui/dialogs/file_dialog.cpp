/*
 * Lets the user choose a file to load or name a file to save, by means of a path edit, a selector
 * with a folder tree and a file list, and optional filters. `nameEdit_` exists only when saving,
 * so testing it distinguishes the two modes. Selections in the selector are copied to the edits,
 * while typed text takes effect on Enter or in `Accept`. `Accept` applies the path before the
 * name, because the name belongs to the folder that the path opens, and then checks the result and
 * closes the dialog.
 */
#include "gui/dialogs/file_dialog.h"

#include "core/error/exception.h"
#include "core/files/file_finder.h"
#include "core/files/file_operations.h"
#include "core/files/path.h"
#include "core/text/formatter.h"
#include "graphics/icons.h"
#include "gui/controls/button.h"
#include "gui/controls/edit.h"
#include "gui/controls/menu.h"
#include "gui/controls/static_text.h"
#include "gui/dialogs/dialog_window.h"
#include "gui/dialogs/file_actions.h"
#include "gui/dialogs/message_dialog.h"
#include "gui/layout/stack.h"

namespace {

VoStatic& AddLabel(VoControl& window, const VoString& name, const VoString& text) {
    VoStatic& label = window.Add<VoStatic>(name, VoTranslate(text));
    label.GetLayoutHints().stretchFactor.x = 0;
    return label;
}

} // namespace

VoFileDialog::VoFileDialog(const VoString& name, bool isSaving, const VoString& caption,
                           const VoFileFilterList& filters, const VoString& rootPath, std::uint8_t flags)
    : VoControl(nullptr, name), filters_(filters) {
    InitializeWindow(nullptr, caption);
    SetSize(VoGetDialogSize(*this, 3));
    GetOptions().savesOnlyIfAccepted = true;
    SetHelp(VoTranslate(
        "<name>File selection window</name> serves to select a file to save data to or load from. You can "
        "see a file selector in the middle of the window. File selector contains a directory tree you use to "
        "move across the file system. In many cases the range is limited to a subtree to maintain better "
        "organisation. Next to the tree you can see list of files present in selected directory. There is a "
        "splitter between them, which you can use to change size of both."));
    AddPathRow();
    selector_ = &Add<VoFileSelector>("fileselector", rootPath, filters, flags);
    SetClientControl(selector_);
    AddBottomRows(isSaving);
    // Connect the events after all rows have been added, because the handlers use the path edit
    // and the name edit.
    ConnectSelector();
    // Without a root folder the whole file system is available, so the dialog starts in the
    // current folder instead of at the top.
    if (rootPath.IsEmpty()) {
        selector_->SetPath(VoGetCurrentDirectory(), {});
        selector_->GetTree().OpenFolder(selector_->GetPath());
    }
    if (filterButton_)
        SetFilter(0);
    else
        selector_->Refresh({});
    UpdatePathEdit();
    // When saving, the focus stays in the name edit, which has received it in `AddBottomRows`.
    if (!isSaving)
        selector_->GetFileList().SetFocus();
}

void VoFileDialog::AddPathRow() {
    VoLayout& top = AddLayout<VoLayoutSide>(VoSide::kTop);
    top.Place(AddLabel(*this, "pathlabel", "Path"));
    pathEdit_ = &Add<VoEdit>("path");
    pathEdit_->GetOptions().savesState = false; // the selector already saves the path
    pathEdit_->GetLayoutHints().margin.y = 4;
    pathEdit_->SetHelp(VoTranslate(
        "<name>Path</name> contains current path. Write a different one and press enter to open it."));
    // Enter opens a typed folder, but a typed file is also accepted at once, which may close the
    // dialog.
    pathEdit_->GetEnterEvent().Connect(*this, [this] { GoToPath(pathEdit_->GetText()); });
    top.Place(*pathEdit_);
}

void VoFileDialog::AddBottomRows(bool isSaving) {
    VoStatic* nameLabel = nullptr;
    if (isSaving) {
        nameLabel = &AddLabel(*this, "filenamelabel", "Filename");
        nameEdit_ = &Add<VoEdit>("filename");
        nameEdit_->GetLayoutHints().margin.y = 4;
        nameEdit_->SetHelp(
            VoTranslate("<name>Filename</name> contains current filename to save data to. It is modified "
                        "automatically when you select an existing file or you can modify it manually."));
        nameEdit_->SetFocus();
    }
    if (!filters_.empty()) {
        filterButton_ = &Add<VoButton>("filter");
        // With a single filter there is nothing to choose, and the button only displays it.
        filterButton_->SetEnabled(filters_.size() > 1);
        filterButton_->SetHelp(VoTranslate(
            "<name>Filter button</name> changes current filter, which modifies files shown in the "
            "file list. It may also define resulting file extension."));
        filterButton_->GetClickEvent().Connect(*this, [this] { ShowFilterMenu(); });
    }
    customPanel_ = &Add<VoContainer>("custom");
    VoButton& ok = Add<VoButton>("ok", VoStdIcon::kOk);
    ok.SetDefault();
    ok.GetClickEvent().Connect(*this, [this] { Accept(); });
    VoButton& cancel = VoAddDialogButton(*this, "cancel", VoStdIcon::kCancel, VoModalValue::kCancel);

    // Start with the lowest row, because each new row is placed above the previous row.
    AddBottomRow({&ok, &cancel});
    AddBottomRow({customPanel_});
    if (filterButton_)
        AddBottomRow({filterButton_});
    if (nameEdit_)
        AddBottomRow({nameLabel, nameEdit_});
}

void VoFileDialog::AddBottomRow(std::initializer_list<VoControl*> controls) {
    VoLayout& row = AddLayout<VoLayoutSide>(VoSide::kBottom);
    for (VoControl* control : controls)
        row.Place(*control);
}

void VoFileDialog::ConnectSelector() {
    selector_->GetDirectoryChangeEvent().Connect(*this, [this] { UpdatePathEdit(); });
    selector_->GetUserSelectionEvent().Connect(*this, [this] {
        UpdatePathEdit(); // replaces a path that the user has typed
        TakeSelectedFileName();
    });
    selector_->GetFileDoubleClickEvent().Connect(*this, [this] {
        // Copy the name first, because when saving, `Accept` reads it from the name edit and not
        // from the list.
        TakeSelectedFileName();
        Accept();
    });
}

// Folders

void VoFileDialog::UpdatePathEdit() {
    // Both values must change together. `ApplyTypedPath` regards any difference between them as a
    // path that the user has typed.
    displayedPath_ = selector_->GetPath();
    pathEdit_->SetText(displayedPath_);
}

// Below a limited root, the text is used as a path relative to that root. In the whole file
// system, "~" is expanded and a relative path starts at the open folder: in "/a/b", typing "c"
// gives "/a/b/c".
VoString VoFileDialog::ResolveTypedPath(const VoString& text) const {
    if (selector_->GetRootPath() != "/")
        return text;
    const VoString path = VoExpandHomeFolder(text);
    return path[0] == u'/' ? path : VoJoinPath(selector_->GetPath(), path);
}

bool VoFileDialog::OpenFolder(const VoString& path, const VoString& fileName) {
    const VoDirectoryTreeDynamic* const folder = selector_->GetTree().FindItemByPath(path);
    // The tree may still contain a folder that has been deleted since it was listed, so the disk
    // is checked as well. On failure the selector keeps its folder.
    if (!folder || !VoDirectoryExists(folder->GetPath())) {
        VoShowErrorBox(VoTranslate("Sorry, this directory is not accessible."), this);
        return false;
    }
    selector_->SetPath(path, fileName);
    UpdatePathEdit();
    return true;
}

// Opens a folder, or selects and accepts an existing file. The call of `Accept` at the end doesn't
// lead back here, because `OpenFolder` has updated `displayedPath_` and the path no longer counts
// as typed.
void VoFileDialog::GoToPath(const VoString& text) {
    const VoString root = selector_->GetRootPath();
    VoString path = ResolveTypedPath(text);
    // If all files have the same extension, the list hides the extension, and the user may omit it in the
    // path, too. A dialog for saving doesn't add the extension, because it expects the path of a folder here.
    const VoString pathWithExtension = path + "." + GetDefaultExtension();
    // If the extension is "xml" and the user types "songs/a", this finds "songs/a.xml", but only
    // if "songs/a" itself doesn't exist.
    if (!nameEdit_ && !VoPathExists(VoJoinPath(root, path)) &&
        VoPathExists(VoJoinPath(root, pathWithExtension)))
        path = pathWithExtension;
    const VoString file = VoJoinPath(root, path);
    // A path that doesn't exist also takes this branch, so that `OpenFolder` shows the error
    // message.
    if (!VoPathExists(file) || VoDirectoryExists(file)) {
        OpenFolder(path, {});
        return;
    }
    // "songs/a.xml" is split into the folder "songs" and the name "a.xml".
    const VoString name = VoGetPathFileName(path);
    if (!OpenFolder(VoGetPathDirectory(path), name))
        return;
    if (selector_->GetSelectedFileName() != name) { // the filter excludes the file
        ShowNoSelectionMessage();
        return;
    }
    TakeSelectedFileName();
    Accept();
}

// Returns whether `Accept` may continue. When saving, a typed folder is opened and the name edit
// still provides the file name.
bool VoFileDialog::ApplyTypedPath() {
    const VoString text = pathEdit_->GetText();
    if (text == displayedPath_)
        return true;
    const VoString path = ResolveTypedPath(text);
    if (nameEdit_ && VoDirectoryExists(VoJoinPath(selector_->GetRootPath(), path)))
        return OpenFolder(path, {});
    GoToPath(text);
    // `GoToPath` has already done everything, including its own call of `Accept` for a file.
    // Returning true would make the outer `Accept` process the file a second time.
    return false;
}

// Filters

VoString VoFileDialog::GetFilterCaption(int index) const {
    // The description "Songs" with the extensions "xml" and "mid" gives "Songs (xml;mid)".
    const VoFileFilter& filter = filters_[index];
    const VoString extensions = VoJoinStrings(filter.extensions, ";");
    return extensions.IsEmpty() ? filter.description : VoFormat("{0} ({1})", filter.description, extensions);
}

VoString VoFileDialog::GetDefaultExtension() const {
    return filters_.empty() ? VoString() : VoGetSingleExtension({filters_[filterIndex_]});
}

// Needs a valid index and an existing filter button, so it must not be called if there are no
// filters.
void VoFileDialog::SetFilter(int index) {
    filterIndex_ = index;
    selector_->SetFilters({filters_[index]});
    filterButton_->SetContent(GetFilterCaption(index));
}

void VoFileDialog::ShowFilterMenu() {
    VoMenu menu;
    // The index serves as the command of the menu item, so the chosen command can be passed to
    // `SetFilter` directly. A negative command leaves the filter unchanged.
    for (int index = 0; index < static_cast<int>(filters_.size()); ++index)
        menu.AddItem(GetFilterCaption(index), index);
    menu.SetSelected(filterIndex_, VoNotify::kNo);
    menu.ShowModal(this);
    if (menu.GetChosenCommand() >= 0)
        SetFilter(menu.GetChosenCommand());
}

// Files

VoString VoFileDialog::GetFileName() const {
    if (!nameEdit_)
        return selector_->GetSelectedFileName();
    VoString name = nameEdit_->GetText();
    // Compare before trimming, with the text as the list displays it. An unchanged selection then
    // yields the real name of the file, including its extension.
    if (name == selector_->GetFileList().GetSelectedText())
        return selector_->GetSelectedFileName(); // otherwise, "song.XML" would become "song.xml"
    name.Trim();
    const VoString extension = GetDefaultExtension();
    // With the extension "xml", "song" becomes "song.xml", while "song.XML" stays as typed. An
    // empty name stays empty, so that `Accept` can report the missing name instead of saving to
    // ".xml".
    return name.IsEmpty() || extension.IsEmpty() || VoHasExtension(name, "." + extension)
               ? name
               : name + "." + extension;
}

VoString VoFileDialog::GetFilePath() const {
    return VoJoinPath(selector_->GetDirectoryPath(), GetFileName());
}

void VoFileDialog::TakeSelectedFileName() {
    // Takes the displayed text and not the real name, because `GetFileName` recognizes the
    // selected file by this text. If no file is selected, the typed name is kept.
    if (nameEdit_ && !selector_->GetSelectedFileName().IsEmpty())
        nameEdit_->SetText(selector_->GetFileList().GetSelectedText());
}

// Lets the user type a whole path as the name when the file system isn't limited: "/a/b/new.xml"
// opens "/a/b" and leaves "new.xml" in the edit. Below a limited root the text stays unchanged,
// and `ConfirmSaving` refuses a name with a slash.
bool VoFileDialog::ApplyTypedName() {
    if (!nameEdit_ || selector_->GetRootPath() != "/" || nameEdit_->GetText().Find(u'/') < 0)
        return true;
    VoString text = nameEdit_->GetText();
    text.Trim();
    const VoString path = ResolveTypedPath(text);
    const bool isFolder = VoDirectoryExists(path);
    const VoString folder = isFolder ? path : VoGetPathDirectory(path);
    if (!OpenFolder(folder, {}))
        return false;
    // A folder provides no file name, so the edit is emptied and the dialog stays open for one.
    nameEdit_->SetText(isFolder ? VoString() : VoGetPathFileName(path));
    // `OpenFolder` also opens a folder whose name differs from the typed name only in case. If this has
    // happened, return false, so that the user sees the folder before the dialog closes.
    return !isFolder && VoDirectoryExists(folder);
}

void VoFileDialog::ShowNoSelectionMessage() {
    VoShowInformationBox(VoTranslate("You have to select a file."), this);
}

void VoFileDialog::Accept() {
    if (!ApplyTypedPath() || !ApplyTypedName())
        return;
    selector_->GetTree().SelectPath(selector_->GetPath(), VoNotify::kNo); // the next dialog opens this folder
    if (nameEdit_)
        selector_->SelectFile(GetFileName());
    const VoString name = GetFileName(), path = GetFilePath();
    const bool exists = VoPathExists(path);
    // A name that doesn't exist yet is only acceptable when saving. A folder is refused in both
    // modes.
    if (name.IsEmpty() || VoDirectoryExists(path) || (!nameEdit_ && !exists)) {
        ShowNoSelectionMessage();
        return;
    }
    if (nameEdit_ && !ConfirmSaving(name, path, exists))
        return;
    EndModal(static_cast<int>(VoModalValue::kOk));
}

// Checks the name before asking, and asks only if a file would be overwritten. Returning false
// keeps the dialog open for another name.
bool VoFileDialog::ConfirmSaving(const VoString& name, const VoString& path, bool exists) {
    try {
        VoThrowIfInvalidFileName(name);
    } catch (const VoException& failure) {
        VoShowErrorBox(failure.GetMessage(), this);
        return false;
    }
    const VoString question = VoTranslate("Are you sure you want to rewrite file \"{0}\"?");
    return !exists || VoShowQuestionBox(VoFormat(question, path), this, false);
}

// Input and state

/// Moves the focus from the file list to the path if the user types or pastes text in a dialog for loading.
/// The text then becomes the path.
bool VoFileDialog::PreviewEvent(VoControl* child, const VoInputEvent& event) {
    // Excludes control characters and the space, so these keys don't move the focus away from the
    // list.
    const bool isText = event.kind == VoInputKind::kCharacter && event.key > u' ';
    const bool isPaste = event.IsKeyDown(u'V') && event.IsHeld(kVoControlHeld);
    if (!nameEdit_ && child == selector_ && (isText || isPaste)) {
        // Select the whole path, so that the new text replaces it instead of being inserted.
        pathEdit_->SetSelection(0, pathEdit_->GetText().GetLength());
        pathEdit_->SetFocus();
    }
    return VoControl::PreviewEvent(child, event);
}

bool VoFileDialog::SaveState(VoXMLItem& state) const {
    VoControl::SaveState(state);
    if (filters_.size() > 1)
        state.SetInteger("filterindex", filterIndex_);
    // The selector doesn't save the name of a new file, because its list doesn't contain the file yet.
    state.SetAttribute("chosen", GetFileName());
    return true;
}

void VoFileDialog::LoadState(const VoXMLItem& state) {
    const VoGuiLock lock;
    VoControl::LoadState(state);
    const int filter = state.GetInteger("filterindex", -1);
    // The saved index may come from a dialog with more filters, so it is checked against the
    // current list.
    if (filters_.size() > 1 && filter >= 0 && filter < static_cast<int>(filters_.size()))
        SetFilter(filter);
    // When saving, the name comes from the name edit. When loading there is no such edit, so the
    // name is taken from the attribute that `SaveState` has written.
    selector_->SelectFile(nameEdit_ ? GetFileName() : state.GetAttribute("chosen"));
    if (nameEdit_)
        nameEdit_->SetSelection(0, nameEdit_->GetText().GetLength()); // typing replaces the old name
    // The path edit doesn't save its own text, so it must be filled again from the selector, whose
    // folder may have changed.
    UpdatePathEdit();
}

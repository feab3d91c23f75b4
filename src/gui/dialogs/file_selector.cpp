/*
 * Combines a folder tree with a list of the files in the folder that is chosen there. When the
 * user selects a folder or the program sets a path, `path_` takes over the selection of the tree,
 * and then `Refresh` fills the list and restores a file selection. A requested file that isn't
 * listed is remembered in `missingFileName_`, so that a later refresh can select it once it
 * appears. This name is dropped when the folder changes or the user selects a file.
 */
#include "gui/dialogs/file_selector.h"

#include "core/error/exception.h"
#include "core/files/file_operations.h"
#include "core/files/path.h"
#include "core/text/translation.h"

// `kVoNoSameFileIcons` turns the file icons off if the filters have exactly one extension. This is
// decided once: a later call of `SetFilters` doesn't change it.
VoFileSelector::VoFileSelector(VoControl* parent, const VoString& name, const VoString& rootPath,
                               const VoFileFilterList& filters, std::uint8_t flags)
    : VoPanel(parent, name, false), filters_(filters), splitter_(Add<VoSplitter>("splitter")),
      tree_(splitter_.Add<VoDirectoryTreeControl>("DirectoryTree", rootPath, false,
                                                  (flags & kVoDirectoryIcons) != 0)),
      fileList_(splitter_.Add<VoFileListBox>(
          "FileList", false,
          (flags & kVoFileIcons) != 0 &&
              ((flags & kVoNoSameFileIcons) == 0 || VoGetSingleExtension(filters).IsEmpty()))) {
    splitter_.SetGridSize(2, 1);
    splitter_.GetOptions().usesParentHelp = true;
    SetClientControl(&splitter_);
    tree_.GetOptions().usesParentHelp = true;
    fileList_.GetOptions().usesParentHelp = true;
    SetMinVisibleRows(4);
    if ((flags & kVoFileCaptions) != 0) {
        tree_.SetCaption(VoTranslate("Directory tree"), VoCaptionType::kSmall);
        fileList_.SetCaption(VoTranslate("Available files"), VoCaptionType::kSmall);
    }
    if ((flags & kVoDirectoryButtons) != 0)
        tree_.CreateButtons();
    if ((flags & kVoFileButtons) != 0)
        fileList_.CreateButtons();
    splitter_.SetCellControl(0, 0, &tree_);
    splitter_.SetCellControl(1, 0, &fileList_);

    path_ = tree_.GetSelectedRelativePath();
    tree_.GetSelectionEvent().Connect(*this, [this] { ListSelectedFolder(); });
    VoForwardNotification(tree_.GetSelectionEvent(), directoryChangeEvent_);
    VoForwardNotification(tree_.GetSelectionEvent(), GetChangeEvent());
    tree_.GetSelectedItemClickEvent().Connect(*this, [this] { OnSelectedFolderClick(); });
    // After folders are opened or closed in the tree, the highlight moves to the visible folder
    // nearest to `path_`, but `path_` itself stays. So the highlighted folder can differ from the
    // listed one until the user clicks it.
    tree_.GetOpenEvent().Connect(*this, [this] { tree_.SelectNearestVisibleFolder(path_); });
    // The second event is needed for a click on a file that is already selected.
    for (VoNotifyEvent* const event : {&fileList_.GetSelectionEvent(), &fileList_.GetUserSelectionEvent()})
        event->Connect(*this, [this] { missingFileName_.Clear(); });
    VoForwardNotification(fileList_.GetSelectionEvent(), GetChangeEvent());
    fileList_.GetClickEvent(VoClick::kLeftDouble).AddMemberHandler<&VoFileSelector::OnListDoubleClick>(*this);
    try {
        VoCreatePath(tree_.GetRootPath());
    } catch (const VoException&) {
        // If the root folder can't be created, the list stays empty and disabled.
    }
}

void VoFileSelector::SetRootPath(const VoString& path) {
    const VoGuiLock lock;
    tree_.SetRootPath(path);
    // `UpdatePathFromTree` wouldn't always clear the name, because the relative path can be the
    // same below the old and the new root.
    missingFileName_.Clear();
    ListSelectedFolder();
}

void VoFileSelector::SetPath(const VoString& path, const VoString& fileName) {
    const VoGuiLock lock;
    // If the tree can't select the path, the old folder stays and is listed again, and `fileName`
    // is looked up there.
    if (tree_.SelectPath(path, VoNotify::kNo))
        UpdatePathFromTree();
    Refresh(fileName);
}

// Must run before `Refresh`. Otherwise a file name that was missing in the old folder could be
// selected in the new one.
void VoFileSelector::UpdatePathFromTree() {
    const VoString oldPath = std::exchange(path_, tree_.GetSelectedRelativePath());
    if (path_ != oldPath)
        missingFileName_.Clear();
}

void VoFileSelector::ListSelectedFolder() {
    UpdatePathFromTree();
    tree_.ReloadSelectedFolder();
    Refresh({});
}

/// Lists the folder again after a click on the folder that the tree already highlights. Usually the same file
/// stays selected. The change event is only posted in these cases:
/// - The path has changed, because the highlighted folder is a closed parent of the folder that was listed.
/// - No file was selected before, but now there is one.
/// - A missing file has appeared.
void VoFileSelector::OnSelectedFolderClick() {
    // Both values are copied because `ListSelectedFolder` can overwrite them.
    const VoString oldPath = path_, oldMissingFile = missingFileName_;
    const bool hadFile = !GetSelectedFileName().IsEmpty();
    ListSelectedFolder();
    directoryChangeEvent_.Fire(*VoGetWindowsConfiguration(), {nullptr, &tree_});
    const VoString file = GetSelectedFileName();
    if (oldPath != path_ || (!file.IsEmpty() && (!hadFile || file == oldMissingFile))) {
        missingFileName_.Clear();
        NotifyChange();
    }
}

void VoFileSelector::SelectFile(const VoString& name) {
    const VoGuiLock lock;
    const int index = fileList_.FindItem(name);
    // An unknown name is remembered, and the list gets the index -1. An empty name also gives -1,
    // but leaves nothing to wait for.
    missingFileName_ = index < 0 ? name : VoString();
    fileList_.SetSelected(index, VoNotify::kNo);
}

void VoFileSelector::SetFilters(const VoFileFilterList& filters) {
    const VoGuiLock lock;
    filters_ = filters;
    // `Refresh` keeps the selected file if the new filters still list it. Otherwise its name
    // becomes the missing one, and a later filter that lists the file can select it again.
    Refresh({});
}

/// If the folder can't be read, the file list becomes empty and disabled.
void VoFileSelector::Refresh(const VoString& fileName) {
    const VoGuiLock lock;
    // The requested name comes first, then the missing one, then the current selection. The
    // selection only counts if the same folder is listed again, because another folder may contain
    // an unrelated file with the same name.
    VoString selected = fileName.IsEmpty() ? missingFileName_ : fileName;
    if (selected.IsEmpty() && fileList_.GetDirectory() == GetDirectoryPath())
        selected = GetSelectedFileName();
    bool isListed = true;
    try {
        fileList_.SetRootPath(GetRootPath());
        fileList_.SetDirectory(GetDirectoryPath(), filters_);
        SelectFile(selected);
    } catch (const VoException&) {
        fileList_.ClearDirectory();
        // The name is kept so that the file can be selected when the folder becomes readable
        // again.
        missingFileName_ = selected;
        isListed = false;
    }
    fileList_.SetEnabled(isListed);
}

void VoFileSelector::SetMinVisibleRows(int count) {
    const VoGuiLock lock;
    tree_.SetMinimalRowCount(count);
    fileList_.GetListOptions().minimalRowCount = count;
}

void VoFileSelector::OnListDoubleClick(const VoOnClickParams& click) {
    const VoFoundFile* const file = fileList_.GetSelectedFile();
    // Converts the click to the coordinates of the list. A double click outside the selected item,
    // for example on the empty area below the files, must not open anything.
    const VoPoint point = VoPoint{click.x, click.y} - fileList_.GetPositionInWindow();
    if (!file || !fileList_.GetItemRect(fileList_.GetSelectedIndex()).Contains(point))
        return;
    if (file->isDirectory)
        SetPath(VoJoinPath(GetPath(), file->name), {});
    else
        fileDoubleClickEvent_.Fire(*VoGetWindowsConfiguration(), {nullptr, this});
}

void VoFileSelector::GetHelpText(VoXMLItem& hint) const {
    VoControl::GetHelpText(hint);
    hint.SetAttribute(
        "control",
        VoTranslate("File selector contains a directory tree you use to move across the file system. In many "
                    "cases the range is limited to a subtree to maintain better organisation. Next to the "
                    "tree you can see list of files present in selected directory. There is a splitter "
                    "between them, which you can use to change size of both."));
}

void VoFileSelector::LoadXmlAttributes(const VoXMLItem& element) {
    VoPanel::LoadXmlAttributes(element);
    Refresh({});
}

/// Loads the state of the tree first, because the files of the selected folder must be listed before one of
/// them can be selected.
void VoFileSelector::LoadState(const VoXMLItem& state) {
    const VoGuiLock lock;
    // In the first pass the list is left out, and in the second pass the tree, so each of them
    // loads its state once. Both flags must be set again afterwards, or later calls would skip
    // these controls.
    fileList_.GetOptions().savesState = false;
    VoPanel::LoadState(state);
    fileList_.GetOptions().savesState = true;
    if (VoTreeItem* const folder = tree_.GetSelectedItem())
        tree_.SetItemsOpen(*folder, true);
    // Fills the list between the two passes and updates `path_` to the folder that the tree has
    // just loaded.
    ListSelectedFolder();
    tree_.GetOptions().savesState = false;
    VoPanel::LoadState(state);
    tree_.GetOptions().savesState = true;
}

#include "gui/dialogs/file_selector.h"

#include "core/error/exception.h"
#include "core/files/file_operations.h"
#include "core/files/path.h"
#include "core/text/translation.h"

VoFileSelector::VoFileSelector(VoControl* parent, const VoString& name, const VoString& rootPath,
                               const VoFileFilterList& filters, std::uint8_t flags)
    : VoPanel(parent, name, false), filters_(filters), splitter_(Add<VoSplitter>("splitter")),
      tree_(splitter_.Add<VoDirectoryTreeControl>("DirectoryTree", rootPath, false,
                                                  (flags & kVoDirectoryIcons) != 0)),
      files_(splitter_.Add<VoFileListBox>(
          "FileList", false,
          (flags & kVoFileIcons) != 0 &&
              ((flags & kVoNoSameFileIcons) == 0 || VoGetOnlyExtension(filters).IsEmpty()))) {
    splitter_.SetGridSize(2, 1);
    splitter_.Options().useParentHelp = true;
    SetClientControl(&splitter_);
    tree_.Options().useParentHelp = true;
    files_.Options().useParentHelp = true;
    SetMinVisibleRows(4);
    if ((flags & kVoFileCaptions) != 0) {
        tree_.SetCaption(VoTranslate("Directory tree"), VoCaptionType::kSmall);
        files_.SetCaption(VoTranslate("Available files"), VoCaptionType::kSmall);
    }
    if ((flags & kVoDirectoryButtons) != 0)
        tree_.CreateButtons();
    if ((flags & kVoFileButtons) != 0)
        files_.CreateButtons();
    splitter_.SetCellControl(0, 0, &tree_);
    splitter_.SetCellControl(1, 0, &files_);

    path_ = tree_.GetSelectedRelativePath();
    tree_.GetSelectionEvent().Connect(*this, [this] { TakeMarkedFolder(); });
    VoForwardNotification(tree_.GetSelectionEvent(), directoryChanged_);
    VoForwardNotification(tree_.GetSelectionEvent(), GetChangeEvent());
    tree_.GetReselectionEvent().Connect(*this, [this] { OnTreeClick(); });
    tree_.GetOpenEvent().Connect(*this, [this] { tree_.SelectTowards(path_); });
    for (VoNotifyEvent* const event : {&files_.GetSelectionEvent(), &files_.GetPickEvent()})
        event->Connect(*this, [this] { missingFile_.Clear(); });
    VoForwardNotification(files_.GetSelectionEvent(), GetChangeEvent());
    files_.GetClickEvent(VoClick::kLeftDouble).AddMemberHandler<&VoFileSelector::OnListDoubleClick>(*this);
    try {
        VoCreatePath(tree_.GetRootPath());
    } catch (const VoException&) {
        // The list stays empty then, and nobody can use it.
    }
}

void VoFileSelector::SetRootPath(const VoString& path) {
    const VoGuiLock lock;
    tree_.SetRootPath(path);
    missingFile_.Clear();
    TakeMarkedFolder();
}

void VoFileSelector::SetPath(const VoString& path, const VoString& fileName) {
    const VoGuiLock lock;
    if (tree_.SelectPath(path, VoNotify::kNo))
        FollowTree();
    Refresh(fileName);
}

void VoFileSelector::FollowTree() {
    const VoString before = std::exchange(path_, tree_.GetSelectedRelativePath());
    if (path_ != before)
        missingFile_.Clear();
}

void VoFileSelector::TakeMarkedFolder() {
    FollowTree();
    tree_.UpdateSelected();
    Refresh({});
}

/// On the folder that is marked already. Its files may have come since it was listed: nothing else is chosen, unless
/// there was none, or the one that was missed is there again.
void VoFileSelector::OnTreeClick() {
    const VoString path = path_, missing = missingFile_;
    const bool hadFile = !GetSelectedFileName().IsEmpty();
    TakeMarkedFolder();
    directoryChanged_.Fire(*VoGetWindowsConfiguration(), {nullptr, &tree_});
    const VoString file = GetSelectedFileName();
    if (path != path_ || (!file.IsEmpty() && (!hadFile || file == missing))) {
        missingFile_.Clear();
        NotifyChange();
    }
}

void VoFileSelector::SelectFile(const VoString& name) {
    const VoGuiLock lock;
    const int index = files_.FindItem(name);
    missingFile_ = index < 0 ? name : VoString();
    files_.SetSelected(index, VoNotify::kNo);
}

void VoFileSelector::SetFilters(const VoFileFilterList& filters) {
    const VoGuiLock lock;
    filters_ = filters;
    Refresh({});
}

/// What can't be listed is an empty list that nobody can use.
void VoFileSelector::Refresh(const VoString& fileName) {
    const VoGuiLock lock;
    VoString selected = fileName.IsEmpty() ? missingFile_ : fileName;
    if (selected.IsEmpty() && files_.GetDirectory() == GetDirectoryPath())
        selected = GetSelectedFileName();
    bool isListed = true;
    try {
        files_.SetRootPath(GetRootPath());
        files_.SetDirectory(GetDirectoryPath(), filters_);
        SelectFile(selected);
    } catch (const VoException&) {
        files_.ClearDirectory();
        missingFile_ = selected;
        isListed = false;
    }
    files_.SetEnabled(isListed);
}

void VoFileSelector::SetMinVisibleRows(int count) {
    const VoGuiLock lock;
    tree_.SetMinimalRowCount(count);
    files_.ListOptions().minimalRowCount = count;
}

void VoFileSelector::OnListDoubleClick(const VoOnClickParams& click) {
    const VoFoundFile* const file = files_.GetSelectedFile();
    const VoPoint point = VoPoint{click.x, click.y} - files_.GetPositionInWindow();
    if (!file || !files_.GetItemRect(files_.GetSelected()).Contains(point))
        return;
    if (file->isDirectory)
        SetPath(VoJoinPath(GetPath(), file->name), {});
    else
        fileChosen_.Fire(*VoGetWindowsConfiguration(), {nullptr, this});
}

void VoFileSelector::GetHelpText(VoXMLItem& hint) const {
    VoControl::GetHelpText(hint);
    hint.SetAttribute(
        "control",
        VoTranslate(
            "File selector contains a directory tree you use to move across the file system. In many "
            "cases the range is limited to a subtree to maintain better organisation. Next to the tree "
            "you can see list of files present in selected directory. There is a splitter between both "
            "of them you can use to change size of both of the lists."));
}

void VoFileSelector::LoadXmlAttributes(const VoXMLItem& element) {
    VoPanel::LoadXmlAttributes(element);
    Refresh({});
}

/// The folder first, so that its file is there to be selected.
void VoFileSelector::LoadState(const VoXMLItem& state) {
    const VoGuiLock lock;
    files_.Options().enableSaveState = false;
    VoPanel::LoadState(state);
    files_.Options().enableSaveState = true;
    if (VoTreeItem* const folder = tree_.GetSelected())
        tree_.SetItemsOpen(*folder, true);
    TakeMarkedFolder();
    tree_.Options().enableSaveState = false;
    VoPanel::LoadState(state);
    tree_.Options().enableSaveState = true;
}

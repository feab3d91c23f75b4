/*
 * Shows the files of one folder as list items that are created on demand, and lets the user rename
 * and delete them. `SetDirectory` reads and sorts the folder and passes the result to `ShowFiles`,
 * which replaces the items. Renaming and deleting don't read the folder again, but pass an edited
 * copy of the shown files to `ShowFiles`. A created item holds its own record, and `files_`
 * supplies the records of the others, so the record at an index must be read with `GetFile`.
 */
#include "gui/dialogs/file_list.h"

#include "core/files/path.h"
#include "gui/controls/name_index.h"
#include "gui/dialogs/file_actions.h"
#include "gui/dialogs/file_icon.h"

/// An item of the list. It contains its own copy of the file's data, because after the user has moved items,
/// their order differs from the order of `files_`.
class VoFileListBox::Item final : public VoListItem {
public:
    Item(const VoFileListBox& list, const VoFoundFile& file) : list_(list), file_(file) {}

    VoString GetName() const override { return file_.name; }
    /// Loads the icon when the item becomes visible for the first time.
    VoContentDataRef GetContent() const override {
        if (!content_)
            content_ = list_.CreateContent(file_);
        return *content_;
    }

    const VoFoundFile& GetFile() const { return file_; }
    // Changes only the record in this item, neither the file on disk nor `files_`. The cached
    // content keeps the old text until `ResetContent`.
    void Rename(const VoString& name) { file_.name = name; }
    /// Must be called when the icon or the text may have changed.
    void ResetContent() { content_.reset(); }

private:
    // The list must outlive its items, because `GetContent` calls back into it.
    const VoFileListBox& list_;
    VoFoundFile file_;
    mutable std::optional<VoContentDataRef> content_;
};

VoString VoGetSingleExtension(const VoFileFilterList& filters) {
    VoString extension;
    std::size_t count = 0;
    for (const VoFileFilter& filter : filters) {
        // Counts the extensions of all filters together, including duplicates: two filters with
        // "xml" each give 2, so the result is empty.
        count += filter.extensions.size();
        if (!filter.extensions.empty())
            extension = filter.extensions.front();
    }
    return count == 1 ? extension : VoString();
}

VoFileListBox::VoFileListBox(VoControl* parent, const VoString& name, bool showsDirectories, bool showsIcons)
    : VoListBox(parent, name), showsDirectories_(showsDirectories), showsIcons_(showsIcons) {
    if (showsIcons)
        SetItemHeight(std::max(GetItemHeight(), ScaleHeight(kVoFileRowHeight)));
}

// Listing

void VoFileListBox::SetDirectory(const VoString& directory, const VoFileFilterList& filters) {
    // The files are collected in a local list first. If the finder throws, `directory_` and the
    // displayed items are still unchanged.
    VoVector<VoFoundFile> files;
    VoFileFinder finder(directory, showsDirectories_, true, filters);
    for (VoFoundFile file; finder.Next(file);)
        files.push_back(file);
    std::ranges::sort(files, [](const VoFoundFile& a, const VoFoundFile& b) {
        if (a.isDirectory != b.isDirectory)
            return a.isDirectory;
        // Names that `VoCompareNames` treats as equal are ordered by a plain comparison, so the
        // result doesn't depend on the order in which the finder returns them.
        const int order = VoCompareNames(a.name, b.name);
        return order != 0 ? order < 0 : a.name < b.name;
    });
    // `std::exchange` returns the old folder, which is compared with the new one. `directory_`
    // must be set before items create their content, because the icon paths start with it.
    const bool isNewDirectory = std::exchange(directory_, directory) != directory;
    hidesExtensions_ = !VoGetSingleExtension(filters).IsEmpty();
    ShowFiles(std::move(files), !isNewDirectory);
    if (isNewDirectory)
        SetSelected(0, VoNotify::kNo);
}

void VoFileListBox::ClearDirectory() {
    // With an empty `directory_`, listing even the same folder again counts as a new folder, so
    // the selection starts at the first item.
    directory_.Clear();
    ShowFiles({}, false);
}

/// Replaces the files of the list. If `isSameFolder` is true, files that still exist stay selected and
/// checked. This only applies to lists with multiple selection, check boxes or movable items.
void VoFileListBox::ShowFiles(VoVector<VoFoundFile> files, bool isSameFolder) {
    const VoListOptions& options = GetListOptions();
    VoVector<int> oldIndices;
    // Each entry of `oldIndices` belongs to a new file and holds its old index, or -1 if there is
    // no item to keep. For example, if "b" is removed from "a", "b", "c", the entries are 0 and 2.
    if (isSameFolder && (options.isMultiSelect || options.hasCheckBoxes || options.areItemsMovable)) {
        const VoNameIndex names(GetItemCount(), [this](int index) { return GetFile(index).name; });
        for (const VoFoundFile& file : files) {
            const int oldIndex = names.Find(file.name);
            // The same name isn't enough: if the records differ, the file is treated like a new
            // one.
            oldIndices.push_back(oldIndex >= 0 && GetFile(oldIndex) == file ? oldIndex : -1);
        }
        // Kept items would otherwise show their cached text and icon, for example after a rename.
        for (int index = 0; index < GetItemCount(); ++index)
            if (VoListItem* const item = GetItemIfCreated(index))
                static_cast<Item*>(item)->ResetContent();
    }
    // The old records were needed until here, because `GetFile` reads `files_` for items that
    // weren't created. From here on, `createItem` needs the new ones.
    files_ = std::move(files);
    const auto createItem = [this](int index) { return std::make_unique<Item>(*this, files_[index]); };
    // This is also the case if the same folder has no files left.
    if (oldIndices.empty())
        SetItems(static_cast<int>(files_.size()), createItem);
    else
        RearrangeItems(oldIndices, createItem);
}

// The reference is only good while the item and `files_` stay unchanged. Code that opens a dialog
// must copy the record first.
const VoFoundFile& VoFileListBox::GetFile(int index) const {
    const VoListItem* const item = GetItemIfCreated(index);
    return item ? static_cast<const Item*>(item)->GetFile() : files_[index];
}

VoVector<VoFoundFile> VoFileListBox::GetFiles() const {
    VoVector<VoFoundFile> files;
    for (int index = 0; index < GetItemCount(); ++index)
        files.push_back(GetFile(index));
    return files;
}

VoContentDataRef VoFileListBox::CreateContent(const VoFoundFile& file) const {
    VoContentData content{.text = GetDisplayName(file), .textFlags = kVoTextMiddle | kVoTextSingleLine};
    // Folders get an icon even in a list without icons.
    if (file.isDirectory || showsIcons_)
        content.image = VoLoadFileIcon(VoJoinPath(directory_, file.name));
    return VoContentDataRef(content);
}

VoString VoFileListBox::GetDisplayName(const VoFoundFile& file) const {
    // Only the last extension is hidden: "a.b.xml" is displayed as "a.b". A name such as ".xml"
    // has its dot at 0 and stays whole, because nothing would be left of it.
    const int dot = file.isDirectory || !hidesExtensions_ ? -1 : file.name.FindLast(u'.');
    return dot > 0 ? file.name.Substring(0, dot) : file.name;
}

// The current item

const VoFoundFile* VoFileListBox::GetSelectedFile() const {
    return GetItemCount() == 0 ? nullptr : &GetFile(GetSelectedIndex());
}

VoString VoFileListBox::GetSelectedFileName() const {
    const VoFoundFile* const file = GetSelectedFile();
    return file && !file->isDirectory ? file->name : VoString();
}

VoString VoFileListBox::GetSelectedFilePath() const {
    const VoString name = GetSelectedFileName();
    return name.IsEmpty() ? name : VoJoinPath(directory_, name);
}

VoString VoFileListBox::GetSelectedText() const {
    const VoFoundFile* const file = GetSelectedFile();
    return file ? GetDisplayName(*file) : VoString();
}

int VoFileListBox::FindItem(const VoString& name) const {
    if (name.IsEmpty())
        return -1;
    const auto findIndex = [&](auto matches) {
        for (int index = 0; index < GetItemCount(); ++index)
            if (matches(GetFile(index).name))
                return index;
        return -1;
    };
    // The whole list is searched for the exact name first. Otherwise "song.xml" could find an
    // earlier "Song.xml".
    const int exact = findIndex([&](const VoString& fileName) { return fileName == name; });
    return exact >= 0 ? exact
                      : findIndex([&](const VoString& fileName) { return VoNamesMatch(fileName, name); });
}

void VoFileListBox::SelectByInput(const VoInputEvent& event, int index) {
    // The base class handles the input first, so that receivers of the event find the new
    // selection.
    VoListBox::SelectByInput(event, index);
    if (event.kind == VoInputKind::kLeftRelease || event.kind == VoInputKind::kKeyDown)
        userSelectionEvent_.Fire(*VoGetWindowsConfiguration(), {nullptr, this});
}

// Buttons

void VoFileListBox::CreateButtons(VoLayout* layout, bool isFlat) {
    VoAddFileButtons(*this, layout, isFlat,
                     {{"rename", "Rename", [this] { RenameSelected(); }},
                      {"delete", "Delete", [this] { DeleteSelected(); }}});
}

/// Returns the index of the item that "Rename" and "Delete" change, or -1 if the list is empty. Usually this
/// is the current item, on which the keyboard acts. But in a list with multiple selection, other items may be
/// selected instead. Then it is the first selected item.
int VoFileListBox::GetIndexToChange() const {
    if (GetItemCount() == 0)
        return -1;
    const int firstSelected = GetListOptions().isMultiSelect ? GetFirstSelected() : -1;
    // For example, if item 4 is current and only 1 and 2 are selected, the result is 1. If 4 is
    // selected too, or if nothing is selected, the result is 4.
    return firstSelected < 0 || IsItemSelected(GetSelectedIndex()) ? GetSelectedIndex() : firstSelected;
}

/// Renames the selected file or folder. Then sorts the items without reading the folder again. Unlike in
/// `SetDirectory`, files come before folders.
void VoFileListBox::RenameSelected() {
    const int selected = GetIndexToChange();
    if (selected < 0)
        return;
    // While the dialog is open, the list may be destroyed or may change to another folder. `self`
    // and the saved folder detect this afterwards, and `self` must be tested before any member is
    // read.
    const VoLink<VoFileListBox> self = this;
    const VoFileLocation location{rootPath_, directory_};
    const VoFoundFile file = GetFile(selected);
    const VoString name = VoRenameFileWithDialog(location, file.name, GetDisplayName(file), *this);
    if (name.IsEmpty() || !self || directory_ != location.folder)
        return;
    const VoGuiLock lock;
    // The item is found by its old name, because its index may have changed during the dialog. It
    // must have the new name before `ShowFiles` compares names, or it would count as a new file
    // and lose its selection and check mark.
    for (int index = 0; index < GetItemCount(); ++index)
        if (GetFile(index).name == file.name)
            static_cast<Item&>(GetItem(index)).Rename(name);
    VoVector<VoFoundFile> files = GetFiles();
    std::ranges::stable_sort(files, [this](const VoFoundFile& a, const VoFoundFile& b) {
        return a.isDirectory != b.isDirectory ? b.isDirectory
                                              : VoCompareNames(GetDisplayName(a), GetDisplayName(b)) < 0;
    });
    ShowFiles(std::move(files), true);
    SetSelected(FindItem(name), VoNotify::kNo);
}

void VoFileListBox::DeleteSelected() {
    const int selected = GetIndexToChange();
    if (selected < 0)
        return;
    const VoLink<VoFileListBox> self = this;
    const VoFileLocation location{rootPath_, directory_};
    const VoFoundFile file = GetFile(selected);
    const VoDeletionResult deletion =
        VoDeleteFileWithDialog(location, file.name, GetDisplayName(file), *this);
    // After an incomplete deletion, the item stays in the list.
    if (deletion != VoDeletionResult::kComplete || !self || directory_ != location.folder)
        return;
    const VoGuiLock lock;
    VoVector<VoFoundFile> files = GetFiles();
    std::erase_if(files, [&](const VoFoundFile& shown) { return shown.name == file.name; });
    ShowFiles(std::move(files), true);
}

/*
 * Shows a folder hierarchy as a tree that reads the disk only when contents are needed, and
 * changes the selected folder through dialogs. An item stores its own name, and paths are built by
 * walking up to the root, so renaming one item changes the paths of its whole subtree. The list of
 * children, the cached answer to whether there are any, and the displayed content are filled
 * separately and must be reset when the disk or the name changes. The control resolves a path name
 * by name through `FindChild`, which may read the disk again. Dialogs can outlive an item, so
 * links to it are checked afterwards.
 */
#include "gui/dialogs/directory_tree.h"

#include "core/error/exception.h"
#include "core/files/file_finder.h"
#include "core/files/file_operations.h"
#include "core/files/path.h"
#include "core/text/translation.h"
#include "gui/dialogs/file_icon.h"
#include "platform/file_system.h"

// Items

VoDirectoryTreeDynamic::VoDirectoryTreeDynamic(const VoString& path, Options options)
    : name_(path.IsEmpty() ? "/" : VoGetAbsolutePath(path)), options_(options) {
    isOpen = true;
}

// Sets the mark before reading, so a folder that can't be read isn't tried again on each call.
// `ReleaseChildren` clears the mark.
void VoDirectoryTreeDynamic::CreateChildrenIfNeeded() {
    if (isFile_ || std::exchange(areChildrenListed_, true))
        return;
    try {
        AppendAllEntries();
    } catch (const VoException&) {
        // A folder that can't be read has no visible contents.
    }
}

// Folders and files are read in separate passes, so that all folders come before the files and
// each group is sorted by itself.
void VoDirectoryTreeDynamic::AppendAllEntries() {
    const VoString path = GetPath();
    AppendEntries(path, false);
    if (options_.listsFiles)
        AppendEntries(path, true);
}

void VoDirectoryTreeDynamic::ReloadChildren() {
    // The cached answer may be outdated even if the children were never listed. In that case
    // nothing else is needed, because the first listing reads the disk anyway.
    hasChildren_.reset();
    if (!areChildrenListed_)
        return;
    try {
        // This temporary item has no parent, so it counts as a root and its name must be the full
        // path.
        VoDirectoryTreeDynamic reloaded(GetPath(), false, options_);
        reloaded.AppendAllEntries();
        // Runs only after the whole listing has succeeded, so an error leaves the old children
        // untouched.
        UpdateChildrenFrom(reloaded);
    } catch (const VoException&) {
        // If the folder can't be read, keep the old children.
    }
}

// Prefers an exact match. If the tree has only "Music" but the disk also has "music", the inexact
// match isn't returned at once: the folder is listed again and searched once more. Names such as
// ".." or "a/b" never reach the disk check, because the joined path would lead to a folder that
// isn't a direct child.
VoTreeItem* VoDirectoryTreeDynamic::FindChild(const VoString& name) {
    VoTreeItem* found = VoTreeItem::FindChild(name);
    const auto isExact = [&] { return found && found->GetName() == name; };
    if (isExact() || isFile_ || !VoIsValidFileName(name) || !VoDirectoryExists(VoJoinPath(GetPath(), name)))
        return found;
    ReloadChildren();
    found = VoTreeItem::FindChild(name);
    // The folder exists but the listing didn't deliver it, for example because the parent can't be
    // read. An item is therefore appended for it, without sorting.
    return isExact()
               ? found
               : &AppendChild(std::unique_ptr<VoTreeItem>(new VoDirectoryTreeDynamic(name, false, options_)));
}

void VoDirectoryTreeDynamic::AppendEntries(const VoString& path, bool areFiles) {
    VoStringList names;
    VoFileFinder finder(path, !areFiles, areFiles);
    for (VoFoundFile file; finder.Next(file);)
        names.push_back(file.name);
    VoSortNames(names);
    for (const VoString& name : names)
        AppendChild(std::unique_ptr<VoTreeItem>(new VoDirectoryTreeDynamic(name, areFiles, options_)));
}

/// Reads only the first entry of the folder, because listing all of them may take long.
bool VoDirectoryTreeDynamic::HasChildren() const {
    if (isFile_ || areChildrenListed_)
        return !GetChildren().empty();
    if (!hasChildren_)
        try {
            VoFoundFile first;
            // The finder isn't even created for a network disk, because the first condition
            // already decides the result.
            hasChildren_ = VoIsNetworkDisk(GetPath().ToUTF8()) || // unknown until the user opens the folder
                           VoFileFinder(GetPath(), true, options_.listsFiles).Next(first);
        } catch (const VoException&) {
            hasChildren_ = true; // unknown, because the folder can't be read
        }
    return *hasChildren_;
}

// Resets both the mark and the cached answer, so that the next use reads the disk again. Pointers
// to the old children must not be used after this call.
void VoDirectoryTreeDynamic::ReleaseChildren() {
    ClearChildren();
    areChildrenListed_ = false;
    hasChildren_.reset();
}

// With the root "/data", the child "a" and its child "b", the recursion yields "/data/a/b". The
// cast relies on the parents being of this class, too.
VoString VoDirectoryTreeDynamic::GetPath() const {
    return IsRoot() ? name_
                    : VoJoinPath(static_cast<const VoDirectoryTreeDynamic*>(GetParent())->GetPath(), name_);
}

// With the root "/data", the item at "/data/a/b" yields "a/b". With the root "/", the recursion
// starts with "/" and yields "/a/b".
VoString VoDirectoryTreeDynamic::GetRelativePath() const {
    if (IsRoot())
        return name_ == "/" ? name_ : VoString();
    return VoJoinPath(static_cast<const VoDirectoryTreeDynamic*>(GetParent())->GetRelativePath(), name_);
}

void VoDirectoryTreeDynamic::SetName(const VoString& name) {
    name_ = name;
    // The content was built from the old name, so it must be built again.
    content_.reset();
}

VoContentDataRef VoDirectoryTreeDynamic::GetContent() const {
    if (!content_) {
        content_.emplace(VoContentData{.text = name_, .textFlags = kVoTextMiddle | kVoTextSingleLine});
        if (options_.showsIcons)
            content_->Edit().image = VoLoadFileIcon(GetPath());
    }
    return *content_;
}

// The tree

VoDirectoryTreeControl::VoDirectoryTreeControl(VoControl* parent, const VoString& name,
                                               const VoString& rootPath, bool listsFiles, bool showsIcons)
    : VoTreeControl(parent, name) {
    if (showsIcons)
        SetItemHeight(std::max(GetItemHeight(), ScaleHeight(kVoFileRowHeight)));
    SetRoot(std::make_unique<VoDirectoryTreeDynamic>(
        rootPath, VoDirectoryTreeDynamic::Options{listsFiles, showsIcons}));
    // Without this, the root would display its full path.
    SetItemContent(VoContentDataRef({.text = VoTranslate("Root"), .font = VoStdFont::kItalic}));
}

void VoDirectoryTreeControl::SetRootPath(const VoString& path) {
    // Fetch the content before the root is replaced, because the new root would otherwise show its
    // path instead of the caption.
    const VoContentDataRef content = GetItemContent();
    SetRoot(std::make_unique<VoDirectoryTreeDynamic>(path, GetRootItem().GetOptions()));
    SetItemContent(content);
}

void VoDirectoryTreeControl::SetItemContent(const VoContentDataRef& content) {
    GetRootItem().SetContent(content);
    RepaintItem(GetRoot());
}

VoDirectoryTreeDynamic& VoDirectoryTreeControl::GetSelectedFolder() const {
    return static_cast<VoDirectoryTreeDynamic&>(GetSelectedItem() ? *GetSelectedItem() : *GetRoot());
}

// Walks from the root, so an empty path yields the root, and "a/../b" visits "a", the root and
// "b". Going above the root gives null, which also ends the search if more names follow.
VoDirectoryTreeDynamic* VoDirectoryTreeControl::FindItemByPath(const VoString& relativePath) const {
    VoStringList names;
    VoSplitString(relativePath, u'/', names);
    VoTreeItem* found = GetRoot();
    for (const VoString& name : names) {
        if (!found)
            return nullptr;
        if (name == "..")
            found = found->GetParent();
        else if (!name.IsEmpty() && name != ".")
            found = found->FindChild(name);
    }
    return static_cast<VoDirectoryTreeDynamic*>(found);
}

bool VoDirectoryTreeControl::SelectPath(const VoString& relativePath, VoNotify notify) {
    const VoGuiLock lock;
    VoDirectoryTreeDynamic* const item = FindItemByPath(relativePath);
    if (!item)
        return false;
    SetItemsOpen(*item, true);
    EnsureVisible(*item);
    SetSelected(item, notify);
    return true;
}

void VoDirectoryTreeControl::SelectAbsolutePath(const VoString& path, VoNotify notify) {
    SelectPath(path[0] == u'/' ? VoGetRelativePath(path, GetRootPath()) : path, notify);
}

void VoDirectoryTreeControl::OpenFolder(const VoString& path) {
    SelectPath(path, VoNotify::kNo);
    // `SelectPath` opens only the ancestors, so the folder itself is opened here.
    GetSelectedFolder().isOpen = true;
}

void VoDirectoryTreeControl::ReloadSelectedFolder() {
    const VoGuiLock lock;
    GetSelectedFolder().ReloadChildren();
    Invalidate();
}

// If "a" is open and "b" is closed, the path "a/b/c" leads to "b". Closed folders aren't searched,
// which avoids reading them from the disk.
void VoDirectoryTreeControl::SelectNearestVisibleFolder(const VoString& relativePath) {
    VoStringList names;
    VoSplitString(relativePath, u'/', names);
    VoTreeItem* item = GetRoot();
    for (const VoString& name : names) {
        VoTreeItem* const next = item->isOpen ? item->FindChild(name) : nullptr;
        if (!next)
            break;
        item = next;
    }
    // Moves the selection only downwards, so a selection in another branch stays.
    if (item->IsDescendantOf(GetSelectedFolder()))
        SetSelected(item, VoNotify::kNo);
}

// Buttons

void VoDirectoryTreeControl::CreateButtons(VoLayout* layout, bool isFlat) {
    VoAddFileButtons(*this, layout, isFlat,
                     {{"create", "Create", [this] { CreateDirectory(); }},
                      {"rename", "Rename", [this] { RenameSelected(); }},
                      {"delete", "Delete", [this] { DeleteSelected(); }}});
}

void VoDirectoryTreeControl::CreateDirectory() {
    const VoLink<VoDirectoryTreeDynamic> item = &GetSelectedFolder();
    const VoString name = VoCreateDirectoryWithDialog({GetRootPath(), item->GetPath()}, *this);
    if (!item || name.IsEmpty())
        return;
    const VoGuiLock lock;
    // The old list doesn't contain the new folder, so it is discarded before the search.
    item->ReleaseChildren();
    if (VoTreeItem* const created = item->FindChild(name)) {
        SetItemsOpen(*created, true);
        EnsureVisible(*created);
        SetSelected(created, VoNotify::kYes);
    }
    Invalidate();
}

VoFileLocation VoDirectoryTreeControl::GetLocation(const VoDirectoryTreeDynamic& item) const {
    return {GetRootPath(), static_cast<const VoDirectoryTreeDynamic*>(item.GetParent())->GetPath()};
}

/// Renames the selected folder. Does nothing for the root, because the paths of all other folders start with
/// its path.
void VoDirectoryTreeControl::RenameSelected() {
    const VoLink<VoDirectoryTreeDynamic> item = &GetSelectedFolder();
    if (item->IsRoot())
        return;
    const VoString name = VoRenameFileWithDialog(GetLocation(*item), item->GetName(), item->GetName(), *this);
    if (name.IsEmpty() || !item)
        return;
    // Change the name before repainting and notifying, because both should use the new name and
    // path.
    item->SetName(name);
    RepaintItem(item);
    NotifySelection();
}

void VoDirectoryTreeControl::DeleteSelected() {
    const VoLink<VoDirectoryTreeDynamic> item = &GetSelectedFolder();
    if (item->IsRoot())
        return;
    const VoDeletionResult deletion =
        VoDeleteFileWithDialog(GetLocation(*item), item->GetName(), item->GetName(), *this);
    if (deletion == VoDeletionResult::kNone || !item)
        return;
    if (deletion == VoDeletionResult::kComplete) {
        RemoveItem(*item, VoNotify::kYes);
        return;
    }
    // After an error some contents may be gone while the folder remains, so the item stays but its
    // children are read again.
    item->ReleaseChildren();
    Invalidate();
    NotifySelection();
}

/// Posts the selection event although the same item stays selected, because its name or contents have
/// changed.
void VoDirectoryTreeControl::NotifySelection() {
    GetSelectionEvent().Fire(*VoGetWindowsConfiguration(), {nullptr, this});
}

#include "gui/dialogs/directory_tree.h"

#include "core/error/exception.h"
#include "core/files/file_finder.h"
#include "core/files/file_operations.h"
#include "core/files/path.h"
#include "core/text/translation.h"
#include "gui/dialogs/file_icon.h"

// Items

VoDirectoryTreeDynamic::VoDirectoryTreeDynamic(const VoString& path, Options options)
    : name_(path.IsEmpty() ? "/" : VoGetAbsolutePath(path)), options_(options) {
    isOpen = true;
}

void VoDirectoryTreeDynamic::EnsureChildren() {
    if (isFile_ || std::exchange(isListed_, true))
        return;
    try {
        List();
    } catch (const VoException&) {
        // A folder that can't be read shows nothing.
    }
}

void VoDirectoryTreeDynamic::List() {
    const VoString path = GetPath();
    ListEntries(path, false);
    if (options_.listsFiles)
        ListEntries(path, true);
}

void VoDirectoryTreeDynamic::Update() {
    hasChildren_.reset();
    if (!isListed_)
        return;
    try {
        VoDirectoryTreeDynamic now(GetPath(), false, options_);
        now.List();
        TakeChildren(now);
    } catch (const VoException&) {
        // It goes on showing what it did.
    }
}

VoTreeItem* VoDirectoryTreeDynamic::FindChild(const VoString& name) {
    VoTreeItem* found = VoTreeItem::FindChild(name);
    const auto isExact = [&] { return found && found->GetName() == name; };
    if (isExact() || isFile_ || !VoIsFileName(name) || !VoDirectoryExists(VoJoinPath(GetPath(), name)))
        return found;
    Update();
    found = VoTreeItem::FindChild(name);
    return isExact()
               ? found
               : &Append(std::unique_ptr<VoTreeItem>(new VoDirectoryTreeDynamic(name, false, options_)));
}

void VoDirectoryTreeDynamic::ListEntries(const VoString& path, bool files) {
    VoStringList names;
    VoFileFinder finder(path, !files, files);
    for (VoFoundFile file; finder.Next(file);)
        names.push_back(file.name);
    VoSortNames(names);
    for (const VoString& name : names)
        Append(std::unique_ptr<VoTreeItem>(new VoDirectoryTreeDynamic(name, files, options_)));
}

/// Looks no further than the first entry.
bool VoDirectoryTreeDynamic::HasChildren() const {
    if (isFile_ || isListed_)
        return !GetChildren().empty();
    if (!hasChildren_)
        try {
            VoFoundFile first;
            hasChildren_ = VoFileFinder(GetPath(), true, options_.listsFiles).Next(first);
        } catch (const VoException&) {
            hasChildren_ = true; // who knows
        }
    return *hasChildren_;
}

void VoDirectoryTreeDynamic::ReleaseChildren() {
    ClearChildren();
    isListed_ = false;
    hasChildren_.reset();
}

VoString VoDirectoryTreeDynamic::GetPath() const {
    return IsRoot() ? name_
                    : VoJoinPath(static_cast<const VoDirectoryTreeDynamic*>(GetParent())->GetPath(), name_);
}

VoString VoDirectoryTreeDynamic::GetRelativePath() const {
    if (IsRoot())
        return name_ == "/" ? name_ : VoString();
    return VoJoinPath(static_cast<const VoDirectoryTreeDynamic*>(GetParent())->GetRelativePath(), name_);
}

void VoDirectoryTreeDynamic::SetName(const VoString& name) {
    name_ = name;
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
    SetItemContent(VoContentDataRef({.text = VoTranslate("Root"), .font = VoStdFont::kItalic}));
}

void VoDirectoryTreeControl::SetRootPath(const VoString& path) {
    const VoContentDataRef content = GetItemContent();
    SetRoot(std::make_unique<VoDirectoryTreeDynamic>(path, GetRootItem().GetOptions()));
    SetItemContent(content);
}

void VoDirectoryTreeControl::SetItemContent(const VoContentDataRef& content) {
    GetRootItem().SetContent(content);
    RepaintItem(GetRoot());
}

VoDirectoryTreeDynamic& VoDirectoryTreeControl::GetSelectedItem() const {
    return static_cast<VoDirectoryTreeDynamic&>(GetSelected() ? *GetSelected() : *GetRoot());
}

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
    GetSelectedItem().isOpen = true;
}

void VoDirectoryTreeControl::UpdateSelected() {
    const VoGuiLock lock;
    GetSelectedItem().Update();
    Invalidate();
}

void VoDirectoryTreeControl::SelectTowards(const VoString& relativePath) {
    VoStringList names;
    VoSplitString(relativePath, u'/', names);
    VoTreeItem* item = GetRoot();
    for (const VoString& name : names) {
        VoTreeItem* const next = item->isOpen ? item->FindChild(name) : nullptr;
        if (!next)
            break;
        item = next;
    }
    if (item->IsBelow(GetSelectedItem()))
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
    const VoLink<VoDirectoryTreeDynamic> item = &GetSelectedItem();
    const VoString name = VoCreateDirectoryByHand({GetRootPath(), item->GetPath()}, *this);
    if (!item || name.IsEmpty())
        return;
    const VoGuiLock lock;
    item->ReleaseChildren();
    if (VoTreeItem* const created = item->FindChild(name)) {
        SetItemsOpen(*created, true);
        EnsureVisible(*created);
        SetSelected(created, VoNotify::kYes);
    }
    Invalidate();
}

VoFilePlace VoDirectoryTreeControl::GetPlaceOf(const VoDirectoryTreeDynamic& item) const {
    return {GetRootPath(), static_cast<const VoDirectoryTreeDynamic*>(item.GetParent())->GetPath()};
}

/// The root stays what it is: everything else is found from there.
void VoDirectoryTreeControl::RenameSelected() {
    const VoLink<VoDirectoryTreeDynamic> item = &GetSelectedItem();
    if (item->IsRoot())
        return;
    const VoString name = VoRenameByHand(GetPlaceOf(*item), item->GetName(), item->GetName(), *this);
    if (name.IsEmpty() || !item)
        return;
    item->SetName(name);
    RepaintItem(item);
    NotifySelection();
}

void VoDirectoryTreeControl::DeleteSelected() {
    const VoLink<VoDirectoryTreeDynamic> item = &GetSelectedItem();
    if (item->IsRoot())
        return;
    const VoDeletion deletion = VoDeleteByHand(GetPlaceOf(*item), item->GetName(), item->GetName(), *this);
    if (deletion == VoDeletion::kNone || !item)
        return;
    if (deletion == VoDeletion::kWhole) {
        RemoveItem(*item, VoNotify::kYes);
        return;
    }
    item->ReleaseChildren();
    Invalidate();
    NotifySelection();
}

/// What is selected has become something else.
void VoDirectoryTreeControl::NotifySelection() {
    GetSelectionEvent().Fire(*VoGetWindowsConfiguration(), {nullptr, this});
}

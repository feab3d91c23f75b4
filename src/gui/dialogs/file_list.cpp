#include "gui/dialogs/file_list.h"

#include "core/files/path.h"
#include "gui/controls/name_index.h"
#include "gui/dialogs/file_actions.h"
#include "gui/dialogs/file_icon.h"

/// Holds its file, wherever it is dragged.
class VoFileListBox::Item final : public VoListItem {
public:
    Item(const VoFileListBox& list, const VoFoundFile& file) : list_(list), file_(file) {}

    VoString GetName() const override { return file_.name; }
    /// Icons are looked for when their rows come into view.
    VoContentDataRef GetContent() const override {
        if (!content_)
            content_ = list_.MakeContent(file_);
        return *content_;
    }

    const VoFoundFile& GetFile() const { return file_; }
    void Rename(const VoString& name) { file_.name = name; }
    /// Icon and text may be others now.
    void ForgetContent() { content_.reset(); }

private:
    const VoFileListBox& list_;
    VoFoundFile file_;
    mutable std::optional<VoContentDataRef> content_;
};

VoString VoGetOnlyExtension(const VoFileFilterList& filters) {
    VoString only;
    std::size_t count = 0;
    for (const VoFileFilter& filter : filters) {
        count += filter.extensions.size();
        if (!filter.extensions.empty())
            only = filter.extensions.front();
    }
    return count == 1 ? only : VoString();
}

VoFileListBox::VoFileListBox(VoControl* parent, const VoString& name, bool showsDirectories, bool showsIcons)
    : VoListBox(parent, name), showsDirectories_(showsDirectories), showsIcons_(showsIcons) {
    if (showsIcons)
        SetItemHeight(std::max(GetItemHeight(), ScaleHeight(kVoFileRowHeight)));
}

// Listing

void VoFileListBox::SetDirectory(const VoString& directory, const VoFileFilterList& filters) {
    VoVector<VoFoundFile> files;
    VoFileFinder finder(directory, showsDirectories_, true, filters);
    for (VoFoundFile file; finder.Next(file);)
        files.push_back(file);
    std::ranges::sort(files, [](const VoFoundFile& a, const VoFoundFile& b) {
        if (a.isDirectory != b.isDirectory)
            return a.isDirectory;
        const int order = VoCompareNames(a.name, b.name);
        return order != 0 ? order < 0 : a.name < b.name;
    });
    const bool isOther = std::exchange(directory_, directory) != directory;
    hidesExtensions_ = !VoGetOnlyExtension(filters).IsEmpty();
    ShowFiles(std::move(files), !isOther);
    if (isOther)
        SetSelected(0, VoNotify::kNo);
}

void VoFileListBox::ClearDirectory() {
    directory_.Clear();
    ShowFiles({}, false);
}

/// Where several can be selected, checked or dragged, the same files stay so when their folder is listed anew.
void VoFileListBox::ShowFiles(VoVector<VoFoundFile> files, bool isSameFolder) {
    const VoListOptions& options = ListOptions();
    VoVector<int> origins;
    if (isSameFolder && (options.isMultiSelect || options.hasItemChecks || options.isItemMovable)) {
        const VoNameIndex names(GetItemCount(), [this](int index) { return GetFile(index).name; });
        for (const VoFoundFile& file : files) {
            const int origin = names.Find(file.name);
            origins.push_back(origin >= 0 && GetFile(origin) == file ? origin : -1);
        }
        for (int index = 0; index < GetItemCount(); ++index)
            if (VoListItem* const item = GetMadeItem(index))
                static_cast<Item*>(item)->ForgetContent();
    }
    files_ = std::move(files);
    const auto make = [this](int index) { return std::make_unique<Item>(*this, files_[index]); };
    if (origins.empty())
        SetItems(static_cast<int>(files_.size()), make);
    else
        RearrangeItems(origins, make);
}

const VoFoundFile& VoFileListBox::GetFile(int index) const {
    const VoListItem* const item = GetMadeItem(index);
    return item ? static_cast<const Item*>(item)->GetFile() : files_[index];
}

VoVector<VoFoundFile> VoFileListBox::GetFiles() const {
    VoVector<VoFoundFile> files;
    for (int index = 0; index < GetItemCount(); ++index)
        files.push_back(GetFile(index));
    return files;
}

VoContentDataRef VoFileListBox::MakeContent(const VoFoundFile& file) const {
    VoContentData content{.text = GetText(file), .textFlags = kVoTextMiddle | kVoTextSingleLine};
    if (file.isDirectory || showsIcons_)
        content.image = VoLoadFileIcon(VoJoinPath(directory_, file.name));
    return VoContentDataRef(content);
}

VoString VoFileListBox::GetText(const VoFoundFile& file) const {
    const int dot = file.isDirectory || !hidesExtensions_ ? -1 : file.name.FindLast(u'.');
    return dot > 0 ? file.name.Substring(0, dot) : file.name;
}

// The current entry

const VoFoundFile* VoFileListBox::GetSelectedFile() const {
    return GetItemCount() == 0 ? nullptr : &GetFile(GetSelected());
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
    return file ? GetText(*file) : VoString();
}

int VoFileListBox::FindItem(const VoString& name) const {
    if (name.IsEmpty())
        return -1;
    const auto indexOf = [&](auto matches) {
        for (int index = 0; index < GetItemCount(); ++index)
            if (matches(GetFile(index).name))
                return index;
        return -1;
    };
    const int exact = indexOf([&](const VoString& own) { return own == name; });
    return exact >= 0 ? exact : indexOf([&](const VoString& own) { return VoSameName(own, name); });
}

void VoFileListBox::SelectByInput(const VoInputEvent& event, int index) {
    VoListBox::SelectByInput(event, index);
    if (event.kind == VoInputKind::kRelease || event.kind == VoInputKind::kKeyDown)
        picked_.Fire(*VoGetWindowsConfiguration(), {nullptr, this});
}

// Buttons

void VoFileListBox::CreateButtons(VoLayout* layout, bool isFlat) {
    VoAddFileButtons(*this, layout, isFlat,
                     {{"rename", "Rename", [this] { RenameSelected(); }},
                      {"delete", "Delete", [this] { DeleteSelected(); }}});
}

/// What the buttons are for: the current entry or, where only others are marked, the first of those. -1 when there is
/// none.
int VoFileListBox::GetIndexToChange() const {
    if (GetItemCount() == 0)
        return -1;
    const int marked = ListOptions().isMultiSelect ? GetFirstSelected() : -1;
    return marked < 0 || IsItemSelected(GetSelected()) ? GetSelected() : marked;
}

/// The folder isn't read anew: what is shown is sorted, files first.
void VoFileListBox::RenameSelected() {
    const int selected = GetIndexToChange();
    if (selected < 0)
        return;
    const VoLink<VoFileListBox> self = this;
    const VoFilePlace place{rootPath_, directory_};
    const VoFoundFile file = GetFile(selected);
    const VoString name = VoRenameByHand(place, file.name, GetText(file), *this);
    if (name.IsEmpty() || !self || directory_ != place.folder)
        return;
    const VoGuiLock lock;
    for (int index = 0; index < GetItemCount(); ++index)
        if (GetFile(index).name == file.name)
            static_cast<Item&>(GetItem(index)).Rename(name);
    VoVector<VoFoundFile> files = GetFiles();
    std::ranges::stable_sort(files, [this](const VoFoundFile& a, const VoFoundFile& b) {
        return a.isDirectory != b.isDirectory ? b.isDirectory : VoCompareNames(GetText(a), GetText(b)) < 0;
    });
    ShowFiles(std::move(files), true);
    SetSelected(FindItem(name), VoNotify::kNo);
}

void VoFileListBox::DeleteSelected() {
    const int selected = GetIndexToChange();
    if (selected < 0)
        return;
    const VoLink<VoFileListBox> self = this;
    const VoFilePlace place{rootPath_, directory_};
    const VoFoundFile file = GetFile(selected);
    const VoDeletion deletion = VoDeleteByHand(place, file.name, GetText(file), *this);
    if (deletion != VoDeletion::kWhole || !self || directory_ != place.folder)
        return;
    const VoGuiLock lock;
    VoVector<VoFoundFile> files = GetFiles();
    std::erase_if(files, [&](const VoFoundFile& shown) { return shown.name == file.name; });
    ShowFiles(std::move(files), true);
}

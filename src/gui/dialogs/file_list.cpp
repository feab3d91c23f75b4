#include "gui/dialogs/file_list.h"

#include "core/files/path.h"
#include "gui/dialogs/file_actions.h"
#include "gui/dialogs/file_icon.h"

namespace {

class FileItem final : public VoListItem {
public:
    FileItem(const VoString& name, const VoContentDataRef& content) : name_(name), content_(content) {}

    VoString GetName() const override { return name_; }
    VoContentDataRef GetContent() const override { return content_; }

private:
    VoString name_;
    VoContentDataRef content_;
};

} // namespace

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
    files_ = std::move(files);
    ShowFiles();
    if (isOther)
        SetSelected(0, VoNotify::kNo);
}

void VoFileListBox::ClearDirectory() {
    directory_.Clear();
    files_.clear();
    ShowFiles();
}

/// Icons are looked for when their rows come into view.
void VoFileListBox::ShowFiles() {
    SetItems(static_cast<int>(files_.size()), [this](int index) {
        const VoFoundFile& file = files_[index];
        VoContentData content{.text = GetText(file), .textFlags = kVoTextMiddle | kVoTextSingleLine};
        if (file.isDirectory || showsIcons_)
            content.image = VoLoadFileIcon(VoJoinPath(directory_, file.name), ScaleWidth(kVoFileIconSize));
        return std::make_unique<FileItem>(file.name, VoContentDataRef(content));
    });
}

VoString VoFileListBox::GetText(const VoFoundFile& file) const {
    const int dot = file.isDirectory || !hidesExtensions_ ? -1 : file.name.FindLast(u'.');
    return dot > 0 ? file.name.Substring(0, dot) : file.name;
}

// The current entry

const VoFoundFile* VoFileListBox::GetSelectedFile() const {
    return files_.empty() ? nullptr : &files_[GetSelected()];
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
        const auto found = std::ranges::find_if(files_, matches, &VoFoundFile::name);
        return found == files_.end() ? -1 : static_cast<int>(found - files_.begin());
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

/// The folder isn't read anew: what is shown is sorted, files first.
void VoFileListBox::RenameSelected() {
    const VoFoundFile* const selected = GetSelectedFile();
    if (!selected)
        return;
    const VoLink<VoFileListBox> self = this;
    const VoFilePlace place{rootPath_, directory_};
    const VoString oldName = selected->name;
    const VoString name = VoRenameByHand(place, oldName, GetSelectedText(), *this);
    if (name.IsEmpty() || !self || directory_ != place.folder)
        return;
    const VoGuiLock lock;
    for (VoFoundFile& file : files_)
        if (file.name == oldName)
            file.name = name;
    std::ranges::stable_sort(files_, [this](const VoFoundFile& a, const VoFoundFile& b) {
        return a.isDirectory != b.isDirectory ? b.isDirectory : VoCompareNames(GetText(a), GetText(b)) < 0;
    });
    ShowFiles();
    SetSelected(FindItem(name), VoNotify::kNo);
}

void VoFileListBox::DeleteSelected() {
    const VoFoundFile* const selected = GetSelectedFile();
    if (!selected)
        return;
    const VoLink<VoFileListBox> self = this;
    const VoFilePlace place{rootPath_, directory_};
    const VoString name = selected->name;
    const VoDeletion deletion = VoDeleteByHand(place, name, GetSelectedText(), *this);
    if (deletion != VoDeletion::kWhole || !self || directory_ != place.folder)
        return;
    const VoGuiLock lock;
    std::erase_if(files_, [&](const VoFoundFile& file) { return file.name == name; });
    ShowFiles();
}

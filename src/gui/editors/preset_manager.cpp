#include "gui/editors/preset_manager.h"

#include "core/files/file_operations.h"
#include "core/files/folder_lock.h"
#include "core/files/path.h"
#include "core/files/system_folder.h"
#include "core/stream/memory_stream.h"
#include "core/text/formatter.h"
#include "graphics/icons.h"
#include "gui/content/content_layout.h"
#include "gui/control/panel.h"
#include "gui/controls/list_box.h"
#include "gui/dialogs/dialog_window.h"
#include "gui/dialogs/message_dialog.h"
#include "gui/layout/layout.h"

#include <vector>

namespace {

bool AreEqual(const VoXMLItem& a, const VoXMLItem& b) {
    VoMemoryStream first, second;
    a.Write(first);
    b.Write(second);
    return std::ranges::equal(first.GetBytes(), second.GetBytes());
}

/// A file of presets. Each change starts from what the file holds by then: other windows and programs write it,
/// too. One that can't be read is never written.
class PresetFile {
public:
    static constexpr char kElement[] = "preset";

    explicit PresetFile(const VoString& type) : type_(type) {}

    /// The whole document; without presets when there is no file yet.
    void Load(VoXMLItem& document) const {
        document.SetName(type_ + "presetspresets");
        const VoString path = GetPath();
        if (!VoPathExists(path))
            return;
        try {
            document.LoadFromFile(path);
        } catch (const VoException& error) {
            VoThrow(VoFormat(VoTranslate("Error loading file \"{0}\"."), path) + " " + error.GetMessage());
        }
    }
    void Add(const std::function<void(VoXMLItem& preset)>& save) const {
        const VoFolderLock lock(GetFolder());
        VoXMLItem document;
        Load(document);
        save(document.AppendSubItem(kElement));
        document.SaveToFile(GetPath());
    }
    void Remove(const VoXMLItem& preset) const {
        const VoFolderLock lock(GetFolder());
        VoXMLItem document;
        Load(document);
        const auto presets = document.GetSubItems();
        const auto found =
            std::ranges::find_if(presets, [&](const VoXMLItem* item) { return AreEqual(*item, preset); });
        if (found == presets.end())
            return;
        document.RemoveSubItem(**found);
        document.SaveToFile(GetPath());
    }

private:
    static VoString GetFolder() { return VoGetSystemPath(VoSystemFolder::kUserData); }
    VoString GetPath() const { return VoJoinPath(GetFolder(), type_ + "presets.xml"); }

    VoString type_;
};

void ShowFailure(const VoException& error, VoControl* owner) {
    VoShowErrorBox(error.GetMessage(), owner);
}

} // namespace

class VoPresetManager::PresetWindow final : public VoWindow {
public:
    PresetWindow(VoPresetManager& manager, VoControl* owner, const PresetFile& file,
                 const VoXMLItem& document);

    void ApplySelected();
    bool HasApplied() const { return hasApplied_; }

private:
    /// Pictures are drawn as they come into view.
    void List();
    /// Null where there is none.
    const VoXMLItem* GetSelected() const {
        return list_.GetSelectedItem() ? presets_[list_.GetSelected()] : nullptr;
    }
    void AddPreset();
    void DeletePreset();

    VoLink<VoPresetManager> manager_;
    PresetFile file_;
    std::vector<const VoXMLItem*> presets_; ///< those that are listed
    VoListBox& list_;
    bool hasApplied_ = false;
};

VoPresetManager::PresetWindow::PresetWindow(VoPresetManager& manager, VoControl* owner,
                                            const PresetFile& file, const VoXMLItem& document)
    : VoWindow(owner, manager.type_ + "presets", VoTranslate("Presets")), manager_(&manager), file_(file),
      list_(Add<VoListBox>("listbox")) {
    SetClientControl(&list_);
    list_.SetItemHeight(0);
    list_.ListOptions().fitsColumns = true;
    VoXMLItemIterator<const VoXMLItem> presets(document, PresetFile::kElement);
    while (const VoXMLItem* preset = presets.Next())
        if (manager.IsListed(*preset))
            presets_.push_back(preset);
    List();
    constexpr int kMostRows = 16, kColumnSpace = 10;
    list_.ListOptions().minimalRowCount = std::min(list_.GetItemCount(), kMostRows);
    const VoScopedDrawer drawer(*this);
    const int width = presets_.empty() ? 0 : VoMeasureContent(*list_.GetItem(0).GetContent(), *drawer).x;
    list_.SetColumnWidth(width + kColumnSpace);
    list_.SetMinimalClientSize({250, 250});
    list_.GetClickEvent(VoClick::kLeftDouble).Connect(*this, [this] { ApplySelected(); });

    const auto add = [&](const char* name, const char* text, VoStdIcon icon,
                         void (PresetWindow::*act)()) -> VoButton& {
        VoButton& button = Add<VoButton>(
            VoString::FromLiteral(name),
            VoContentDataRef({.text = VoTranslate(VoString::FromLiteral(text)), .image = icon}));
        button.GetClickEvent().Connect(*this, [this, act] { (this->*act)(); });
        return button;
    };
    VoButton& adding = add("add", "Add preset", VoStdIcon::kAdd, &PresetWindow::AddPreset);
    VoButton& deleting = add("delete", "Delete preset", VoStdIcon::kDelete, &PresetWindow::DeletePreset);
    const VoDialogButtons buttons(*this, true);
    buttons.ok.SetDefault();
    for (VoButton* button : {&adding, &deleting, &buttons.ok, buttons.cancel})
        buttons.layout.Place(*button);
}

void VoPresetManager::PresetWindow::List() {
    list_.SetItems(static_cast<int>(presets_.size()), [this](int index) {
        return std::make_unique<VoListBoxItem>(
            VoContentDataRef({.image = manager_ ? manager_->DrawPreview(*presets_[index], *this) : nullptr}));
    });
}

void VoPresetManager::PresetWindow::ApplySelected() {
    const VoXMLItem* const preset = GetSelected();
    if (!preset || !manager_)
        return;
    hasApplied_ = true;
    try {
        manager_->Apply(*preset);
    } catch (const VoException& error) {
        ShowFailure(error, this);
    }
}

void VoPresetManager::PresetWindow::AddPreset() {
    if (!manager_)
        return;
    try {
        file_.Add([this](VoXMLItem& preset) { manager_->SavePreset(preset); });
        EndModal(static_cast<int>(VoModalValue::kCancel));
    } catch (const VoException& error) {
        ShowFailure(error, this);
    }
}

void VoPresetManager::PresetWindow::DeletePreset() {
    const VoXMLItem* const preset = GetSelected();
    if (!preset ||
        !VoShowQuestionBox(VoTranslate("Are you sure you want to delete selected preset?"), this, true))
        return;
    try {
        file_.Remove(*preset);
        const int index = list_.GetSelected(), first = list_.GetFirstVisible();
        std::erase(presets_, preset);
        List();
        list_.SetSelected(index, VoNotify::kNo);
        list_.SetFirstVisible(first);
    } catch (const VoException& error) {
        ShowFailure(error, this);
    }
}

void VoPresetManager::CreatePresetButton(VoControl& control) {
    VoCaptionButton& button =
        control.AddCaptionButton(std::make_unique<VoCaptionButton>("presetbutton", VoStdIcon::kProcess));
    button.SetEndsGroup(true);
    button.GetClickEvent().Connect(*this, [this, &control] { ShowPresetWindow(&control); });
}

bool VoPresetManager::ShowPresetWindow(VoControl* owner) {
    const VoLink<VoPresetManager> self = this;
    const VoLink<VoControl> above = owner;
    const PresetFile file(type_);
    VoXMLItem document;
    try {
        file.Load(document);
    } catch (const VoException& error) {
        ShowFailure(error, owner);
        if (!self)
            return false;
    }
    PresetWindow window(*this, above, file, document);
    if (window.ShowModal() == static_cast<int>(VoModalValue::kOk))
        window.ApplySelected();
    return window.HasApplied();
}

void VoPresetManager::Apply(const VoXMLItem& preset) {
    ApplyPreset(preset);
    changed_.Fire(*VoGetWindowsConfiguration(), {.sender = &edited_});
}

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

namespace {

class PresetItem final : public VoListBoxItem {
public:
    PresetItem(const VoXMLItem& preset, std::shared_ptr<const VoBitmap> preview)
        : VoListBoxItem(VoContentDataRef({.image = std::move(preview)})), preset_(preset) {}

    const VoXMLItem& GetPreset() const { return preset_; }

private:
    VoXMLItem preset_;
};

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
    void List(const VoXMLItem& document);
    void AddPreset();
    void DeletePreset();

    VoLink<VoPresetManager> manager_;
    PresetFile file_;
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
    List(document);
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

void VoPresetManager::PresetWindow::List(const VoXMLItem& document) {
    const VoScopedDrawer drawer(*this);
    int widest = 0;
    VoXMLItemIterator<const VoXMLItem> presets(document, PresetFile::kElement);
    while (const VoXMLItem* preset = presets.Next())
        if (auto preview = manager_->DrawPreview(*preset, *this)) {
            const PresetItem& item = list_.AddItem<PresetItem>(*preset, std::move(preview));
            widest = std::max(widest, VoMeasureContent(*item.GetContent(), *drawer).x);
        }
    constexpr int kMostRows = 16, kColumnSpace = 10;
    list_.ListOptions().minimalRowCount = std::min(list_.GetItemCount(), kMostRows);
    list_.SetColumnWidth(widest + kColumnSpace);
}

void VoPresetManager::PresetWindow::ApplySelected() {
    const auto* const item = static_cast<const PresetItem*>(list_.GetSelectedItem());
    if (!item || !manager_)
        return;
    hasApplied_ = true;
    try {
        manager_->Apply(item->GetPreset());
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
    const int index = list_.GetSelected();
    if (!list_.GetSelectedItem() ||
        !VoShowQuestionBox(VoTranslate("Are you sure you want to delete selected preset?"), this, true))
        return;
    try {
        file_.Remove(static_cast<const PresetItem&>(list_.GetItem(index)).GetPreset());
        list_.RemoveItemAt(index);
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

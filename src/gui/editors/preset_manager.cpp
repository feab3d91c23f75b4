/*
 * Lets the user pick, add and delete presets, which are stored as XML elements in one file for
 * each type. ShowPresetWindow loads the file into a document and runs a modal window that lists
 * the applicable presets as previews. The window points into that document, so the document must
 * outlive it. Adding and deleting work on a freshly loaded copy of the file under a folder lock,
 * not on the document of the window. Applying a preset goes back through the manager, which then
 * fires its change event. The manager can disappear while a dialog is open, so it is reached
 * through links.
 */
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
#include "platform/file_system.h"

#include <vector>

namespace {

// Compares the written form of both elements. Pointers can't be compared, because the element in
// the window and the one in a newly loaded document are different objects.
bool AreEqual(const VoXMLItem& a, const VoXMLItem& b) {
    VoMemoryStream first, second;
    a.Write(first);
    b.Write(second);
    return std::ranges::equal(first.GetBytes(), second.GetBytes());
}

/// The file that contains the presets of one type. Other windows and processes may write to the same file. So
/// every change first reads the file again. A file that can't be read is never overwritten.
class PresetFile {
public:
    static constexpr char kPresetElement[] = "preset";

    explicit PresetFile(const VoString& type) : type_(type) {}

    /// Reads the whole document. If there is no file yet, the document contains no presets.
    void Load(VoXMLItem& document) const {
        // The name is set before the check for a missing file, so that the first saved preset gets
        // a document with a named root.
        document.SetName(type_ + "presetspresets");
        const VoString path = GetPath();
        // Only a missing file counts as empty. Any other problem throws, which stops Add and
        // Remove before they save.
        if (VoIsMissing(path.ToUTF8()))
            return;
        try {
            document.LoadFromFile(path);
        } catch (const VoException& error) {
            VoThrow(VoFormat(VoTranslate("Error loading file \"{0}\"."), path) + " " + error.GetMessage());
        }
    }
    void Add(const std::function<void(VoXMLItem& preset)>& savePreset) const {
        // The lock is held from reading to saving. Otherwise, a preset that another process saves
        // in between would be lost.
        const VoFolderLock lock(GetFolder());
        VoXMLItem document;
        Load(document);
        // If the callback throws, the file stays as it was, because saving comes last.
        savePreset(document.AppendSubItem(kPresetElement));
        document.SaveToFile(GetPath());
    }
    void Remove(const VoXMLItem& preset) const {
        const VoFolderLock lock(GetFolder());
        VoXMLItem document;
        Load(document);
        const auto presets = document.GetSubItems();
        // Searches by content, since the file may have changed after the window was opened. Of
        // several identical presets, only the first is removed.
        const auto found =
            std::ranges::find_if(presets, [&](const VoXMLItem* item) { return AreEqual(*item, preset); });
        // The preset is already gone, for example deleted in another window, so there is nothing
        // to save.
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

void ShowErrorMessage(const VoException& error, VoControl* owner) {
    VoShowErrorBox(error.GetMessage(), owner);
}

} // namespace

// The modal window with the list of presets. It holds pointers to elements of the document that
// ShowPresetWindow owns, and never changes that document. Index i of the list box belongs to index
// i of presets_, so both have to be updated together.
class VoPresetManager::PresetWindow final : public VoWindow {
public:
    PresetWindow(VoPresetManager& manager, VoControl* owner, const PresetFile& file,
                 const VoXMLItem& document);

    void ApplySelected();
    bool HasAppliedPreset() const { return hasAppliedPreset_; }

private:
    /// Fills the list with the presets. Their previews are created when they become visible.
    void FillList();
    // Returns null if nothing is selected.
    const VoXMLItem* GetSelectedPreset() const {
        return list_.GetSelectedItem() ? presets_[list_.GetSelectedIndex()] : nullptr;
    }
    void AddPreset();
    void DeletePreset();

    VoLink<VoPresetManager> manager_;
    PresetFile file_;
    std::vector<const VoXMLItem*> presets_; ///< in the order of the list box
    VoListBox& list_;
    // Set when a preset is about to be applied, so an attempt that ends with an error message
    // counts too.
    bool hasAppliedPreset_ = false;
};

VoPresetManager::PresetWindow::PresetWindow(VoPresetManager& manager, VoControl* owner,
                                            const PresetFile& file, const VoXMLItem& document)
    : VoWindow(owner, manager.type_ + "presets", VoTranslate("Presets")), manager_(&manager), file_(file),
      list_(Add<VoListBox>("listbox")) {
    SetClientControl(&list_);
    list_.SetItemHeight(0);
    list_.GetListOptions().computesColumnCount = true;
    // Presets that don't suit the current value are left out of the list but stay in the file.
    VoXMLItemIterator<const VoXMLItem> presets(document, PresetFile::kPresetElement);
    while (const VoXMLItem* preset = presets.Next())
        if (manager.IsApplicable(*preset))
            presets_.push_back(preset);
    FillList();
    constexpr int kMaxRowCount = 16, kColumnSpace = 10;
    list_.GetListOptions().minimalRowCount = std::min(list_.GetItemCount(), kMaxRowCount);
    const VoScopedDrawer drawer(*this);
    // Measuring the first preview is enough, because all previews must have the same size. Without
    // presets there is no item 0 to measure.
    const int width = presets_.empty() ? 0 : VoMeasureContent(*list_.GetItem(0).GetContent(), *drawer).x;
    list_.SetColumnWidth(width + kColumnSpace);
    list_.SetMinimalClientSize({250, 250});
    // ApplySelected doesn't close the window itself, so the user can try several presets in a row.
    list_.GetClickEvent(VoClick::kLeftDouble).Connect(*this, [this] { ApplySelected(); });

    const auto add = [&](const char* name, const char* text, VoStdIcon icon,
                         void (PresetWindow::*action)()) -> VoButton& {
        VoButton& button = Add<VoButton>(
            VoString::FromLiteral(name),
            VoContentDataRef({.text = VoTranslate(VoString::FromLiteral(text)), .image = icon}));
        // `action` is captured by value, because the lambda runs long after the constructor has
        // ended.
        button.GetClickEvent().Connect(*this, [this, action] { (this->*action)(); });
        return button;
    };
    VoButton& addButton = add("add", "Add preset", VoStdIcon::kAdd, &PresetWindow::AddPreset);
    VoButton& deleteButton = add("delete", "Delete preset", VoStdIcon::kDelete, &PresetWindow::DeletePreset);
    const VoDialogButtons buttons(*this, true);
    buttons.ok.SetDefault();
    for (VoButton* button : {&addButton, &deleteButton, &buttons.ok, buttons.cancel})
        buttons.layout.Place(*button);
}

void VoPresetManager::PresetWindow::FillList() {
    list_.SetItems(static_cast<int>(presets_.size()), [this](int index) {
        // This runs later, when an item becomes visible. By then the manager may be gone, and the
        // item gets no image.
        return std::make_unique<VoListBoxItem>(VoContentDataRef(
            {.image = manager_ ? manager_->CreatePreview(*presets_[index], *this) : nullptr}));
    });
}

void VoPresetManager::PresetWindow::ApplySelected() {
    const VoXMLItem* const preset = GetSelectedPreset();
    if (!preset || !manager_)
        return;
    hasAppliedPreset_ = true;
    try {
        manager_->ApplyAndNotify(*preset);
    } catch (const VoException& error) {
        ShowErrorMessage(error, this);
    }
}

// Saves the current value as a new preset and closes the window. The result is "Cancel", so that
// ShowPresetWindow doesn't apply the selected preset over the value just saved. The new preset
// appears when the window is opened again.
void VoPresetManager::PresetWindow::AddPreset() {
    if (!manager_)
        return;
    try {
        file_.Add([this](VoXMLItem& preset) { manager_->SavePreset(preset); });
        EndModal(static_cast<int>(VoModalValue::kCancel));
    } catch (const VoException& error) {
        ShowErrorMessage(error, this);
    }
}

void VoPresetManager::PresetWindow::DeletePreset() {
    const VoXMLItem* const preset = GetSelectedPreset();
    if (!preset ||
        !VoShowQuestionBox(VoTranslate("Are you sure you want to delete selected preset?"), this, true))
        return;
    try {
        // The file comes first: if this throws, the list still shows the preset.
        file_.Remove(*preset);
        const int index = list_.GetSelectedIndex(), first = list_.GetFirstVisible();
        // Removes only the pointer. The element stays in the document, so the other pointers
        // remain valid.
        std::erase(presets_, preset);
        FillList();
        // Selects the preset that has moved up to the place of the deleted one, and keeps the
        // scroll position.
        list_.SetSelected(index, VoNotify::kNo);
        list_.SetFirstVisible(first);
    } catch (const VoException& error) {
        ShowErrorMessage(error, this);
    }
}

void VoPresetManager::CreatePresetButton(VoControl& control) {
    VoCaptionButton& button =
        control.AddCaptionButton(std::make_unique<VoCaptionButton>("presetbutton", VoStdIcon::kProcess));
    button.SetLastInGroup(true);
    button.GetClickEvent().Connect(*this, [this, &control] { ShowPresetWindow(&control); });
}

bool VoPresetManager::ShowPresetWindow(VoControl* owner) {
    // The error box below is modal too, so this object and the owner may be destroyed before the
    // window opens. The links reveal that.
    const VoLink<VoPresetManager> self = this;
    const VoLink<VoControl> ownerLink = owner;
    const PresetFile file(type_);
    VoXMLItem document;
    try {
        file.Load(document);
    } catch (const VoException& error) {
        ShowErrorMessage(error, owner);
        // After the message, the window opens anyway if the manager still exists.
        if (!self)
            return false;
    }
    PresetWindow window(*this, ownerLink, file, document);
    // From here on, only the local window is used, as this object may no longer exist.
    // ApplySelected checks its own link to the manager.
    if (window.ShowModal() == static_cast<int>(VoModalValue::kOk))
        window.ApplySelected();
    return window.HasAppliedPreset();
}

void VoPresetManager::ApplyAndNotify(const VoXMLItem& preset) {
    // Listeners must find the new value, so the event comes second. If applying throws, no event
    // is fired.
    ApplyPreset(preset);
    changeEvent_.Fire(*VoGetWindowsConfiguration(), {.sender = &eventSender_});
}

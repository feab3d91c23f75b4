/*
 * Transfers the state of a control as XML to and from the clipboard or a file. Copying and saving
 * take the state from `GetSavedState`, while pasting and loading read a complete item first and
 * pass it to `RestoreState`. Errors arrive as `VoException` and end in an error box. Since a
 * dialog may outlive the control and this object, the code after a dialog has to get by without
 * members.
 */
#include "gui/editors/clipboard_io_manager.h"

#include "core/clipboard/clipboard.h"
#include "core/text/formatter.h"
#include "graphics/icons.h"
#include "gui/dialogs/file_dialog.h"
#include "gui/dialogs/message_dialog.h"

namespace {

void ShowError(const VoString& text, VoControl& owner) {
    VoShowErrorBox(text, &owner);
}

} // namespace

VoClipboardIOManager::VoClipboardIOManager(VoControl& control, const VoStateFormat& format,
                                           std::function<void(const VoXMLItem& state)> restoreState)
    : control_(control), format_(format), restoreState_(std::move(restoreState)) {
    // `control` may still be under construction here, so the default keeps a reference and calls
    // `LoadState` later, when a state is restored.
    if (!restoreState_)
        restoreState_ = [&control](const VoXMLItem& state) { control.LoadState(state); };
}

void VoClipboardIOManager::CreateButtons(bool forClipboard, bool forFiles) {
    const auto add = [this](const char* name, VoStdIcon icon, void (VoClipboardIOManager::*action)()) {
        VoCaptionButton& button =
            control_.AddCaptionButton(std::make_unique<VoCaptionButton>(VoString::FromLiteral(name), icon));
        button.GetClickEvent().Connect(*this, [this, action] { (this->*action)(); });
    };
    if (forClipboard) {
        add("copy", VoStdIcon::kClipboardCopy, &VoClipboardIOManager::CopyToClipboard);
        add("paste", VoStdIcon::kClipboardPaste, &VoClipboardIOManager::PasteFromClipboard);
    }
    if (forFiles) {
        add("load", VoStdIcon::kLoad, &VoClipboardIOManager::LoadFromFile);
        add("save", VoStdIcon::kSave, &VoClipboardIOManager::SaveToFile);
    }
    // The condition matters: if no button was added, `back()` would refer to a button from
    // elsewhere or to an empty container.
    if (forClipboard || forFiles)
        control_.GetCaptionButtons().back()->SetLastInGroup(true);
}

// The lock ends when the function returns, so the slower writing to the clipboard or a file
// happens after its release.
VoXMLItem VoClipboardIOManager::GetSavedState() const {
    const VoGuiLock lock;
    VoXMLItem state(format_.type);
    control_.SaveState(state);
    return state;
}

// The layout is updated before the event, so that listeners see the finished control. If
// `restoreState_` throws, no event is sent.
void VoClipboardIOManager::RestoreState(const VoXMLItem& state) {
    const VoGuiLock lock;
    restoreState_(state);
    control_.UpdateLayout();
    changeEvent_.Fire(*VoGetWindowsConfiguration(), {.sender = &control_});
}

void VoClipboardIOManager::CopyToClipboard() {
    try {
        GetSavedState().WriteToClipboard(VoRegisterClipboardFormat(format_.type));
    } catch (const VoException& error) {
        ShowError(error.GetMessage(), control_);
    }
}

void VoClipboardIOManager::PasteFromClipboard() {
    try {
        VoXMLItem state;
        // Reads into a local item, so a failed read leaves the control as it was. The format name
        // must be the one that `CopyToClipboard` registers.
        state.ReadFromClipboard(VoRegisterClipboardFormat(format_.type));
        RestoreState(state);
    } catch (const VoException& error) {
        ShowError(error.GetMessage(), control_);
    }
}

VoString VoClipboardIOManager::AskForFilePath(bool isSaving) {
    // The link becomes null if the control is destroyed during `ShowModal`. After that call only
    // local variables may be used, because this object may be gone as well.
    const VoLink<VoControl> control = &control_;
    VoString title = isSaving ? format_.saveTitle : format_.loadTitle;
    if (title.IsEmpty())
        title = isSaving ? VoTranslate("Save") : VoTranslate("Load");
    VoFileDialog dialog(format_.type + "io", isSaving, title, {format_.fileFilter});
    const bool isChosen = dialog.ShowModal(&control_) == static_cast<int>(VoModalValue::kOk);
    return isChosen && control ? dialog.GetFilePath() : VoString();
}

void VoClipboardIOManager::LoadFromFile() {
    const VoString path = AskForFilePath(false);
    // An empty path can also mean that this object no longer exists, so return without touching a
    // member.
    if (path.IsEmpty())
        return;
    try {
        VoXMLItem state;
        state.LoadFromFile(path);
        RestoreState(state);
    } catch (const VoException&) {
        ShowError(VoFormat(VoTranslate("Error loading file \"{0}\"."), path), control_);
    }
}

void VoClipboardIOManager::SaveToFile() {
    const VoString path = AskForFilePath(true);
    if (path.IsEmpty())
        return;
    try {
        // The state is taken after the file dialog has closed, so the file contains the state at
        // that moment.
        GetSavedState().SaveToFile(path);
    } catch (const VoException&) {
        ShowError(VoFormat(VoTranslate("Error saving file \"{0}\"."), path), control_);
    }
}

#include "gui/editors/clipboard_io_manager.h"

#include "core/clipboard/clipboard.h"
#include "gui/dialogs/message_dialog.h"

VoClipboardIOManager::VoClipboardIOManager(VoControl& control, const VoString& type,
                                           std::function<void(const VoXMLItem& state)> restore)
    : control_(control), type_(type), restore_(std::move(restore)) {
    if (!restore_)
        restore_ = [&control](const VoXMLItem& state) { control.LoadState(state); };
}

void VoClipboardIOManager::CreateClipboardButtons() {
    const auto add = [this](const char* name, VoStdIcon icon, void (VoClipboardIOManager::*act)()) {
        VoCaptionButton& button = control_.AddCaptionButton(std::make_unique<VoCaptionButton>(
            VoString::FromLiteral(name), VoContentDataRef({.image = icon})));
        button.GetClickEvent().Connect(*this, [this, act] { (this->*act)(); });
        return &button;
    };
    add("copy", VoStdIcon::kClipboardCopy, &VoClipboardIOManager::CopyToClipboard);
    add("paste", VoStdIcon::kClipboardPaste, &VoClipboardIOManager::PasteFromClipboard)->SetEndsGroup(true);
}

void VoClipboardIOManager::CopyToClipboard() {
    try {
        const VoGuiLock lock;
        VoXMLItem state(type_);
        control_.SaveState(state);
        state.WriteToClipboard(VoRegisterClipboardFormat(type_));
    } catch (const VoException& error) {
        VoShowErrorBox(VoContentDataRef({.text = error.GetMessage()}), &control_);
    }
}

void VoClipboardIOManager::PasteFromClipboard() {
    try {
        VoXMLItem state;
        state.ReadFromClipboard(VoRegisterClipboardFormat(type_));
        const VoGuiLock lock;
        restore_(state);
        control_.UpdateLayout();
        changed_.Fire(*VoGetWindowsConfiguration(), {.sender = &control_});
    } catch (const VoException& error) {
        VoShowErrorBox(VoContentDataRef({.text = error.GetMessage()}), &control_);
    }
}

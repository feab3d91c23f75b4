/*
 * Builds a modal message window from an icon, a centered text and a row of buttons, and wraps it
 * in functions for errors, information and questions. The constructor gives the default button the
 * focus, and `MoveToScreenCenter` later uses this focus to find the button that belongs under the
 * mouse. The result travels as the `VoModalValue` of a button through `ShowModal`, and the
 * question box reduces it to a bool.
 */
#include "gui/dialogs/message_dialog.h"

#include "core/text/translation.h"
#include "graphics/icons.h"
#include "gui/dialogs/dialog_window.h"
#include "gui/layout/stack.h"

VoMessageDialogWindow::VoMessageDialogWindow(VoControl* owner, const VoString& caption,
                                             const VoContentDataRef& text, VoStdBitmap image,
                                             std::span<const Button> buttons, std::size_t defaultButton)
    : VoWindow(owner, {}, caption) {
    VoSetUpDialogWindow(*this);
    GetOptions().isResizableX = false;
    GetOptions().isResizableY = false;
    SetShowHelp(false);

    VoStatic& imageControl = Add<VoStatic>("Image", VoContentDataRef({.image = image}));
    VoContentDataRef centeredText = text;
    centeredText.Edit().alignment = VoAlignment::kCenter;
    VoDialogText& info = Add<VoDialogText>("Info", centeredText);
    info.GetOptions().adaptsToScreenShape = true;
    info.GetLayoutHints().stretchFactor = {100, 100};
    info.GetLayoutHints().margin = {10, 10};
    SetClientControl(&info);

    VoLayout& bottom = AddLayout<VoLayoutSide>(VoSide::kBottom);
    for (const Button& specification : buttons) {
        VoButton& button = VoAddDialogButton(*this, VoGetName(specification.value), specification.content,
                                             specification.value);
        bottom.Place(button);
        // Compares addresses, so buttons with equal contents can't both become the default. The
        // loop variable must stay a reference, because a copy would have another address.
        // `defaultButton` must be a valid index of `buttons`.
        if (&specification == &buttons[defaultButton]) {
            button.SetDefault();
            button.SetFocus();
        }
    }
    AddLayout<VoLayoutSide>(VoSide::kLeft).Place(imageControl);
}

void VoMessageDialogWindow::MoveToScreenCenter() {
    // The window has to be in its centered position first, because the control under the mouse
    // depends on it.
    VoWindow::MoveToScreenCenter();
    const VoPoint mouse = GetCursorPosition();
    const VoControl *const controlUnderMouse = ChildAt(mouse), *const focusedButton = GetFocusedControl();
    // The cast also fails for a null pointer, so the window stays centered if the mouse isn't over
    // a child.
    if (!focusedButton || controlUnderMouse == focusedButton ||
        !dynamic_cast<const VoButton*>(controlUnderMouse))
        return;
    const VoRect window = VoGetWindowManager().GetWindowRect(*this);
    const VoRange columns = focusedButton->GetRect().GetColumns();
    // Shifts the window by the distance between the mouse and the center of the button. Example:
    // with `window.left` 500, `mouse.x` 220 and columns 100 to 179, the center is 139 and the new
    // left edge is 581. The mouse, still at 720 on the screen, is then at 139 in the window.
    SetWindowPosition({window.left + mouse.x - (columns.first + columns.last) / 2, window.top});
}

void VoShowErrorBox(const VoContentDataRef& text, VoControl* owner) {
    const VoMessageDialogWindow::Button buttons[] = {
        {VoContentDataRef({.text = VoTranslate("Close"), .image = VoStdIcon::kClose})}};
    VoMessageDialogWindow(owner, VoTranslate("Error"), text, VoStdBitmap::kExclamation, buttons).ShowModal();
}

void VoShowInformationBox(const VoContentDataRef& text, VoControl* owner) {
    const VoMessageDialogWindow::Button buttons[] = {{VoStdIcon::kOk}};
    VoMessageDialogWindow(owner, VoTranslate("Information"), text, VoStdBitmap::kNotice, buttons).ShowModal();
}

bool VoShowQuestionBox(const VoContentDataRef& text, VoControl* owner, bool isYesDefault) {
    const VoMessageDialogWindow::Button buttons[] = {
        {VoContentDataRef({.text = VoTranslate("Yes"), .image = VoStdIcon::kOk}), VoModalValue::kYes},
        {VoContentDataRef({.text = VoTranslate("No"), .image = VoStdIcon::kClose}), VoModalValue::kNo}};
    // The index must match the order of `buttons`: 0 is "Yes" and 1 is "No".
    VoMessageDialogWindow dialog(owner, VoTranslate("Question"), text, VoStdBitmap::kQuestion, buttons,
                                 isYesDefault ? 0 : 1);
    // Closing the window without a button gives `kCancel`, which counts as "No" here.
    return dialog.ShowModal() == static_cast<int>(VoModalValue::kYes);
}

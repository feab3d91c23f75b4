/*
 * Asks for a line of text in a modal window with a prompt, an edit control and one or two buttons.
 * `Run` keeps the window on the stack, waits in `ShowModal` and hands the text over if the result
 * is `kOk`.
 */
#include "gui/dialogs/text_dialog.h"

#include "graphics/icons.h"
#include "gui/controls/edit.h"
#include "gui/dialogs/dialog_window.h"
#include "gui/layout/stack.h"

VoEditTextDialog::VoEditTextDialog(VoControl* owner, const VoContentDataRef& info, const VoString& text,
                                   bool hasCancel, const VoString& caption, VoCharFilter::Interface filter)
    : VoWindow(owner, {}, caption) {
    VoSetUpDialogWindow(*this);
    if (caption.IsEmpty()) {
        SetCaptionType(VoCaptionType::kNone);
        // Without a caption there is no bar to drag, so the rest of the window has to take over
        // this role.
        GetOptions().movesByCaptionOnly = false;
    }
    VoDialogText& prompt = Add<VoDialogText>("Info", info);
    prompt.GetLayoutHints().margin = {5, 10};
    SetClientControl(&prompt);

    editor_ = &Add<VoEdit>("Editor", text);
    editor_->SetFilter(filter);
    editor_->GetLayoutHints().margin = {5, 5};
    // With the whole text selected and the focus in the editor, typing replaces the old text at
    // once.
    editor_->SetSelection(0, text.GetLength());
    editor_->SetFocus();

    VoLayout& buttons = AddLayout<VoLayoutSide>(VoSide::kBottom);
    VoButton& ok = VoAddDialogButton(*this, "Ok", VoStdIcon::kOk, VoModalValue::kOk);
    ok.SetDefault();
    buttons.Place(ok);
    if (hasCancel)
        buttons.Place(VoAddDialogButton(*this, "Cancel", VoStdIcon::kCancel, VoModalValue::kCancel));
    AddLayout<VoLayoutSide>(VoSide::kBottom).Place(*editor_);
}

bool VoEditTextDialog::Run(const VoContentDataRef& info, VoString& text, bool hasCancel, VoControl* owner,
                           const VoString& caption, VoCharFilter::Interface filter) {
    VoEditTextDialog dialog(owner, info, text, hasCancel, caption, filter);
    if (dialog.ShowModal() != static_cast<int>(VoModalValue::kOk))
        return false;
    // The editor belongs to `dialog`, so its text must be fetched before `dialog` goes out of
    // scope.
    text = dialog.editor_->GetText();
    return true;
}

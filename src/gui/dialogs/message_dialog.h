#pragma once

#include "gui/control/panel.h"

#include <span>

/// A modal window with an icon, a text and a row of buttons. `ShowModal` returns the value of the button that
/// the user clicked. If the window is closed in another way, it returns `VoModalValue::kCancel`.
class VoMessageDialogWindow final : public VoWindow {
public:
    struct Button {
        VoContentDataRef content;
        VoModalValue value = VoModalValue::kOk;
    };

    /// `defaultButton` is the index of the button that Enter clicks.
    VoMessageDialogWindow(VoControl* owner, const VoString& caption, const VoContentDataRef& text,
                          VoStdBitmap image, std::span<const Button> buttons, std::size_t defaultButton = 0);

protected:
    /// Centers the window on its owner or screen. If the mouse is then over another button than the default
    /// button, moves the window sideways until the default button is under the mouse. Otherwise an accidental
    /// click could choose the wrong answer.
    void MoveToScreenCenter() override;
};

// These functions wait until the user closes the message. In the meantime any control may be destroyed,
// including `owner`.

void VoShowErrorBox(const VoContentDataRef& text, VoControl* owner);
void VoShowInformationBox(const VoContentDataRef& text, VoControl* owner);
/// Returns true only if the user chooses "Yes".
bool VoShowQuestionBox(const VoContentDataRef& text, VoControl* owner, bool isYesDefault);

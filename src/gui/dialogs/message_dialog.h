#pragma once

#include "gui/control/panel.h"

#include <span>

/// A modal window with a picture, a text and a row of buttons, each of which answers with a value of its own.
/// Closed in any other way it answers `VoModalValue::kCancel`.
class VoMessageDialogWindow final : public VoWindow {
public:
    struct Button {
        VoContentDataRef content;
        VoModalValue value = VoModalValue::kOk;
    };

    /// Enter presses the default button.
    VoMessageDialogWindow(VoControl* owner, const VoString& caption, const VoContentDataRef& text,
                          VoStdBitmap image, std::span<const Button> buttons, std::size_t defaultButton = 0);

protected:
    /// No button but the default one opens under the mouse: a click that comes too late does no harm.
    void MoveToScreenCenter() override;
};

// These wait for the answer. Any control may have ended meanwhile, the owner included.

void VoShowErrorBox(const VoContentDataRef& text, VoControl* owner);
void VoShowInformationBox(const VoContentDataRef& text, VoControl* owner);
/// Only a click on "Yes" is true.
bool VoShowQuestionBox(const VoContentDataRef& text, VoControl* owner, bool isYesDefault);

#pragma once

#include "gui/controls/button.h"

// What dialogs have in common.

/// The window keeps no state. It is a quarter of the screen wide, and as high as its contents like best.
void VoSetUpDialog(VoControl& window);

/// Buttons as most dialogs have them.
enum class VoDialogButtonKind { kOk, kCancel, kClose, kYes, kNo, kProcess };

/// Makes such a button. Its click ends the modal loop of the window, except that of "Process".
VoButton& VoAddDialogButton(VoControl& parent, const VoString& name, VoDialogButtonKind kind);

/// "Ok" and perhaps "Cancel" in a row of their own along the bottom of a window.
struct VoDialogButtons {
    VoDialogButtons(VoControl& window, bool hasCancel);

    VoLayout& layout;
    VoButton& ok;
    VoButton* cancel = nullptr;
};

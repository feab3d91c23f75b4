#pragma once

#include "gui/controls/button.h"
#include "gui/controls/static_text.h"

// What dialogs have in common.

/// A part of the screen, and on a small one as much as on one of 1920 x 1080.
VoPoint VoGetDialogSize(const VoControl& window, int part);

/// The window keeps no state. It is a quarter of the screen wide, and as high as its contents like best.
void VoSetUpDialog(VoControl& window);

/// What a dialog has to say. It wraps at a quarter of the screen, within a word where it must: long paths have no
/// blanks.
class VoDialogText final : public VoStatic {
public:
    using VoStatic::VoStatic;

    VoPoint ComputeMinimalSize() override;
    int ComputePlasticSize(VoAxis axis, int clientExtent) override;
};

/// Makes a button whose click ends the modal loop of the window with an answer.
VoButton& VoAddDialogButton(VoControl& parent, const VoString& name, const VoContentDataRef& content,
                            VoModalValue answer);

/// Buttons as most dialogs have them.
enum class VoDialogButtonKind { kOk, kCancel, kClose, kYes, kNo, kProcess, kCount };

/// Makes such a button. "Process" has no answer, and its click ends nothing.
VoButton& VoAddDialogButton(VoControl& parent, const VoString& name, VoDialogButtonKind kind);

/// "Ok" and perhaps "Cancel" in a row of their own along the bottom of a window.
struct VoDialogButtons {
    VoDialogButtons(VoControl& window, bool hasCancel);

    VoLayout& layout;
    VoButton& ok;
    VoButton* cancel = nullptr;
};

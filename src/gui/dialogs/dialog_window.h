#pragma once

#include "gui/controls/button.h"
#include "gui/controls/static_text.h"

// Functions and controls that most dialogs use.

/// Returns the size for a dialog: the size of the screen divided by `screenDivisor`. Every screen counts as
/// at least 1920 x 1080 unscaled pixels, so that dialogs don't get too small.
VoPoint VoGetDialogSize(const VoControl& window, int screenDivisor);

/// Makes a window a quarter of the screen wide and as high as its contents need. Its state isn't saved.
void VoSetUpDialogWindow(VoControl& window);

/// The text of a dialog. It wraps at a quarter of the width of the screen. Long paths contain no spaces, so a
/// line can also end within a word.
class VoDialogText final : public VoStatic {
public:
    using VoStatic::VoStatic;

    VoPoint ComputeMinimalSize() override;
    int ComputePlasticSize(VoAxis axis, int clientExtent) override;
};

/// Creates a button that closes the window. `ShowModal` then returns `modalValue`.
VoButton& VoAddDialogButton(VoControl& parent, const VoString& name, const VoContentDataRef& content,
                            VoModalValue modalValue);

enum class VoDialogButtonKind { kOk, kCancel, kClose, kYes, kNo, kProcess, kCount };

/// Creates a standard button. All standard buttons except `kProcess` close the dialog.
VoButton& VoAddDialogButton(VoControl& parent, const VoString& name, VoDialogButtonKind kind);

/// An "Ok" button and an optional "Cancel" button, in a row at the bottom of a window.
struct VoDialogButtons {
    VoDialogButtons(VoControl& window, bool hasCancel);

    VoLayout& layout;
    VoButton& ok;
    VoButton* cancel = nullptr;
};

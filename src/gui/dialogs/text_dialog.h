#pragma once

#include "core/text/char_filter.h"
#include "gui/control/panel.h"

class VoEdit;

/// A modal window in which the user edits a line of text.
class VoEditTextDialog final : public VoWindow {
public:
    /// If `caption` is empty, the window has no caption and the user can drag it at any point.
    VoEditTextDialog(VoControl* owner, const VoContentDataRef& info, const VoString& text, bool hasCancel,
                     const VoString& caption = {}, VoCharFilter::Interface filter = VoCharFilter::AllFilter);

    /// Shows the dialog and stores the new text in `text`. If the user cancels, returns false and doesn't
    /// change `text`. In the meantime any control may be destroyed, including `owner`.
    static bool Run(const VoContentDataRef& info, VoString& text, bool hasCancel, VoControl* owner,
                    const VoString& caption = {}, VoCharFilter::Interface filter = VoCharFilter::AllFilter);

private:
    VoEdit* editor_;
};

#pragma once

#include "core/text/char_filter.h"
#include "gui/control/panel.h"

class VoEdit;

/// A modal window that asks for a line of text.
class VoEditTextDialog final : public VoWindow {
public:
    /// Without a caption, the whole window can be dragged.
    VoEditTextDialog(VoControl* owner, const VoContentDataRef& info, const VoString& text, bool hasCancel,
                     const VoString& caption = {}, VoCharFilter::Interface filter = VoCharFilter::AllFilter);

    /// Lets the text be changed. False, with the text as it was, unless the change was accepted. Any control
    /// may have ended meanwhile, the owner included.
    static bool Run(const VoContentDataRef& info, VoString& text, bool hasCancel, VoControl* owner,
                    const VoString& caption = {}, VoCharFilter::Interface filter = VoCharFilter::AllFilter);

private:
    VoEdit* editor_;
};

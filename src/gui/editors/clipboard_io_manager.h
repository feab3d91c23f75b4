#pragma once

#include "gui/control/control.h"

/// Copies and pastes the state of a control, by buttons in a caption. It belongs to the control.
class VoClipboardIOManager : public VoEventTarget {
public:
    /// `type` names the clipboard's format and the root element of the document that it holds. `restore` takes
    /// the place of the control's `LoadState`.
    VoClipboardIOManager(VoControl& control, const VoString& type,
                         std::function<void(const VoXMLItem& state)> restore = {});

    void CreateClipboardButtons();

    // What fails is shown to the person. Any control may have ended meanwhile, and this with it.
    void CopyToClipboard();
    void PasteFromClipboard();

    /// The control has taken a state over.
    VoNotifyEvent& GetChangeEvent() { return changed_; }

private:
    VoControl& control_;
    VoString type_;
    std::function<void(const VoXMLItem& state)> restore_;
    VoNotifyEvent changed_;
};

#pragma once

#include "core/files/file_finder.h"
#include "gui/control/control.h"

/// The format in which the state of a control is copied to the clipboard or saved to an XML file.
struct VoStateFormat {
    VoString type; ///< the name of the clipboard format and of the root element
    VoFileFilter fileFilter = {};
    // Titles of the file dialogs. An empty title is replaced by "Load" or "Save".
    VoString loadTitle = {};
    VoString saveTitle = {};
};

/// Copies, pastes, saves and loads the state of a control. The control owns this object and can show buttons
/// for these operations in its caption.
class VoClipboardIOManager : public VoEventTarget {
public:
    /// Pasting and loading call `restoreState`, or the control's `LoadState` if `restoreState` is empty.
    VoClipboardIOManager(VoControl& control, const VoStateFormat& format,
                         std::function<void(const VoXMLItem& state)> restoreState = {});

    void CreateButtons(bool forClipboard, bool forFiles);

    // These functions show errors in a dialog. While a dialog is open, the control may be destroyed, and this
    // object with it.
    void CopyToClipboard();
    void PasteFromClipboard();
    void LoadFromFile();
    void SaveToFile();

    /// Returns the event that is sent after the control has loaded a state from the clipboard or a file.
    VoNotifyEvent& GetChangeEvent() { return changeEvent_; }

private:
    /// Returns an empty string if the user cancels, or if the control is destroyed while the dialog is open.
    VoString AskForFilePath(bool isSaving);
    VoXMLItem GetSavedState() const;
    void RestoreState(const VoXMLItem& state);

    VoControl& control_;
    VoStateFormat format_;
    std::function<void(const VoXMLItem& state)> restoreState_;
    VoNotifyEvent changeEvent_;
};

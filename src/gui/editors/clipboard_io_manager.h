#pragma once

#include "core/files/file_finder.h"
#include "gui/control/control.h"

/// How the states of one kind of control are kept outside of it: as documents on the clipboard and in files.
struct VoStateFormat {
    VoString type; ///< names the clipboard's format and the root element
    VoFileFilter files = {};
    // Of the file dialogs; "Load" and "Save" when they are empty.
    VoString loadTitle = {};
    VoString saveTitle = {};
};

/// Copies, pastes, saves and loads the state of a control, by buttons in its caption. It belongs to the control.
class VoClipboardIOManager : public VoEventTarget {
public:
    /// `restore` takes the place of the control's `LoadState`.
    VoClipboardIOManager(VoControl& control, const VoStateFormat& format,
                         std::function<void(const VoXMLItem& state)> restore = {});

    void CreateButtons(bool forClipboard, bool forFiles);

    // What fails is shown to the person. Any control may have ended meanwhile, and this with it.
    void CopyToClipboard();
    void PasteFromClipboard();
    void LoadFromFile();
    void SaveToFile();

    /// The control has taken a state over.
    VoNotifyEvent& GetChangeEvent() { return changed_; }

private:
    /// Empty when none was chosen, or when the control has ended meanwhile.
    VoString ChooseFile(bool isSaving);
    VoXMLItem Save() const;
    void Restore(const VoXMLItem& state);

    VoControl& control_;
    VoStateFormat format_;
    std::function<void(const VoXMLItem& state)> restore_;
    VoNotifyEvent changed_;
};

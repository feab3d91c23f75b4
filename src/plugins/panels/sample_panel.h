#pragma once

#include "gui/dialogs/directory_dialog.h"
#include "plugins/common/sample_instrument.h"
#include "plugins/panels/instrument_panel.h"

/// The base class of panels for instruments that play a sample, from the library's sample folder or from the
/// user's custom folder.
class VoSamplePanel : public VoInstrumentPanel {
public:
    explicit VoSamplePanel(VoSampleInstrument& plugin);

protected:
    void ReadSettings() override;
    void CreateControls(VoControl& parent) override;
    void UpdateControls() override;
    void OnClosed() override;

private:
    /// Switches between the library's sample folder and the custom folder.
    void SwitchRootFolder();
    /// Stores the name of the selected file in `file_`. If the root folder isn't set, stores an empty name,
    /// because the file selector then shows the whole file system.
    void ReadSelectedFileName();
    /// Applies a custom folder that the user has typed or chosen, unless it doesn't exist. The name in
    /// `file_` doesn't change, even if the folder doesn't contain this file. If the name is empty, loads the
    /// file that the selector has selected.
    void ApplyCustomFolder();
    /// Shows the new custom folder after the user has changed it in this panel or in another one. If the
    /// instrument uses this folder but has no sound, tries to load its file again.
    void OnCustomFolderChanged();

    int usesCustomFolder_ = 0; ///< state of the check box that selects the custom folder
    /// The file that was selected before the user switched between the custom folder and the library's sample
    /// folder. If the user switches back, the instrument loads this file again.
    VoSoundFile fileInOtherFolder_;
    VoLink<VoDirectoryEdit> customFolderEdit_;
    VoString appliedCustomFolder_; ///< the configured folder, to detect that the user has typed another one
};

#pragma once

#include "gui/dialogs/directory_dialog.h"
#include "plugins/common/sample_instrument.h"
#include "plugins/panels/instrument_panel.h"

/// Base of the panels of instruments that play a sample, from the library's folder or from the user's own.
class VoSamplePanel : public VoInstrumentPanel {
public:
    explicit VoSamplePanel(VoSampleInstrument& plugin);

protected:
    void ReadSettings() override;
    void Build(VoControl& parent) override;
    void ShowSettings() override;
    void OnClosed() override;

private:
    /// The library's folder is to be browsed in place of the user's own, or the other way round.
    void ChangeRoot();
    /// Makes a copy of what is marked. That is nothing while the user has no folder: files of the system are no
    /// samples.
    void TakeMarkedFile();
    /// The user's folder was typed or chosen here. The file keeps its name in it, also while it isn't there; an
    /// instrument without one gets the first.
    void TakeFolder();
    /// It is another one, here or in another panel. What is silent plays if its file is there.
    void BrowseFolder();

    int isCustom_ = 0;      ///< for the check box
    VoSoundFile otherFile_; ///< the last file in the folder that isn't selected, if there was one
    VoLink<VoDirectoryEdit> folder_;
    VoString knownFolder_; ///< what it showed before somebody typed there
};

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

private:
    /// Another folder is to be browsed.
    void ChangeRoot();
    /// The first of another folder, but none of the system's own.
    void TakeSelectedFile();
    /// The user's own one may be another. What is silent plays again when its file is there.
    void BrowseFolder();
    /// The file keeps its name in another folder of the user's, also while it isn't there.
    void FollowFolder();

    int isCustom_ = 0; ///< for the check box
    VoLink<VoDirectoryEdit> folder_;
};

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
    /// Somebody has typed the user's folder, here or in another panel. What is silent plays if its file is there.
    void BrowseFolder();
    /// The user's folder is complete. The file keeps its name in it, also while it isn't there; an instrument without
    /// one gets the first.
    void TakeTypedFolder();

    int isCustom_ = 0;                     ///< for the check box
    std::optional<VoSoundFile> lookedFor_; ///< was missing in one root, and is named in the other one since
    bool isTyping_ = false;                ///< the user's folder, which isn't complete yet
    VoLink<VoDirectoryEdit> folder_;
};

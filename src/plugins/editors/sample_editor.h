#pragma once

#include "gui/dialogs/directory_dialog.h"
#include "plugins/common/sample_instrument.h"
#include "plugins/editors/instrument_editor.h"

/// Base of the panels of instruments that play a sample, from the library's folder or from the user's own.
class VoSampleEditor : public VoInstrumentEditor {
public:
    explicit VoSampleEditor(VoSampleInstrument& plugin) : VoInstrumentEditor(plugin), plugin_(plugin) {}

protected:
    void ReadSettings() override;
    void Build(VoControl& parent) override;
    void ShowSettings() override;
    void PlayFile() override;
    bool HasSound() const override { return sample != nullptr; }

    VoCachedSample sample; ///< null without one

private:
    /// Another folder is to be browsed.
    void ChangeRoot();

    VoSampleInstrument& plugin_;
    int isCustom_ = 0; ///< for the check box
    VoLink<VoDirectoryEdit> folder_;
};

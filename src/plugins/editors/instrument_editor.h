#pragma once

#include "gui/dialogs/file_selector.h"
#include "plugins/common/sound_file.h"
#include "plugins/editors/editor_panel.h"

/// Base of the panels of instruments that play a file, which is chosen in a selector.
class VoInstrumentEditor : public VoEditorPanel {
public:
    using VoEditorPanel::VoEditorPanel;

protected:
    /// Shows `file`, and plays what is selected by hand.
    VoFileSelector& AddSelector(VoControl& parent, const VoString& name, const VoString& rootPath,
                                const VoFileFilterList& filters, std::uint8_t flags, int rows,
                                const VoString& help);
    VoFileSelector* GetSelector() const { return selector_; }
    void PlaySelectedFile();
    /// At the end of `Build`: an instrument with nothing to play gets what the selector shows, unless its settings
    /// name a file that is missing. That name would be lost with the next saving.
    void PlayFirstFile();

    void ShowSettings() override;

    /// Has the plug-in play `file`, and takes new copies.
    virtual void PlayFile() = 0;
    virtual bool HasSound() const = 0;

    VoSoundFile file; ///< a copy

private:
    bool ShowsFile() const;

    VoLink<VoFileSelector> selector_;
};

#pragma once

#include "gui/dialogs/file_selector.h"
#include "gui/editors/envelope_graph.h"
#include "gui/editors/graph_editor.h"
#include "gui/editors/waveform.h"
#include "plugins/common/file_instrument.h"
#include "plugins/panels/settings_panel.h"

/// Base of the panels of instruments that play a file: a selector for it, and the volume drawn over its
/// waveform.
class VoInstrumentPanel : public VoSettingsPanel {
public:
    /// `kind` is what a file must be to be played, `remedy` how to make that of another (`VoExplainMissingSound`).
    VoInstrumentPanel(VoFileInstrument& plugin, const VoString& kind, const VoString& remedy = {});

protected:
    void ReadSettings() override;
    void ShowSettings() override;
    /// Shows the sound and the length of a note. After a change of parameters, panels update only these: the file
    /// selector stays as the user has left it.
    virtual void ShowSound();
    void OnClosed() override;

    /// Shows the instrument's file, and plays what is selected by hand.
    VoFileSelector& AddSelector(VoControl& parent, const VoString& name, const VoString& rootPath,
                                const VoFileFilterList& filters, std::uint8_t flags, int rows,
                                const VoString& help);
    VoFileSelector* GetSelector() const { return selector_; }
    /// Marks the file that the settings name, if the selector has it.
    void SelectFile();
    /// Has the instrument read the file that the settings name.
    void ReadFile();
    /// The same for the one that the selector marks: the settings name it from now on.
    void ReadMarkedFile();
    /// Only if it has come, or was written, since the last time.
    void ReadFileIfChanged();
    /// At the end of `Build`: an instrument with nothing to play gets what the selector shows, unless its settings
    /// name a file that is missing. That name would be lost with the next saving.
    void ReadFileOnOpening();

    /// An editor for curves that belong to the sound: nobody can use it while there is none.
    VoGraphEditor& AddGraphEditor(VoControl& parent, const VoString& name, const VoString& caption,
                                  const VoString& help, int height,
                                  VoCaptionType captionType = VoCaptionType::kNormal);
    /// The waveform lies under the volume, unless another editor has it already.
    VoGraphEditor& AddVolumeEditor(VoControl& parent, const VoString& name, int height,
                                   VoCaptionType captionType = VoCaptionType::kNormal);
    void AddWaveform(VoGraphEditor& editor, bool isRotated = false);
    /// A curve without points sounds like a line of some height. It is shown, and people begin to draw with it.
    static VoEnvelopeData WithLine(VoEnvelopeData curve, double height);
    /// The height of that line for the volume.
    virtual double GetEmptyVolume() const { return 1; }
    /// Hands a curve that a person has drawn to the plug-in, by `take`.
    void PassOn(VoEnvelopeGraph& graph, std::function<void(const VoEnvelopeData&)> take);

    /// Whether the settings name a file that somebody may miss.
    virtual bool IsFileChosen() const { return !file_.name.IsEmpty() && !file_.isInitial; }
    /// False when there is another file by that name since it was read, or none any more.
    bool IsFileAsRead() const;
    /// The settings name a file that wasn't there when they were shown. They keep its name until another one is chosen.
    bool IsMissing() const { return isMissing_; }

    /// Seconds of the sound, of which a part may be shown.
    virtual double GetSoundLength() const;
    /// Seconds that a note lasts, over which the volume is drawn.
    virtual double GetNoteLength() const { return GetSoundLength(); }

    // Copies.
    VoSoundFile file_;
    std::shared_ptr<const VoSampleBuffer> sound_; ///< null without one

    /// Enables an editor while there is a sound, and gives its axes the lengths of both.
    void ShowRanges(VoGraphEditor& editor, double height) const;

private:
    /// Of the file, as the selector names it.
    VoString GetFolder() const;
    bool ShowsFile() const;
    bool HasNewFile() const;
    VoString ExplainSilence() const;

    VoFileInstrument& instrument_;
    const VoString kind_, remedy_;
    VoAudioImageGraph waveform_;
    VoEnvelopeGraph volume_;
    bool isMissing_ = false;
    VoLink<VoFileSelector> selector_;
    VoLink<VoGraphEditor> waveformEditor_;
    VoLink<VoGraphEditor> volumeEditor_;
};

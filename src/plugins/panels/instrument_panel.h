#pragma once

#include "gui/dialogs/file_selector.h"
#include "gui/editors/envelope_graph.h"
#include "gui/editors/graph_editor.h"
#include "gui/editors/waveform.h"
#include "plugins/common/file_instrument.h"
#include "plugins/panels/settings_panel.h"

/// The base class of panels for instruments that play a file. It provides a file selector, and an editor for
/// the volume curve with the waveform behind it.
class VoInstrumentPanel : public VoSettingsPanel {
public:
    /// `fileKind` describes the files that the instrument can play, and `conversionHint` explains how to
    /// convert other files. Both become part of the message of `VoExplainMissingSound`.
    VoInstrumentPanel(VoFileInstrument& plugin, const VoString& fileKind,
                      const VoString& conversionHint = {});

protected:
    void ReadSettings() override;
    void UpdateControls() override;
    /// Shows the current sound and the length of a note. After a parameter change, panels call only this
    /// function, because `UpdateControls` would also undo what the user has just clicked in the file
    /// selector.
    virtual void UpdateSoundGraphs();
    void OnClosed() override;

    /// Adds a file selector that shows the instrument's file. The instrument loads the files that the user
    /// selects.
    VoFileSelector& AddFileSelector(VoControl& parent, const VoString& name, const VoString& rootPath,
                                    const VoFileFilterList& filters, std::uint8_t flags, int rows,
                                    const VoString& help);
    VoFileSelector* GetFileSelector() const { return fileSelector_; }
    /// Selects the file from the settings, if the file selector contains it.
    void SelectCurrentFile();
    /// Passes `file_` to the instrument, which loads the file.
    void LoadFile();
    /// Stores the name of the selected file in the settings, and lets the instrument load it.
    void LoadSelectedFile();
    /// Loads the file again if it has appeared or changed since the instrument last read it.
    void ReloadFileIfChanged();
    /// Loads the selected file if the instrument has nothing to play. But if the user has chosen a file that
    /// is missing now, keeps its name in the settings. Call this function at the end of `CreateControls`.
    void LoadInitialFile();

    /// Adds a graph editor with the minimum height `height`. This function translates `caption` and `help`.
    VoGraphEditor& AddGraphEditor(VoControl& parent, const VoString& name, const VoString& caption,
                                  const VoString& help, int height,
                                  VoCaptionType captionType = VoCaptionType::kNormal);
    /// Adds an editor for the volume curve. The waveform is drawn behind the curve, unless another editor
    /// already shows it.
    VoGraphEditor& AddVolumeEditor(VoControl& parent, const VoString& name, int height,
                                   VoCaptionType captionType = VoCaptionType::kNormal);
    void AddWaveform(VoGraphEditor& editor, bool isRotated = false);
    /// Returns `curve`, or a horizontal line at `height` if the curve has no points. The user can then edit
    /// this line. `height` must be the value that the instrument uses for a curve without points.
    static VoEnvelopeData GetCurveOrLine(VoEnvelopeData curve, double height);
    /// Returns the volume that applies if the volume curve has no points.
    virtual double GetDefaultVolume() const { return 1; }
    /// Calls `setCurve` whenever the user has edited the curve. `setCurve` must pass it to the plug-in.
    void ConnectCurveGraph(VoEnvelopeGraph& graph, std::function<void(const VoEnvelopeData&)> setCurve);

    /// Returns whether the settings contain a file that the user has chosen.
    virtual bool HasChosenFile() const { return !file_.name.IsEmpty() && !file_.isDefault; }
    bool FileExists(const VoSoundFile& file) const;
    /// Returns false if the file has been changed or deleted since the instrument read it.
    bool IsLoadedFileCurrent() const;
    /// Returns whether the file was missing when the panel last looked for it. The settings keep the name of
    /// a missing file until the user chooses another file.
    bool IsFileMissing() const { return isFileMissing_; }

    /// Returns the length of the sound in seconds. The waveform may be shorter, because it shows only one
    /// recording of a multisample.
    virtual double GetSoundLength() const;
    /// Returns the length of a note in seconds, which is also the range of the volume curve.
    virtual double GetNoteLength() const { return GetSoundLength(); }

    // Copies of data from the plug-in.
    VoSoundFile file_;
    std::shared_ptr<const VoSampleBuffer> sound_; ///< null if there is no sound

    /// Enables an editor, or disables it if there is no sound. The horizontal axis extends from 0 to the
    /// length of a note, and the vertical axis from 0 to `maxValue`.
    void UpdateGraphEditor(VoGraphEditor& editor, double maxValue) const;

private:
    /// Removes the waveform, and frees the memory of the sound if no other object uses it.
    void ReleaseSound();
    /// Returns the folder of the file in the format of `VoFileSelector::GetPath`, so that the two can be
    /// compared. If the folder is inside the selector's root folder, the path is relative to the root folder,
    /// except if the root folder is "/".
    VoString GetFolderInSelector() const;
    bool IsCurrentFileSelected() const;
    bool HasNewFileVersion() const;
    VoString ExplainSilence() const;

    VoFileInstrument& instrument_;
    const VoString fileKind_, conversionHint_;
    VoAudioImageGraph waveformGraph_;
    VoEnvelopeGraph volumeGraph_;
    bool isFileMissing_ = false;
    VoLink<VoFileSelector> fileSelector_;
    VoLink<VoGraphEditor> waveformEditor_;
    VoLink<VoGraphEditor> volumeEditor_;
};

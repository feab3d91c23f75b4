/*
 * Keeps a file selector, a waveform and a volume curve in step with an instrument that plays a
 * file. ReadSettings copies the file, sound and curve from the instrument, and UpdateControls
 * shows these copies. In the other direction, clicks and curve edits reach the instrument through
 * EditSettings. While a chosen file is missing, isFileMissing_ prevents mere browsing from
 * replacing it.
 */
#include "plugins/panels/instrument_panel.h"

#include "audio/envelope/envelope_hint.h"
#include "core/files/file_operations.h"
#include "core/files/path.h"
#include "core/text/translation.h"
#include "data/values/unit_text.h"
#include "plugins/common/missing_sound.h"

VoInstrumentPanel::VoInstrumentPanel(VoFileInstrument& plugin, const VoString& fileKind,
                                     const VoString& conversionHint)
    : VoSettingsPanel(plugin), instrument_(plugin), fileKind_(fileKind), conversionHint_(conversionHint) {
    // GetNoteLength is virtual, but it runs only when a hint is needed and not during
    // construction, so the overrides of derived panels apply.
    volumeGraph_.formatPoint = [this](const VoEnvelopePoint& point) {
        return VoEnvelopeHintTimeVolume(point, GetNoteLength());
    };
    ConnectCurveGraph(volumeGraph_,
                      [this](const VoEnvelopeData& volume) { instrument_.SetVolumeCurve(volume); });
}

void VoInstrumentPanel::ConnectCurveGraph(VoEnvelopeGraph& graph,
                                          std::function<void(const VoEnvelopeData&)> setCurve) {
    graph.notifiesWhileDragging = false;
    // The handler owns `setCurve` but only refers to the graph, which therefore must outlive the
    // connection. The curve is read when the event fires.
    Connect(graph.GetChangeEvent(), [this, &graph, applyCurve = std::move(setCurve)] {
        EditSettings([&] { applyCurve(graph.GetData()); });
    });
}

void VoInstrumentPanel::ReadSettings() {
    file_ = instrument_.GetFile();
    sound_ = instrument_.GetSoundForDisplay();
    volumeGraph_.SetData(GetCurveOrLine(instrument_.GetVolumeCurve(), GetDefaultVolume()));
}

void VoInstrumentPanel::OnClosed() {
    // AddVolumeEditor adds the waveform only if this link is null, so it is reset for the next
    // time that controls are created.
    waveformEditor_ = nullptr;
    ReleaseSound(); // so that a closed panel doesn't keep the sound in memory
}

void VoInstrumentPanel::ReleaseSound() {
    // UpdateSoundGraphs has passed the sound to the graph too, so resetting only `sound_` could
    // leave it in memory.
    waveformGraph_.SetSound(nullptr, nullptr);
    sound_ = nullptr;
}

VoEnvelopeData VoInstrumentPanel::GetCurveOrLine(VoEnvelopeData curve, double height) {
    if (curve.points.empty())
        curve.AddEndPoints(height, height);
    return curve;
}

double VoInstrumentPanel::GetSoundLength() const {
    // For example, 66150 samples at a rate of 44100 last 1.5 seconds. The cast keeps the fraction
    // even if both numbers are integers.
    return sound_ ? static_cast<double>(sound_->GetLength()) / sound_->GetSampleRate() : 0;
}

VoFileSelector& VoInstrumentPanel::AddFileSelector(VoControl& parent, const VoString& name,
                                                   const VoString& rootPath, const VoFileFilterList& filters,
                                                   std::uint8_t flags, int rows, const VoString& help) {
    auto& selector = parent.Add<VoFileSelector>(name, rootPath, filters, flags);
    fileSelector_ = &selector;
    // SelectCurrentFile uses the link without a check, so the link must be set before. No handler
    // is connected yet, so this first selection doesn't load anything.
    SelectCurrentFile();
    selector.SetHelp(help);
    selector.SetMinVisibleRows(rows);
    // This function also handles clicks on a file that is already selected:
    // - If the instrument's file has disappeared, the list has selected another file. A click loads it.
    // - If the instrument's file has changed, a click loads it again.
    const auto loadSelection = [this] {
        IsCurrentFileSelected() ? ReloadFileIfChanged() : LoadSelectedFile();
    };
    for (VoNotifyEvent* const event :
         {&selector.GetFileList().GetSelectionEvent(), &selector.GetUserSelectionEvent()})
        Connect(*event, loadSelection);
    // If the file is missing, the user may search for it in other folders. The selector selects a file in
    // each of these folders. Don't load these files.
    Connect(selector.GetChangeEvent(), [this, loadSelection] {
        if (!isFileMissing_)
            loadSelection();
    });
    Connect(selector.GetDirectoryChangeEvent(), [this] {
        // When the user opens the folder of the missing file, try to select the file there. Only
        // if that succeeds does the file count as found again. In other folders the function
        // returns early, and both the flag and `file_` stay as they are.
        if (isFileMissing_ && fileSelector_ && fileSelector_->GetPath() == GetFolderInSelector())
            SelectCurrentFile();
        if (!IsCurrentFileSelected())
            return;
        isFileMissing_ = false;
        ReloadFileIfChanged();
    });
    return selector;
}

void VoInstrumentPanel::LoadSelectedFile() {
    if (!fileSelector_)
        return;
    // Members that aren't listed, such as `isDefault`, return to their initial values, so the file
    // now counts as chosen by the user. `isCustom` is carried over.
    file_ = {.subPath = fileSelector_->GetPath(),
             .name = fileSelector_->GetSelectedFileName(),
             .isCustom = file_.isCustom};
    LoadFile();
}

void VoInstrumentPanel::LoadFile() {
    ReleaseSound(); // the instrument may need this memory for the next sound
    EditSettings([this] { instrument_.SetFile(file_); });
    OnSettingsLoaded();
}

void VoInstrumentPanel::ReloadFileIfChanged() {
    if (HasNewFileVersion())
        LoadFile();
}

void VoInstrumentPanel::LoadInitialFile() {
    if (sound_)
        return;
    // If there is no sample folder, the selector shows the whole file system. Don't load a file from there.
    const bool canLoadSelectedFile = fileSelector_ && fileSelector_->GetRootPath() != "/" &&
                                     !fileSelector_->GetSelectedFileName().IsEmpty();
    // An empty name or a default file gives way to the selector's choice. A file that the user has
    // chosen is never swapped for another one: it is loaded if it is selected, and otherwise only
    // if it exists in a version that the instrument hasn't read.
    if ((file_.name.IsEmpty() || file_.isDefault) && canLoadSelectedFile)
        LoadSelectedFile();
    else if (IsCurrentFileSelected())
        LoadFile();
    else
        ReloadFileIfChanged();
}

VoGraphEditor& VoInstrumentPanel::AddGraphEditor(VoControl& parent, const VoString& name,
                                                 const VoString& caption, const VoString& help, int height,
                                                 VoCaptionType captionType) {
    auto& editor = parent.Add<VoGraphEditor>(name);
    editor.SetCaption(VoTranslate(caption), captionType);
    editor.SetHelp(VoTranslate(help));
    editor.SetMinimalClientSize({0, height});
    return editor;
}

VoGraphEditor& VoInstrumentPanel::AddVolumeEditor(VoControl& parent, const VoString& name, int height,
                                                  VoCaptionType captionType) {
    auto& editor = AddGraphEditor(
        parent, name, "Envelope",
        "<name>Envelope graph</name> defines volume envelope of the resulting sound.", height, captionType);
    volumeEditor_ = &editor;
    // A derived panel may have called AddWaveform for another editor before. Otherwise the
    // waveform is added here, ahead of the curve that is drawn over it.
    if (!waveformEditor_) {
        AddWaveform(editor);
    }
    editor.AddGraph(volumeGraph_);
    editor.SetFormatter(VoAxis::kHorizontal, VoGraphTextMilliseconds);
    editor.SetFormatter(VoAxis::kVertical, VoGraphTextPowerVolume);
    return editor;
}

// There is only one waveform graph and one link, so after a second call the panel treats the new
// editor as the waveform's editor.
void VoInstrumentPanel::AddWaveform(VoGraphEditor& editor, bool isRotated) {
    waveformGraph_.SetRotated(isRotated);
    waveformEditor_ = &editor;
    editor.AddGraph(waveformGraph_);
}

void VoInstrumentPanel::UpdateControls() {
    if (fileSelector_ && !IsCurrentFileSelected())
        SelectCurrentFile();
    // A default file never counts as missing, so browsing still loads files in that case.
    isFileMissing_ = HasChosenFile() && !FileExists(file_);
    // No explanation is needed if there is a sound, or if the file is there and only has to be
    // loaded.
    waveformGraph_.SetMessage(sound_ || HasNewFileVersion() ? VoString() : ExplainSilence());
    UpdateSoundGraphs();
}

void VoInstrumentPanel::UpdateSoundGraphs() {
    waveformGraph_.SetSound(sound_, waveformEditor_, GetSoundLength());
    if (volumeEditor_) {
        if (volumeEditor_ == waveformEditor_)
            volumeGraph_.fillOpacity = sound_ ? 80 : 0; // keeps the waveform behind the curve visible
        UpdateGraphEditor(*volumeEditor_, 1);
    }
}

void VoInstrumentPanel::UpdateGraphEditor(VoGraphEditor& editor, double maxValue) const {
    editor.SetEnabled(sound_ != nullptr);
    for (const VoAxis axis : {VoAxis::kHorizontal, VoAxis::kVertical})
        editor.SetLabelsVisible(axis, sound_ != nullptr);
    // Both axes start at 0, so comparing their ends is enough to detect a change.
    if (editor.GetRange(VoAxis::kHorizontal).last != GetNoteLength() ||
        editor.GetRange(VoAxis::kVertical).last != maxValue)
        editor.SetRanges({0, GetNoteLength()}, {0, maxValue});
}

VoString VoInstrumentPanel::ExplainSilence() const {
    if (!fileSelector_)
        return {};
    const VoString file = HasChosenFile() ? instrument_.FindFile(file_) : VoString();
    const VoString reason =
        VoExplainMissingSound(fileSelector_->GetDirectoryPath(), file, fileKind_, conversionHint_);
    // The extra sentence fits only a file whose path is known but no longer exists. It describes
    // the directory handler in AddFileSelector, which loads the file once it has returned.
    if (file.IsEmpty() || VoPathExists(file))
        return reason;
    return reason + " " + VoTranslate("Once it is back, a click on its folder plays it.");
}

bool VoInstrumentPanel::FileExists(const VoSoundFile& file) const {
    return VoPathExists(instrument_.FindFile(file));
}

bool VoInstrumentPanel::IsLoadedFileCurrent() const {
    // The scope needs a name, because an unnamed temporary would end before the query below.
    const VoPlugin::EditScope edit(instrument_);
    return instrument_.IsFileUnchanged();
}

bool VoInstrumentPanel::HasNewFileVersion() const {
    // A deleted file isn't current either. Without the second test, ReloadFileIfChanged would give
    // up the present sound for a file that can't be read.
    return !IsLoadedFileCurrent() && FileExists(file_);
}

void VoInstrumentPanel::SelectCurrentFile() {
    // Callers must make sure that the selector still exists.
    fileSelector_->SetPath(GetFolderInSelector(), file_.name);
}

VoString VoInstrumentPanel::GetFolderInSelector() const {
    const VoString root = fileSelector_->GetRootPath(), relativePath = VoGetRelativePath(file_.subPath, root);
    // With the root "/samples", the folder "/samples/drums" becomes "drums". For "/other" the
    // relative path starts with "..", so the absolute path is kept.
    const bool isWholePathInRoot =
        file_.subPath[0] == u'/' && root != "/" && relativePath.Substring(0, 2) != "..";
    return isWholePathInRoot ? relativePath : file_.subPath;
}

bool VoInstrumentPanel::IsCurrentFileSelected() const {
    // The link is tested first, so without a selector the result is simply false.
    return fileSelector_ && fileSelector_->GetPath() == GetFolderInSelector() &&
           fileSelector_->GetSelectedFileName() == file_.name;
}

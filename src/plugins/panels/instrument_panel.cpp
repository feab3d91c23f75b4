#include "plugins/panels/instrument_panel.h"

#include "audio/envelope/envelope_hint.h"
#include "core/files/file_operations.h"
#include "core/files/path.h"
#include "core/text/translation.h"
#include "data/values/unit_text.h"
#include "plugins/common/missing_sound.h"

VoInstrumentPanel::VoInstrumentPanel(VoFileInstrument& plugin, const VoString& kind, const VoString& remedy)
    : VoSettingsPanel(plugin), instrument_(plugin), kind_(kind), remedy_(remedy) {
    volume_.getPointText = [this](const VoEnvelopePoint& point) {
        return VoEnvelopeHintTimeVolume(point, GetNoteLength());
    };
    PassOn(volume_, [this](const VoEnvelopeData& volume) { instrument_.SetVolume(volume); });
}

void VoInstrumentPanel::PassOn(VoEnvelopeGraph& graph, std::function<void(const VoEnvelopeData&)> take) {
    graph.notifiesAtOnce = false;
    Connect(graph.GetChangeEvent(),
            [this, &graph, take = std::move(take)] { Edit([&] { take(graph.GetData()); }); });
}

void VoInstrumentPanel::ReadSettings() {
    file_ = instrument_.GetFile();
    sound_ = instrument_.GetDisplaySound();
    volume_.SetData(WithLine(instrument_.GetVolume(), GetEmptyVolume()));
}

/// A closed panel keeps no recording in memory.
void VoInstrumentPanel::OnClosed() {
    waveformEditor_ = nullptr;
    waveform_.SetSound(nullptr, nullptr);
    sound_ = nullptr;
}

VoEnvelopeData VoInstrumentPanel::WithLine(VoEnvelopeData curve, double height) {
    if (curve.points.empty())
        curve.AddEndPoints(height, height);
    return curve;
}

double VoInstrumentPanel::GetSoundLength() const {
    return sound_ ? static_cast<double>(sound_->GetLength()) / sound_->GetSampleRate() : 0;
}

VoFileSelector& VoInstrumentPanel::AddSelector(VoControl& parent, const VoString& name,
                                               const VoString& rootPath, const VoFileFilterList& filters,
                                               std::uint8_t flags, int rows, const VoString& help) {
    auto& selector = parent.Add<VoFileSelector>(name, rootPath, filters, flags);
    selector_ = &selector;
    SelectFile();
    selector.SetHelp(help);
    selector.SetMinVisibleRows(rows);
    // In place of a file that has gone, the list marks another one: a click on it is no change, but chooses it. So does
    // one on a file that has come or was written since.
    const auto choose = [this] { ShowsFile() ? ReadFileIfChanged() : ReadMarkedFile(); };
    for (VoNotifyEvent* const event :
         {&selector.GetFileList().GetSelectionEvent(), &selector.GetListClickEvent()})
        Connect(*event, choose);
    // Whoever walks through folders while the file is missing looks for it.
    Connect(selector.GetChangeEvent(), [this, choose] {
        if (!isMissing_)
            choose();
    });
    Connect(selector.GetDirectoryEvent(), [this] {
        if (isMissing_ && selector_ && selector_->GetPath() == GetFolder())
            SelectFile();
        if (!ShowsFile())
            return;
        isMissing_ = false;
        ReadFileIfChanged();
    });
    return selector;
}

void VoInstrumentPanel::ReadMarkedFile() {
    if (!selector_)
        return;
    file_ = {.subPath = selector_->GetPath(),
             .name = selector_->GetSelectedFileName(),
             .isCustom = file_.isCustom};
    ReadFile();
}

void VoInstrumentPanel::ReadFile() {
    Edit([this] { instrument_.SetFile(file_); });
    OnSettingsLoaded();
}

void VoInstrumentPanel::ReadFileIfChanged() {
    if (HasNewFile())
        ReadFile();
}

void VoInstrumentPanel::ReadFileOnOpening() {
    if (sound_)
        return;
    // Files of the system are no samples.
    const bool isOffered =
        selector_ && selector_->GetRootPath() != "/" && !selector_->GetSelectedFileName().IsEmpty();
    if ((file_.name.IsEmpty() || file_.isInitial) && isOffered)
        ReadMarkedFile();
    else if (ShowsFile())
        ReadFile();
    else
        ReadFileIfChanged();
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
    auto& editor = AddGraphEditor(parent, name, "Envelope",
                                  "<name>Envelope graph</name> defines resulting sample volume envelope.",
                                  height, captionType);
    volumeEditor_ = &editor;
    if (!waveformEditor_) {
        AddWaveform(editor);
    }
    editor.AddGraph(volume_);
    editor.SetFormatter(VoAxis::kHorizontal, VoGraphTextMilliseconds);
    editor.SetFormatter(VoAxis::kVertical, VoGraphTextPowerVolume);
    return editor;
}

void VoInstrumentPanel::AddWaveform(VoGraphEditor& editor, bool isRotated) {
    waveform_.SetRotated(isRotated);
    waveformEditor_ = &editor;
    editor.AddGraph(waveform_);
}

void VoInstrumentPanel::ShowSettings() {
    if (selector_ && !ShowsFile())
        SelectFile();
    isMissing_ = IsFileChosen() && !VoPathExists(instrument_.FindFile(file_));
    waveform_.SetMessage(sound_ || HasNewFile() ? VoString() : ExplainSilence());
    ShowSound();
}

void VoInstrumentPanel::ShowSound() {
    waveform_.SetSound(sound_, waveformEditor_, GetSoundLength());
    if (volumeEditor_) {
        if (volumeEditor_ == waveformEditor_)
            volume_.fillOpacity = sound_ ? 80 : 0; // what lies below shines through
        ShowRanges(*volumeEditor_, 1);
    }
}

void VoInstrumentPanel::ShowRanges(VoGraphEditor& editor, double height) const {
    editor.SetEnabled(sound_ != nullptr);
    for (const VoAxis axis : {VoAxis::kHorizontal, VoAxis::kVertical})
        editor.SetLabels(axis, sound_ != nullptr);
    if (editor.GetRange(VoAxis::kHorizontal).last != GetNoteLength() ||
        editor.GetRange(VoAxis::kVertical).last != height)
        editor.SetRanges({0, GetNoteLength()}, {0, height});
}

VoString VoInstrumentPanel::ExplainSilence() const {
    if (!selector_)
        return {};
    const VoString file = IsFileChosen() ? instrument_.FindFile(file_) : VoString();
    const VoString reason = VoExplainMissingSound(selector_->GetDirectoryPath(), file, kind_, remedy_);
    if (file.IsEmpty() || VoPathExists(file))
        return reason;
    return reason + " " + VoTranslate("Once it is back, a click on its folder plays it.");
}

bool VoInstrumentPanel::IsFileAsRead() const {
    const VoPlugin::EditScope edit(instrument_);
    return instrument_.IsFileAsRead();
}

bool VoInstrumentPanel::HasNewFile() const {
    return !IsFileAsRead() && VoPathExists(instrument_.FindFile(file_));
}

void VoInstrumentPanel::SelectFile() {
    selector_->SetPath(GetFolder(), file_.name);
}

VoString VoInstrumentPanel::GetFolder() const {
    const VoString root = selector_->GetRootPath(), way = VoGetRelativePath(file_.subPath, root);
    const bool isWholePathInRoot = file_.subPath[0] == u'/' && root != "/" && way.Substring(0, 2) != "..";
    return isWholePathInRoot ? way : file_.subPath;
}

bool VoInstrumentPanel::ShowsFile() const {
    return selector_ && selector_->GetPath() == GetFolder() && selector_->GetSelectedFileName() == file_.name;
}

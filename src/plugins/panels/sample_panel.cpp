#include "plugins/panels/sample_panel.h"

#include "audio/library/audio_plugins_configuration.h"
#include "core/files/file_operations.h"
#include "core/files/path.h"
#include "core/text/translation.h"
#include "gui/controls/check_box.h"
#include "gui/layout/stack.h"

namespace {

/// Returns the root path for the file selector: the custom folder or the library's sample folder. If this
/// folder isn't set, returns "/".
VoString GetRootFolder(bool isCustom) {
    const VoAudioPluginsConfiguration& configuration = *VoAudioPluginsConfiguration::GetInstance();
    const VoString path = isCustom ? configuration.GetCustomSampleFolder() : configuration.GetSampleFolder();
    return path.IsEmpty() ? "/" : VoGetAbsolutePath(path);
}

} // namespace

VoSamplePanel::VoSamplePanel(VoSampleInstrument& plugin)
    : VoInstrumentPanel(plugin, VoTranslate("plain WAVE or MPEG sound"),
                        VoTranslate("\"vohost process Analyzer IN OUT.wav\" makes one of any other sound.")) {
    Connect(VoAudioPluginsConfiguration::GetInstance()->GetCustomSampleFolderChangedEvent(),
            [this] { OnCustomFolderChanged(); });
}

void VoSamplePanel::ReadSettings() {
    const VoSoundFile previousFile = file_;
    VoInstrumentPanel::ReadSettings();
    if (file_ != previousFile)
        fileInOtherFolder_ = {}; // this file belonged to the previous settings
    usesCustomFolder_ = file_.isCustom;
}

void VoSamplePanel::CreateControls(VoControl& parent) {
    const VoString help = VoTranslate(
        "<name>Custom sample path</name> can be used to access your own set of samples outside the folder "
        "\"Samples\". Enable it to specify a directory and to browse your samples there. You can enable it "
        "for each plugin separately, but all plugins in the system use the same directory! This makes it "
        "easy to move your samples if you need to, but restricts you to a single custom sample path.");
    VoLayout& top = parent.AddLayout<VoLayoutSide>(VoSide::kTop);
    auto& custom = parent.Add<VoCheckBox>("customsamplepath", VoString("Custom sample path"),
                                          VoValueSource<int>::FromVariable(usesCustomFolder_));
    custom.SetHelp(help);
    custom.GetLayoutHints().stretchFactor.x = 0;
    Connect(custom.GetChangeEvent(), [this] { SwitchRootFolder(); });
    top.Place(custom);
    auto& folder = parent.Add<VoDirectoryEdit>("CustomSamplePathEdit");
    folder.SetHelp(help);
    folder.SetEnabled(file_.isCustom); // otherwise `SetFullPath` would access a folder that isn't in use
    folder.SetFullPath(VoAudioPluginsConfiguration::GetInstance()->GetCustomSampleFolder());
    appliedCustomFolder_ = folder.GetFullPath();
    // The event is fired when the user stops typing. Before that, the unfinished path may be that of
    // another folder, whose sounds must not be loaded.
    Connect(folder.GetPathEnteredEvent(), [this] { ApplyCustomFolder(); });
    customFolderEdit_ = &folder;
    top.Place(folder);

    constexpr int kRows = 8;
    auto& selector = AddFileSelector(
        parent, "sampleselector", GetRootFolder(false), {}, kVoDirectoryIcons | kVoNoSameFileIcons, kRows,
        VoTranslate("<name>File selector</name> provides source sample selection."));
    // The constructor of the file selector creates a missing root folder, but `SetRootPath` doesn't. So set
    // the custom folder only now. It must not be created, because it may be on a disk that is currently not
    // connected.
    if (file_.isCustom) {
        selector.SetRootPath(GetRootFolder(true));
        SelectCurrentFile();
    }
    parent.AddLayout<VoLayoutSide>(VoSide::kTop).Place(selector);
}

void VoSamplePanel::SwitchRootFolder() {
    const bool usesCustomFolder = usesCustomFolder_ != 0;
    if (!GetFileSelector() || file_.isCustom == usesCustomFolder)
        return;
    const VoSoundFile lastFile = std::exchange(fileInOtherFolder_, file_);
    file_.isCustom = usesCustomFolder;
    GetFileSelector()->SetRootPath(GetRootFolder(usesCustomFolder));
    if (IsFileMissing() && file_ == lastFile && !FileExists(lastFile))
        fileInOtherFolder_ = {}; // the user selected nothing there, and only looked for the missing file
    else if (!lastFile.name.IsEmpty())
        file_ = lastFile;
    else if (!IsFileMissing()) // a missing file may be in this folder, so keep its name
        ReadSelectedFileName();
    LoadFile();
}

void VoSamplePanel::ReadSelectedFileName() {
    const bool hasFolder = GetFileSelector()->GetRootPath() != "/";
    file_.subPath = hasFolder ? GetFileSelector()->GetPath() : VoString();
    file_.name = hasFolder ? GetFileSelector()->GetSelectedFileName() : VoString();
}

void VoSamplePanel::ApplyCustomFolder() {
    if (!customFolderEdit_ || !GetFileSelector())
        return;
    const VoString folder = customFolderEdit_->GetFullPath();
    // All projects use this folder, so a typing error must not replace it. An empty path removes it.
    if (folder == appliedCustomFolder_ || !VoDirectoryExists(folder))
        return;
    VoAudioPluginsConfiguration::GetInstance()->SetCustomSampleFolder(folder);
    appliedCustomFolder_ = folder;
    UpdateControls();
    if (!file_.isCustom)
        return;
    if (file_.name.IsEmpty())
        ReadSelectedFileName();
    LoadFile();
}

void VoSamplePanel::OnCustomFolderChanged() {
    if (!GetParent() || !customFolderEdit_)
        return;
    const VoString path = VoAudioPluginsConfiguration::GetInstance()->GetCustomSampleFolder();
    if (customFolderEdit_->GetFullPath() != path)
        customFolderEdit_->SetFullPath(path);
    appliedCustomFolder_ = customFolderEdit_->GetFullPath();
    UpdateControls();
    if (file_.isCustom && !sound_)
        ReloadFileIfChanged();
}

void VoSamplePanel::OnClosed() {
    // The user may have just typed a folder. If it can't be saved, the panel must close nevertheless.
    VoCatchAll("VoSamplePanel::OnClosed", 0, [this] { return ApplyCustomFolder(), 0; });
    VoInstrumentPanel::OnClosed();
}

void VoSamplePanel::UpdateControls() {
    if (customFolderEdit_) {
        customFolderEdit_->SetEnabled(file_.isCustom);
        customFolderEdit_->ShowWhetherFolderExists();
    }
    if (GetFileSelector() && GetFileSelector()->GetRootPath() != GetRootFolder(file_.isCustom))
        GetFileSelector()->SetRootPath(GetRootFolder(file_.isCustom));
    VoInstrumentPanel::UpdateControls();
}

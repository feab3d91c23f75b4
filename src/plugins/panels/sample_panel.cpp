#include "plugins/panels/sample_panel.h"

#include "audio/library/audio_plugins_configuration.h"
#include "core/files/file_operations.h"
#include "core/files/path.h"
#include "core/text/translation.h"
#include "gui/controls/check_box.h"
#include "gui/layout/stack.h"

namespace {

/// As a selector names it.
VoString GetRoot(bool isCustom) {
    const VoAudioPluginsConfiguration& configuration = *VoAudioPluginsConfiguration::Get();
    const VoString path = isCustom ? configuration.GetCustomSamplePath() : configuration.GetSampleFolder();
    return path.IsEmpty() ? "/" : VoGetAbsolutePath(path);
}

} // namespace

VoSamplePanel::VoSamplePanel(VoSampleInstrument& plugin)
    : VoInstrumentPanel(plugin, VoTranslate("plain WAVE or MPEG sound"),
                        VoTranslate("\"vohost process Analyzer IN OUT.wav\" makes one of any other sound.")) {
    Connect(VoAudioPluginsConfiguration::Get()->GetCustomPathEvent(), [this] { BrowseFolder(); });
}

void VoSamplePanel::ReadSettings() {
    const VoSoundFile before = file_;
    VoInstrumentPanel::ReadSettings();
    if (file_ != before)
        otherFile_ = {}; // the host has loaded other settings
    isCustom_ = file_.isCustom;
}

void VoSamplePanel::Build(VoControl& parent) {
    const VoString help = VoTranslate(
        "<name>Custom sample path</name> can be used to access your own set of samples outside the Kadenzo "
        "sample path. Once you specify this directory, it will be shared among all of plugins using samples. "
        "Then when you enable custom sample path for particular instances, you will be browsing your own "
        "samples. Once again note that the target path is shared between all instances of any plugin working "
        "with samples in the system! This makes it easy to move your samples if you need to, but restricts "
        "it to a single custom sample path.");
    VoLayout& top = parent.AddLayout<VoLayoutSide>(VoSide::kTop);
    auto& custom = parent.Add<VoCheckBox>("customsamplepath", VoString("Custom sample path"),
                                          VoValueSource<int>::To(isCustom_));
    custom.SetHelp(help);
    custom.Hints().ratio.x = 0;
    Connect(custom.GetChangeEvent(), [this] { ChangeRoot(); });
    top.Place(custom);
    auto& folder = parent.Add<VoDirectoryEdit>("CustomSamplePathEdit");
    folder.SetHelp(help);
    folder.SetFullPath(VoAudioPluginsConfiguration::Get()->GetCustomSamplePath());
    knownFolder_ = folder.GetFullPath();
    // The way there leads over other folders, whose sounds nobody wants.
    Connect(folder.GetRestEvent(), [this] { TakeFolder(); });
    folder_ = &folder;
    top.Place(folder);

    constexpr int kRows = 8;
    auto& selector =
        AddSelector(parent, "sampleselector", GetRoot(false), {}, kVoDirectoryIcons | kVoNoSameFileIcons,
                    kRows, VoTranslate("<name>File selector</name> provides source sample selection."));
    // The selector has made its root. The user's own folder is left to them: it may lie on a disk that isn't there.
    if (file_.isCustom) {
        selector.SetRootPath(GetRoot(true));
        SelectFile();
    }
    parent.AddLayout<VoLayoutSide>(VoSide::kTop).Place(selector);
}

void VoSamplePanel::ChangeRoot() {
    const bool isCustom = isCustom_ != 0;
    if (!GetSelector() || file_.isCustom == isCustom)
        return;
    const VoSoundFile last = std::exchange(otherFile_, file_);
    file_.isCustom = isCustom;
    GetSelector()->SetRootPath(GetRoot(isCustom));
    const auto exists = [](const VoSoundFile& file) {
        return VoPathExists(
            VoAudioPluginsConfiguration::Get()->SamplePath(file.subPath, file.name, file.isCustom));
    };
    if (IsMissing() && file_ == last && !exists(last))
        otherFile_ = {}; // the other folder was only searched for the missing file
    else if (!last.name.IsEmpty())
        file_ = last;
    else if (!IsMissing()) // a missing file may have been moved to this folder
        TakeMarkedFile();
    ReadFile();
}

void VoSamplePanel::TakeMarkedFile() {
    const bool hasFolder = GetSelector()->GetRootPath() != "/";
    file_.subPath = hasFolder ? GetSelector()->GetPath() : VoString();
    file_.name = hasFolder ? GetSelector()->GetSelectedFileName() : VoString();
}

void VoSamplePanel::TakeFolder() {
    if (!folder_ || !GetSelector() || folder_->GetFullPath() == knownFolder_)
        return;
    knownFolder_ = folder_->GetFullPath();
    VoAudioPluginsConfiguration::Get()->SetCustomSamplePath(knownFolder_);
    ShowSettings();
    if (!file_.isCustom)
        return;
    if (file_.name.IsEmpty())
        TakeMarkedFile();
    ReadFile();
}

void VoSamplePanel::BrowseFolder() {
    if (!GetParent() || !folder_)
        return;
    const VoString path = VoAudioPluginsConfiguration::Get()->GetCustomSamplePath();
    if (folder_->GetFullPath() != path)
        folder_->SetFullPath(path);
    knownFolder_ = folder_->GetFullPath();
    ShowSettings();
    if (file_.isCustom && !sound_)
        ReadFileIfChanged();
}

void VoSamplePanel::OnClosed() {
    TakeFolder(); // nobody types on
    VoInstrumentPanel::OnClosed();
}

void VoSamplePanel::ShowSettings() {
    if (folder_)
        folder_->SetEnabled(file_.isCustom);
    if (GetSelector() && GetSelector()->GetRootPath() != GetRoot(file_.isCustom))
        GetSelector()->SetRootPath(GetRoot(file_.isCustom));
    VoInstrumentPanel::ShowSettings();
}

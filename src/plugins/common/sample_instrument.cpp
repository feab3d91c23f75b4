#include "plugins/common/sample_instrument.h"

#include "core/memory/swap_with_rollback.h"
#include "plugins/common/sample_import.h"

void VoSampleInstrument::SaveSettings(VoXMLItem& settings) const {
    VoAudioStreamPlugin::SaveSettings(settings);
    const std::optional<VoString> imported = std::exchange(importedSubPath_, {});
    settings.SetAttribute("subpath", imported.value_or(file_.subPath));
    settings.SetInteger("CustomSamplePath", file_.isCustom && !imported);
    settings.SetAttribute(fileNameKey_, file_.name);
    volumeCurve_.Save(settings.RecreateSubItem(volumeKey_));
}

void VoSampleInstrument::LoadSettings(const VoXMLItem& settings) {
    VoEnvelopeData volume = volumeCurve_;
    volume.Load(settings.CopySubItem(volumeKey_));
    const VoSwapWithRollback curve([&] { SwapCurve(volumeCurve_, volume); });
    VoVector<double> values = ReadParameterValues(settings);
    const VoSwapWithRollback parameters([&] { SwapParameterValues(values); });
    SetFile({.subPath = settings.GetAttribute("subpath"),
             .name = settings.GetAttribute(fileNameKey_),
             .isCustom = settings.GetInteger("CustomSamplePath", 0) != 0});
}

void VoSampleInstrument::SetFile(const VoSoundFile& file) {
    FileState fileState = GetFileState(file);
    const bool isUnchanged = sample_ && CanKeepSound(fileState);
    NotifyHost(kVoSettingsChanged);
    file_ = file;
    importedSubPath_.reset();
    if (isUnchanged)
        return;
    lastReadFile_ = std::move(fileState);
    const auto swapSample = [this](VoCachedSample sample) {
        const VoScopedLock lock(GetPluginLock());
        sample_.swap(sample);
        return sample;
    };
    // Releases the old sample first, so that its memory is free when the new one is loaded.
    swapSample(nullptr).reset();
    if (!file.name.IsEmpty())
        swapSample(VoAudioPluginsConfiguration::GetInstance()->AcquireSample(lastReadFile_.path));
}

VoString VoSampleInstrument::FindFile(const VoSoundFile& file) const {
    return VoAudioPluginsConfiguration::GetInstance()->SamplePath(file.subPath, file.name, file.isCustom);
}

void VoSampleInstrument::ImportCurrentSample(void* record) {
    auto& files = *static_cast<VoImportedFileList*>(record);
    importedSubPath_.reset();
    if (!sample_ || files.IsFull())
        return;
    if (!file_.isCustom) {
        files.Add(lastReadFile_.path);
        return;
    }
    const VoString subPath = VoGetImportedSubPath(file_.subPath);
    files.Add(VoCopyToSampleFolder(lastReadFile_.path, subPath, file_.name));
    importedSubPath_ = subPath;
}

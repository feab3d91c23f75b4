#include "plugins/common/sample_instrument.h"

#include "core/memory/exchange_scope.h"
#include "plugins/common/sample_import.h"

void VoSampleInstrument::SaveSettings(VoXMLItem& settings) const {
    VoAudioStreamPlugin::SaveSettings(settings);
    const std::optional<VoString> imported = std::exchange(importedSubPath_, {});
    settings.SetAttribute("subpath", imported.value_or(file_.subPath));
    settings.SetInteger("CustomSamplePath", file_.isCustom && !imported);
    settings.SetAttribute(fileNameKey_, file_.name);
    volume_.Save(settings.ReplaceSubItems(volumeKey_));
}

void VoSampleInstrument::LoadSettings(const VoXMLItem& settings) {
    VoEnvelopeData volume = volume_;
    volume.Load(settings.CopySubItem(volumeKey_));
    const VoExchangeScope curve([&] { Exchange(volume_, volume); });
    VoVector<double> values = ReadParameters(settings);
    const VoExchangeScope parameters([&] { ExchangeParameters(values); });
    SetFile({.subPath = settings.GetAttribute("subpath"),
             .name = settings.GetAttribute(fileNameKey_),
             .isCustom = settings.GetInteger("CustomSamplePath", 0) != 0});
}

void VoSampleInstrument::SetFile(const VoSoundFile& file) {
    Reading reading = Identify(file);
    const bool playsOn = sample_ && IsSameFile(reading);
    NotifyHost(kVoSettingsChanged);
    file_ = file;
    importedSubPath_.reset();
    if (playsOn)
        return;
    read_ = std::move(reading);
    const auto exchange = [this](VoCachedSample sample) {
        const VoScopedLock lock(GetLock());
        sample_.swap(sample);
        return sample;
    };
    exchange(nullptr).reset(); // first, which makes room for the next
    if (!file.name.IsEmpty())
        exchange(VoAudioPluginsConfiguration::Get()->AcquireSample(read_.path));
}

VoString VoSampleInstrument::FindFile(const VoSoundFile& file) const {
    return VoAudioPluginsConfiguration::Get()->SamplePath(file.subPath, file.name, file.isCustom);
}

void VoSampleInstrument::ImportCurrentSample(void* record) {
    auto& files = *static_cast<VoImportRecord*>(record);
    importedSubPath_.reset();
    if (!sample_ || files.IsFull())
        return;
    if (!file_.isCustom) {
        files.Add(read_.path);
        return;
    }
    const VoString subPath = VoGetImportedSubPath(file_.subPath);
    files.Add(VoCopyToSampleFolder(read_.path, subPath, file_.name));
    importedSubPath_ = subPath;
}

#include "plugins/common/sample_instrument.h"

#include "core/memory/exchange_scope.h"
#include "plugins/common/sample_import.h"

#include <utility>

void VoSampleInstrument::SaveSettings(VoXMLItem& settings) const {
    VoAudioStreamPlugin::SaveSettings(settings);
    const std::optional<VoString> imported = std::exchange(importedSubPath_, {});
    settings.SetAttribute("subpath", imported.value_or(subPath_));
    settings.SetInteger("CustomSamplePath", isCustom_ && !imported);
    settings.SetAttribute(fileNameKey_, fileName_);
}

void VoSampleInstrument::LoadSettings(const VoXMLItem& settings) {
    VoVector<double> values = ReadParameters(settings);
    const VoExchangeScope parameters([&] { ExchangeParameters(values); });
    SetSample(settings.GetAttribute("subpath"), settings.GetAttribute(fileNameKey_),
              settings.GetInteger("CustomSamplePath", 0) != 0);
}

void VoSampleInstrument::SetSample(const VoString& subPath, const VoString& fileName, bool isCustom) {
    VoAudioPluginsConfiguration& configuration = *VoAudioPluginsConfiguration::Get();
    const VoString path = configuration.SamplePath(subPath, fileName, isCustom);
    NotifyHost(kVoSettingsChanged);
    subPath_ = subPath;
    fileName_ = fileName;
    isCustom_ = isCustom;
    importedSubPath_.reset();
    const auto exchange = [this](VoCachedSample sample) {
        const VoScopedLock lock(GetLock());
        sample_.swap(sample);
        return sample;
    };
    // Letting go first has the file read again if nobody else plays it: it may have changed.
    exchange(nullptr).reset();
    exchange(configuration.AcquireSample(path));
}

void VoSampleInstrument::ImportCurrentSample(void* record) {
    auto& files = *static_cast<VoImportRecord*>(record);
    importedSubPath_.reset();
    if (!sample_ || files.IsFull())
        return;
    const VoString path = VoAudioPluginsConfiguration::Get()->SamplePath(subPath_, fileName_, isCustom_);
    if (!isCustom_) {
        files.Add(path);
        return;
    }
    const VoString subPath = VoGetImportedSubPath(subPath_);
    files.Add(VoCopyToSampleFolder(path, subPath, fileName_));
    importedSubPath_ = subPath;
}

#include "audio/library/audio_plugins_configuration.h"

#include "audio/files/audio_file.h"
#include "core/files/file_operations.h"
#include "core/files/folder_lock.h"
#include "core/files/path.h"
#include "core/files/system_folder.h"
#include "core/module/host_interface.h"
#include "core/stream/file_stream.h"
#include "platform/file_system.h"

namespace {

VoAudioPluginsConfiguration* current = nullptr;

VoString GetDocumentPath() {
    return VoJoinPath(VoGetSystemPath(VoSystemFolder::kData), "VoAudioPluginsConfiguration.cfg");
}

} // namespace

VoAudioPluginsConfiguration* VoAudioPluginsConfiguration::Get() {
    return current;
}

VoAudioPluginsConfiguration::VoAudioPluginsConfiguration() {
    try {
        const VoString path = GetDocumentPath();
        if (VoPathExists(path))
            document_.LoadFromFile(path);
        isReadable_ = true;
    } catch (const VoException&) {
        // The host has a word for the user.
    }
    if (!document_.FindAttribute("GlobalPath")) {
        document_.SetAttribute("GlobalPath", VoString::FromUTF8(VoGetWorkingFolder()));
        isChanged_ = true;
    }
    const VoString globalPath = document_.GetAttribute("GlobalPath");
    sampleFolder_ = VoJoinPath(globalPath, "Samples");
    subSampleLibraryFolder_ = VoJoinPath(globalPath, "SubSampleLibraries");
    multiSampleFolder_ = VoJoinPath(globalPath, "MultiSamples");
    customSamplePath_ = document_.GetAttribute("SamplePathCustom");
    current = this;
}

VoAudioPluginsConfiguration::~VoAudioPluginsConfiguration() {
    current = nullptr;
    // Whoever still holds one may keep it, but the code that its loader runs is about to go.
    for (const std::shared_ptr<VoMultiSample>& multisample : multiSamples_.GetObjects())
        multisample->StopLoading();
    const bool isPathChanged = document_.GetAttribute("SamplePathCustom") != customSamplePath_;
    if (!isReadable_ || (!isPathChanged && !isChanged_))
        return;
    const auto save = [&] {
        const VoString path = GetDocumentPath(), globalPath = document_.GetAttribute("GlobalPath");
        const VoFolderLock lock(VoGetPathDirectory(path));
        if (VoPathExists(path))
            document_.LoadFromFile(path); // other programs may have saved theirs
        document_.SetAttribute("GlobalPath", document_.GetAttribute("GlobalPath", globalPath));
        if (isPathChanged || !document_.FindAttribute("SamplePathCustom"))
            document_.SetAttribute("SamplePathCustom", customSamplePath_);
        document_.SaveToFile(path);
    };
    try {
        save();
    } catch (...) {
        if (isPathChanged) // else nothing of anybody's is lost
            VoReportFailure("VoAudioPlugins configuration could not be saved.");
    }
}

VoString VoAudioPluginsConfiguration::GetCustomSamplePath() const {
    const std::scoped_lock guard(customPathMutex_);
    return customSamplePath_;
}

void VoAudioPluginsConfiguration::SetCustomSamplePath(const VoString& path) {
    {
        const std::scoped_lock guard(customPathMutex_);
        customSamplePath_ = path;
    }
    if (VoWindowsConfiguration* const windows = VoGetWindowsConfiguration())
        customPathChanged_.Fire(*windows, {});
}

VoString VoAudioPluginsConfiguration::SamplePath(const VoString& subPath, const VoString& fileName,
                                                 bool isCustom) const {
    return VoJoinPath(VoJoinPath(isCustom ? GetCustomSamplePath() : sampleFolder_, subPath), fileName);
}

VoString VoAudioPluginsConfiguration::SubSampleLibraryPath(const VoString& subPath,
                                                           const VoString& fileName) const {
    return VoJoinPath(VoJoinPath(subSampleLibraryFolder_, subPath), fileName);
}

VoString VoAudioPluginsConfiguration::MultiSamplePath(const VoString& subPath,
                                                      const VoString& fileName) const {
    return VoJoinPath(VoJoinPath(multiSampleFolder_, subPath), fileName);
}

VoCachedSample VoAudioPluginsConfiguration::AcquireSample(const VoString& path) {
    return samples_.Acquire(path, [&] { return VoLoadAudioFile(path); });
}

std::shared_ptr<VoSubSampleLibrary>
VoAudioPluginsConfiguration::AcquireSubSampleLibrary(const VoString& path) {
    return subSampleLibraries_.Acquire(path, [&] {
        return VoSubSampleLibrary(std::make_unique<VoFileStream>(path, VoOpenMode::kReadRegular));
    });
}

std::shared_ptr<VoMultiSample> VoAudioPluginsConfiguration::AcquireMultiSample(const VoString& path,
                                                                               double maximalLength) {
    const double length =
        maximalLength < VoMultiSample::kUnlimited ? maximalLength : VoMultiSample::kUnlimited;
    return multiSamples_.Acquire({path, length}, [&] {
        return VoMultiSample(std::make_unique<VoFileStream>(path, VoOpenMode::kReadRegular), length);
    });
}

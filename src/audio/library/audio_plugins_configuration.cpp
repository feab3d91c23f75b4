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

constexpr VoString kRootElement = "VoAudioPluginsCfg", kGlobalPath = "GlobalPath",
                   kCustomPath = "SamplePathCustom";

VoAudioPluginsConfiguration* instance = nullptr;

/// Changes the configuration file. Reads the file again before the change, because other programs may have
/// changed it. If the file can't be read, throws an exception and doesn't overwrite the file. `timeout`
/// limits how long to wait for other programs that are using the file.
template <class Change>
void ChangeDocument(std::chrono::milliseconds timeout, Change&& change) {
    const VoString path = VoAudioPluginsConfiguration::GetConfigurationFilePath();
    const VoFolderLock lock(VoGetPathDirectory(path), timeout);
    VoXMLItem document(kRootElement);
    if (!VoIsMissing(path.ToUTF8()))
        document.LoadFromFile(path);
    change(document);
    document.SaveToFile(path);
}

/// Saves the folder for sound files when the library starts for the first time, so that later starts use the
/// same folder. Doesn't save anything while another program is using the configuration file, because that
/// program may be saving the folder that the user wants.
void SaveInitialFolder(const VoString& folder) {
    constexpr std::chrono::milliseconds kNoWait(0);
    try {
        ChangeDocument(kNoWait, [&](VoXMLItem& document) {
            for (const auto& [name, value] : {std::pair{kGlobalPath, folder}, {kCustomPath, VoString()}})
                document.SetAttribute(name, document.GetAttribute(name, value));
        });
    } catch (const VoException&) {
        // Ignores the error, because the folder is only a default, which the user hasn't chosen.
    }
}

} // namespace

VoAudioPluginsConfiguration* VoAudioPluginsConfiguration::GetInstance() {
    return instance;
}

VoString VoAudioPluginsConfiguration::GetConfigurationFilePath() {
    return VoJoinPath(VoGetSystemPath(VoSystemFolder::kData), "VoAudioPluginsConfiguration.cfg");
}

VoAudioPluginsConfiguration::VoAudioPluginsConfiguration() {
    VoXMLItem document(kRootElement);
    try {
        const VoString path = GetConfigurationFilePath();
        if (!VoIsMissing(path.ToUTF8()))
            document.LoadFromFile(path);
    } catch (const VoException&) {
        // Uses the default folders. The host also reads this file, and reports the error to the user.
    }
    const VoString globalPath =
        VoExpandHomeFolder(document.GetAttribute(kGlobalPath, VoString::FromUTF8(VoGetWorkingFolder())));
    if (!document.FindAttribute(kGlobalPath))
        SaveInitialFolder(globalPath);
    sampleFolder_ = VoJoinPath(globalPath, "Samples");
    subSampleLibraryFolder_ = VoJoinPath(globalPath, "SubSampleLibraries");
    multiSampleFolder_ = VoJoinPath(globalPath, "MultiSamples");
    customSampleFolder_ = VoExpandHomeFolder(document.GetAttribute(kCustomPath));
    instance = this;
}

VoAudioPluginsConfiguration::~VoAudioPluginsConfiguration() {
    instance = nullptr;
    // Stops the threads that load multisamples, because the library that contains their code may be unloaded
    // next. The multisamples themselves remain valid as long as they are in use.
    for (const std::shared_ptr<VoMultiSample>& multisample : multiSamples_.GetLiveObjects())
        multisample->StopLoading();
}

VoString VoAudioPluginsConfiguration::GetCustomSampleFolder() const {
    const std::scoped_lock guard(customSampleFolderMutex_);
    return customSampleFolder_;
}

void VoAudioPluginsConfiguration::SetCustomSampleFolder(const VoString& folder) {
    try {
        ChangeDocument(VoFolderLock::kDefaultTimeout,
                       [&](VoXMLItem& document) { document.SetAttribute(kCustomPath, folder); });
    } catch (const VoException& error) {
        VoThrow(VoTranslate("VoAudioPlugins configuration could not be saved.") + " " + error.GetMessage());
    }
    {
        const std::scoped_lock guard(customSampleFolderMutex_);
        customSampleFolder_ = folder;
    }
    if (VoWindowsConfiguration* const windows = VoGetWindowsConfiguration())
        customSampleFolderChanged_.Fire(*windows, {});
}

VoString VoAudioPluginsConfiguration::SamplePath(const VoString& subPath, const VoString& fileName,
                                                 bool isCustom) const {
    const VoString path =
        VoJoinPath(VoJoinPath(isCustom ? GetCustomSampleFolder() : sampleFolder_, subPath), fileName);
    // If no custom sample folder was set when the settings were saved, they contain the absolute path of the
    // sample's folder.
    const bool isAbsolute = isCustom && subPath[0] == u'/' && !VoPathExists(path);
    return isAbsolute ? VoJoinPath(subPath, fileName) : path;
}

VoString VoAudioPluginsConfiguration::SubSampleLibraryPath(const VoString& subPath,
                                                           const VoString& fileName) const {
    return VoJoinPath(VoJoinPath(subSampleLibraryFolder_, subPath), fileName);
}

VoString VoAudioPluginsConfiguration::MultiSamplePath(const VoString& subPath,
                                                      const VoString& fileName) const {
    return VoJoinPath(VoJoinPath(multiSampleFolder_, subPath), fileName);
}

template <class Object, class Load>
std::shared_ptr<Object> VoAudioPluginsConfiguration::Acquire(VoSharedCache<Object, CacheKey>& cache,
                                                             const VoString& path, double maximalLength,
                                                             Load load) {
    return VoCatchAll("VoAudioPluginsConfiguration::Acquire", std::shared_ptr<Object>(), [&] {
        // Gets the file's version before reading the file. So if the file changes while it is being read, the
        // next call loads the new version.
        const VoFileVersion version = VoGetFileVersion(path.ToUTF8());
        std::shared_ptr<Object> object = cache.Acquire({path, version, maximalLength}, load);
        // If the file is missing, returns the sound that was loaded from it before, as long as the sound is
        // in use.
        if (!object && version == VoFileVersion())
            object = cache.Find([&](const CacheKey& existingKey) {
                return std::get<VoString>(existingKey) == path &&
                       std::get<double>(existingKey) == maximalLength;
            });
        return object;
    });
}

VoCachedSample VoAudioPluginsConfiguration::AcquireSample(const VoString& path) {
    return Acquire(samples_, path, 0, [&] { return VoLoadAudioFile(path); });
}

std::shared_ptr<VoSubSampleLibrary>
VoAudioPluginsConfiguration::AcquireSubSampleLibrary(const VoString& path) {
    return Acquire(subSampleLibraries_, path, 0, [&] {
        return VoSubSampleLibrary(std::make_unique<VoFileStream>(path, VoOpenMode::kReadRegularFile));
    });
}

std::shared_ptr<VoMultiSample> VoAudioPluginsConfiguration::AcquireMultiSample(const VoString& path,
                                                                               double maximalLength) {
    const double length =
        maximalLength < VoMultiSample::kUnlimited ? maximalLength : VoMultiSample::kUnlimited;
    return Acquire(multiSamples_, path, length, [&] {
        return VoMultiSample(std::make_unique<VoFileStream>(path, VoOpenMode::kReadRegularFile), length);
    });
}

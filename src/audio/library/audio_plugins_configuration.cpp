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

constexpr VoString kRoot = "VoAudioPluginsCfg", kGlobalPath = "GlobalPath", kCustomPath = "SamplePathCustom";

VoAudioPluginsConfiguration* current = nullptr;

/// Changes the document as it is by now: other programs may have saved theirs.
template <class Change>
void ChangeDocument(std::chrono::milliseconds patience, Change&& change) {
    const VoString path = VoAudioPluginsConfiguration::GetDocumentPath();
    const VoFolderLock lock(VoGetPathDirectory(path), patience);
    VoXMLItem document(kRoot);
    if (VoPathExists(path))
        document.LoadFromFile(path);
    change(document);
    document.SaveToFile(path);
}

/// Later starts find the folder of the first. Where it can't be kept now it never is: somebody may be choosing a better
/// one.
void KeepFirstFolder(const VoString& folder) {
    constexpr std::chrono::milliseconds kNoPatience(0);
    try {
        ChangeDocument(kNoPatience, [&](VoXMLItem& document) {
            for (const auto& [name, value] : {std::pair{kGlobalPath, folder}, {kCustomPath, VoString()}})
                document.SetAttribute(name, document.GetAttribute(name, value));
        });
    } catch (const VoException&) {
        // Nothing of anybody's is lost.
    }
}

} // namespace

VoAudioPluginsConfiguration* VoAudioPluginsConfiguration::Get() {
    return current;
}

VoString VoAudioPluginsConfiguration::GetDocumentPath() {
    return VoJoinPath(VoGetSystemPath(VoSystemFolder::kData), "VoAudioPluginsConfiguration.cfg");
}

VoAudioPluginsConfiguration::VoAudioPluginsConfiguration() {
    VoXMLItem document(kRoot);
    try {
        const VoString path = GetDocumentPath();
        if (VoPathExists(path))
            document.LoadFromFile(path);
        isReadable_ = true;
    } catch (const VoException&) {
        // The host has a word for the user.
    }
    const VoString globalPath =
        VoExpandHome(document.GetAttribute(kGlobalPath, VoString::FromUTF8(VoGetWorkingFolder())));
    if (isReadable_ && !document.FindAttribute(kGlobalPath))
        KeepFirstFolder(globalPath);
    sampleFolder_ = VoJoinPath(globalPath, "Samples");
    subSampleLibraryFolder_ = VoJoinPath(globalPath, "SubSampleLibraries");
    multiSampleFolder_ = VoJoinPath(globalPath, "MultiSamples");
    customSamplePath_ = savedCustomPath_ = VoExpandHome(document.GetAttribute(kCustomPath));
    current = this;
}

VoAudioPluginsConfiguration::~VoAudioPluginsConfiguration() {
    current = nullptr;
    // Whoever still holds one may keep it, but the code that its loader runs is about to go.
    for (const std::shared_ptr<VoMultiSample>& multisample : multiSamples_.GetObjects())
        multisample->StopLoading();
    if (isReadable_ && customSamplePath_ != savedCustomPath_)
        VoGuarded("VoAudioPlugins configuration could not be saved.", 0, [this] {
            ChangeDocument(VoFolderLock::kPatience, [this](VoXMLItem& document) {
                document.SetAttribute(kCustomPath, customSamplePath_);
            });
            return 0;
        });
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
    const VoString path =
        VoJoinPath(VoJoinPath(isCustom ? GetCustomSamplePath() : sampleFolder_, subPath), fileName);
    // While there was no further folder, settings named the whole path.
    const bool isWhole = isCustom && subPath[0] == u'/' && !VoPathExists(path);
    return isWhole ? VoJoinPath(subPath, fileName) : path;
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
std::shared_ptr<Object> VoAudioPluginsConfiguration::Acquire(VoSharedCache<Object, Key>& cache,
                                                             const VoString& path, double maximalLength,
                                                             Load load) {
    return VoGuarded("VoAudioPluginsConfiguration::Acquire", std::shared_ptr<Object>(), [&] {
        // The version before it is read: what changes meanwhile is another one.
        const VoFileVersion version = VoGetFileVersion(path.ToUTF8());
        std::shared_ptr<Object> object = cache.Acquire({path, version, maximalLength}, load);
        if (!object && version == VoFileVersion()) // what somebody holds goes on while its file is away
            object = cache.Find([&](const Key& known) {
                return std::get<VoString>(known) == path && std::get<double>(known) == maximalLength;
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
        return VoSubSampleLibrary(std::make_unique<VoFileStream>(path, VoOpenMode::kReadRegular));
    });
}

std::shared_ptr<VoMultiSample> VoAudioPluginsConfiguration::AcquireMultiSample(const VoString& path,
                                                                               double maximalLength) {
    const double length =
        maximalLength < VoMultiSample::kUnlimited ? maximalLength : VoMultiSample::kUnlimited;
    return Acquire(multiSamples_, path, length, [&] {
        return VoMultiSample(std::make_unique<VoFileStream>(path, VoOpenMode::kReadRegular), length);
    });
}

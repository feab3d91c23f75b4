#pragma once

#include "audio/library/shared_cache.h"
#include "audio/samples/multisample.h"
#include "audio/samples/subsample_library.h"
#include "core/event/event.h"
#include "core/files/file_finder.h"
#include "data/xml/item.h"
#include "platform/file_system.h"

#include <tuple>

/// A sound file in memory, which all plug-ins share.
using VoCachedSample = std::shared_ptr<const VoSampleBuffer>;

/// The data that all plug-ins of the library share: the folders for sound files, which are stored in a
/// configuration file, and the loaded sounds. The library creates a single object of this class.
///
/// All functions are thread-safe. The audio thread must not load sounds, because this reads files, but it may
/// release sounds.
class VoAudioPluginsConfiguration : public VoHostAllocated {
public:
    /// Reads the configuration file. If there is no such file, the sound files are expected in subfolders of
    /// the working folder.
    VoAudioPluginsConfiguration();
    ~VoAudioPluginsConfiguration();
    VoAudioPluginsConfiguration(const VoAudioPluginsConfiguration&) = delete;
    VoAudioPluginsConfiguration& operator=(const VoAudioPluginsConfiguration&) = delete;

    /// Returns null before the library is initialized and after it has been shut down.
    static VoAudioPluginsConfiguration* GetInstance();
    static VoString GetConfigurationFilePath();

    const VoString& GetSampleFolder() const { return sampleFolder_; }
    const VoString& GetSubSampleLibraryFolder() const { return subSampleLibraryFolder_; }
    const VoString& GetMultiSampleFolder() const { return multiSampleFolder_; }
    /// Returns the tree of all subfolders of the sample folder, sorted by name. The next two functions do the
    /// same for the other folders.
    std::vector<VoFileTreeEntry> ReadSampleFolderTree() const {
        return VoFindFilesInTree(sampleFolder_, false);
    }
    std::vector<VoFileTreeEntry> ReadSubSampleLibraryFolderTree() const {
        return VoFindFilesInTree(subSampleLibraryFolder_, false);
    }
    std::vector<VoFileTreeEntry> ReadMultiSampleFolderTree() const {
        return VoFindFilesInTree(multiSampleFolder_, false);
    }
    /// Returns the additional sample folder that the user has chosen, or an empty text.
    VoString GetCustomSampleFolder() const;
    /// Changes this folder, and saves it in the configuration file. If saving fails, throws an exception and
    /// keeps the old folder.
    void SetCustomSampleFolder(const VoString& folder);
    /// Returns the event that reports a new custom sample folder. Open panels then list the files of the new
    /// folder.
    VoNotifyEvent& GetCustomSampleFolderChangedEvent() { return customSampleFolderChanged_; }

    VoString SamplePath(const VoString& subPath, const VoString& fileName, bool isCustom) const;
    VoString SubSampleLibraryPath(const VoString& subPath, const VoString& fileName) const;
    VoString MultiSamplePath(const VoString& subPath, const VoString& fileName) const;

    // The following functions return a shared sound, and load it if it isn't in use yet. They return null if
    // the file can't be loaded.
    //
    // If the file has changed, they load the new version. Plug-ins that use the old version keep it. If the
    // file is missing, they return the version that is still in use.

    VoCachedSample AcquireSample(const VoString& path);
    std::shared_ptr<VoSubSampleLibrary> AcquireSubSampleLibrary(const VoString& path);
    /// Returns a multisample whose recordings are shortened to `maximalLength` seconds. With
    /// `VoMultiSample::kUnlimited`, they keep their full length.
    std::shared_ptr<VoMultiSample> AcquireMultiSample(const VoString& path, double maximalLength);

private:
    /// The path and the version of a file, and the maximal length of a multisample's recordings in seconds.
    /// The length is 0 for all other files.
    using CacheKey = std::tuple<VoString, VoFileVersion, double>;

    template <class Object, class Load>
    std::shared_ptr<Object> Acquire(VoSharedCache<Object, CacheKey>& cache, const VoString& path,
                                    double maximalLength, Load load);

    VoString sampleFolder_;
    VoString subSampleLibraryFolder_;
    VoString multiSampleFolder_;
    mutable std::mutex customSampleFolderMutex_;
    VoString customSampleFolder_;
    VoNotifyEvent customSampleFolderChanged_;
    VoDisposer disposer_;
    VoSharedCache<const VoSampleBuffer, CacheKey> samples_{disposer_};
    VoSharedCache<VoSubSampleLibrary, CacheKey> subSampleLibraries_{disposer_};
    VoSharedCache<VoMultiSample, CacheKey> multiSamples_{disposer_};
};

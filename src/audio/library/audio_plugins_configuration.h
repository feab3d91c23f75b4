#pragma once

#include "audio/library/shared_cache.h"
#include "audio/samples/multisample.h"
#include "audio/samples/subsample_library.h"
#include "core/event/event.h"
#include "core/files/file_finder.h"
#include "data/xml/item.h"
#include "platform/file_system.h"

#include <tuple>

/// A sound file in memory, shared by all who play it.
using VoCachedSample = std::shared_ptr<const VoSampleBuffer>;

/// What all plug-ins of the library have in common: the folders of their sounds, kept in a document, and the
/// sounds that were loaded. There is one for the life of the library. Every operation may be called on any
/// thread; acquiring reads files, so it is not for the audio thread, but letting go is.
class VoAudioPluginsConfiguration : public VoHostAllocated {
public:
    /// Reads the document; where there is none, the folders lie in the current one.
    VoAudioPluginsConfiguration();
    /// Saves the custom folder if it is another one.
    ~VoAudioPluginsConfiguration();
    VoAudioPluginsConfiguration(const VoAudioPluginsConfiguration&) = delete;
    VoAudioPluginsConfiguration& operator=(const VoAudioPluginsConfiguration&) = delete;

    /// Null before the library is initialised and after its end.
    static VoAudioPluginsConfiguration* Get();
    static VoString GetDocumentPath();

    const VoString& GetSampleFolder() const { return sampleFolder_; }
    const VoString& GetSubSampleLibraryFolder() const { return subSampleLibraryFolder_; }
    const VoString& GetMultiSampleFolder() const { return multiSampleFolder_; }
    /// What folders lie below these, by name.
    std::vector<VoFileTreeEntry> FindSampleFolders() const { return VoFindFilesInTree(sampleFolder_, false); }
    std::vector<VoFileTreeEntry> FindSubSampleLibraryFolders() const {
        return VoFindFilesInTree(subSampleLibraryFolder_, false);
    }
    std::vector<VoFileTreeEntry> FindMultiSampleFolders() const {
        return VoFindFilesInTree(multiSampleFolder_, false);
    }
    /// A further folder for samples, which the user chooses; empty at first.
    VoString GetCustomSamplePath() const;
    void SetCustomSamplePath(const VoString& path);
    /// Posted when another one was set: every open panel browses it.
    VoNotifyEvent& GetCustomPathEvent() { return customPathChanged_; }

    VoString SamplePath(const VoString& subPath, const VoString& fileName, bool isCustom) const;
    VoString SubSampleLibraryPath(const VoString& subPath, const VoString& fileName) const;
    VoString MultiSamplePath(const VoString& subPath, const VoString& fileName) const;

    // Null when the file can't be loaded. A file that has changed is another sound: whoever acquires it gets the new
    // one, and others keep the old one until they let go. While a file is away, what others hold of it plays on.

    VoCachedSample AcquireSample(const VoString& path);
    std::shared_ptr<VoSubSampleLibrary> AcquireSubSampleLibrary(const VoString& path);
    /// Its records end after `maximalLength` seconds, or as they do with `VoMultiSample::kUnlimited`.
    std::shared_ptr<VoMultiSample> AcquireMultiSample(const VoString& path, double maximalLength);

private:
    /// A file as it was at some time, and the maximal length of its records.
    using Key = std::tuple<VoString, VoFileVersion, double>;

    template <class Object, class Load>
    std::shared_ptr<Object> Acquire(VoSharedCache<Object, Key>& cache, const VoString& path,
                                    double maximalLength, Load load);

    bool isReadable_ = false; ///< a document that isn't stays as it is
    VoString sampleFolder_;
    VoString subSampleLibraryFolder_;
    VoString multiSampleFolder_;
    mutable std::mutex customPathMutex_;
    VoString customSamplePath_;
    VoString savedCustomPath_;
    VoNotifyEvent customPathChanged_;
    VoDisposer disposer_;
    VoSharedCache<const VoSampleBuffer, Key> samples_{disposer_};
    VoSharedCache<VoSubSampleLibrary, Key> subSampleLibraries_{disposer_};
    VoSharedCache<VoMultiSample, Key> multiSamples_{disposer_};
};

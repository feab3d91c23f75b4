#include "core/error/exception.h"
#include "library/audio_plugins_dll.h"
#include "plugins/vo_audio_plugins.h"

#include <memory>

namespace {

/// The owner of the library's module. It is created when the library is first initialized, after all global
/// objects. So the module is destroyed before the global objects, both when the library is unloaded and when
/// the process exits.
struct LoadedLibrary {
    std::unique_ptr<VoAudioPluginsDLL> module;
};

} // namespace

VoModule* VoLibraryDLLInitialize(const VoLibraryInitBlock* block) {
    return VoCatchAll("VoLibraryDLLInitialize", static_cast<VoModule*>(nullptr), [&]() -> VoModule* {
        VoInstallMemoryTable(*block->memory);
        VoInstallEventLock(block->lock);
        static LoadedLibrary library;
        if (!library.module) {
            auto module = std::make_unique<VoAudioPluginsDLL>();
            module->SetPath(block->path.ToOwned());
            module->Initialize();
            library.module = std::move(module);
        }
        return library.module.get();
    });
}

#include "core/error/exception.h"
#include "library/audio_plugins_dll.h"
#include "plugins/vo_audio_plugins.h"

#include <memory>

namespace {

/// Made with the first initialisation, so that it ends before every other object of the library, both when
/// the library is unloaded and when the process exits.
struct LoadedLibrary {
    std::unique_ptr<VoAudioPluginsDLL> module;
};

} // namespace

VoModule* VoLibraryDLLInitialize(const VoLibraryInitBlock* block) {
    return VoGuarded("VoLibraryDLLInitialize", static_cast<VoModule*>(nullptr), [&]() -> VoModule* {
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

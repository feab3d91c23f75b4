/*
 * Loads a library, checks that it was built with matching classes, and only then runs its
 * initialization and hands it this program's shared services. If a step throws, the already
 * constructed `library_` is destroyed, which unloads the library again.
 */
#include "core/module/dynamic_library.h"

#include "class_digest.h"
#include "core/text/formatter.h"

#include <cstring>

VoDynamicLibrary::VoDynamicLibrary(const VoString& path) {
    std::string error;
    if (!library_.Load(path.ToUTF8(), error))
        VoThrow(VoTranslate("Dynamic link library has not been loaded.") + " " + VoString::FromUTF8(error));
    const auto initialize =
        reinterpret_cast<VoModule* (*)(const VoLibraryInitBlock*)>(GetProcAddress("VoLibraryDLLInitialize"));
    const char* const classDigest = initialize ? library_.FindELFNote("VoAudioPlugins") : nullptr;
    // This must come before the first call into the library, because the call passes C++ objects
    // such as `path`, whose layout both sides must agree on.
    if (initialize && (!classDigest || std::strcmp(classDigest, VO_CLASS_DIGEST) != 0))
        VoThrow(VoFormat(
            "\"{0}\" doesn't fit this program, because both were built with different headers. Build the "
            "program again with the headers of this library.",
            path));
    const VoLibraryInitBlock initBlock{&VoGetMemoryTable(), &VoGetEventLock(), path};
    module_ = initialize ? initialize(&initBlock) : nullptr;
    if (!module_)
        VoThrow(VoTranslate("The library does not support Vornhold service access."));
    VoServiceArgs listener(reinterpret_cast<std::intptr_t>(VoGetFailureListener()));
    CallService("VoFailureListener", &listener);
    VoServiceArgs windows(VoGetWindowsConfiguration());
    CallService("VoWindowsConfiguration", &windows);
}

std::intptr_t VoDynamicLibrary::CallService(const char* name, VoServiceArgs* args) const {
    // Errors thrown by the service arrive as copies, so they stay valid even when a failure in the
    // constructor unloads the library.
    return VoCallLibrary([&] { return module_->CallService(name, args); });
}

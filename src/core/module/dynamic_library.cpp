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
    const char* const classes = initialize ? library_.FindNote("VoAudioPlugins") : nullptr;
    if (initialize && (!classes || std::strcmp(classes, VO_CLASS_DIGEST) != 0))
        VoThrow(VoFormat(
            "\"{0}\" doesn't fit this program, which was built with other headers: build the program anew "
            "with those of that library.",
            path));
    const VoLibraryInitBlock block{&VoGetMemoryTable(), &VoGetEventLock(), path};
    module_ = initialize ? initialize(&block) : nullptr;
    if (!module_)
        VoThrow(VoTranslate("The library does not support Vornhold service access."));
    VoServiceArgs listener(reinterpret_cast<std::intptr_t>(VoGetFailureListener()));
    CallService("VoFailureListener", &listener);
    VoServiceArgs windows(VoGetWindowsConfiguration());
    CallService("VoWindowsConfiguration", &windows);
}

std::intptr_t VoDynamicLibrary::CallService(const char* name, VoServiceArgs* args) const {
    return VoCallLibrary([&] { return module_->CallService(name, args); });
}

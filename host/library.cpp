#include "host/library.h"

#include "core/error/exception.h"
#include "host/heap.h"
#include "platform/module_path.h"

#include <dlfcn.h>
#include <filesystem>

std::string VoHostLibrary::GetDefaultPath() {
    return (std::filesystem::path(VoGetOwnModulePath()).parent_path() / "VoAudioPlugins.so").string();
}

void VoHostLibrary::Unload::operator()(void* handle) const {
    dlclose(handle);
}

VoHostLibrary::VoHostLibrary(const std::string& path) : handle_(dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL)) {
    if (!handle_)
        VoThrow(VoString::FromUTF8(dlerror()));
    const auto initialize = reinterpret_cast<VoModule* (*)(const VoLibraryInitBlock*)>(
        dlsym(handle_.get(), "VoLibraryDLLInitialize"));
    const VoLibraryInitBlock block{&VoHostHeap::GetTable(), &eventLock_.lock, VoString::FromUTF8(path)};
    module_ = initialize ? initialize(&block) : nullptr;
    if (!module_)
        VoThrow("The plug-in library did not start.");
    VoServiceArgs args(static_cast<VoWindowsConfiguration*>(&windows_));
    module_->CallService("VoWindowsConfiguration", &args);
}

VoPluginEntryFunction VoHostLibrary::FindEntry(const std::string& name) const {
    return reinterpret_cast<VoPluginEntryFunction>(dlsym(handle_.get(), name.c_str()));
}

VoHostPlugin::VoHostPlugin(VoPluginEntryFunction entry) : entry_(entry) {
    const VoHostCallback callback = [](std::intptr_t context, std::int32_t, VoServiceArgs*) -> std::intptr_t {
        ++reinterpret_cast<VoHostPlugin*>(context)->notifications_;
        return 0;
    };
    plugin_ = reinterpret_cast<VoPlugin*>(Call(0, this, reinterpret_cast<std::intptr_t>(callback)));
    info_ = reinterpret_cast<const VoPluginInfo*>(Call(2));
}

VoHostPlugin::~VoHostPlugin() {
    Call(1);
}

VoParameterDescriptor* VoHostPlugin::FindParameter(const VoString& identifier) {
    for (VoParameterDescriptor& parameter : GetParameters())
        if (VoSameName(parameter.identifier, identifier))
            return &parameter;
    return nullptr;
}

#include "platform/system_library.h"

#include <dlfcn.h>

bool VoSystemLibrary::Load(const std::string& path, std::string& error) {
    handle_.reset(dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL));
    if (!handle_)
        error = dlerror();
    return handle_ != nullptr;
}

void* VoSystemLibrary::Find(const char* name) const {
    return dlsym(handle_.get(), name);
}

void VoSystemLibrary::Unload::operator()(void* handle) const {
    dlclose(handle);
}

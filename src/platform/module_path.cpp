#include "platform/module_path.h"

#include <dlfcn.h>
#include <filesystem>
#include <system_error>

std::string VoGetOwnModulePath() {
    Dl_info info{};
    if (dladdr(reinterpret_cast<const void*>(&VoGetOwnModulePath), &info) == 0 || !info.dli_fname)
        return {};
    std::error_code error;
    return std::filesystem::canonical(info.dli_fname, error).string();
}

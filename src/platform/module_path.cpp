#include "platform/module_path.h"

#include <dlfcn.h>
#include <filesystem>
#include <link.h>
#include <system_error>

std::string VoGetOwnModulePath() {
    Dl_info info{};
    void* entry = nullptr;
    if (dladdr1(reinterpret_cast<const void*>(&VoGetOwnModulePath), &info, &entry, RTLD_DL_LINKMAP) == 0)
        return {};
    // `l_name` is empty for the main program. Don't use `argv[0]` instead, because it may not be a path.
    const std::string name = static_cast<const link_map*>(entry)->l_name;
    std::error_code error;
    return std::filesystem::canonical(name.empty() ? "/proc/self/exe" : name, error).string();
}

#include "plugins/common/resources.h"

#include "core/error/exception.h"
#include "core/files/path.h"
#include "data/resources/resource_pack.h"
#include "platform/module_path.h"

const VoResourceLibrary& VoGetGlobalResources() {
    static const VoResourceLibrary resources =
        VoLoadGlobalResources(VoGetResourcePack(), VoString::FromUTF8(VoGetOwnModulePath()));
    return resources;
}

VoResourceLibrary VoLoadGlobalResources(std::span<const std::byte> pack, const VoString& modulePath) {
    VoResourceLibrary resources;
    const auto attempt = [](auto load) {
        VoCatchAll("VoLoadGlobalResources", false, [&] {
            load();
            return true;
        });
    };
    attempt([&] {
        VoMemoryStream stream;
        stream.AttachExternal(pack);
        resources.LoadFromStream(stream);
    });
    if (resources.IsEmpty())
        attempt([&] { resources.LoadFromFile(VoSetPathExtension(modulePath, "vorf")); });
    return resources;
}

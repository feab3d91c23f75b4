#include "plugins/common/resources.h"

#include "core/error/exception.h"
#include "core/files/file_operations.h"
#include "core/files/path.h"
#include "data/resources/resource_pack.h"
#include "platform/module_path.h"

const VoResourceLibrary& VoGetResources() {
    static const VoResourceLibrary resources =
        VoLoadResources(VoGetResourcePack(), VoString::FromUTF8(VoGetOwnModulePath()));
    return resources;
}

VoResourceLibrary VoLoadResources(std::span<const std::byte> pack, const VoString& modulePath) {
    VoResourceLibrary resources;
    try {
        VoMemoryStream stream;
        stream.AttachExternal(pack);
        resources.LoadFromStream(stream);
    } catch (...) {
        VoReportFailure("VoLoadResources");
    }
    const VoString path = VoSetPathExtension(modulePath, "vorf");
    if (resources.IsEmpty() && VoPathExists(path))
        resources.LoadFromFile(path);
    return resources;
}

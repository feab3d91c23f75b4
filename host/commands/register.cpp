#include "core/files/path.h"
#include "core/files/system_folder.h"
#include "host/commands/commands.h"
#include "host/library.h"

#include <cstdio>
#include <filesystem>

namespace {

void Register(const VoCommandLine& line) {
    // Hosts look for it from elsewhere.
    const std::string path =
        line.GetArguments().empty()
            ? VoHostLibrary::GetDefaultPath()
            : std::filesystem::absolute(line.GetArguments()[0]).lexically_normal().string();
    const VoHostLibrary library(VoHostLibrary::GetDefaultPath());
    VoServiceArgs args(path.c_str());
    library.CallService("VoRegisterAllPlugins", &args);
    for (const VoString& file : {VoString("VoAudioEffects.vops"), VoString("VoAudioStreams.vops")})
        std::puts(VoJoinPath(VoGetSystemPath(VoSystemFolder::kData), file).ToUTF8().c_str());
}

} // namespace

const VoCommand kVoRegisterCommand = {
    "register", "[LIBRARY]", "tells hosts where the plug-ins are, and names the files written", {}, Register};

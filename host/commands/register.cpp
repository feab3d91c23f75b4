#include "core/error/exception.h"
#include "core/files/path.h"
#include "core/files/system_folder.h"
#include "core/text/formatter.h"
#include "host/commands/commands.h"
#include "host/input_file.h"
#include "host/library.h"
#include "platform/file.h"
#include "platform/system_library.h"
#include "plugins/plugin_table.h"

#include <cstdio>
#include <filesystem>

namespace {

/// Raises unless hosts find every plug-in there.
void CheckLibrary(const VoString& path) {
    VoCheckInput(path.ToUTF8());
    VoSystemLibrary library;
    std::string error;
    const bool isLoaded = VoSystemFile().OpenRegular(path.ToUTF8()) && library.Load(path.ToUTF8(), error);
    for (const VoPluginListing& plugin : kVoPlugins)
        if (!isLoaded || !library.Find(plugin.GetEntryFunction().ToUTF8().c_str()))
            VoThrow(VoFormat("\"{0}\" isn't the library of these plug-ins.", path));
}

void Register(const VoCommandLine& line) {
    // Hosts look for it from elsewhere.
    const std::string path =
        line.GetArguments().empty()
            ? VoHostLibrary::GetDefaultPath()
            : std::filesystem::absolute(line.GetArguments()[0]).lexically_normal().string();
    CheckLibrary(VoGetPathText(path));
    const VoHostLibrary library(VoHostLibrary::GetDefaultPath());
    VoServiceArgs args(path.c_str());
    library.CallService("VoRegisterAllPlugins", &args);
    for (const VoString& file : {VoString("VoAudioEffects.vops"), VoString("VoAudioStreams.vops")})
        std::puts(VoJoinPath(VoGetSystemPath(VoSystemFolder::kData), file).ToUTF8().c_str());
}

} // namespace

const VoCommand kVoRegisterCommand = {
    "register", "[LIBRARY]", "tells hosts where the plug-ins are, and names the files written", {}, Register};

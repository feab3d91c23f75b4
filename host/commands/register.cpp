/*
 * Checks a plug-in library and has its plug-ins registered for hosts. The path is the first
 * argument made absolute or, without one, the default path. The check runs before the service
 * call, so a file that lacks an entry function is rejected before anything is registered. At the
 * end, the command prints two paths in the data folder, one per line.
 */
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

/// Throws an exception if a file isn't a library with all plug-ins.
void ThrowIfNotPluginLibrary(const VoString& path) {
    VoValidateInputFile(path.ToUTF8());
    VoSystemLibrary library;
    std::string error;
    // A failed open or load isn't reported here. It makes the loop throw at its first descriptor,
    // with the same message as a missing entry function.
    const bool isLoaded = VoSystemFile().OpenRegularFile(path.ToUTF8()) && library.Load(path.ToUTF8(), error);
    for (const VoPluginDescriptor& descriptor : kVoPlugins)
        if (!isLoaded || !library.Find(descriptor.GetEntryFunctionName().ToUTF8().c_str()))
            VoThrow(VoFormat("\"{0}\" isn't a library that contains these plug-ins.", path));
}

void RegisterPlugins(const VoCommandLine& commandLine) {
    // Registers an absolute path, because hosts run in other folders.
    const std::string path =
        commandLine.GetArguments().empty()
            ? VoHostLibrary::GetDefaultPath()
            : std::filesystem::absolute(commandLine.GetArguments()[0]).lexically_normal().string();
    ThrowIfNotPluginLibrary(VoDecodePath(path));
    // The service always runs in the default library, even if the argument names another one. Only
    // the path in `args` tells it which library to register.
    const VoHostLibrary library(VoHostLibrary::GetDefaultPath());
    VoServiceArgs args(path.c_str());
    library.CallService("VoRegisterAllPlugins", &args);
    for (const VoString& file : {VoString("VoAudioEffects.vops"), VoString("VoAudioStreams.vops")})
        std::puts(VoJoinPath(VoGetSystemPath(VoSystemFolder::kData), file).ToUTF8().c_str());
}

} // namespace

const VoCommand kVoRegisterCommand = {
    .name = "register",
    .argumentNames = "[LIBRARY]",
    .summary = "registers the plug-ins, so that hosts find them",
    .description = "Registers the plug-ins, so that host applications find them, and prints the names of "
                   "the written files. LIBRARY is the path of VoAudioPlugins.so. Without it, the command "
                   "registers the library of this program.",
    .run = RegisterPlugins,
};

#include "host/sound_home.h"

#include "core/files/file_operations.h"
#include "core/files/folder_lock.h"
#include "core/files/path.h"
#include "core/files/system_folder.h"
#include "data/xml/item.h"
#include "host/settings_file.h"

namespace {

constexpr VoString kHome = "GlobalPath"; ///< in the configuration

VoString GetConfigurationPath(const VoString& folder) {
    return VoJoinPath(folder, "VoAudioPluginsConfiguration.cfg");
}

VoXMLItem ReadConfiguration(const VoString& folder) {
    const VoString path = GetConfigurationPath(folder);
    VoXMLLines lines;
    return VoPathExists(path) ? VoLoadDocument(path, lines) : VoXMLItem("VoAudioPluginsCfg");
}

/// Has the configuration name the home before anything else can go wrong: the library would name another one.
void NameHome(VoXMLItem& configuration, const VoString& folder, const VoString& configurationFolder) {
    VoCreatePath(configurationFolder);
    configuration.SetAttribute(kHome, folder);
    configuration.SaveToFile(GetConfigurationPath(configurationFolder));
}

/// The home that the configuration names. Where it names none yet, that is `home` from now on.
VoString FindHome(const VoString& home, const VoString& configurationFolder) {
    const VoXMLItem known = ReadConfiguration(configurationFolder);
    if (const VoString* const named = known.FindAttribute(kHome))
        return *named;
    const VoFolderLock lock(configurationFolder); // other programs may start, too
    VoXMLItem configuration = ReadConfiguration(configurationFolder);
    if (!configuration.FindAttribute(kHome))
        NameHome(configuration, home, configurationFolder);
    return configuration.GetAttribute(kHome);
}

} // namespace

void VoGiveSoundsAHome() {
    const VoString data = VoGetSystemPath(VoSystemFolder::kData), home = VoJoinPath(data, "VoAudioPlugins");
    if (VoExpandHome(FindHome(home, data)) == home) // else the user takes care of it
        VoMakeHome(home);
}

void VoNameHome(const VoString& home, const VoString& configurationFolder) {
    VoXMLItem configuration("VoAudioPluginsCfg");
    NameHome(configuration, home, configurationFolder);
}

void VoMakeHome(const VoString& home) {
    for (const VoString& folder :
         {VoString("Samples"), VoString("MultiSamples"), VoString("SubSampleLibraries")})
        VoCreatePath(VoJoinPath(home, folder));
}

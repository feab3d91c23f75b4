#include "host/sound_home.h"

#include "audio/library/audio_plugins_configuration.h"
#include "core/files/file_operations.h"
#include "core/files/path.h"
#include "core/files/system_folder.h"
#include "data/xml/item.h"
#include "host/settings_file.h"

namespace {

constexpr VoString kHome = "GlobalPath"; ///< in the configuration

void NameHome(VoXMLItem& configuration, const VoString& home) {
    configuration.SetAttribute(kHome, home);
    configuration.SaveToFile(VoAudioPluginsConfiguration::GetDocumentPath());
}

void MakeFolders(const VoString& home) {
    for (const VoString& folder :
         {VoString("Samples"), VoString("MultiSamples"), VoString("SubSampleLibraries")})
        VoCreatePath(VoJoinPath(home, folder));
}

} // namespace

void VoGiveSoundsAHome() {
    const VoString home = VoJoinPath(VoGetSystemPath(VoSystemFolder::kData), "VoAudioPlugins");
    const VoString path = VoAudioPluginsConfiguration::GetDocumentPath();
    VoXMLLines lines;
    VoXMLItem configuration =
        VoPathExists(path) ? VoLoadDocument(path, lines) : VoXMLItem("VoAudioPluginsCfg");
    // Before anything else can go wrong: the library would name another one. Whoever starts at the same time writes the
    // same.
    if (!configuration.FindAttribute(kHome))
        NameHome(configuration, home);
    if (VoExpandHome(configuration.GetAttribute(kHome)) == home) // else the user takes care of it
        MakeFolders(home);
}

void VoMakeHome(const VoString& home) {
    VoXMLItem configuration("VoAudioPluginsCfg");
    NameHome(configuration, home);
    MakeFolders(home);
}

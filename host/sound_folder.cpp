#include "host/sound_folder.h"

#include "audio/library/audio_plugins_configuration.h"
#include "core/files/file_operations.h"
#include "core/files/path.h"
#include "core/files/system_folder.h"
#include "data/xml/item.h"
#include "host/settings_file.h"
#include "platform/file_system.h"

namespace {

constexpr VoString kSoundFolderAttribute = "GlobalPath"; ///< attribute of the configuration file

void SaveSoundFolder(VoXMLItem& configuration, const VoString& soundFolder) {
    configuration.SetAttribute(kSoundFolderAttribute, soundFolder);
    configuration.SaveToFile(VoAudioPluginsConfiguration::GetConfigurationFilePath());
}

/// Replaces the user's home folder at the start of a path by "~". Then the path remains valid if the home
/// folder is moved, or if it has another path on another computer.
VoString ShortenHomeFolder(const VoString& path) {
    const VoString home = VoGetAbsolutePath(VoString::FromUTF8(VoGetHomeFolder())); // without "/" at the end
    const int length = home.GetLength();
    const bool isBelowHome = length > 0 && path.Substring(0, length + 1) == home + "/";
    return isBelowHome ? "~" + path.Substring(length) : path;
}

void CreateSubfolders(const VoString& soundFolder) {
    for (const VoString& folder :
         {VoString("Samples"), VoString("MultiSamples"), VoString("SubSampleLibraries")})
        VoCreatePath(VoJoinPath(soundFolder, folder));
}

} // namespace

void VoSetUpSoundFolder() {
    const VoString soundFolder = VoJoinPath(VoGetSystemPath(VoSystemFolder::kData), "VoAudioPlugins");
    const VoString configurationPath = VoAudioPluginsConfiguration::GetConfigurationFilePath();
    VoXMLLineNumbers lineNumbers;
    VoXMLItem configuration = VoIsMissing(configurationPath.ToUTF8())
                                  ? VoXMLItem("VoAudioPluginsCfg")
                                  : VoLoadXMLDocument(configurationPath, lineNumbers);
    // Saves the path first, because creating the folder may fail. Without a saved path, the library would
    // choose and save another folder. No lock is needed, because another instance of the host that starts at
    // the same time saves the same path.
    if (!configuration.FindAttribute(kSoundFolderAttribute))
        SaveSoundFolder(configuration, ShortenHomeFolder(soundFolder));
    // Creates the subfolders only in the default folder. Any other folder belongs to the user.
    if (VoExpandHomeFolder(configuration.GetAttribute(kSoundFolderAttribute)) == soundFolder)
        CreateSubfolders(soundFolder);
}

void VoCreateSoundFolder(const VoString& soundFolder) {
    VoXMLItem configuration("VoAudioPluginsCfg");
    SaveSoundFolder(configuration, soundFolder);
    CreateSubfolders(soundFolder);
}

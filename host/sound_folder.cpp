#include "host/sound_folder.h"

#include "audio/dsp/vector_ops.h"
#include "audio/library/audio_plugins_configuration.h"
#include "core/files/file_operations.h"
#include "core/files/folder_lock.h"
#include "core/files/path.h"
#include "core/files/system_folder.h"
#include "core/stream/memory_stream.h"
#include "host/session.h"
#include "host/settings_file.h"
#include "host/sounds.h"
#include "host/wave_file.h"
#include "plugins/vo_audio_plugins.h"

#include <cstdlib>

namespace {

constexpr VoString kHome = "GlobalPath"; ///< in the configuration

/// For each kind of sound its folder, and the one that the host makes.
constexpr struct {
    VoSoundKind kind;
    VoString folder, file;
} kSounds[] = {
    {VoSoundKind::kSample, "Samples", "string.wav"},
    {VoSoundKind::kMultiSample, "MultiSamples", "strings.kdMultiSample"},
    {VoSoundKind::kSubSampleLibrary, "SubSampleLibraries", "strings.kdSubSampleLib"},
};

/// Lays settings over others. A curve gets other points as a whole.
void Merge(VoXMLItem& settings, const VoXMLItem& others) {
    constexpr VoString kPoint = "Point";
    for (const VoAttribute& attribute : others.GetAttributes())
        settings.SetAttribute(attribute.name, attribute.value);
    if (others.FindSubItem(kPoint))
        settings.RemoveSubItems(kPoint);
    for (const VoXMLItem* other : others.GetSubItems())
        Merge(VoSameName(other->GetName(), kPoint) ? settings.AppendSubItem(kPoint)
                                                   : settings.GetOrCreateSubItem(other->GetName()),
              *other);
}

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

void MakeFolders(const VoString& home) {
    for (const auto& sound : kSounds)
        VoCreatePath(VoJoinPath(home, sound.folder));
}

} // namespace

void VoGiveSoundsAHome() {
    const VoString data = VoGetSystemPath(VoSystemFolder::kData), home = VoJoinPath(data, "VoAudioPlugins");
    if (FindHome(home, data) == home) // else the user takes care of it
        MakeFolders(home);
}

VoSoundPlace VoGetSoundPlace(const VoPluginListing& listing, VoHostPlugin& instrument) {
    const VoAudioPluginsConfiguration configuration;
    const auto getPath = [&](const VoString& subPath, const VoString& file, bool isCustom) {
        switch (listing.sound) {
        case VoSoundKind::kMultiSample:
            return configuration.MultiSamplePath(subPath, file);
        case VoSoundKind::kSubSampleLibrary:
            return configuration.SubSampleLibraryPath(subPath, file);
        default:
            return configuration.SamplePath(subPath, file, isCustom);
        }
    };
    const auto find = [&](VoHostPlugin& plugin) -> VoSoundPlace {
        VoXMLItem settings("settings");
        plugin.Call(kVoSaveSettings, &settings);
        const VoString subPath = settings.GetAttribute("subpath"), file = settings.GetAttribute("filename");
        const bool isCustom = settings.GetInteger("CustomSamplePath", 0) != 0;
        return {getPath(subPath, {}, isCustom), file.IsEmpty() ? file : getPath(subPath, file, isCustom),
                isCustom && subPath[0] != u'/' && configuration.GetCustomSamplePath().IsEmpty()};
    };
    const VoSoundPlace place = find(instrument);
    // A new instrument may name a sound that isn't there, and that nobody has asked for.
    const bool isChosen = VoPathExists(place.file) ||
                          place.file != find(*VoCreatePlugin(*instrument.GetLibrary(), listing)).file;
    return isChosen ? place : VoSoundPlace{getPath({}, {}, false), {}};
}

void VoNameHome(const VoString& home, const VoString& configurationFolder) {
    VoXMLItem configuration("VoAudioPluginsCfg");
    NameHome(configuration, home, configurationFolder);
}

void VoPrepareSounds(const VoString& folder) {
    VoNameHome(folder, folder);
    MakeFolders(folder);

    constexpr int kSampleRate = 44100;
    constexpr double kSeconds =
        2.5; // as much as the multisampler has at once: a render may outrun its loader
    std::vector<VoSampleBuffer> strings;
    for (const double brightness : {0.3, 0.6, 0.95})
        strings.push_back(VoMakePluckedString(220.0, kSeconds, brightness, kSampleRate));
    VoWriteWaveFile(VoJoinPath(folder, "Samples/string.wav").ToUTF8(), {strings.back(), kSampleRate});
    VoWriteSubSampleLibraryFile(VoJoinPath(folder, "SubSampleLibraries/strings.kdSubSampleLib"), strings);
    VoVectorScaleInPlace(strings[0][0], strings[0].GetLength(), 0.28f); // a third as loud as the last one
    VoVectorScaleInPlace(strings[1][0], strings[1].GetLength(), 0.58f);
    VoWriteMultiSampleFile(VoJoinPath(folder, "MultiSamples/strings.kdMultiSample"), strings);

    setenv("XDG_DATA_HOME", folder.ToUTF8().c_str(), 1);
}

VoXMLItem VoGetAudibleSettings(const VoPluginListing& listing, VoHostPlugin& plugin) {
    VoXMLItem settings("settings"), audible;
    plugin.Call(kVoSaveSettings, &settings);
    const auto text = std::as_bytes(std::span(std::string_view(listing.audibleSettings)));
    VoMemoryStream stream({text.begin(), text.end()});
    audible.LoadFromStream(stream);
    Merge(settings, audible);
    for (const auto& sound : kSounds)
        if (sound.kind == listing.sound) {
            settings.SetAttribute("subpath", {});
            settings.SetAttribute("filename", sound.file);
        }
    return settings;
}

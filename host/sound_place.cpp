/*
 * Finds the folder and file of an instrument's sound. The instrument saves its settings into an
 * XML item, and the configuration turns the names in it into paths, by a method that depends on
 * the kind of sound in the listing.
 */
#include "host/sound_place.h"

#include "audio/library/audio_plugins_configuration.h"
#include "core/files/file_operations.h"
#include "data/xml/item.h"
#include "host/session.h"
#include "plugins/vo_audio_plugins.h"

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
        // A relative path in the custom folder leads nowhere until the configuration names that
        // folder; a path that begins with "/" doesn't need it.
        return {getPath(subPath, {}, isCustom), file.IsEmpty() ? file : getPath(subPath, file, isCustom),
                isCustom && subPath[0] != u'/' && configuration.GetCustomSamplePath().IsEmpty()};
    };
    const VoSoundPlace place = find(instrument);
    // A new instrument may name a sound that isn't there, and that nobody has asked for.
    const bool isChosen = VoPathExists(place.file) ||
                          place.file != find(*VoCreatePlugin(*instrument.GetLibrary(), listing)).file;
    return isChosen ? place : VoSoundPlace{getPath({}, {}, false), {}};
}

#include "host/demonstration/demonstration_sounds.h"

#include "audio/dsp/vector_ops.h"
#include "core/files/path.h"
#include "core/stream/memory_stream.h"
#include "host/demonstration/instrument_files.h"
#include "host/sound/wave_writer.h"
#include "host/sound_home.h"
#include "plugins/vo_audio_plugins.h"

#include <cstdlib>

namespace {

/// What instruments find in the home that `VoPrepareSounds` makes.
constexpr struct {
    VoSoundKind kind;
    VoString file;
} kSounds[] = {
    {VoSoundKind::kSample, "string.wav"},
    {VoSoundKind::kMultiSample, "strings.kdMultiSample"},
    {VoSoundKind::kSubSampleLibrary, "strings.kdSubSampleLib"},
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

} // namespace

void VoPrepareSounds(const VoString& folder) {
    setenv("XDG_DATA_HOME", folder.ToUTF8().c_str(), 1);
    VoMakeHome(folder);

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

#include "host/demonstration/demonstration_sounds.h"

#include "audio/dsp/vector_ops.h"
#include "core/files/path.h"
#include "core/stream/memory_stream.h"
#include "host/demonstration/instrument_files.h"
#include "host/sound/wave_writer.h"
#include "host/sound_folder.h"
#include "plugins/vo_audio_plugins.h"

#include <cstdlib>

namespace {

/// The file that `VoCreateInstrumentSounds` creates for each kind of instrument.
constexpr struct {
    VoSoundKind kind;
    VoString file;
} kSoundFiles[] = {
    {VoSoundKind::kSample, "string.wav"},
    {VoSoundKind::kMultiSample, "strings.kdMultiSample"},
    {VoSoundKind::kSubSampleLibrary, "strings.kdSubSampleLib"},
};

/// Copies all attributes and elements of `changes` to `settings`. If `changes` contains points of a curve,
/// they replace all old points.
void MergeSettings(VoXMLItem& settings, const VoXMLItem& changes) {
    constexpr VoString kPoint = "Point";
    for (const VoAttribute& attribute : changes.GetAttributes())
        settings.SetAttribute(attribute.name, attribute.value);
    if (changes.FindSubItem(kPoint))
        settings.RemoveSubItems(kPoint);
    for (const VoXMLItem* change : changes.GetSubItems())
        MergeSettings(VoNamesMatch(change->GetName(), kPoint)
                          ? settings.AppendSubItem(kPoint)
                          : settings.GetOrCreateSubItem(change->GetName()),
                      *change);
}

} // namespace

void VoCreateInstrumentSounds(const VoString& folder) {
    setenv("XDG_DATA_HOME", folder.ToUTF8().c_str(), 1);
    VoCreateSoundFolder(folder);

    constexpr int kSampleRate = 44100;
    // The length of the sounds in seconds. The multisampler preloads exactly this length. It might load the
    // rest of a longer sound too late, because the demonstration renders faster than in real time.
    constexpr double kSeconds = 2.5;
    std::vector<VoSampleBuffer> strings;
    for (const double brightness : {0.3, 0.6, 0.95})
        strings.push_back(VoSynthesizePluckedString(220.0, kSeconds, brightness, kSampleRate));
    VoWriteWaveFile(VoJoinPath(folder, "Samples/string.wav").ToUTF8(), {strings.back(), kSampleRate});
    VoWriteSubSampleLibraryFile(VoJoinPath(folder, "SubSampleLibraries/strings.kdSubSampleLib"), strings);
    // Makes the recordings of soft and medium notes softer than the recording of loud notes.
    VoVectorScaleInPlace(strings[0][0], strings[0].GetLength(), 0.28f);
    VoVectorScaleInPlace(strings[1][0], strings[1].GetLength(), 0.58f);
    VoWriteMultiSampleFile(VoJoinPath(folder, "MultiSamples/strings.kdMultiSample"), strings);
}

VoXMLItem VoGetDemonstrationSettings(const VoPluginDescriptor& descriptor, VoHostPlugin& plugin) {
    VoXMLItem settings("settings"), changes;
    plugin.Call(kVoSaveSettings, &settings);
    const auto text = std::as_bytes(std::span(std::string_view(descriptor.audibleSettings)));
    VoMemoryStream stream({text.begin(), text.end()});
    changes.LoadFromStream(stream);
    MergeSettings(settings, changes);
    for (const auto& sound : kSoundFiles)
        if (sound.kind == descriptor.soundKind) {
            settings.SetAttribute("subpath", {});
            settings.SetAttribute("filename", sound.file);
        }
    return settings;
}

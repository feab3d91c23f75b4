#include "host/sound_folder.h"

#include "core/files/file_operations.h"
#include "core/files/path.h"
#include "host/sounds.h"
#include "host/wave_file.h"

#include <cstdlib>

namespace {

/// Puts points between the ends of a stored curve.
void AddPoints(VoXMLItem& curve, std::initializer_list<std::pair<double, double>> points) {
    for (const auto& [x, y] : points) {
        VoXMLItem& point = curve.AppendSubItem("Point");
        point.SetNumber("x", x);
        point.SetNumber("y", y);
    }
}

} // namespace

void VoPrepareSounds(const VoString& folder) {
    const VoString samples = VoJoinPath(folder, "Samples");
    const VoString multiSamples = VoJoinPath(folder, "MultiSamples");
    const VoString subSampleLibraries = VoJoinPath(folder, "SubSampleLibraries");
    for (const VoString& path : {samples, multiSamples, subSampleLibraries})
        VoCreatePath(path);

    constexpr int kSampleRate = 44100;
    constexpr double kSeconds =
        2.5; // as much as the multisampler has at once: a render may outrun its loader
    std::vector<VoSampleBuffer> strings;
    for (const double brightness : {0.3, 0.6, 0.95})
        strings.push_back(VoMakePluckedString(220.0, kSeconds, brightness, kSampleRate));
    VoWriteWaveFile(VoJoinPath(samples, "string.wav"), {strings.back(), kSampleRate});
    VoWriteMultiSampleFile(VoJoinPath(multiSamples, "strings.kdMultiSample"), strings);
    VoWriteSubSampleLibraryFile(VoJoinPath(subSampleLibraries, "strings.kdSubSampleLib"), strings);

    VoXMLItem configuration("VoAudioPluginsCfg");
    configuration.SetAttribute("GlobalPath", folder);
    configuration.SaveToFile(VoJoinPath(folder, "VoAudioPluginsConfiguration.cfg"));
    setenv("XDG_DATA_HOME", folder.ToUTF8().c_str(), 1);
}

VoXMLItem VoGetAudibleSettings(const VoPluginListing& listing, VoHostPlugin& plugin) {
    const std::string name = listing.shortName;
    VoXMLItem settings("settings");
    plugin.Call(11, &settings);
    if (listing.isInstrument) {
        settings.SetAttribute("subpath", "");
        settings.SetAttribute("filename", name == "MultiSampler" ? VoString("strings.kdMultiSample")
                                          : name == "SubSampleSynthesizer"
                                              ? VoString("strings.kdSubSampleLib")
                                              : VoString("string.wav"));
    }
    if (name == "Scratcher")
        AddPoints(settings.GetOrCreateSubItem("Scratch"),
                  {{0.2, 0.15}, {0.35, 0.02}, {0.6, 0.3}, {0.8, 0.1}});
    if (name == "Synthesizer4NN")
        for (const auto& [chain, logarithm] :
             {std::pair{"envelope1", 2.342}, std::pair{"envelope2", 2.345}}) {
            VoXMLItem& oscillator = settings.GetOrCreateSubItem(VoString::FromLiteral(chain));
            oscillator.SetInteger("enabled", 1);
            oscillator.SetNumber("length", 1.5);
            for (VoXMLItem* point : oscillator.GetOrCreateSubItem("frequency").GetSubItems())
                point->SetNumber("y", logarithm);
        }
    if (name == "WaveShaper")
        AddPoints(settings.GetOrCreateSubItem("graph"), {{0.3, 0.6}});
    if (name == "Equalizer")
        for (VoXMLItem* band : settings.GetOrCreateSubItem("graph").GetSubItems())
            band->SetInteger("enabled", 1);
    return settings;
}

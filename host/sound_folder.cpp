#include "host/sound_folder.h"

#include "audio/library/audio_plugins_configuration.h"
#include "core/files/file_operations.h"
#include "core/files/path.h"
#include "core/files/system_folder.h"
#include "host/sounds.h"
#include "host/wave_file.h"
#include "plugins/vo_audio_plugins.h"

#include <cstdlib>

namespace {

/// Puts points between the ends of a stored curve.
void AddPoints(VoXMLItem& curve, std::initializer_list<std::pair<double, double>> points) {
    const VoXMLItem last(*curve.GetSubItems().back());
    curve.RemoveSubItem(*curve.GetSubItems().back());
    for (const auto& [x, y] : points) {
        VoXMLItem& point = curve.AppendSubItem("Point");
        point.SetNumber("x", x);
        point.SetNumber("y", y);
    }
    VoXMLItem& end = curve.AppendSubItem("Point");
    for (const VoAttribute& attribute : last.GetAttributes())
        end.SetAttribute(attribute.name, attribute.value);
}

VoString GetConfigurationPath(const VoString& folder) {
    return VoJoinPath(folder, "VoAudioPluginsConfiguration.cfg");
}

/// Makes the folders, and has the configuration name them.
void MakeHome(const VoString& folder, VoXMLItem& configuration, const VoString& configurationFolder) {
    for (const VoString& name :
         {VoString("Samples"), VoString("MultiSamples"), VoString("SubSampleLibraries")})
        VoCreatePath(VoJoinPath(folder, name));
    configuration.SetAttribute("GlobalPath", folder);
    configuration.SaveToFile(GetConfigurationPath(configurationFolder));
}

} // namespace

void VoGiveSoundsAHome() {
    const VoString data = VoGetSystemPath(VoSystemFolder::kData);
    VoXMLItem configuration("VoAudioPluginsCfg");
    if (VoPathExists(GetConfigurationPath(data)))
        configuration.LoadFromFile(GetConfigurationPath(data));
    if (!configuration.FindAttribute("GlobalPath"))
        MakeHome(VoJoinPath(data, "VoAudioPlugins"), configuration, data);
}

VoSoundPlace VoGetSoundPlace(const VoPluginListing& listing, VoHostPlugin& instrument) {
    VoXMLItem settings("settings");
    instrument.Call(kVoSaveSettings, &settings);
    const VoAudioPluginsConfiguration configuration;
    const std::string_view name = listing.shortName;
    const auto getPath = [&](const VoString& subPath, const VoString& fileName) {
        return name == "MultiSampler" ? configuration.MultiSamplePath(subPath, fileName)
               : name == "SubSampleSynthesizer"
                   ? configuration.SubSampleLibraryPath(subPath, fileName)
                   : configuration.SamplePath(subPath, fileName,
                                              settings.GetInteger("CustomSamplePath", 0) != 0);
    };
    const VoString subPath = settings.GetAttribute("subpath"), fileName = settings.GetAttribute("filename");
    return {getPath(subPath, {}), fileName.IsEmpty() ? VoString() : getPath(subPath, fileName),
            name == "Sampler" || name == "Scratcher"};
}

void VoPrepareSounds(const VoString& folder) {
    VoXMLItem configuration("VoAudioPluginsCfg");
    MakeHome(folder, configuration, folder);

    constexpr int kSampleRate = 44100;
    constexpr double kSeconds =
        2.5; // as much as the multisampler has at once: a render may outrun its loader
    std::vector<VoSampleBuffer> strings;
    for (const double brightness : {0.3, 0.6, 0.95})
        strings.push_back(VoMakePluckedString(220.0, kSeconds, brightness, kSampleRate));
    VoWriteWaveFile(VoJoinPath(folder, "Samples/string.wav"), {strings.back(), kSampleRate});
    VoWriteMultiSampleFile(VoJoinPath(folder, "MultiSamples/strings.kdMultiSample"), strings);
    VoWriteSubSampleLibraryFile(VoJoinPath(folder, "SubSampleLibraries/strings.kdSubSampleLib"), strings);

    setenv("XDG_DATA_HOME", folder.ToUTF8().c_str(), 1);
}

VoXMLItem VoGetAudibleSettings(const VoPluginListing& listing, VoHostPlugin& plugin) {
    const std::string name = listing.shortName;
    VoXMLItem settings("settings");
    plugin.Call(kVoSaveSettings, &settings);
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
    if (name == "GraphicalEqualizer") // the root of the gain over the decimal logarithm of the frequency
        AddPoints(settings.GetOrCreateSubItem("graph"), {{2.0, 0.7}, {2.6, 1.1}, {3.2, 1.8}, {3.8, 0.9}});
    if (name == "Equalizer")
        for (VoXMLItem* band : settings.GetOrCreateSubItem("graph").GetSubItems())
            band->SetInteger("enabled", 1);
    return settings;
}

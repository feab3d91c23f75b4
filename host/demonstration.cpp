/*
 * Renders one short piece with each plug-in of `kVoPlugins`, writes it as a WAVE file and collects
 * its level and speed in a table. The generated sounds and the environment variable must be ready
 * before the library is opened. An instrument loads its settings and plays a melody, which is
 * mixed note by note into one stereo buffer. An effect processes the piece kept from the first
 * instrument, so an instrument has to come before the effects in the table.
 */
#include "host/demonstration.h"

#include "audio/dsp/vector_ops.h"
#include "core/files/file_operations.h"
#include "core/files/path.h"
#include "data/xml/item.h"
#include "host/session.h"
#include "host/sounds.h"
#include "host/table.h"
#include "host/wave_file.h"

#include <chrono>
#include <cmath>
#include <cstdio>
#include <cstdlib>

namespace {

constexpr int kRate = 44100;
constexpr double kPieceSeconds = 4.0;

/// Notes of a broken chord: when they start, in seconds, and their pitch beside the recording's.
struct Note {
    double start;
    double pitch;
};
constexpr Note kMelody[] = {{0.0, 0.5},   {0.4, 0.749}, {0.8, 1.0},   {1.2, 1.189},
                            {1.6, 1.498}, {2.0, 2.0},   {2.4, 1.498}, {2.8, 1.189}};

/// Puts the sounds of the instruments where the library looks for them, and lets it look here.
void PrepareSounds(const VoString& folder) {
    const VoString samples = VoJoinPath(folder, "Samples");
    const VoString multiSamples = VoJoinPath(folder, "MultiSamples");
    const VoString subSampleLibraries = VoJoinPath(folder, "SubSampleLibraries");
    for (const VoString& path : {samples, multiSamples, subSampleLibraries})
        VoCreatePath(path);

    std::vector<VoSampleBuffer> strings;
    for (const double brightness : {0.3, 0.6, 0.95})
        strings.push_back(VoMakePluckedString(220.0, 3.0, brightness, kRate));
    // The single sample is the brightest string, with 0.95. The two library files below get all
    // three, in order of rising brightness.
    VoWriteWaveFile(VoJoinPath(samples, "string.wav"), strings.back(), kRate);
    VoWriteMultiSampleFile(VoJoinPath(multiSamples, "strings.kdMultiSample"), strings);
    VoWriteSubSampleLibraryFile(VoJoinPath(subSampleLibraries, "strings.kdSubSampleLib"), strings);

    VoXMLItem configuration("VoAudioPluginsCfg");
    configuration.SetAttribute("GlobalPath", folder);
    configuration.SaveToFile(VoJoinPath(folder, "VoAudioPluginsConfiguration.cfg"));
    // The 1 replaces a value that is already set. The change reaches only this process and the
    // ones it starts.
    setenv("XDG_DATA_HOME", folder.ToUTF8().c_str(), 1);
}

/// The settings that let an instrument play its file; others leave out what they don't know.
VoXMLItem GetSettings(const VoPluginListing& instrument) {
    // As a std::string, the name is compared by its text below, not by its address.
    const std::string name = instrument.shortName;
    VoXMLItem settings("settings");
    settings.SetAttribute("subpath", "");
    settings.SetAttribute("filename", name == "MultiSampler"           ? VoString("strings.kdMultiSample")
                                      : name == "SubSampleSynthesizer" ? VoString("strings.kdSubSampleLib")
                                                                       : VoString("string.wav"));
    return settings;
}

/// Plays the melody, from soft to loud.
VoSampleBuffer PlayMelody(VoHostPlugin& instrument) {
    VoSampleBuffer piece;
    // 4.0 s at 44100 Hz are 176400 frames.
    piece.SetFormat(2, kRate, static_cast<int>(kPieceSeconds * kRate), true);
    VoCommandLine options;
    options.velocity = 0.4;
    for (const Note& note : kMelody) {
        const int start = static_cast<int>(note.start * kRate);
        options.pitch = note.pitch;
        // A note may ring until the end of the piece, so the notes overlap: the first gets 4.0 s,
        // the last 1.2 s.
        options.seconds = kPieceSeconds - note.start;
        const VoSampleBuffer voice = VoPlayVoice(instrument, options);
        // Keeps the mix inside the piece if the voice is longer than the space left. The note at
        // 2.0 s starts at frame 88200 and has at most 88200 frames.
        const int frames = std::min(voice.GetLength(), piece.GetLength() - start);
        // Rises from 0.2 for the first note to 0.76 for the last. The two gains below add up to
        // 0.5 for each note: 0.4 left and 0.1 right at first, 0.12 and 0.38 at the end.
        const float right = static_cast<float>(0.2 + 0.2 * note.start); // the melody wanders through the room
        VoVectorScaleAdd(piece[0] + start, voice[0], frames, 0.5f * (1.0f - right));
        VoVectorScaleAdd(piece[1] + start, voice[1], frames, 0.5f * right);
        // The eighth note plays with 0.4 + 7 * 0.08 = 0.96.
        options.velocity += 0.08;
    }
    return piece;
}

// Takes the mean square over the samples of all channels, so that 10 * log10 gives the RMS level:
// a mean square of 0.01 is -20.0 dB. An empty sound is divided by 1 instead of 0, and the floor of
// 1e-12 turns silence into -120.0 dB instead of minus infinity.
std::string GetLevel(const VoChannels& sound) {
    double squares = 0.0;
    for (int channel = 0; channel < sound.GetChannelCount(); ++channel)
        squares += VoVectorSumOfSquares(sound[channel], sound.GetLength());
    const double samples = std::max(1.0, static_cast<double>(sound.GetChannelCount()) * sound.GetLength());
    char text[32];
    std::snprintf(text, sizeof text, "%.1f dB", 10.0 * std::log10(std::max(squares / samples, 1e-12)));
    return text;
}

} // namespace

void VoPlayDemonstration(const std::string& folderName) {
    // The path goes into the configuration and the environment, where a relative one would depend
    // on the working directory of whoever reads it.
    const VoString folder = VoGetAbsolutePath(VoString::FromUTF8(folderName));
    PrepareSounds(folder);
    const VoHostLibrary library(VoHostLibrary::GetDefaultPath());

    VoTextTable table;
    VoSampleBuffer piece; // of the first instrument, for the effects
    for (const VoPluginListing& listing : kVoPlugins) {
        const auto plugin = VoCreatePlugin(library, listing);
        VoSampleBuffer sound = piece;
        // For an instrument, the time includes loading its settings.
        const auto start = std::chrono::steady_clock::now();
        if (listing.isInstrument) {
            VoXMLItem settings = GetSettings(listing);
            plugin->Call(12, &settings);
            sound = PlayMelody(*plugin);
        } else {
            VoProcessSound(*plugin, sound, kRate, VoCommandLine().block);
        }
        const std::chrono::duration<double> time = std::chrono::steady_clock::now() - start;
        // Holds until a sound with frames is stored. Later instruments don't replace it, so the
        // effects share one input.
        if (piece.GetLength() == 0)
            piece = sound;
        const VoString name = VoString::FromLiteral(listing.shortName);
        VoWriteWaveFile(VoJoinPath(folder, name + ".wav"), sound, kRate);
        // The speed is the length of the piece divided by the time taken: 4 s rendered in 0.02 s
        // are 200 times real time.
        table.AddRow({name.ToUTF8(), GetLevel(sound),
                      std::to_string(std::lround(kPieceSeconds / time.count())) + " times real time"});
    }
    table.Print();
    std::printf("The sounds are in %s\n", folder.ToUTF8().c_str());
}

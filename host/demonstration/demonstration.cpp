#include "host/demonstration/demonstration.h"

#include "audio/dsp/vector_ops.h"
#include "core/error/exception.h"
#include "core/files/path.h"
#include "core/text/formatter.h"
#include "host/demonstration/demonstration_sounds.h"
#include "host/look/host_style.h"
#include "host/plugins.h"
#include "host/sound/effect_loop.h"
#include "host/sound/note_loop.h"
#include "host/sound/wave_writer.h"
#include "host/window/picture_file.h"
#include "host/window/plugin_window.h"
#include "plugins/vo_audio_plugins.h"

#include <chrono>
#include <cmath>
#include <cstdio>
#include <filesystem>

namespace fs = std::filesystem;

namespace {

constexpr int kRate = 44100;
constexpr double kPieceSeconds = 4.0;

/// Notes of a broken chord: when they start, in seconds, and their pitch beside the recording's.
struct MelodyNote {
    double start;
    double pitch;
};
constexpr MelodyNote kMelody[] = {{0.0, 0.5},   {0.4, 0.749}, {0.8, 1.0},   {1.2, 1.189},
                                  {1.6, 1.498}, {2.0, 2.0},   {2.4, 1.498}, {2.8, 1.189}};

/// Plays the melody, from soft to loud.
VoSampleBuffer PlayMelody(VoHostPlugin& instrument) {
    VoSampleBuffer piece;
    piece.SetFormat(2, kRate, static_cast<int>(kPieceSeconds * kRate), true);
    VoNote note;
    note.velocity = 0.4;
    for (const auto& [begin, pitch] : kMelody) {
        int start = static_cast<int>(begin * kRate);
        note.pitch = pitch;
        note.seconds = kPieceSeconds - begin;
        const float right = static_cast<float>(0.2 + 0.2 * begin); // the melody wanders through the room
        VoPlayNote(instrument, note, [&](VoSound& block) {
            const int frames = std::min(block.GetLength(), piece.GetLength() - start);
            VoVectorScaleAdd(piece[0] + start, block.channels[0].data(), frames, 0.5f * (1.0f - right));
            VoVectorScaleAdd(piece[1] + start, block.channels[1].data(), frames, 0.5f * right);
            start += frames;
        });
        note.velocity += 0.08;
    }
    constexpr float kLoudest = 0.8f;
    if (piece.ComputePeak() > kLoudest)
        piece.ScaleToLevel(kLoudest);
    return piece;
}

/// An effect that hears ahead may ring before its sound, too: cut off there, it would click.
void BeginAtZero(VoSound& sound) {
    constexpr int kFrames = 256;
    for (std::vector<float>& channel : sound.channels) {
        const float first = channel[0];
        for (int i = 0; i < kFrames; ++i)
            channel[i] -= first * static_cast<float>(kFrames - i) / kFrames;
    }
}

/// Root mean square beside full scale.
double GetLevel(const VoSound& sound) {
    double squares = 0.0;
    for (const std::vector<float>& channel : sound.channels)
        squares += VoVectorSumOfSquares(channel.data(), sound.GetLength());
    const double samples = std::max(1.0, static_cast<double>(sound.GetChannelCount()) * sound.GetLength());
    return 10.0 * std::log10(std::max(squares / samples, 1e-12));
}

/// Draws a plug-in's window while the piece, or its own voice, sounds in it.
void DrawWindow(VoHostLibrary& library, VoHostPlugin& plugin, const VoPluginListing& listing,
                const VoSound& piece, const VoString& path) {
    VoHostPluginWindow window(plugin, listing.GetName());
    window.Options().autoSaveState = false;
    window.OpenPanel();
    window.Show();
    VoHostDesktop& desktop = library.GetWindows().GetDesktop();
    desktop.Settle();
    if (listing.isInstrument)
        VoHostNoteLoop(plugin).Play(1.0);
    else
        VoHostEffectLoop(plugin, piece).Play(1.0);
    window.Repaint();
    desktop.Settle();
    VoWritePicture(path.ToUTF8(), desktop.TakePicture(desktop.GetShownRect()));
}

/// Raises unless there is nothing yet, or an earlier demonstration: that has a home of sounds beside its configuration.
void CheckFolder(const fs::path& folder) {
    const bool isOwn =
        fs::exists(folder / "VoAudioPluginsConfiguration.cfg") && fs::exists(folder / "Samples");
    if (!isOwn && fs::exists(folder) && !fs::is_empty(folder))
        VoThrow(VoFormat("\"{0}\" holds other files: name a new folder.", VoGetPathText(folder)));
}

void PlayAll(const VoString& folder) {
    VoHostLibrary library(VoHostLibrary::GetDefaultPath());
    library.GetWindows().SetDefaultStyle(std::make_unique<VoHostStyle>(1));

    VoSound piece; // of the first instrument, for the effects
    for (const VoPluginListing& listing : kVoPlugins) {
        const auto plugin = VoCreatePlugin(library, listing);
        VoXMLItem settings = VoGetAudibleSettings(listing, *plugin);
        plugin->Call(kVoLoadSettings, &settings);
        VoSound sound = piece;
        const auto start = std::chrono::steady_clock::now();
        if (listing.isInstrument)
            sound = {PlayMelody(*plugin), kRate};
        else
            VoProcessSound(*plugin, sound);
        const std::chrono::duration<double> time = std::chrono::steady_clock::now() - start;
        if (!listing.isInstrument && plugin->Call(kVoGetLatency) > 0)
            BeginAtZero(sound);
        if (piece.GetLength() == 0)
            piece = sound;
        const VoString name = VoString::FromLiteral(listing.shortName);
        VoWriteWaveFile(VoJoinPath(folder, name + ".wav").ToUTF8(), sound);
        DrawWindow(library, *plugin, listing, piece, VoJoinPath(folder, name + ".png"));
        std::printf("%-22s %6.1f dB %8ld times real time\n", listing.shortName, GetLevel(sound),
                    std::lround(kPieceSeconds / time.count()));
    }
}

} // namespace

void VoPlayDemonstration(const std::string& folderName) {
    const fs::path folder = fs::absolute(folderName).lexically_normal();
    CheckFolder(folder);
    VoPrepareSounds(VoGetPathText(folder));
    PlayAll(VoGetPathText(folder));
    std::printf("The sounds, and pictures of the panels, are in %s\n", folder.c_str());
}

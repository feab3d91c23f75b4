#include "host/demonstration/demonstration.h"

#include "audio/dsp/vector_ops.h"
#include "core/error/exception.h"
#include "core/files/path.h"
#include "core/text/formatter.h"
#include "host/demonstration/demonstration_sounds.h"
#include "host/look/host_style.h"
#include "host/plugins.h"
#include "host/sound/effect_player.h"
#include "host/sound/instrument_player.h"
#include "host/sound/wave_writer.h"
#include "host/window/plugin_window.h"
#include "host/window/png_file.h"
#include "plugins/vo_audio_plugins.h"

#include <chrono>
#include <cmath>
#include <cstdio>
#include <filesystem>

namespace fs = std::filesystem;

namespace {

constexpr int kMelodySampleRate = 44100;
constexpr double kMelodySeconds = 4.0;

struct MelodyNote {
    double start; ///< seconds
    double pitch; ///< frequency relative to that of the recording
};
constexpr MelodyNote kMelody[] = {{0.0, 0.5},   {0.4, 0.749}, {0.8, 1.0},   {1.2, 1.189},
                                  {1.6, 1.498}, {2.0, 2.0},   {2.4, 1.498}, {2.8, 1.189}};

/// Renders the melody with an instrument. The notes get louder and move from left to right.
VoSampleBuffer PlayMelody(VoHostPlugin& instrument) {
    VoSampleBuffer melody;
    melody.SetFormat(2, kMelodySampleRate, static_cast<int>(kMelodySeconds * kMelodySampleRate), true);
    VoNote note;
    note.velocity = 0.4;
    for (const auto& [startSeconds, pitch] : kMelody) {
        int startFrame = static_cast<int>(std::lround(startSeconds * kMelodySampleRate));
        note.pitch = pitch;
        note.maxSeconds = kMelodySeconds - startSeconds;
        const float rightGain = static_cast<float>(0.2 + 0.2 * startSeconds);
        VoRenderNote(instrument, note, [&](VoSound& block) {
            const int frames = std::min(block.GetLength(), melody.GetLength() - startFrame);
            VoVectorScaleAdd(melody[0] + startFrame, block.channels[0].data(), frames,
                             0.5f * (1.0f - rightGain));
            VoVectorScaleAdd(melody[1] + startFrame, block.channels[1].data(), frames, 0.5f * rightGain);
            startFrame += frames;
        });
        note.velocity += 0.08;
    }
    // The last notes are still ringing at the end. Without this fade, the melody would end with a click.
    melody.Fade(melody.GetLength() - kMelodySampleRate / 2, 1, melody.GetLength(), 0);
    constexpr float kMaxPeak = 0.8f;
    if (melody.ComputePeak() > kMaxPeak)
        melody.ScaleToLevel(kMaxPeak);
    return melody;
}

/// Removes the click at the start of a sound whose first sample isn't 0. Subtracts this sample, and fades the
/// correction out.
///
/// Effects with a latency can cause such a click. Their output may start shortly before the latency is over,
/// and this start is cut off together with the latency.
void RemoveInitialStep(VoSound& sound) {
    constexpr int kFadeFrames = 256;
    for (std::vector<float>& channel : sound.channels) {
        const float offset = channel[0];
        for (int i = 0; i < kFadeFrames; ++i)
            channel[i] -= offset * static_cast<float>(kFadeFrames - i) / kFadeFrames;
    }
}

/// Returns the RMS level in dB relative to full scale.
double ComputeRMSLevel(const VoSound& sound) {
    double sumOfSquares = 0.0;
    for (const std::vector<float>& channel : sound.channels)
        sumOfSquares += VoVectorSumOfSquares(channel.data(), sound.GetLength());
    const double sampleCount =
        std::max(1.0, static_cast<double>(sound.GetChannelCount()) * sound.GetLength());
    return 10.0 * std::log10(std::max(sumOfSquares / sampleCount, 1e-12));
}

/// Saves a picture of a plug-in's panel. Plays one second of sound first, because some panels display the
/// sound. An effect plays `effectInput`.
void SavePanelPicture(VoHostLibrary& library, VoHostPlugin& plugin, const VoPluginDescriptor& descriptor,
                      const VoSound& effectInput, const VoString& path) {
    VoHostPluginWindow window(plugin, descriptor.GetName());
    window.GetOptions().autoSaveState = false;
    window.OpenPanel();
    window.Show();
    VoHostDesktop& desktop = library.GetWindowSystem().GetDesktop();
    desktop.ProcessEvents();
    if (descriptor.isInstrument)
        VoHostInstrumentPlayer(plugin).Render(1.0);
    else
        VoHostEffectPlayer(plugin, effectInput).Render(1.0);
    window.Repaint();
    desktop.ProcessEvents();
    VoWritePNGFile(path.ToUTF8(), desktop.TakeScreenshot(desktop.GetVisibleWindowBounds()));
}

/// Throws an exception unless the folder is new, empty or an earlier demonstration. Recognizes a
/// demonstration by its configuration file and its folder "Samples".
void ThrowIfNotDemonstrationFolder(const fs::path& folder) {
    if (fs::exists(folder) && !fs::is_directory(folder))
        VoThrow(VoFormat("\"{0}\" is a file: name a folder.", VoDecodePath(folder)));
    const bool isDemonstration =
        fs::exists(folder / "VoAudioPluginsConfiguration.cfg") && fs::exists(folder / "Samples");
    if (!isDemonstration && fs::exists(folder) && !fs::is_empty(folder))
        VoThrow(VoFormat("\"{0}\" contains other files: name a new folder.", VoDecodePath(folder)));
}

void RenderPlugins(const VoString& folder) {
    VoHostLibrary library(VoHostLibrary::GetDefaultPath());
    library.GetWindowSystem().SetDefaultStyle(std::make_unique<VoHostStyle>(1));

    std::printf("%-22s %9s %8s\n", "Plug-in", "Level", "Speed");
    VoSound effectInput; // the sound of the first instrument
    for (const VoPluginDescriptor& descriptor : kVoPlugins) {
        const auto plugin = VoCreatePlugin(library, descriptor);
        VoXMLItem settings = VoGetDemonstrationSettings(descriptor, *plugin);
        plugin->Call(kVoLoadSettings, &settings);
        VoSound sound = effectInput;
        const auto start = std::chrono::steady_clock::now();
        if (descriptor.isInstrument)
            sound = {PlayMelody(*plugin), kMelodySampleRate};
        else
            VoProcessSound(*plugin, sound);
        const std::chrono::duration<double> renderTime = std::chrono::steady_clock::now() - start;
        if (!descriptor.isInstrument && plugin->Call(kVoGetLatency) > 0)
            RemoveInitialStep(sound);
        if (effectInput.GetLength() == 0)
            effectInput = sound;
        const VoString name = VoString::FromLiteral(descriptor.shortName);
        VoWriteWaveFile(VoJoinPath(folder, name + ".wav").ToUTF8(), sound);
        SavePanelPicture(library, *plugin, descriptor, effectInput, VoJoinPath(folder, name + ".png"));
        std::printf("%-22s %6.1f dB %8ld times real time\n", descriptor.shortName, ComputeRMSLevel(sound),
                    std::lround(kMelodySeconds / renderTime.count()));
    }
}

} // namespace

void VoWritePluginDemonstrations(const std::string& folderName) {
    const fs::path folder = fs::absolute(folderName).lexically_normal();
    ThrowIfNotDemonstrationFolder(folder);
    VoCreateInstrumentSounds(VoDecodePath(folder));
    RenderPlugins(VoDecodePath(folder));
    std::printf("The sounds and the pictures of the panels are in %s\n", folder.c_str());
}

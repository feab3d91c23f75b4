// A small but complete host. It lists all plug-ins, applies the delay effect to a sound file, saves the
// settings of the effect, and plays a note with the synthesizer. The manual for hosts is in
// plugins/vo_audio_plugins.h.
#include "audio/plugin/parameter_formatter.h"
#include "data/xml/item.h"
#include "host/plugins.h"
#include "host/sound/sound_reader.h"
#include "host/sound/wave_writer.h"
#include "plugins/vo_audio_plugins.h"

#include <cstdio>

constexpr int kBlockFrames = 512; // frames per block

// Processes the file in place, block by block, and writes "echo.wav" and "echo.xml" to the current
// folder. The sound keeps its length, so an echo that would fall after its end isn't written.
void AddEcho(const VoHostLibrary& library, const char* file) {
    const auto delay = VoCreatePlugin(library, VoFindPlugin("Delay"));
    VoParameterDescriptor& time = *delay->FindParameter("delay");
    // The formatter turns text with a unit into the parameter's own number, so this code needn't
    // know in which unit the delay is stored.
    time.SetValue(VoParameterFormatter(time).Parse("350 ms"));
    delay->Call(kVoUpdateParameters, 0);

    VoSound sound = VoReadSoundFile(file);
    // The format comes from the file and has to be set before the first block.
    delay->Call(kVoSetEffectFormat, sound.GetChannelCount(), sound.sampleRate);
    std::vector<float*> channels(sound.channels.size());
    // The last block may be shorter: 1200 frames are processed as 512, 512 and 176.
    for (int start = 0; start < sound.GetLength(); start += kBlockFrames) {
        for (std::size_t i = 0; i < channels.size(); ++i)
            channels[i] = sound.channels[i].data() + start;
        delay->Call(kVoProcess, channels.data(), channels.data(),
                    std::min(kBlockFrames, sound.GetLength() - start));
    }
    VoWriteWaveFile("echo.wav", sound);

    VoXMLItem settings("settings");
    delay->Call(kVoSaveSettings, &settings);
    settings.SaveToFile("echo.xml");
}

void PlayVoice(const VoHostLibrary& library) {
    const auto synthesizer = VoCreatePlugin(library, VoFindPlugin("Synthesizer4NN"));
    synthesizer->Call(kVoSetVoiceFormat, 1, 48000);
    void* voice = nullptr;
    // The synthesizer returns the new voice through `stream`. Members that aren't named here are
    // zero or have their defaults.
    VoStreamRequest request{.layerGain = {1, 1}, .gain = 1, .pitch = 1, .stream = &voice};
    if (synthesizer->Call(kVoStartVoice, &request) != 0)
        return; // nothing to play

    VoSound sound;
    sound.sampleRate = 48000;
    // The channel must exist before the loop asks for its samples.
    sound.channels.resize(1);
    // Adds one block at a time until the synthesizer answers 1. The last block is kept whole, so a
    // voice that ends in its third block gives 1536 frames.
    for (bool hasEnded = false; !hasEnded;) {
        const int start = sound.GetLength();
        sound.Resize(start + kBlockFrames);
        // Taken anew in each pass, because resizing may move the samples.
        float* channel = sound.channels[0].data() + start;
        hasEnded = synthesizer->Call(kVoRenderVoice, &channel, kBlockFrames, &voice) == 1;
    }
    synthesizer->Call(kVoEndVoice, &voice);
    VoWriteWaveFile("voice.wav", sound);
}

int main(int count, char** arguments) {
    if (count != 2) {
        std::fprintf(stderr, "Usage: %s SOUND\n", arguments[0]);
        return 1;
    }
    // The library is opened inside the block too, so a failure to load it also ends with a message
    // and the exit code 1.
    try {
        const VoHostLibrary library(VO_LIBRARY_PATH);
        for (const VoPluginDescriptor& plugin : kVoPlugins)
            std::printf("%s: %s\n", plugin.shortName, plugin.description);
        AddEcho(library, arguments[1]);
        PlayVoice(library);
        return 0;
    } catch (const std::exception& failure) {
        std::fprintf(stderr, "%s\n", failure.what());
        return 1;
    }
}

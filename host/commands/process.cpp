#include "core/error/exception.h"
#include "host/commands/commands.h"
#include "host/commands/settings.h"
#include "host/session.h"
#include "host/sound_file.h"
#include "host/wave_file.h"

namespace {

void Process(const VoCommandLine& line) {
    const std::vector<std::string>& arguments = line.GetArguments();
    const double tail = line.GetNumber("--tail", 0.0, 0.0, kVoLongestSound);
    const int block = line.GetNumber("--block", kVoBlock, 1, kVoLongestBlock);
    const VoPluginListing& listing = VoFindPlugin(arguments[0]);
    if (listing.isInstrument)
        VoThrow("An instrument doesn't process sound, it plays: see \"" + VoGetProgramName() +
                " help play\".");

    const VoHostLibrary library(VoHostLibrary::GetDefaultPath());
    const auto effect = VoCreatePlugin(library, listing);
    VoSound sound = VoReadSoundFile(arguments[1]);
    const double frames = sound.GetLength() + tail * sound.sampleRate;
    VoCheckWaveLength(sound.GetChannelCount(), frames);
    sound.Resize(static_cast<int>(frames));
    VoApplySettings(*effect, line);
    VoProcessSound(*effect, sound, block, line.Has("--raw"));
    VoWriteWaveFile(VoString::FromUTF8(arguments[2]), sound);
    VoSaveSettings(*effect, line);
}

constexpr auto kOptions = VoWithSettingsOptions({
    {"--tail", "SECONDS", "silence after the input, in which the effect sounds on (0)"},
    {"--raw", nullptr, "leaves the sound as late as the effect gives it"},
    {"--block", "FRAMES", "as much at once (512)"},
});

} // namespace

const VoCommand kVoProcessCommand = {"process", "EFFECT IN OUT.wav",
                                     "sends a sound file through an effect; \"-\" is the standard input",
                                     kOptions, Process};

#include "core/error/exception.h"
#include "core/text/formatter.h"
#include "host/commands/commands.h"
#include "host/commands/progress.h"
#include "host/commands/settings.h"
#include "host/plugins.h"
#include "host/sound/live_input.h"
#include "host/sound/sound_threads.h"

namespace {

/// Sends a sound through an effect to its end.
void Send(VoSoundReader& input, VoEffectRun& run, VoWaveWriter& output, int partLength,
          std::optional<std::int64_t> length) {
    VoProgress progress(length, input.GetSampleRate());
    VoReadingThread reader(input, partLength);
    VoWritingThread writer(output);
    VoSound part;
    for (bool goesOn = true; goesOn;) {
        reader.Read(part);
        goesOn = run.Process(part, partLength);
        progress.Add(part.GetLength());
        if (part.GetLength() > 0) // else the effect holds it back
            writer.Write(part);
    }
    writer.Finish();
}

void Process(const VoCommandLine& line) {
    const std::vector<std::string>& arguments = line.GetArguments();
    const double tail = line.GetNumber("--tail", 0.0, 0.0, kVoLongestSound);
    const int block = line.GetNumber("--block", kVoBlock, 1, kVoLongestBlock);
    const VoPluginListing& listing = VoFindPlugin(arguments[0]);
    if (listing.isInstrument)
        VoThrow("An instrument doesn't process sound, it plays: see \"" + VoGetProgramName() +
                " help play\".");

    const bool isLive = VoBeginLiveSound(arguments[1]); // somebody may record already
    const VoHostLibrary library(VoHostLibrary::GetDefaultPath());
    const auto effect = VoCreatePlugin(library, listing);
    VoCheckOutput(arguments[2], VoFileKind::kSound);
    VoApplySettings(*effect, line); // before a recording that may be over before it is read
    VoSoundReader input(arguments[1]);
    VoShowSettings(*effect, line);

    const int channels = input.GetChannelCount(), rate = input.GetSampleRate();
    const auto silence = static_cast<std::int64_t>(tail * rate);
    std::optional<std::int64_t> length = input.GetLength();
    if (length)
        *length += silence;
    VoEffectRun run(*effect, channels, rate, {.block = block, .tail = silence, .isRaw = line.Has("--raw")});
    if (listing.needsTwoChannels && channels == 1)
        VoWarn(VoFormat("{0} works between two channels: a mono sound stays as it is.", listing.GetName()));
    VoWaveWriter output(arguments[2], channels, rate, length, isLive);
    const int few = line.Has("--block") ? 64 : 2048; // frames: somebody may play, and listen behind a pipe
    Send(input, run, output, isLive ? block * std::max(1, few / block) : run.GetPartLength(), length);
    if (isLive && input.IsCut()) // stays beside an old take, and replaces none
        VoThrow(input.GetWarning(), kVoBadData);
    output.Close();
    input.Warn();
    VoSaveSettings(*effect, line);
    if (run.SoundsOn())
        VoWarn("The effect still sounded at the end: --tail lets it sound longer.");
}

constexpr VoOption kOwnProcessOptions[] = {
    {"--tail", "SECONDS", "how long the effect sounds on behind the input (0)"},
    {"--raw", nullptr, "leaves the sound as late as the effect gives it"},
    {"--block", "FRAMES", "as much at once (512)"},
};
constexpr auto kProcessOptions = VoJoinOptions(kOwnProcessOptions, kVoSettingsOptions);

} // namespace

const VoCommand kVoProcessCommand = {
    "process", "EFFECT IN OUT.wav",
    "sends a sound file through an effect; \"-\" is the standard input or output", kProcessOptions, Process};

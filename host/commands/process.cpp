#include "core/error/exception.h"
#include "core/text/formatter.h"
#include "host/commands/commands.h"
#include "host/commands/help.h"
#include "host/commands/progress_display.h"
#include "host/commands/settings.h"
#include "host/plugins.h"
#include "host/sound/live_input.h"
#include "host/sound/sound_threads.h"

#include <cmath>

namespace {

/// Sends the whole sound through an effect. Two other threads read and write files in the meantime.
void ProcessSound(VoSoundReader& input, VoEffectProcessor& processor, VoWaveWriter& output, int bufferLength,
                  std::optional<std::int64_t> totalFrames) {
    VoProgressDisplay progress(totalFrames, input.GetSampleRate());
    VoReaderThread reader(input, bufferLength);
    VoWriterThread writer(output);
    VoSound buffer;
    for (bool hasMore = true; hasMore;) {
        reader.Read(buffer);
        hasMore = processor.Process(buffer, bufferLength);
        progress.AddCompletedFrames(buffer.GetLength());
        if (buffer.GetLength() > 0) // the first buffers are empty if the effect has a long latency
            writer.Write(buffer);
    }
    writer.WaitUntilWritten();
}

void ProcessFile(const VoCommandLine& commandLine) {
    const std::vector<std::string>& arguments = commandLine.GetArguments();
    const double tailSeconds = commandLine.GetNumber("--tail", 0.0, 0.0, kVoMaxDuration);
    const int blockSize = commandLine.GetNumber("--block", kVoDefaultBlockSize, 1, kVoMaxBlockSize);
    const VoPluginDescriptor& descriptor = VoFindPlugin(arguments[0]);
    if (descriptor.isInstrument)
        VoThrow(VoFormat("{0} is an instrument and can't process sound: see \"{1} help play\".",
                         descriptor.GetName(), VoGetProgramName()));

    // Prepares for live input before the slow steps below, because a recorder may already be sending its
    // sound through the pipe. From now on, Ctrl-C ends only the recorder, not this program.
    const bool isLive = VoBeginLiveInputIfPipe(arguments[1]);
    const VoHostLibrary library(VoHostLibrary::GetDefaultPath());
    const auto effect = VoCreatePlugin(library, descriptor);
    VoValidateOutputFile(arguments[2], VoFileKind::kSound);
    VoApplySettings(*effect, commandLine); // reports invalid settings before a recording begins
    VoSoundReader input(arguments[1]);
    VoPrintChangedParameters(*effect, commandLine);

    const int channels = input.GetChannelCount(), sampleRate = input.GetSampleRate();
    const std::int64_t tailFrames = std::llround(tailSeconds * sampleRate);
    std::optional<std::int64_t> totalFrames = input.GetLength();
    if (totalFrames)
        *totalFrames += tailFrames;
    VoEffectProcessor processor(
        *effect, channels, sampleRate,
        {.blockSize = blockSize, .tail = tailFrames, .keepsLatency = commandLine.HasOption("--raw")});
    if (descriptor.needsStereo && channels == 1)
        VoWarn(VoFormat("{0} needs two channels: it doesn't change a mono sound.", descriptor.GetName()));
    VoWaveWriter output(arguments[2], channels, sampleRate, totalFrames, isLive);
    // A user who sets the block size may be listening to the live sound. Short buffers then keep the latency
    // low.
    const int minBufferLength = commandLine.HasOption("--block") ? 64 : 2048; // frames
    ProcessSound(input, processor, output,
                 isLive ? blockSize * std::max(1, minBufferLength / blockSize)
                        : processor.GetPreferredBufferLength(),
                 totalFrames);
    // If the recording is incomplete, throws before `Close`. The recording is then kept, but doesn't replace
    // an older file.
    if (isLive && input.IsTruncated())
        VoThrow(input.GetWarning(), kVoBadData);
    output.Close();
    input.ReportWarning();
    VoSaveSettingsIfRequested(*effect, commandLine);
    if (processor.HasAudibleTail())
        VoWarn("The effect was cut off while it was still audible: --tail SECONDS makes the output longer.");
}

constexpr VoCommandOption kProcessOnlyOptions[] = {
    {"--tail", "SECONDS", "how long the output continues after the input (default: 0)"},
    {"--raw", nullptr, "doesn't compensate the latency of the effect"},
    {"--block", "FRAMES", "block size of the effect (default: 512)"},
};
constexpr auto kProcessOptions = VoJoinOptions(kProcessOnlyOptions, kVoSettingsOptions);

} // namespace

const VoCommand kVoProcessCommand = {
    .name = "process",
    .argumentNames = "EFFECT IN OUT.wav",
    .summary = "sends a sound through an effect",
    .description = "Sends a sound through an effect. IN is a WAVE, FLAC, MP3, Ogg or other sound file. "
                   "OUT.wav becomes a WAVE file with 32-bit floating-point samples. \"-\" is standard "
                   "input or output, so you can connect several effects with \"|\".",
    .options = kProcessOptions,
    .run = ProcessFile,
};

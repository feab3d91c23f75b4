/*
 * Renders one note of an instrument, block by block, into a WAVE file. `PlayNote` turns the
 * options into a `VoNote`, creates the instrument, applies the settings and passes each rendered
 * block to the writer. The result of the rendering decides how the command ends: if there was
 * nothing to play, `ExplainSilence` words an error from the instrument's own settings, and a note
 * that was cut off gives a message on standard error. Requested settings are saved in both cases.
 */
#include "audio/library/audio_plugins_configuration.h"
#include "core/error/exception.h"
#include "core/files/path.h"
#include "core/text/formatter.h"
#include "data/xml/item.h"
#include "host/commands/commands.h"
#include "host/commands/help.h"
#include "host/commands/progress_display.h"
#include "host/commands/settings.h"
#include "host/plugins.h"
#include "host/sound/wave_writer.h"
#include "host/sound_folder.h"
#include "plugins/common/missing_sound.h"
#include "plugins/vo_audio_plugins.h"

#include <cstdio>

namespace {

// The fields of a new `VoNote` hold the defaults. Each one is passed along as the fallback for its
// option, together with the smallest and largest value accepted.
VoNote ParseNote(const VoCommandLine& commandLine) {
    constexpr double kMaxGain = 1e6;
    VoNote note;
    note.sampleRate = commandLine.GetNumber("--rate", note.sampleRate, 1, 1'000'000);
    note.channels = commandLine.GetNumber("--channels", note.channels, 1, kVoMaxChannels);
    note.gain = commandLine.GetNumber("--gain", note.gain, 0.0, kMaxGain);
    note.velocity = commandLine.GetNumber("--velocity", note.velocity, 0.0, 1.0);
    note.pitch = commandLine.GetNumber("--pitch", note.pitch, 0.001, 1000.0);
    // The limit of 1,073,741,824 frames still fits in a 32-bit int. At 44100 Hz it is about 6.8
    // hours of silence.
    note.startFrame = commandLine.GetNumber("--start", note.startFrame, 0, 1 << 30);
    note.maxSeconds = commandLine.GetNumber("--seconds", note.maxSeconds, 0.0, kVoMaxDuration);
    note.blockSize = commandLine.GetNumber("--block", note.blockSize, 1, kVoMaxBlockSize);
    return note;
}

// `isCustom` matters only for the default branch. With empty names, `ExplainSilence` uses the same
// function to get the folder to show in its messages.
VoString GetSoundPath(const VoAudioPluginsConfiguration& configuration, VoSoundKind kind,
                      const VoString& subPath, const VoString& fileName, bool isCustom) {
    switch (kind) {
    case VoSoundKind::kMultiSample:
        return configuration.MultiSamplePath(subPath, fileName);
    case VoSoundKind::kSubSampleLibrary:
        return configuration.SubSampleLibraryPath(subPath, fileName);
    default:
        return configuration.SamplePath(subPath, fileName, isCustom);
    }
}

/// Returns a message that explains why an instrument has nothing to play, and what the user can do.
/// `hasLoadedSettings` says whether the user has loaded settings. Without them, no sound file is chosen.
VoString ExplainSilence(const VoPluginDescriptor& descriptor, VoHostPlugin& instrument,
                        bool hasLoadedSettings) {
    // Such an instrument needs no sound file, so the search for a missing one below would be
    // pointless.
    if (descriptor.soundKind == VoSoundKind::kNone)
        return "There is nothing to play: the settings turn all sound sources off.";
    VoXMLItem settings("settings");
    // The instrument writes its settings into an item in memory, and the chosen file is read back
    // from the attributes. This way the message reflects what the instrument really holds,
    // including changes from the command line.
    instrument.Call(kVoSaveSettings, &settings);
    const VoString subPath = settings.GetAttribute("subpath"), fileName = settings.GetAttribute("filename");
    const bool isCustom = settings.GetInteger("CustomSamplePath", 0) != 0;
    const VoAudioPluginsConfiguration configuration;
    const VoString folder = GetSoundPath(configuration, descriptor.soundKind, {}, {}, false);
    const VoString path = GetSoundPath(configuration, descriptor.soundKind, subPath, fileName, isCustom);
    // This case comes before the ones about missing files, because without a chosen file the path
    // would lead nowhere useful.
    if (!hasLoadedSettings || fileName.IsEmpty())
        return VoFormat(
            "No sound file is chosen. This command lets you choose one from \"{0}\" and saves the "
            "settings for --load: {1} panel {2} --save FILE",
            folder, VoGetProgramName(), VoString::FromLiteral(descriptor.shortName));
    // A subpath that starts with "/" skips this message, because it doesn't start from the custom
    // folder.
    if (isCustom && subPath[0] != u'/' && configuration.GetCustomSampleFolder().IsEmpty())
        return VoFormat("\"{0}\" is in your own sample folder, which isn't set on this machine: set "
                        "SamplePathCustom in \"{1}\".",
                        path, VoAudioPluginsConfiguration::GetConfigurationFilePath());
    // Only single samples get the advice below to convert the file with the Analyzer effect; the
    // other kinds get the plain explanation.
    if (descriptor.soundKind != VoSoundKind::kSample)
        return VoExplainMissingSound(folder, path, "file for this instrument");
    return VoExplainMissingSound(folder, path, "plain WAVE or MPEG sound",
                                 VoFormat("This command converts it: {0} process Analyzer \"{1}\" \"{2}\"",
                                          VoGetProgramName(), path, VoSetPathExtension(path, "plain.wav")));
}

void PlayNote(const VoCommandLine& commandLine) {
    const std::vector<std::string>& arguments = commandLine.GetArguments();
    const VoNote note = ParseNote(commandLine);
    const VoPluginDescriptor& descriptor = VoFindPlugin(arguments[0]);
    if (!descriptor.isInstrument)
        VoThrow(VoFormat("{0} is an effect and can't play a note: see \"{1} help process\".",
                         descriptor.GetName(), VoGetProgramName()));

    // Creates the sound folder before the library does. The instrument can't play without this folder, so an
    // error must end the command. The constructor of `VoHostLibrary` would only print a warning.
    if (descriptor.soundKind != VoSoundKind::kNone)
        VoSetUpSoundFolder();
    const VoHostLibrary library(VoHostLibrary::GetDefaultPath());
    const auto instrument = VoCreatePlugin(library, descriptor);
    VoApplySettings(*instrument, commandLine);
    VoPrintChangedParameters(*instrument, commandLine);
    // The multisampler loads long recordings while they play, so it can't render faster than in real time.
    const bool isRealTime = descriptor.soundKind == VoSoundKind::kMultiSample;
    // Comes after the settings were applied and before the writer is constructed, so a problem
    // with the settings ends the command before the output is touched.
    VoValidateOutputFile(arguments[1], VoFileKind::kSound);
    VoWaveWriter output(arguments[1], note.channels, note.sampleRate);
    // The surrounding lambda limits the life of the progress display. Its destructor erases the
    // progress line before the code below prints a message or throws.
    const VoNoteResult result = [&] {
        // The length of the note isn't known in advance, so no total is given, and the display
        // shows the seconds of sound so far instead of a percentage.
        VoProgressDisplay progress({}, note.sampleRate);
        return VoRenderNote(
            *instrument, note,
            [&](VoSound& block) {
                progress.AddCompletedFrames(block.GetLength());
                output.Write(block);
            },
            isRealTime);
    }();
    if (result == VoNoteResult::kNothingToPlay) {
        // Saves the settings although there is no sound, so that the user can enter a sound file in them.
        VoSaveSettingsIfRequested(*instrument, commandLine);
        // Leaves the function before `output.Close()`, so the steps for a finished file below are
        // skipped.
        VoThrow(ExplainSilence(descriptor, *instrument, commandLine.HasOption("--load")));
    }
    output.Close();
    VoSaveSettingsIfRequested(*instrument, commandLine);
    // A cut-off note isn't an error: the file is already closed and the settings are saved. The
    // message goes to standard error because standard output may carry the sound itself.
    if (result == VoNoteResult::kTimedOut)
        std::fprintf(stderr, "The note was cut off after %g seconds: --seconds makes it longer.\n",
                     note.maxSeconds);
}

// The defaults in these texts are written by hand, while `ParseNote` takes the real ones from
// `VoNote`. A change there must be repeated here.
constexpr VoCommandOption kPlayOnlyOptions[] = {
    {"--pitch", "FACTOR", "factor for the frequency: 2 is an octave higher (default: 1)"},
    {"--velocity", "VELOCITY", "velocity for the multisampler, from 0 to 1 (default: 1)"},
    {"--gain", "FACTOR", "factor for the level (default: 1)"},
    {"--seconds", "SECONDS", "maximum length of the note (default: 10)"},
    {"--start", "FRAMES", "silence before the note (default: 0)"},
    {"--rate", "HZ", "sample rate of the file (default: 44100)"},
    {"--channels", "NUMBER", "number of channels in the file (default: 2)"},
    {"--block", "FRAMES", "block size of the instrument (default: 512)"},
};
constexpr auto kPlayOptions = VoJoinOptions(kPlayOnlyOptions, kVoSettingsOptions);

} // namespace

const VoCommand kVoPlayCommand = {
    .name = "play",
    .argumentNames = "INSTRUMENT OUT.wav",
    .summary = "writes a note of an instrument to a file",
    .description = "Writes one note of an instrument to a WAVE file. \"-\" is standard output.",
    .options = kPlayOptions,
    .run = PlayNote,
};

#include "audio/library/audio_plugins_configuration.h"
#include "core/error/exception.h"
#include "core/files/path.h"
#include "core/text/formatter.h"
#include "data/xml/item.h"
#include "host/commands/commands.h"
#include "host/commands/progress.h"
#include "host/commands/settings.h"
#include "host/plugins.h"
#include "host/sound/wave_writer.h"
#include "host/sound_home.h"
#include "plugins/common/missing_sound.h"
#include "plugins/vo_audio_plugins.h"

#include <cstdio>

namespace {

VoNote ReadNote(const VoCommandLine& line) {
    constexpr double kLoudest = 1e6;
    VoNote note;
    note.rate = line.GetNumber("--rate", note.rate, 1, 1'000'000);
    note.channels = line.GetNumber("--channels", note.channels, 1, kVoMaxChannels);
    note.gain = line.GetNumber("--gain", note.gain, 0.0, kLoudest);
    note.velocity = line.GetNumber("--velocity", note.velocity, 0.0, 1.0);
    note.pitch = line.GetNumber("--pitch", note.pitch, 0.001, 1000.0);
    note.start = line.GetNumber("--start", note.start, 0, 1 << 30);
    note.seconds = line.GetNumber("--seconds", note.seconds, 0.0, kVoLongestSound);
    note.block = line.GetNumber("--block", note.block, 1, kVoLongestBlock);
    return note;
}

VoString GetSoundPath(const VoAudioPluginsConfiguration& configuration, VoSoundKind kind,
                      const VoString& subPath, const VoString& file, bool isCustom) {
    switch (kind) {
    case VoSoundKind::kMultiSample:
        return configuration.MultiSamplePath(subPath, file);
    case VoSoundKind::kSubSampleLibrary:
        return configuration.SubSampleLibraryPath(subPath, file);
    default:
        return configuration.SamplePath(subPath, file, isCustom);
    }
}

/// Why an instrument is silent, and what helps. `isChosen` says whether somebody has named its sound.
VoString ExplainSilence(const VoPluginListing& listing, VoHostPlugin& instrument, bool isChosen) {
    if (listing.sound == VoSoundKind::kNone)
        return "There is nothing to play: the settings switch everything off.";
    VoXMLItem settings("settings");
    instrument.Call(kVoSaveSettings, &settings);
    const VoString subPath = settings.GetAttribute("subpath"), name = settings.GetAttribute("filename");
    const bool isCustom = settings.GetInteger("CustomSamplePath", 0) != 0;
    const VoAudioPluginsConfiguration configuration;
    const VoString folder = GetSoundPath(configuration, listing.sound, {}, {}, false);
    const VoString file = GetSoundPath(configuration, listing.sound, subPath, name, isCustom);
    if (!isChosen || name.IsEmpty())
        return VoFormat("There is nothing to play: no sound of \"{0}\" is named in the settings. --save FILE "
                        "writes some to complete, --load FILE plays by them.",
                        folder);
    if (isCustom && subPath[0] != u'/' && configuration.GetCustomSamplePath().IsEmpty())
        return VoFormat("\"{0}\" lies in your own folder of samples, and which that is isn't set here: "
                        "SamplePathCustom in \"{1}\" names it.",
                        file, VoAudioPluginsConfiguration::GetDocumentPath());
    if (listing.sound != VoSoundKind::kSample)
        return VoExplainMissingSound(folder, file, "file for this instrument");
    return VoExplainMissingSound(
        folder, file, "plain WAVE or MPEG sound",
        VoFormat("This makes one of any other sound: {0} process Analyzer \"{1}\" \"{2}\"",
                 VoGetProgramName(), file, VoSetPathExtension(file, "plain.wav")));
}

void Play(const VoCommandLine& line) {
    const std::vector<std::string>& arguments = line.GetArguments();
    const VoNote note = ReadNote(line);
    const VoPluginListing& listing = VoFindPlugin(arguments[0]);
    if (!listing.isInstrument)
        VoThrow("An effect doesn't play, it processes sound: see \"" + VoGetProgramName() +
                " help process\".");

    if (listing.sound != VoSoundKind::kNone)
        VoGiveSoundsAHome(); // or there is nothing to play, and this says why
    const VoHostLibrary library(VoHostLibrary::GetDefaultPath());
    const auto instrument = VoCreatePlugin(library, listing);
    VoApplySettings(*instrument, line);
    VoShowSettings(*instrument, line);
    const bool isInTime = listing.sound == VoSoundKind::kMultiSample; // which is loaded while it sounds
    VoCheckOutput(arguments[1], VoFileKind::kSound);
    VoWaveWriter output(arguments[1], note.channels, note.rate);
    const VoNoteEnd end = [&] {
        VoProgress progress({}, note.rate);
        return VoPlayNote(
            *instrument, note,
            [&](VoSound& block) {
                progress.Add(block.GetLength());
                output.Write(block);
            },
            isInTime);
    }();
    if (end == VoNoteEnd::kNothingToPlay) {
        VoSaveSettings(*instrument, line); // something to start from
        VoThrow(ExplainSilence(listing, *instrument, line.Has("--load")));
    }
    output.Close();
    VoSaveSettings(*instrument, line);
    if (end == VoNoteEnd::kByTime)
        std::fprintf(stderr, "The voice still sounded after %g seconds: --seconds lets it sound longer.\n",
                     note.seconds);
}

constexpr VoOption kOwnPlayOptions[] = {
    {"--pitch", "P", "times the recording's, from 0.001 to 1000: 2 is an octave higher (1)"},
    {"--velocity", "V", "how hard a note of the multisampler is played, from 0 to 1 (1)"},
    {"--gain", "G", "how loud it is (1)"},
    {"--seconds", "S", "the end of a voice that still sounds (10)"},
    {"--start", "FRAMES", "silence before it (0)"},
    {"--rate", "HZ", "of the file (44100)"},
    {"--channels", "N", "of the file (2)"},
    {"--block", "FRAMES", "as much at once (512)"},
};
constexpr auto kPlayOptions = VoJoinOptions(kOwnPlayOptions, kVoSettingsOptions);

} // namespace

const VoCommand kVoPlayCommand = {"play", "INSTRUMENT OUT.wav", "lets an instrument play one voice",
                                  kPlayOptions, Play};

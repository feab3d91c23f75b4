#include "audio/library/audio_plugins_configuration.h"
#include "core/error/exception.h"
#include "core/files/path.h"
#include "core/text/formatter.h"
#include "host/commands/commands.h"
#include "host/commands/progress.h"
#include "host/commands/settings.h"
#include "host/session.h"
#include "host/sound/sound_reader.h"
#include "host/sound/wave_writer.h"
#include "host/sound_home.h"
#include "host/sound_place.h"
#include "plugins/common/missing_sound.h"

#include <cstdio>
#include <filesystem>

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

/// Why an instrument doesn't play its file, and what helps.
VoString ExplainFile(VoSoundKind kind, const VoSoundPlace& place) {
    const VoString& file = place.file;
    if (place.lacksFolder)
        return VoFormat("\"{0}\" lies in your own folder of samples, and which that is isn't set here: "
                        "SamplePathCustom in \"{1}\" names it.",
                        file, VoAudioPluginsConfiguration::GetDocumentPath());
    // Once more, for the reason.
    VoAudioPluginsConfiguration sounds;
    if (kind == VoSoundKind::kMultiSample)
        sounds.AcquireMultiSample(file, VoMultiSample::kUnlimited);
    else if (kind == VoSoundKind::kSubSampleLibrary)
        sounds.AcquireSubSampleLibrary(file);
    else
        sounds.AcquireSample(file);
    const bool isSample = kind == VoSoundKind::kSample;
    const VoString reason = VoExplainMissingSound(
        place.folder, file, isSample ? VoString("plain WAVE or MPEG sound") : "file for this instrument");
    std::error_code error;
    if (!isSample || sounds.IsTooLarge(file) ||
        !std::filesystem::is_regular_file(file.ToUTF8(), error)) // a pipe may never end
        return reason;
    try {
        const VoSoundReader sound(file.ToUTF8());
        if (sound.GetLength() == 0)
            return VoFormat(
                "There is no sound in \"{0}\": record it again, or name another one in the settings.", file);
        if (sound.GetChannelCount() <= kVoMaxChannels) // the host writes it as samplers want it
            return VoFormat("{0} This makes one of it: {1} process Analyzer \"{2}\" \"{3}\"", reason,
                            VoGetProgramName(), file, VoSetPathExtension(file, "plain.wav"));
    } catch (const VoException&) {
        // It is no sound, or isn't there.
    }
    return reason;
}

/// A short sound is over before it begins when it is played far too high.
bool IsOnlyTooHigh(VoHostPlugin& instrument, VoNote note) {
    note.pitch = 1.0;
    note.seconds = 0.0;
    note.start = 0;
    return VoPlayNote(instrument, note, [](const VoSound&) {}) != VoNoteEnd::kNothingToPlay;
}

VoString DescribeSilence(const VoPluginListing& listing, VoHostPlugin& instrument, const VoNote& note) {
    if (IsOnlyTooHigh(instrument, note))
        return VoFormat("Nothing is left of the sound at the pitch {0}: try a lower one.",
                        VoWriteNumber(note.pitch));
    if (listing.sound == VoSoundKind::kNone)
        return "There is nothing to play: the settings switch everything off.";
    const VoSoundPlace place = VoGetSoundPlace(listing, instrument);
    if (!place.file.IsEmpty())
        return ExplainFile(listing.sound, place);
    return VoFormat(
        "There is nothing to play: no sound of \"{0}\" is named in the settings. --save FILE writes some to "
        "complete, --load FILE plays by them.",
        place.folder);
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
    VoApplySettings(*instrument, line, &arguments[1]);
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
        VoThrow(DescribeSilence(listing, *instrument, note));
    }
    output.Close();
    VoSaveSettings(*instrument, line);
    if (end == VoNoteEnd::kByTime)
        std::fprintf(stderr, "The voice still sounded after %g seconds: --seconds lets it sound longer.\n",
                     note.seconds);
}

constexpr auto kPlayOptions = VoWithSettingsOptions({
    {"--pitch", "P", "times the recording's, from 0.001 to 1000: 2 is an octave higher (1)"},
    {"--velocity", "V", "how hard a note of the multisampler is played, from 0 to 1 (1)"},
    {"--gain", "G", "how loud it is (1)"},
    {"--seconds", "S", "the end of a voice that still sounds (10)"},
    {"--start", "FRAMES", "silence before it (0)"},
    {"--rate", "HZ", "of the file (44100)"},
    {"--channels", "N", "of the file (2)"},
    {"--block", "FRAMES", "as much at once (512)"},
});

} // namespace

const VoCommand kVoPlayCommand = {"play", "INSTRUMENT OUT.wav", "lets an instrument play one voice",
                                  kPlayOptions, Play};

/*
 * Finds and creates plug-ins, sends whole sounds through effects and lets instruments play single
 * voices. Both kinds of plug-in get the format before any sound. An effect works in place on a
 * sound that is lengthened by its latency, while the sound of an instrument grows by one block at
 * a time until the voice ends or its time is up.
 */
#include "host/session.h"

#include "core/error/exception.h"
#include "core/text/formatter.h"
#include "host/command_line.h"
#include "host/wave_file.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <thread>

namespace {

/// A sound from a frame on, as plug-ins take it.
std::array<float*, kVoMaxChannels> GetChannelsFrom(VoChannels sound, int start) {
    // Entries beyond the sound's channels stay null.
    std::array<float*, kVoMaxChannels> channels{};
    for (int i = 0; i < sound.GetChannelCount(); ++i)
        channels[static_cast<std::size_t>(i)] = sound[i] + start;
    return channels;
}

} // namespace

const VoPluginListing& VoFindPlugin(const std::string& name) {
    const VoString wanted = VoString::FromUTF8(name);
    for (const VoPluginListing& listing : kVoPlugins)
        if (VoSameName(wanted, VoString::FromLiteral(listing.shortName)) ||
            (listing.registeredName && VoSameName(wanted, VoString::FromLiteral(listing.registeredName))))
            return listing;
    VoThrow(VoFormat("There is no plug-in \"{0}\": \"{1} list\" names them.", wanted, VoGetProgramName()));
}

std::unique_ptr<VoHostPlugin> VoCreatePlugin(const VoHostLibrary& library, const VoPluginListing& listing) {
    const VoPluginEntryFunction entry = library.FindEntry(listing.GetEntryFunction().ToUTF8());
    if (!entry)
        VoThrow(VoFormat("The library doesn't export {0}.", listing.GetEntryFunction()));
    return std::make_unique<VoHostPlugin>(entry);
}

bool VoHoldsValue(const VoParameterDescriptor& parameter) {
    return parameter.kind != VoParameterKind::kNone && parameter.kind != VoParameterKind::kHeading;
}

void VoProcessSound(VoHostPlugin& effect, VoSound& sound, int block, bool isRaw) {
    effect.Call(100, sound.GetChannelCount(), sound.sampleRate);
    const int latency = isRaw ? 0 : std::max(0, static_cast<int>(effect.Call(103)));
    // With 1000 frames and a latency of 64, 1064 frames are processed. The first 64 are erased at
    // the end, which leaves 1000 again.
    sound.Resize(sound.GetLength() + latency);
    std::vector<float*> channels(sound.channels.size());
    for (int start = 0; start < sound.GetLength(); start += block) {
        // The pointers move on with each block, and serve as input and output. `block` must be
        // positive, or the loop would never end.
        std::ranges::transform(sound.channels, channels.begin(),
                               [&](auto& channel) { return channel.data() + start; });
        effect.Call(101, channels.data(), channels.data(), std::min(block, sound.GetLength() - start));
    }
    for (auto& channel : sound.channels)
        channel.erase(channel.begin(), channel.begin() + latency);
}

std::optional<VoPlayedNote> VoPlayNote(VoHostPlugin& instrument, const VoNote& note, bool isInTime) {
    instrument.Call(200, note.channels, note.rate);
    void* stream = nullptr;
    VoStreamRequest request{note.start, {}, {note.gain, note.velocity}, note.gain, note.pitch, &stream};
    if (instrument.Call(201, &request) != 0)
        return std::nullopt;

    VoPlayedNote played;
    VoSampleBuffer& sound = played.sound;
    sound.SetFormat(note.channels, note.rate, 0, true);
    const double longest = note.seconds * note.rate;
    const auto begin = std::chrono::steady_clock::now();
    // Whole blocks are rendered, so the sound can exceed the limit: 1 s at 44100 Hz in blocks of
    // 512 gives 87 blocks, or 44544 frames.
    while (!played.hasEnded && sound.GetLength() < longest) {
        const int start = sound.GetLength();
        VoCheckWaveLength(note.channels, start);
        // The first block is due at once. At 44100 Hz, the one from frame 512 on waits until about
        // 11.6 ms after `begin`.
        if (isInTime)
            std::this_thread::sleep_until(begin + std::chrono::duration<double>(start) / note.rate);
        sound.Resize(start + note.block, true);
        // Taken anew after each `Resize`, because growing the buffer may move its samples.
        const auto channels = GetChannelsFrom(sound, start);
        played.hasEnded = instrument.Call(202, channels.data(), note.block, &stream) == 1;
    }
    instrument.Call(204, &stream);
    return played;
}

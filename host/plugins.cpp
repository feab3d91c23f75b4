#include "host/plugins.h"

#include "core/error/exception.h"
#include "core/text/formatter.h"
#include "plugins/vo_audio_plugins.h"

#include <algorithm>
#include <chrono>
#include <limits>
#include <thread>

const VoPluginListing& VoFindPlugin(std::string_view name) {
    const VoString wanted = VoString::FromUTF8(name);
    for (const VoPluginListing& listing : kVoPlugins)
        if (VoSameName(wanted, VoString::FromLiteral(listing.shortName)) ||
            VoSameName(wanted, listing.GetName()) ||
            (listing.registeredName && VoSameName(wanted, VoString::FromLiteral(listing.registeredName))))
            return listing;
    VoString names;
    for (const VoPluginListing& listing : kVoPlugins)
        names += (names.IsEmpty() ? VoString() : ", ") + VoString::FromLiteral(listing.shortName);
    VoThrow(VoFormat("There is no plug-in \"{0}\", only {1}.", wanted, names));
}

std::unique_ptr<VoHostPlugin> VoCreatePlugin(const VoHostLibrary& library, const VoPluginListing& listing) {
    return std::make_unique<VoHostPlugin>(library.FindEntry(listing.GetEntryFunction().ToUTF8()));
}

bool VoHoldsValue(const VoParameterDescriptor& parameter) {
    return parameter.kind != VoParameterKind::kNone && parameter.kind != VoParameterKind::kHeading;
}

VoEffectRun::VoEffectRun(VoHostPlugin& effect, int channels, int sampleRate, const Options& options)
    : effect_(effect), channels_(channels), sampleRate_(sampleRate), block_(options.block) {
    effect.Call(kVoSetEffectFormat, channels, sampleRate);
    latency_ = options.isRaw ? 0 : std::max(0, static_cast<int>(effect.Call(kVoGetLatency)));
    silence_ = options.tail + latency_;
}

int VoEffectRun::GetPartLength() const {
    constexpr int kSamples = 1 << 16;
    return block_ * std::max(1, kSamples / std::max(1, channels_) / block_);
}

bool VoEffectRun::Process(VoSound& part, int room) {
    part.channels.resize(static_cast<std::size_t>(channels_));
    const std::int64_t silence = std::min<std::int64_t>(room - part.GetLength(), silence_);
    part.Resize(part.GetLength() + static_cast<int>(silence));
    silence_ -= silence;
    const int frames = part.GetLength();
    for (int start = 0; start < frames; start += block_) {
        std::vector<float*> channels = part.GetChannelsFrom(start);
        effect_.Call(kVoProcess, channels.data(), channels.data(), std::min(block_, frames - start));
    }
    const int late = std::min(latency_, frames);
    part.RemoveStart(late);
    latency_ -= late;
    return frames == room;
}

bool VoEffectRun::SoundsOn() {
    constexpr double kSettling = 0.1;  // seconds that filters of the bass need, and nobody misses
    constexpr double kLongest = 1.0;   // no effect sounds again after as much silence
    constexpr float kAudible = 0.001F; // -60 dB
    const auto isHeard = [](const std::vector<float>& samples) { // unlike an offset, which would never end
        const auto [lowest, highest] = std::ranges::minmax(samples);
        return highest - lowest > 2 * kAudible;
    };
    VoSound silence;
    for (std::int64_t frame = 0; frame < kLongest * sampleRate_; frame += kVoBlock) {
        silence.channels.assign(static_cast<std::size_t>(channels_), std::vector<float>(kVoBlock));
        const std::vector<float*> channels = silence.GetChannelsFrom(0);
        effect_.Call(kVoProcess, channels.data(), channels.data(), kVoBlock);
        if (frame >= kSettling * sampleRate_ && std::ranges::any_of(silence.channels, isHeard))
            return true;
    }
    return false;
}

void VoProcessSound(VoHostPlugin& effect, VoSound& sound, const VoEffectRun::Options& options) {
    VoEffectRun(effect, sound.GetChannelCount(), sound.sampleRate, options)
        .Process(sound, std::numeric_limits<int>::max());
}

VoNoteEnd VoPlayNote(VoHostPlugin& instrument, const VoNote& note,
                     const std::function<void(VoSound& block)>& write, bool isInTime) {
    instrument.Call(kVoSetVoiceFormat, note.channels, note.rate);
    void* stream = nullptr;
    VoStreamRequest request{note.start, {}, {note.gain, note.velocity}, note.gain, note.pitch, &stream};
    if (instrument.Call(kVoStartVoice, &request) != 0)
        return VoNoteEnd::kNothingToPlay;

    struct Release {
        ~Release() { instrument.Call(kVoEndVoice, stream); }
        VoHostPlugin& instrument;
        void** stream;
    };
    const Release release{instrument, &stream};

    VoSound block;
    block.sampleRate = note.rate;
    const double longest = note.start + note.seconds * note.rate;
    const auto begin = std::chrono::steady_clock::now();
    VoNoteEnd end = VoNoteEnd::kByTime;
    for (std::int64_t start = 0; start < longest && end == VoNoteEnd::kByTime; start += note.block) {
        if (isInTime)
            std::this_thread::sleep_until(begin +
                                          std::chrono::duration<double>(start - note.start) / note.rate);
        block.channels.assign(static_cast<std::size_t>(note.channels),
                              std::vector<float>(static_cast<std::size_t>(note.block)));
        const std::vector<float*> channels = block.GetChannelsFrom(0);
        if (instrument.Call(kVoRenderVoice, channels.data(), note.block, &stream) == 1)
            end = VoNoteEnd::kByItself;
        write(block);
    }
    return end;
}

std::optional<VoSampleBuffer> VoPlayNote(VoHostPlugin& instrument, const VoNote& note) {
    VoSound sound;
    sound.sampleRate = note.rate;
    sound.channels.resize(static_cast<std::size_t>(note.channels));
    const VoNoteEnd end = VoPlayNote(instrument, note, [&](const VoSound& block) { sound.Append(block); });
    return end == VoNoteEnd::kNothingToPlay ? std::nullopt : std::optional(sound.GetBuffer());
}

/*
 * Finds plug-ins in a table, creates them from a library and drives them through
 * `VoHostPlugin::Call`. An effect gets its format first, then buffers that `Process` cuts into
 * blocks. The counters for latency and silence carry over between buffers, so each sound needs its
 * own processor. An instrument gets its format, starts a voice and renders it block by block into
 * a callback, which one overload uses to collect the whole note.
 */
#include "host/plugins.h"

#include "core/error/exception.h"
#include "core/text/formatter.h"
#include "plugins/vo_audio_plugins.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <limits>
#include <thread>

const VoPluginDescriptor& VoFindPlugin(std::string_view name) {
    const VoString wanted = VoString::FromUTF8(name);
    for (const VoPluginDescriptor& descriptor : kVoPlugins)
        if (VoNamesMatch(wanted, VoString::FromLiteral(descriptor.shortName)) ||
            VoNamesMatch(wanted, descriptor.GetName()) ||
            (descriptor.registeredName &&
             VoNamesMatch(wanted, VoString::FromLiteral(descriptor.registeredName))))
            return descriptor;
    VoString names;
    for (const VoPluginDescriptor& descriptor : kVoPlugins)
        names += (names.IsEmpty() ? VoString() : ", ") + VoString::FromLiteral(descriptor.shortName);
    VoThrow(VoFormat("There is no plug-in \"{0}\", only {1}.", wanted, names));
}

std::unique_ptr<VoHostPlugin> VoCreatePlugin(const VoHostLibrary& library,
                                             const VoPluginDescriptor& descriptor) {
    return std::make_unique<VoHostPlugin>(
        library.FindEntryFunction(descriptor.GetEntryFunctionName().ToUTF8()));
}

bool VoIsSettable(const VoParameterDescriptor& parameter) {
    return parameter.kind != VoParameterKind::kNone && parameter.kind != VoParameterKind::kHeading;
}

VoEffectProcessor::VoEffectProcessor(VoHostPlugin& effect, int channels, int sampleRate,
                                     const Options& options)
    : effect_(effect), channels_(channels), sampleRate_(sampleRate), blockSize_(options.blockSize) {
    effect.Call(kVoSetEffectFormat, channels, sampleRate);
    remainingLatency_ = options.keepsLatency ? 0 : std::max(0, static_cast<int>(effect.Call(kVoGetLatency)));
    // The extra silence pushes the end of the sound out of the effect. With a latency of 100 and
    // no tail, 100 frames are added and 100 are removed from the start, so the length stays the
    // same.
    remainingSilence_ = options.tail + remainingLatency_;
}

int VoEffectProcessor::GetPreferredBufferLength() const {
    constexpr int kPreferredSampleCount = 1 << 16;
    // For 2 channels and blocks of 512 frames, this is 65536 / 2 / 512 = 64 blocks, or 32768
    // frames. The outer maximum gives one block if a block exceeds the preferred size.
    return blockSize_ * std::max(1, kPreferredSampleCount / std::max(1, channels_) / blockSize_);
}

bool VoEffectProcessor::Process(VoSound& buffer, int maxFrames) {
    buffer.channels.resize(static_cast<std::size_t>(channels_));
    // A full buffer gets no silence. With `maxFrames` 1000, 300 frames in the buffer and 500 of
    // silence left, all 500 are added, and the resulting 800 frames end the output.
    const std::int64_t addedSilence =
        std::min<std::int64_t>(maxFrames - buffer.GetLength(), remainingSilence_);
    buffer.Resize(buffer.GetLength() + static_cast<int>(addedSilence));
    remainingSilence_ -= addedSilence;
    const int frames = buffer.GetLength();
    for (int start = 0; start < frames; start += blockSize_) {
        std::vector<float*> channels = buffer.GetChannelPointers(start);
        effect_.Call(kVoProcess, channels.data(), channels.data(), std::min(blockSize_, frames - start));
    }
    // The latency may span several buffers: 700 frames take 512 from a first buffer of 512, and
    // 188 from the second. A buffer can thus come back empty although more output follows.
    const int skippedFrames = std::min(remainingLatency_, frames);
    buffer.RemoveFirstFrames(skippedFrames);
    remainingLatency_ -= skippedFrames;
    // `frames` was counted before the removal. If the output ends exactly with a full buffer, this
    // is still true, and the next call with an empty buffer returns false.
    return frames == maxFrames;
}

bool VoEffectProcessor::HasAudibleTail() {
    // Sound counts only after this time, in seconds. Filters for low frequencies need it to settle, and users
    // don't notice if such a short tail is missing.
    constexpr double kSettlingTime = 0.1;
    // How long to search for sound, in seconds. An effect that has been silent for this time stays silent.
    constexpr double kMaxSilence = 1.0;
    constexpr float kAudibleLevel = 0.001F; // -60 dB
    // Compares the highest and the lowest sample, because a constant offset isn't audible and never ends.
    const auto isAudible = [](const std::vector<float>& samples) {
        const auto [lowest, highest] = std::ranges::minmax(samples);
        // A sine with an amplitude of 0.001 spans 0.002 from its lowest to its highest sample.
        return highest - lowest > 2 * kAudibleLevel;
    };
    VoSound silence;
    for (std::int64_t frame = 0; frame < kMaxSilence * sampleRate_; frame += kVoDefaultBlockSize) {
        // The effect has overwritten the last block with its output, so each round needs new
        // zeros.
        silence.channels.assign(static_cast<std::size_t>(channels_), std::vector<float>(kVoDefaultBlockSize));
        const std::vector<float*> channels = silence.GetChannelPointers(0);
        effect_.Call(kVoProcess, channels.data(), channels.data(), kVoDefaultBlockSize);
        // At 44100 Hz, the blocks before frame 4410 are rendered but not judged. The first that
        // counts starts at frame 4608.
        if (frame >= kSettlingTime * sampleRate_ && std::ranges::any_of(silence.channels, isAudible))
            return true;
    }
    return false;
}

void VoProcessSound(VoHostPlugin& effect, VoSound& sound, const VoEffectProcessor::Options& options) {
    VoEffectProcessor(effect, sound.GetChannelCount(), sound.sampleRate, options)
        .Process(sound, std::numeric_limits<int>::max());
}

VoNoteResult VoRenderNote(VoHostPlugin& instrument, const VoNote& note,
                          const std::function<void(VoSound& block)>& writeBlock, bool isRealTime) {
    instrument.Call(kVoSetVoiceFormat, note.channels, note.sampleRate);
    void* stream = nullptr;
    VoStreamRequest request{note.startFrame, {}, {note.gain, note.velocity}, note.gain, note.pitch, &stream};
    if (instrument.Call(kVoStartVoice, &request) != 0)
        return VoNoteResult::kNothingToPlay;

    struct VoiceGuard {
        ~VoiceGuard() { instrument.Call(kVoEndVoice, stream); }
        VoHostPlugin& instrument;
        void** stream;
    };
    // Ends the voice also if `writeBlock` throws. Declared after `stream`, whose address it holds,
    // so that it is destroyed first.
    const VoiceGuard voiceGuard{instrument, &stream};

    VoSound block;
    block.sampleRate = note.sampleRate;
    // Renders the next frames into `block`, and returns whether the note has ended.
    const auto renderBlock = [&](int frames) {
        block.channels.assign(static_cast<std::size_t>(note.channels),
                              std::vector<float>(static_cast<std::size_t>(frames)));
        return instrument.Call(kVoRenderVoice, block.GetChannelPointers(0).data(), frames, &stream) == 1;
    };

    // The frames before the note don't count towards `maxSeconds`: with `startFrame` 100, 10 s at
    // 44100 Hz end at frame 441100.
    const double endFrame = note.startFrame + std::round(note.maxSeconds * note.sampleRate);
    const auto startTime = std::chrono::steady_clock::now();
    for (std::int64_t start = 0; start < endFrame; start += note.blockSize) {
        // The clock starts with the note itself. Blocks before `startFrame` get a time in the
        // past, so they are rendered without waiting.
        if (isRealTime)
            std::this_thread::sleep_until(startTime + std::chrono::duration<double>(start - note.startFrame) /
                                                          note.sampleRate);
        const bool hasEnded =
            renderBlock(static_cast<int>(std::min<double>(note.blockSize, endFrame - start)));
        writeBlock(block);
        if (hasEnded)
            return VoNoteResult::kFinished;
    }
    // Renders one more frame, which isn't written, to find out whether the note has ended. A note that is
    // exactly `maxSeconds` long may end a fraction of a frame later, because its position is rounded.
    return renderBlock(1) ? VoNoteResult::kFinished : VoNoteResult::kTimedOut;
}

std::optional<VoSampleBuffer> VoRenderNote(VoHostPlugin& instrument, const VoNote& note) {
    VoSound sound;
    sound.sampleRate = note.sampleRate;
    sound.channels.resize(static_cast<std::size_t>(note.channels));
    const VoNoteResult result =
        VoRenderNote(instrument, note, [&](const VoSound& block) { sound.Append(block); });
    // A note that timed out is returned too, cut off at `maxSeconds`.
    return result == VoNoteResult::kNothingToPlay ? std::nullopt : std::optional(sound.ToSampleBuffer());
}

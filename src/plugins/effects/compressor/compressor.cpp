#include "plugins/effects/compressor/compressor.h"

#include "audio/dsp/vector_ops.h"

#include <bit>
#include <cmath>
#include <numbers>
#include <utility>

namespace {

/// A level below this is silence. It lies above what `kVoInaudible` keeps up.
constexpr double kSilence = 1e-10;

/// A level in silence. The root of its power falls by the same share with every frame, and the level goes after it: up
/// until the root has fallen below it, and then down for good.
struct Decline {
    /// Whether the next frame raises the level.
    bool IsRising() const { return root * rootKept > level; }

    /// Goes on by as many frames, each of which keeps that share of the level, or only until it doesn't rise any more.
    /// Answers how many are left. Any number takes the same time: they are joined by twos, fours and so on.
    int GoOn(double kept, int frames, bool onlyWhileRising = false) {
        struct Span {
            double kept, taken, rootKept; ///< `taken` from the root into the level
        } spans[31] = {{kept, (1.0 - kept) * rootKept, rootKept}};
        const int count = std::bit_width(static_cast<unsigned>(frames));
        for (int i = 1; i < count; ++i) {
            const Span& half = spans[i - 1];
            spans[i] = {half.kept * half.kept, half.taken * (half.kept + half.rootKept),
                        half.rootKept * half.rootKept};
        }
        for (int i = count - 1; i >= 0; --i) {
            const Decline next = {spans[i].kept * level + spans[i].taken * root, spans[i].rootKept * root,
                                  rootKept};
            if (frames >> i != 0 && (!onlyWhileRising || next.IsRising())) {
                *this = next;
                frames -= 1 << i;
            }
        }
        return frames;
    }

    double level, root;
    double rootKept; ///< share of the root that a frame leaves
};

void AddPowers(const float* sound, double gain, double* powers, int count) {
    for (int i = 0; i < count; ++i)
        powers[i] += static_cast<double>(sound[i]) * sound[i] * gain;
}

void LevelsToGains(const VoCompressorCurve& curve, double gain, double* levels, int count) {
    std::visit(
        [=](const auto& kind) {
            for (int i = 0; i < count; ++i)
                levels[i] = gain * kind.GainAt(levels[i]);
        },
        curve);
}

void ApplyGains(const float* in, const double* gains, float* out, int count) {
    for (int i = 0; i < count; ++i)
        out[i] = static_cast<float>(in[i] * gains[i]);
}

} // namespace

double VoCompressor::Detector::Next(const Response& response, double power) {
    power_ = response.power * power_ + ((1.0 - response.power) * power + kVoInaudible);
    const double root = std::sqrt(power_);
    const double kept = root > level_ ? response.rising : response.falling;
    level_ = kept * level_ + (1.0 - kept) * root + kVoInaudible;
    return level_;
}

void VoCompressor::Detector::Follow(const Response& response, double* powers, int count) {
    Detector running = *this;
    for (int i = 0; i < count; ++i)
        powers[i] = running.Next(response, powers[i]);
    // What is no sound must not be heard for good.
    *this = std::isfinite(running.level_) ? running : Detector();
}

void VoCompressor::Detector::BeginAt(double level) {
    power_ = level * level;
    level_ = level;
}

void VoCompressor::Detector::FollowSilence(const Response& response, int count) {
    Decline decline = {level_, std::sqrt(power_), std::sqrt(response.power)};
    if (decline.IsRising()) {
        count = decline.GoOn(response.rising, count, true);
        if (count > 0) { // the last frame that raises it
            decline.GoOn(response.rising, 1);
            --count;
        }
    }
    decline.GoOn(response.falling, count);
    level_ = decline.level;
    power_ = decline.root * decline.root;
    if (level_ < kSilence)
        *this = {};
}

void VoCompressor::SetSettings(std::shared_ptr<const Settings> settings) {
    next_ = std::move(settings);
    sideChain_.Set(next_->sideChain);
}

void VoCompressor::Process(const VoChannels& input, VoChannels output, bool isLinked) {
    VoForEachPart(input, output,
                  [&](const VoChannels& in, VoChannels out) { ProcessPart(in, out, isLinked); });
}

void VoCompressor::ProcessPart(const VoChannels& input, VoChannels output, bool isLinked) {
    const bool isSounding = !input.EndsSilent(kVoSilence);
    const VoLocalBlock<kVoPartFrames> filtered(input.GetChannelCount(), input.GetLength());
    const bool isFiltered = !sideChain_.IsEmpty();
    if (isFiltered) {
        input.CopyTo(0, input.GetLength(), filtered, 0);
        sideChain_.Process(filtered);
    }
    const VoChannels& sideChain = isFiltered ? filtered : input;

    const auto exchange = [&] {
        if (next_ != now_.settings || isLinked != now_.isLinked)
            Exchange(isLinked);
    };
    const auto play = [&](int begin, int end) {
        now_.Apply(input.GetPart(begin, end - begin), sideChain.GetPart(begin, end - begin),
                   output.GetPart(begin, end - begin));
    };
    const auto fade = [&](int begin, int end) {
        const VoLocalBlock<kVoPartFrames> old(input.GetChannelCount(), end - begin);
        before_.Apply(input.GetPart(begin, end - begin), sideChain.GetPart(begin, end - begin), old);
        play(begin, end);
        fade_.Mix(old, output.GetPart(begin, end - begin));
    };
    fade_.Walk(input.GetLength(), exchange, fade, play);
    isSounding_ = isSounding;
}

void VoCompressor::Exchange(bool isLinked) {
    // From silence, the levels would let a sound burst until they have risen.
    const bool beginsWithSound = isSounding_ && now_.settings->isGainOnly && !next_->isGainOnly;
    if (isSounding_) {
        before_ = now_;
        fade_.StartSettled();
    }
    now_.settings = next_;
    now_.isLinked = isLinked;
    if (next_->isGainOnly || beginsWithSound)
        for (Detector& detector : now_.detectors)
            detector.BeginAt(beginsWithSound ? now_.peak * next_->inputGain / std::numbers::sqrt2 : 0.0);
    if (!next_->isGainOnly)
        now_.peak = 0.0f;
}

void VoCompressor::Gains::Apply(const VoChannels& input, const VoChannels& sideChain, VoChannels output) {
    const int channels = input.GetChannelCount();
    const int frames = input.GetLength();
    if (settings->isGainOnly) {
        peak *= std::pow(0.9995f, static_cast<float>(frames));
        for (int channel = 0; channel < channels; ++channel) {
            peak = std::max(peak, VoVectorPeak(sideChain[channel], frames));
            VoVectorScale(output[channel], input[channel], frames, static_cast<float>(settings->gain));
        }
        if (!std::isfinite(peak))
            peak = 0.0f;
        return;
    }
    const int linked = isLinked ? channels : 1;
    const double powerGain = settings->inputGain * settings->inputGain / linked;
    for (int first = 0; first < channels; first += linked) {
        // Powers, then levels, then gains.
        double values[kVoPartFrames] = {};
        for (int channel = first; channel < first + linked; ++channel)
            AddPowers(sideChain[channel], powerGain, values, frames);
        detectors[first].Follow(settings->response, values, frames);
        LevelsToGains(settings->curve, settings->gain, values, frames);
        for (int channel = first; channel < first + linked; ++channel)
            ApplyGains(input[channel], values, output[channel], frames);
    }
    if (isLinked)
        std::fill(std::begin(detectors) + 1, std::end(detectors), detectors[0]);
    if (settings->isSideChainHeard)
        sideChain.CopyTo(0, frames, output, 0);
}

void VoCompressor::Skip(int frames, int sampleRate) {
    if (next_ != now_.settings) // they count from now on, also where nothing sounds
        Exchange(now_.isLinked);
    if (now_.settings)
        for (Detector& detector : now_.detectors)
            detector.FollowSilence(now_.settings->response, frames);
    EndSound(sampleRate);
}

void VoCompressor::Clear(int sampleRate) {
    std::fill(std::begin(now_.detectors), std::end(now_.detectors), Detector());
    EndSound(sampleRate);
}

void VoCompressor::EndSound(int sampleRate) {
    now_.peak = 0.0f;
    sideChain_.Clear(sampleRate);
    fade_ = VoFade(sampleRate);
    isSounding_ = false;
}

double VoCompressor::GetReduction() const {
    if (!now_.settings || now_.settings->isGainOnly)
        return 1.0;
    return std::visit([this](const auto& kind) { return kind.GainAt(GetLevel(0)); }, now_.settings->curve);
}

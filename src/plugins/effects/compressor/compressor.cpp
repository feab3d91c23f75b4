#include "plugins/effects/compressor/compressor.h"

#include "audio/dsp/vector_ops.h"

#include <cmath>
#include <numbers>
#include <span>
#include <utility>

namespace {

/// A level below this is silence. It lies above what `kVoInaudible` keeps up.
constexpr double kSilence = 1e-10;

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
    // After a short sound the level still rises, until the mean power has fallen to it.
    for (; count > 0 && power_ > std::max(level_ * level_, kSilence * kSilence); --count)
        Next(response, 0.0);
    // Then both only fall, by the same shares with every frame: each step here is twice as long as the one before.
    double root = std::sqrt(power_);
    double rootKept = std::sqrt(response.power), kept = response.falling, taken = (1.0 - kept) * rootKept;
    for (; count > 0; count /= 2) {
        if (count % 2 != 0) {
            level_ = kept * level_ + taken * root;
            root *= rootKept;
        }
        taken *= kept + rootKept;
        kept *= kept;
        rootKept *= rootKept;
    }
    power_ = root * root;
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
    if (now_.isLinked) // the first has stood for all
        std::fill(std::begin(now_.detectors) + 1, std::end(now_.detectors), now_.detectors[0]);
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
    if (settings->isSideChainHeard)
        sideChain.CopyTo(0, frames, output, 0);
}

void VoCompressor::Skip(int frames, int sampleRate) {
    if (next_ != now_.settings) // they count from now on, also where nothing sounds
        Exchange(now_.isLinked);
    if (now_.settings)
        for (Detector& detector : std::span(now_.detectors, now_.isLinked ? 1 : kVoMaxChannels))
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

#include "plugins/effects/compressor/compressor.h"

#include "audio/dsp/vector_ops.h"

#include <utility>

namespace {

/// Frames that are worked on at a time.
constexpr int kPart = 256;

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

void VoCompressor::Detector::FollowSilence(const Response& response, int count) {
    for (; count > 0 && level_ >= kSilence; --count)
        Next(response, 0.0);
    if (level_ < kSilence)
        *this = {};
}

void VoCompressor::ExchangeSettings(Settings& settings) {
    std::swap(settings_, settings);
    sideChain_.Set(settings_.sideChain);
    if (settings_.isGainOnly)
        std::fill(std::begin(detectors_), std::end(detectors_), Detector());
}

void VoCompressor::Process(const VoChannels& input, VoChannels output, bool isLinked) {
    if (settings_.isGainOnly) {
        for (int channel = 0; channel < input.GetChannelCount(); ++channel)
            VoVectorScale(output[channel], input[channel], input.GetLength(),
                          static_cast<float>(settings_.gain));
        return;
    }
    for (int start = 0; start < input.GetLength(); start += kPart)
        ProcessPart(input.GetPart(start, kPart), output.GetPart(start, kPart), isLinked);
}

void VoCompressor::ProcessPart(const VoChannels& input, VoChannels output, bool isLinked) {
    const int channels = input.GetChannelCount();
    const int frames = input.GetLength();
    const VoLocalBlock<kPart> filtered(channels, frames);
    const bool isFiltered = !sideChain_.IsEmpty();
    if (isFiltered) {
        input.CopyTo(0, frames, filtered, 0);
        sideChain_.Process(filtered);
    }
    const VoChannels& sideChain = isFiltered ? filtered : input;

    const int linked = isLinked ? channels : 1;
    const double powerGain = settings_.inputGain * settings_.inputGain / linked;
    for (int first = 0; first < channels; first += linked) {
        // Powers, then levels, then gains.
        double values[kPart] = {};
        for (int channel = first; channel < first + linked; ++channel)
            AddPowers(sideChain[channel], powerGain, values, frames);
        detectors_[first].Follow(settings_.response, values, frames);
        LevelsToGains(settings_.curve, settings_.gain, values, frames);
        for (int channel = first; channel < first + linked; ++channel)
            ApplyGains(input[channel], values, output[channel], frames);
    }
    if (settings_.isSideChainHeard && isFiltered)
        filtered.CopyTo(0, frames, output, 0);
}

void VoCompressor::Skip(int frames) {
    for (Detector& detector : detectors_)
        detector.FollowSilence(settings_.response, frames);
    sideChain_.Clear();
}

void VoCompressor::Clear() {
    std::fill(std::begin(detectors_), std::end(detectors_), Detector());
    sideChain_.Clear();
}

double VoCompressor::GetReduction() const {
    if (settings_.isGainOnly)
        return 1.0;
    return std::visit([this](const auto& kind) { return kind.GainAt(GetLevel(0)); }, settings_.curve);
}

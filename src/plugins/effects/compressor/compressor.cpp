#include "plugins/effects/compressor/compressor.h"

#include "audio/dsp/vector_ops.h"

#include <cmath>
#include <numbers>
#include <span>
#include <utility>

namespace {

/// Levels below this limit count as silence. Even without input, a tiny level remains, because `ProcessFrame`
/// adds `kVoAntiDenormal`. The limit must be higher than this level.
constexpr double kSilentLevel = 1e-10;

void AddPowers(const float* sound, double gain, double* powers, int count) {
    for (int i = 0; i < count; ++i)
        powers[i] += static_cast<double>(sound[i]) * sound[i] * gain;
}

void ConvertLevelsToGains(const VoCompressorCurve& curve, double gain, double* levels, int count) {
    std::visit(
        [=](const auto& shape) {
            for (int i = 0; i < count; ++i)
                levels[i] = gain * shape.GetGain(levels[i]);
        },
        curve);
}

void ApplyGains(const float* in, const double* gains, float* out, int count) {
    for (int i = 0; i < count; ++i)
        out[i] = static_cast<float>(in[i] * gains[i]);
}

} // namespace

double VoCompressor::LevelDetector::ProcessFrame(const LevelSmoothing& smoothing, double power) {
    power_ = smoothing.power * power_ + ((1.0 - smoothing.power) * power + kVoAntiDenormal);
    const double root = std::sqrt(power_);
    const double decay = root > level_ ? smoothing.attack : smoothing.release;
    level_ = decay * level_ + (1.0 - decay) * root + kVoAntiDenormal;
    return level_;
}

void VoCompressor::LevelDetector::ConvertPowersToLevels(const LevelSmoothing& smoothing, double* values,
                                                        int count) {
    LevelDetector detector = *this;
    for (int i = 0; i < count; ++i)
        values[i] = detector.ProcessFrame(smoothing, values[i]);
    // Reset the detector after infinite or invalid samples. Otherwise, it would never recover from them.
    *this = std::isfinite(detector.level_) ? detector : LevelDetector();
}

void VoCompressor::LevelDetector::SetLevel(double level) {
    power_ = level * level;
    level_ = level;
}

void VoCompressor::LevelDetector::ProcessSilence(const LevelSmoothing& smoothing, int frames) {
    // If a short sound has just ended, the level is still lower than the square root of the mean power. It
    // rises until both are equal. Compute these frames one by one, because their number isn't known.
    for (; frames > 0 && power_ > std::max(level_ * level_, kSilentLevel * kSilentLevel); --frames)
        ProcessFrame(smoothing, 0.0);
    // In the remaining frames, the level and the mean power only fall. Each frame applies the same linear
    // transformation, so exponentiation by squaring computes all frames in a few steps.
    double root = std::sqrt(power_);
    double rootDecay = std::sqrt(smoothing.power), levelDecay = smoothing.release,
           rootWeight = (1.0 - levelDecay) * rootDecay;
    for (; frames > 0; frames /= 2) {
        if (frames % 2 != 0) {
            level_ = levelDecay * level_ + rootWeight * root;
            root *= rootDecay;
        }
        rootWeight *= levelDecay + rootDecay;
        levelDecay *= levelDecay;
        rootDecay *= rootDecay;
    }
    power_ = root * root;
    if (level_ < kSilentLevel)
        *this = {};
}

void VoCompressor::SetSettings(std::shared_ptr<const Settings> settings) {
    nextSettings_ = std::move(settings);
    sideChainFilter_.SetFilters(nextSettings_->sideChainFilters);
}

void VoCompressor::Process(const VoChannels& input, VoChannels output, bool isLinked) {
    VoForEachBlock(input, output,
                   [&](const VoChannels& in, VoChannels out) { ProcessBlock(in, out, isLinked); });
}

void VoCompressor::ProcessBlock(const VoChannels& input, VoChannels output, bool isLinked) {
    const bool isAudible = !input.EndsInSilence(kVoSilenceThreshold);
    const VoLocalBlock<kVoMaxBlockFrames> filtered(input.GetChannelCount(), input.GetLength());
    const bool isFiltered = !sideChainFilter_.IsEmpty();
    if (isFiltered) {
        input.CopyTo(0, input.GetLength(), filtered, 0);
        sideChainFilter_.Process(filtered);
    }
    const VoChannels& sideChain = isFiltered ? filtered : input;

    const auto applyChanges = [&] {
        if (nextSettings_ != current_.settings || isLinked != current_.isLinked)
            ApplyNextSettings(isLinked);
    };
    const auto processNew = [&](int begin, int end) {
        current_.Process(input.GetBlock(begin, end - begin), sideChain.GetBlock(begin, end - begin),
                         output.GetBlock(begin, end - begin));
    };
    const auto processFading = [&](int begin, int end) {
        const VoLocalBlock<kVoMaxBlockFrames> previousOutput(input.GetChannelCount(), end - begin);
        previous_.Process(input.GetBlock(begin, end - begin), sideChain.GetBlock(begin, end - begin),
                          previousOutput);
        processNew(begin, end);
        crossfade_.Mix(previousOutput, output.GetBlock(begin, end - begin));
    };
    crossfade_.ProcessSegments(input.GetLength(), applyChanges, processFading, processNew);
    isAudible_ = isAudible;
}

void VoCompressor::ApplyNextSettings(bool isLinked) {
    // While `isGainOnly` is set, the levels aren't measured. If compression starts during a sound, set the
    // level from the recent peak. Otherwise, the sound would be too loud until the level has risen.
    const bool needsInitialLevel = isAudible_ && current_.settings->isGainOnly && !nextSettings_->isGainOnly;
    if (isAudible_) {
        previous_ = current_;
        crossfade_.StartImmediately();
    }
    if (current_.isLinked) // so far, all channels have used the first detector
        std::fill(std::begin(current_.detectors) + 1, std::end(current_.detectors), current_.detectors[0]);
    current_.settings = nextSettings_;
    current_.isLinked = isLinked;
    if (nextSettings_->isGainOnly || needsInitialLevel)
        for (LevelDetector& detector : current_.detectors)
            detector.SetLevel(needsInitialLevel
                                  ? current_.recentPeak * nextSettings_->levelGain / std::numbers::sqrt2
                                  : 0.0);
    if (!nextSettings_->isGainOnly)
        current_.recentPeak = 0.0f;
}

void VoCompressor::GainStage::Process(const VoChannels& input, const VoChannels& sideChain,
                                      VoChannels output) {
    const int channels = input.GetChannelCount();
    const int frames = input.GetLength();
    if (settings->isGainOnly) {
        recentPeak *= std::pow(0.9995f, static_cast<float>(frames));
        for (int channel = 0; channel < channels; ++channel) {
            recentPeak = std::max(recentPeak, VoVectorPeak(sideChain[channel], frames));
            VoVectorScale(output[channel], input[channel], frames, static_cast<float>(settings->gain));
        }
        if (!std::isfinite(recentPeak))
            recentPeak = 0.0f;
        return;
    }
    const int channelsPerDetector = isLinked ? channels : 1;
    const double powerGain = settings->levelGain * settings->levelGain / channelsPerDetector;
    for (int firstChannel = 0; firstChannel < channels; firstChannel += channelsPerDetector) {
        // Contains first the powers, then the levels, and finally the gains.
        double values[kVoMaxBlockFrames] = {};
        for (int channel = firstChannel; channel < firstChannel + channelsPerDetector; ++channel)
            AddPowers(sideChain[channel], powerGain, values, frames);
        detectors[firstChannel].ConvertPowersToLevels(settings->smoothing, values, frames);
        ConvertLevelsToGains(settings->curve, settings->gain, values, frames);
        for (int channel = firstChannel; channel < firstChannel + channelsPerDetector; ++channel)
            ApplyGains(input[channel], values, output[channel], frames);
    }
    if (settings->outputsSideChain)
        sideChain.CopyTo(0, frames, output, 0);
}

void VoCompressor::Skip(int frames, int sampleRate) {
    if (nextSettings_ != current_.settings) // the skipped silence already uses the new settings
        ApplyNextSettings(current_.isLinked);
    if (current_.settings)
        for (LevelDetector& detector : std::span(current_.detectors, current_.isLinked ? 1 : kVoMaxChannels))
            detector.ProcessSilence(current_.settings->smoothing, frames);
    ResetSoundState(sampleRate);
}

void VoCompressor::Clear(int sampleRate) {
    std::fill(std::begin(current_.detectors), std::end(current_.detectors), LevelDetector());
    ResetSoundState(sampleRate);
}

void VoCompressor::ResetSoundState(int sampleRate) {
    current_.recentPeak = 0.0f;
    sideChainFilter_.Reset(sampleRate);
    crossfade_ = VoCrossfade(sampleRate);
    isAudible_ = false;
}

double VoCompressor::GetCurveGain() const {
    if (!current_.settings || current_.settings->isGainOnly)
        return 1.0;
    return std::visit([this](const auto& shape) { return shape.GetGain(GetLevel(0)); },
                      current_.settings->curve);
}

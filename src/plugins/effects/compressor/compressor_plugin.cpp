/*
 * Turns the parameters and the side chain into `VoCompressor::Settings`, and sends the sound
 * through the compressor. `UpdateParameters` first refreshes the drawn curve, then builds complete
 * settings from that curve or from the parameters, and hands them over under the plug-in lock.
 * `Process` and `Skip` run the compressor and refresh the meters while a panel is open. The
 * threshold parameter is the square root of a linear level, so it is squared before a curve is
 * computed. `LoadSettings` converts older ratios and empties `parameterCurve_`, which tells the
 * next update to keep the loaded curve.
 */
#include "plugins/effects/compressor/compressor_plugin.h"

#include "audio/dsp/vector_ops.h"
#include "plugins/common/old_gain.h"
#include "plugins/common/plugin_entry.h"
#include "plugins/common/shared_parameters.h"

namespace {

// These values index `kParameters`, so a new entry needs the same position in both lists. The
// assertion after the table compares only the counts.
enum Parameter {
    kGain,
    kOutputGain,
    kAttack,
    kRelease,
    kRMSLength,
    kThreshold,
    kRatio,
    kKneeMode,
    kKneeSize,
    kLinkChannels,
    kMaximize,
    kCustomShape,
    kParameterCount
};

// Shows a length of nearly 0 as "Peak", and accepts that word as 0. At 0, `GetDecayPerFrame`
// returns 0, so nothing of earlier levels remains.
VoString FormatOrParseRMSLength(VoParameterDescriptor& parameter, const VoString& input) {
    const VoString peak = "Peak";
    if (input.IsEmpty() && parameter.GetReal() <= 0.00001)
        return peak;
    return VoParameterTextTimeMS(parameter, VoNamesMatch(input, peak) ? VoString("0") : input);
}

/// The names of the knees, in the order of `VoKnee`.
constexpr const char* kKneeNames[] = {"Hard", "Linear", "Soft"};

// The numbers in braces are the minimum, the maximum and the initial value. The initial threshold
// of 0.5 is a level of 0.25.
constexpr VoParameterSpec kParameters[] = {
    VoRealParameter("gain", "Gain", {-24.0, 24.0, 0.0}, nullptr,
                    "<name>Gain</name> defines power modification applied on the incoming signal. If you set "
                    "ratio to 1:1 and custom shape is disabled, then VoCompressor works as a pretty fast "
                    "simple gain processor.",
                    "{0.2} dB"),
    VoRealParameter("outputgain", "Output gain", {-24.0, 24.0, 0.0}, nullptr,
                    "<name>Output gain</name> defines power modification applied on the output signal. If "
                    "you set ratio to 1:1 and custom shape is disabled, then VoCompressor works as a pretty "
                    "fast simple gain processor.",
                    "{0.2} dB"),
    VoRealParameter("attack", "Attack", {0.0, 1.0, 0.01}, VoParameterTextTimeMS,
                    "<name>Attack</name> defines time required for compressor to adapt to input signal power "
                    "exceeding threshold. Smaller value causes the compression to start faster.",
                    "", 2),
    VoRealParameter("release", "Release", {0.0, 1.0, 0.05}, VoParameterTextTimeMS,
                    "<name>Release</name> defines time required for compressor to adapt to input signal "
                    "power falling below threshold. Smaller value causes the compression to end faster.",
                    "", 2),
    VoRealParameter("rmslength", "RMS length", {0.0, 0.1, 0.001}, FormatOrParseRMSLength,
                    "<name>RMS length</name> defines how long it takes until the measured signal power falls "
                    "to approximately 36% after the sound has ended. Therefore higher values provide slower "
                    "response. Conversely, the minimal value makes it a peak compressor.",
                    "", 1),
    VoRealParameter("threshold", "Threshold", {0.01, 1.0, 0.5}, VoParameterTextSquaredGain,
                    "<name>Threshold</name> determines minimal signal power at which the effect applies."),
    VoRealParameter("ratio", "Ratio", {1.0, 20.0, 1.8}, nullptr,
                    "<name>Ratio</name> defines compression ratio of input signal above threshold.",
                    "{0.2} : 1", 1),
    VoChoiceParameter("kneemode", "Knee mode", kKneeNames, 0,
                      "<name>Knee type</name> defines the type of knee separating compressed part from the "
                      "uncompressed one."),
    VoRealParameter("kneesize", "Knee size", {0.0, 1.0, 0.25}, VoParameterTextPercent,
                    "<name>Knee size</name> defines size of the knee if it is not hard."),
    VoSwitchParameter("linkchannels", "Link channels", true,
                      "<name>Link channels</name> defines if all channels are compressed together, based on "
                      "their common signal power. Otherwise each channel is compressed separately."),
    VoSwitchParameter(
        "maximize", "Maximize signal strength to 0dB", true,
        "<name>Maximize</name> defines if the resulting signal power should be maximized to approach 0dB if "
        "possible. Note that this also amplifies quiet sound. Loud sound is amplified, too, until the attack "
        "time has passed, so its beginning can be far above 0dB."),
    VoSwitchParameter(
        "customshape", "Enable custom compressor shape", false,
        "<name>Custom shape</name> is useful to specify your own compression shape. To keep your shape, "
        "don't change threshold, ratio or maximize while custom shape is disabled."),
};
static_assert(std::size(kParameters) == kParameterCount);

/// Returns the value of a parameter in `settings`, clamped to the parameter's range.
double ReadParameter(const VoXMLItem& settings, Parameter parameter) {
    const VoParameterSpec& spec = kParameters[parameter];
    const auto& range = spec.values.real;
    return std::clamp(settings.GetNumber("parameter" + VoString::FromLiteral(spec.identifier), range.initial),
                      range.minimum, range.maximum);
}

/// Converts the ratio of older settings, which applied to linear amplitudes instead of decibels. The returned
/// ratio gives the same output level for an input at full scale.
double ConvertLegacyRatio(double threshold, double ratio) {
    // Solves threshold^(1 - 1 / result) = fullScale for the result. For a threshold level of 0.25
    // and a ratio of 2, the old line reaches 0.25 + 0.75 / 2 = 0.625, which gives a new ratio of
    // about 1.51. The threshold must be below 1, because its logarithm is the divisor.
    const double fullScale = threshold + (1.0 - threshold) / ratio;
    return 1.0 / (1.0 - std::log(fullScale) / std::log(threshold));
}

/// Returns how much of a value remains after one frame of an exponential decay. `time` is the time constant
/// in seconds.
double GetDecayPerFrame(double time, double sampleRate) {
    // At 48000 Hz, 0.01 seconds are 480 frames. So each frame keeps exp(-1 / 480), about 0.998,
    // and about 37% remain after 480 frames. A time of 0 keeps nothing.
    return time > 0.0 ? std::exp(-1.0 / (time * sampleRate)) : 0.0;
}

// Limits the frequency, because `LoadSettings` and `SetSideChain` store it unchecked.
VoBiquadFilter DesignFilter(VoFilterType type, double frequency, double sampleRate) {
    VoBiquadFilter filter;
    filter.Design(type, 0.0,
                  std::clamp(frequency, VoCompressorAudioEffectPlugin::SideChain::kMinFrequency,
                             VoCompressorAudioEffectPlugin::SideChain::kMaxFrequency),
                  sampleRate, 1.0);
    return filter;
}

} // namespace

VoCompressorAudioEffectPlugin::VoCompressorAudioEffectPlugin()
    : VoCurvePlugin(kParameters, {{}, {0.0, 0.5, 1.0}}) {}

void VoCompressorAudioEffectPlugin::UpdateParameters() {
    // This must come first, because the settings may contain the drawn curve.
    UpdateDrawnCurveFromParameters();
    // The settings are computed before the plug-in lock is taken, so it is held only while they
    // are handed over.
    std::shared_ptr<const VoCompressor::Settings> settings = settings_.Create(CreateCompressorSettings());
    const VoScopedLock lock(GetPluginLock());
    compressor_.SetSettings(std::move(settings));
}

void VoCompressorAudioEffectPlugin::SaveSettings(VoXMLItem& settings) const {
    VoCurvePlugin::SaveSettings(settings);
    settings.SetInteger("halfgain", 0);
    // Marks the ratio as converted. `LoadSettings` takes a missing value as 1 and would convert
    // the ratio again.
    settings.SetInteger("amplituderatio", 0);
    settings.SetInteger("SideChainEnable", sideChain_.isEnabled);
    settings.SetNumber("SideChainMinFrequency", sideChain_.minFrequency);
    settings.SetNumber("SideChainMaxFrequency", sideChain_.maxFrequency);
    settings.SetInteger("SideChainPlay", sideChain_.isAudible);
}

void VoCompressorAudioEffectPlugin::LoadSettings(const VoXMLItem& settings) {
    SideChain sideChain{.isEnabled = settings.GetInteger("SideChainEnable", 0) != 0,
                        .isAudible = settings.GetInteger("SideChainPlay", 0) != 0,
                        .minFrequency = settings.GetNumber("SideChainMinFrequency", SideChain::kMinFrequency),
                        .maxFrequency =
                            settings.GetNumber("SideChainMaxFrequency", SideChain::kMaxFrequency)};
    VoXMLItem current(settings);
    VoConvertOldGain(current);
    // At a threshold of 1, the conversion would divide by log(1) = 0. It is also unnecessary
    // there, because the curve then has a gain of 1 at any ratio.
    const double root = ReadParameter(settings, kThreshold);
    if (settings.GetInteger("amplituderatio", 1) != 0 && root < 1.0)
        current.SetAttribute(
            "parameterratio",
            VoString::FromDouble(ConvertLegacyRatio(root * root, ReadParameter(settings, kRatio)), 15));
    VoEnvelopeData parameterCurve; // empty, so that the loaded curve is kept
    // The members change before the base class loads, so an update during the loading already
    // finds them. Running the same swaps again restores the old values.
    const VoSwapWithRollback scopedSwap([&] {
        std::swap(sideChain_, sideChain);
        std::swap(parameterCurve_, parameterCurve);
    });
    VoCurvePlugin::LoadSettings(current);
}

bool VoCompressorAudioEffectPlugin::UsesDrawnCurve() const {
    return GetParameter(kCustomShape).IsOn();
}

// The makeup gain raises the output for an input at full scale to 1. For a threshold parameter of
// 0.5 and a ratio of 2, that output is 0.25^0.5 = 0.5, so the gain is 2.
VoCompressorAudioEffectPlugin::TransferCurve VoCompressorAudioEffectPlugin::GetTransferCurve() const {
    const double root = GetParameter(kThreshold).GetClampedReal();
    const double ratio = GetParameter(kRatio).GetClampedReal();
    const double fullScale = VoGetFullScaleOutput(root * root, ratio);
    return {.curve = VoCreateCompressorCurve(root * root, ratio,
                                             static_cast<VoKnee>(GetParameter(kKneeMode).GetClampedInteger()),
                                             GetParameter(kKneeSize).GetClampedReal()),
            .makeupGain = GetParameter(kMaximize).IsOn() ? 1.0 / fullScale : 1.0,
            .threshold = root * root,
            .fullScaleOutput = fullScale};
}

// Builds a curve of three points, without the knee, and decides whether it replaces the drawn one.
// The points include the makeup gain, because `CreateCompressorSettings` doesn't apply it to a
// drawn curve. Their coordinates are square roots, as `VoDrawnShape` expects.
void VoCompressorAudioEffectPlugin::UpdateDrawnCurveFromParameters() {
    const TransferCurve transfer = GetTransferCurve();
    VoEnvelopeData curve;
    curve.AddEndPoints(0.0, std::sqrt(transfer.fullScaleOutput * transfer.makeupGain));
    curve.points.front().flags |= kVoPointFixedY;
    // Up to the corner, only the makeup gain applies. For a threshold level of 0.25 and a makeup
    // gain of 2, the corner is at x = 0.5 and y = sqrt(0.5), about 0.707.
    curve.points.insert(curve.points.begin() + 1, {.x = std::sqrt(transfer.threshold),
                                                   .y = std::sqrt(transfer.threshold * transfer.makeupGain)});
    // If the threshold is 0 dB, the corner and the end point have the same position. `Normalize` separates
    // them.
    curve.Normalize();

    const auto isPanelOpen = [this] {
        const VoScopedLock lock(GetPluginLock());
        return IsPanelOpen();
    };
    const bool isInUse = UsesDrawnCurve();
    // `parameterCurve_` is empty in a new plug-in and after `LoadSettings`. A drawn curve that is
    // still the initial one doesn't count as loaded, so the parameters may replace it.
    const bool wasLoaded = parameterCurve_.points.empty() && !HasInitialCurve();
    // Saved points and parameters have four decimals. So a copy that was saved and loaded differs from the
    // curve of the loaded parameters by up to 0.0006.
    const bool isUneditedCopy = std::ranges::equal(
        GetCurve().points, parameterCurve_.points, [](VoEnvelopePoint point, const VoEnvelopePoint& copied) {
            // A point within the tolerance takes the copied position, so that only its other
            // members can still differ. `point` is a copy, so the drawn curve itself doesn't
            // change.
            if (std::hypot(point.x - copied.x, point.y - copied.y) < 0.001)
                std::tie(point.x, point.y) = std::tie(copied.x, copied.y);
            return point == copied;
        });
    // If neither branch runs, `parameterCurve_` keeps its old value. So a parameter change made
    // while no panel was open is still noticed by a later call with an open panel.
    if (wasLoaded || (isInUse && !isUneditedCopy)) {
        // From now on, only another parameter curve replaces the drawn curve. So the user can switch the
        // drawn curve off and on, for example to compare the sound.
        parameterCurve_ = std::move(curve);
    } else if (!isInUse && curve != parameterCurve_ && (isUneditedCopy || isPanelOpen())) {
        // The curve must be set before the move, which gives up the contents of `curve`.
        SetCurve(curve);
        parameterCurve_ = std::move(curve);
    }
}

void VoCompressorAudioEffectPlugin::Process(const VoChannels& input, VoChannels output) {
    compressor_.Process(input, output, GetParameter(kLinkChannels).IsOn());
    if (IsPanelOpen())
        UpdateMeters(VoVectorMaximum(output[0], output.GetLength()), output.GetLength());
}

void VoCompressorAudioEffectPlugin::Skip(int frames) {
    compressor_.Skip(frames, GetSampleRate());
    if (IsPanelOpen())
        UpdateMeters(0.0f, frames);
}

void VoCompressorAudioEffectPlugin::UpdateMeters(float peak, int frames) {
    const auto updatePeak = [&](std::atomic<float>& level, double time) {
        // The decay follows the number of frames, so the speed of the fall doesn't depend on the
        // block size. For 480 frames at 48000 Hz, the quick peak keeps exp(-0.1), about 90%.
        const auto decay = static_cast<float>(std::exp(-frames / (time * GetSampleRate())));
        level = std::max(peak, level * decay);
    };
    updatePeak(meters_.outputPeak, 0.1);
    updatePeak(meters_.heldOutputPeak, 2.5);
    meters_.curveGain = static_cast<float>(compressor_.GetCurveGain());
    // Linked channels share one level, so only the first entry is refreshed. The count is stored
    // after the levels, so a reader that sees a larger count also finds the added levels.
    const int levelCount = GetParameter(kLinkChannels).IsOn() ? 1 : GetChannelCount();
    for (int channel = 0; channel < levelCount; ++channel)
        meters_.levels[channel] = static_cast<float>(compressor_.GetLevel(channel));
    meters_.levelCount = levelCount;
    RequestRepaint();
}

VoCompressor::Settings VoCompressorAudioEffectPlugin::CreateCompressorSettings() const {
    const double rate = GetSampleRate();
    VoCompressor::Settings settings;
    settings.levelGain = GetParameter(kGain).GetLinearGain();
    settings.gain = settings.levelGain * GetParameter(kOutputGain).GetLinearGain();
    if (UsesDrawnCurve()) {
        settings.curve = VoDrawnShape{VoEnvelopeComputer(GetCurve())};
    } else {
        const TransferCurve transfer = GetTransferCurve();
        settings.curve = transfer.curve;
        settings.gain *= transfer.makeupGain;
        // At a ratio of 1, the line above the threshold continues the one below it, so the curve
        // and the makeup gain are both 1. A drawn curve doesn't set this flag, because it can
        // change the sound at any ratio.
        settings.isGainOnly = GetParameter(kRatio).GetClampedReal() == 1.0;
    }
    settings.smoothing = {GetDecayPerFrame(GetParameter(kRMSLength).GetClampedReal(), rate),
                          GetDecayPerFrame(GetParameter(kAttack).GetClampedReal(), rate),
                          GetDecayPerFrame(GetParameter(kRelease).GetClampedReal(), rate)};
    if (sideChain_.isEnabled) {
        if (sideChain_.maxFrequency < SideChain::kMaxFrequency)
            settings.sideChainFilters[0] =
                DesignFilter(VoFilterType::kLowPass, sideChain_.maxFrequency, rate);
        if (sideChain_.minFrequency > SideChain::kMinFrequency)
            settings.sideChainFilters[1] =
                DesignFilter(VoFilterType::kHighPass, sideChain_.minFrequency, rate);
        // With both filters off, the compressed sound is output even if the side chain is set to
        // be audible.
        settings.outputsSideChain = sideChain_.isAudible && (settings.sideChainFilters[0].has_value() ||
                                                             settings.sideChainFilters[1].has_value());
    }
    return settings;
}

VO_PLUGIN_ENTRY(Compressor, AudioEffect)

#include "plugins/effects/compressor/compressor_plugin.h"

#include "audio/dsp/vector_ops.h"
#include "plugins/common/entry.h"
#include "plugins/common/old_gain.h"
#include "plugins/common/shared_parameters.h"

namespace {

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

VoString RMSLengthText(VoParameterDescriptor& parameter, const VoString& input) {
    const VoString peak = "Peak";
    if (input.IsEmpty() && parameter.GetReal() <= 0.00001)
        return peak;
    return VoParameterTextTimeMS(parameter, VoSameName(input, peak) ? VoString("0") : input);
}

/// In the order of `VoKnee`.
constexpr const char* kKnees[] = {"Hard", "Linear", "Soft"};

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
                    "exceeding threshold. Smaller value causes the power to increase faster.",
                    "", 2),
    VoRealParameter("release", "Release", {0.0, 1.0, 0.05}, VoParameterTextTimeMS,
                    "<name>Release</name> defines time required for compressor to adapt to input signal "
                    "power falling below threshold. Smaller value causes the power to decrease faster.",
                    "", 2),
    VoRealParameter("rmslength", "RMS length", {0.0, 0.1, 0.001}, RMSLengthText,
                    "<name>RMS length</name> defines time to reach approximately 36% of original volume "
                    "intensity when receiving silence. Therefore increasing this value provides slower "
                    "response. Conversely, setting this value to minimal value makes it a peak compressor.",
                    "", 1),
    VoRealParameter("threshold", "Threshold", {0.01, 1.0, 0.5}, VoParameterTextSquaredGain,
                    "<name>Threshold</name> determines minimal signal power, when the effect starts to "
                    "apply."),
    VoRealParameter("ratio", "Ratio", {1.0, 20.0, 1.8}, nullptr,
                    "<name>Ratio</name> defines compression ratio of input signal above threshold.",
                    "{0.2} : 1", 1),
    VoChoiceParameter("kneemode", "Knee mode", kKnees, 0,
                      "<name>Knee type</name> defines the type of knee separating compressed part from the "
                      "uncompressed one."),
    VoRealParameter("kneesize", "Knee size", {0.0, 1.0, 0.25}, VoParameterTextPercent,
                    "<name>Knee size</name> defines size of the knee if not hard."),
    VoSwitchParameter("linkchannels", "Link channels", true,
                      "<name>Link channels</name> defines if the power is defined by all channels together "
                      "instead of compression based on separate channel signal powers."),
    VoSwitchParameter("maximize", "Maximize signal strength to 0dB", true,
                      "<name>Maximize</name> defines if the resulting signal power should be maximized to "
                      "approach 0dB if possible."),
    VoSwitchParameter("customshape", "Enable custom compressor shape", false,
                      "<name>Custom shape</name> is useful to specify your own compression shape."),
};
static_assert(std::size(kParameters) == kParameterCount);

/// The value that settings hold, within the parameter's range.
double ReadReal(const VoXMLItem& settings, Parameter parameter) {
    const VoParameterSpec& spec = kParameters[parameter];
    const auto& range = spec.values.real;
    return std::clamp(settings.GetNumber("parameter" + VoString::FromLiteral(spec.identifier), range.initial),
                      range.minimum, range.maximum);
}

/// In older settings, a ratio divided amplitudes above the threshold. Answers the one that makes the same of
/// full scale today.
double ConvertOldRatio(double threshold, double ratio) {
    const double fullScale = threshold + (1.0 - threshold) / ratio;
    return 1.0 / (1.0 - std::log(fullScale) / std::log(threshold));
}

/// What one frame leaves of a value that falls to 37 % in that time, in seconds.
double KeepFor(double time, double sampleRate) {
    return time > 0.0 ? std::exp(-1.0 / (time * sampleRate)) : 0.0;
}

VoBiquadFilter DesignFilter(VoFilterType type, double frequency, double sampleRate) {
    VoBiquadFilter filter;
    filter.Design(type, 0.0,
                  std::clamp(frequency, VoCompressorAudioEffectPlugin::SideChain::kLowest,
                             VoCompressorAudioEffectPlugin::SideChain::kHighest),
                  sampleRate, 1.0);
    return filter;
}

} // namespace

VoCompressorAudioEffectPlugin::VoCompressorAudioEffectPlugin()
    : VoCurvePlugin(kParameters, {{}, {0.0, 0.5, 1.0}}) {}

void VoCompressorAudioEffectPlugin::UpdateParameters() {
    const bool isShown = [this] {
        const VoScopedLock lock(GetLock());
        return IsPanelOpen();
    }();
    if (isShown)
        DrawCorners();
    std::shared_ptr<const VoCompressor::Settings> settings = settings_.Make(MakeSettings());
    const VoScopedLock lock(GetLock());
    compressor_.SetSettings(std::move(settings));
}

void VoCompressorAudioEffectPlugin::SaveSettings(VoXMLItem& settings) const {
    VoCurvePlugin::SaveSettings(settings);
    settings.SetInteger("halfgain", 0);
    settings.SetInteger("amplituderatio", 0);
    settings.SetInteger("SideChainEnable", sideChain_.isEnabled);
    settings.SetNumber("SideChainMinFrequency", sideChain_.minimum);
    settings.SetNumber("SideChainMaxFrequency", sideChain_.maximum);
    settings.SetInteger("SideChainPlay", sideChain_.isPlayed);
}

void VoCompressorAudioEffectPlugin::LoadSettings(const VoXMLItem& settings) {
    SideChain sideChain{.isEnabled = settings.GetInteger("SideChainEnable", 0) != 0,
                        .isPlayed = settings.GetInteger("SideChainPlay", 0) != 0,
                        .minimum = settings.GetNumber("SideChainMinFrequency", SideChain::kLowest),
                        .maximum = settings.GetNumber("SideChainMaxFrequency", SideChain::kHighest)};
    VoXMLItem current(settings);
    VoDoubleOldGain(current);
    const double root = ReadReal(settings, kThreshold);
    if (settings.GetInteger("amplituderatio", 1) != 0 && root < 1.0)
        current.SetAttribute(
            "parameterratio",
            VoString::FromDouble(ConvertOldRatio(root * root, ReadReal(settings, kRatio)), 15));
    const VoExchangeScope exchange([&] { std::swap(sideChain_, sideChain); });
    VoCurvePlugin::LoadSettings(current);
}

bool VoCompressorAudioEffectPlugin::IsShapeDrawn() const {
    return GetParameter(kCustomShape).IsOn();
}

VoCompressorAudioEffectPlugin::Transfer VoCompressorAudioEffectPlugin::MakeTransfer() const {
    const double root = GetParameter(kThreshold).GetLimitedReal();
    const double ratio = GetParameter(kRatio).GetLimitedReal();
    const double fullScale = VoCompressFullScale(root * root, ratio);
    return {.curve = VoMakeCompressorCurve(root * root, ratio,
                                           static_cast<VoKnee>(GetParameter(kKneeMode).GetLimitedInteger()),
                                           GetParameter(kKneeSize).GetLimitedReal()),
            .makeup = GetParameter(kMaximize).IsOn() ? 1.0 / fullScale : 1.0,
            .threshold = root * root,
            .fullScale = fullScale};
}

void VoCompressorAudioEffectPlugin::DrawCorners() {
    if (IsShapeDrawn())
        return;
    const Transfer transfer = MakeTransfer();
    VoEnvelopeData corners;
    corners.AddEndPoints(0.0, std::sqrt(transfer.fullScale * transfer.makeup));
    corners.points.front().flags |= kVoPointFixedY;
    corners.points.insert(corners.points.begin() + 1, {.x = std::sqrt(transfer.threshold),
                                                       .y = std::sqrt(transfer.threshold * transfer.makeup)});
    corners.Normalize(); // a threshold of 0 dB is at the end
    SetCurve(corners);
}

void VoCompressorAudioEffectPlugin::Process(const VoChannels& input, VoChannels output) {
    compressor_.Process(input, output, GetParameter(kLinkChannels).IsOn());
    if (IsPanelOpen())
        ShowSound(VoVectorMaximum(output[0], output.GetLength()), output.GetLength());
}

void VoCompressorAudioEffectPlugin::Skip(int frames) {
    compressor_.Skip(frames, GetSampleRate());
    if (IsPanelOpen())
        ShowSound(0.0f, frames);
}

void VoCompressorAudioEffectPlugin::ShowSound(float peak, int frames) {
    const auto follow = [&](std::atomic<float>& level, double time) {
        const auto kept = static_cast<float>(std::exp(-frames / (time * GetSampleRate())));
        level = std::max(peak, level * kept);
    };
    follow(meters_.output, 0.1);
    follow(meters_.peak, 2.5);
    meters_.reduction = static_cast<float>(compressor_.GetReduction());
    const int lines = GetParameter(kLinkChannels).IsOn() ? 1 : GetChannelCount();
    for (int channel = 0; channel < lines; ++channel)
        meters_.levels[channel] = static_cast<float>(compressor_.GetLevel(channel));
    meters_.levelCount = lines;
    RequestRepaint();
}

VoCompressor::Settings VoCompressorAudioEffectPlugin::MakeSettings() const {
    const double rate = GetSampleRate();
    VoCompressor::Settings settings;
    settings.inputGain = GetParameter(kGain).GetGain();
    settings.gain = settings.inputGain * GetParameter(kOutputGain).GetGain();
    if (IsShapeDrawn()) {
        settings.curve = VoDrawnShape{VoEnvelopeComputer(GetCurve())};
    } else {
        const Transfer transfer = MakeTransfer();
        settings.curve = transfer.curve;
        settings.gain *= transfer.makeup;
        settings.isGainOnly = GetParameter(kRatio).GetLimitedReal() == 1.0;
    }
    settings.response = {KeepFor(GetParameter(kRMSLength).GetLimitedReal(), rate),
                         KeepFor(GetParameter(kAttack).GetLimitedReal(), rate),
                         KeepFor(GetParameter(kRelease).GetLimitedReal(), rate)};
    if (sideChain_.isEnabled) {
        if (sideChain_.maximum < SideChain::kHighest)
            settings.sideChain[0] = DesignFilter(VoFilterType::kLowPass, sideChain_.maximum, rate);
        if (sideChain_.minimum > SideChain::kLowest)
            settings.sideChain[1] = DesignFilter(VoFilterType::kHighPass, sideChain_.minimum, rate);
        settings.isSideChainHeard =
            sideChain_.isPlayed && (settings.sideChain[0].has_value() || settings.sideChain[1].has_value());
    }
    return settings;
}

VO_PLUGIN_ENTRY(Compressor, AudioEffect)

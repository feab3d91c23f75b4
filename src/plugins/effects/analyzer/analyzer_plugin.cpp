#include "plugins/effects/analyzer/analyzer_plugin.h"

#include "audio/dsp/vector_ops.h"
#include "audio/plugin/parameter_text.h"
#include "core/clipboard/clipboard.h"
#include "core/memory/exchange_scope.h"
#include "core/rounding.h"
#include "data/values/typed_number.h"
#include "data/xml/item.h"
#include "plugins/common/entry.h"
#include "plugins/effects/analyzer/spectrum_view.h"

#include <bit>
#include <optional>

namespace {

enum Parameter {
    kMode,
    kAverage,
    kSmooth,
    kSlope,
    kFFTSize,
    kOverlap,
    kWindow,
    kChannelMode,
    kGain,
    kPsychoAcousticSimulation,
    kParameterCount
};

/// The value is the size's logarithm to the base 2.
VoString VoParameterTextFFTSize(VoParameterDescriptor& parameter, const VoString& input) {
    if (input.IsEmpty())
        return VoString::FromInt64(1 << parameter.GetLimitedInteger());
    if (const std::int64_t size = VoReadTyped<std::int64_t>(input, "{0} samples").value_or(0); size > 0) {
        const auto logarithm = static_cast<int>(std::bit_width(static_cast<std::uint64_t>(size))) - 1;
        const auto& range = parameter.values.integer;
        parameter.SetInteger(std::clamp(logarithm, range.minimum, range.maximum));
    }
    return {};
}

constexpr const char* kModes[] = {"Spectrum meter (64 bands)", "FFT", "1/3 octave"};
constexpr int kThirdOctaves = 2;
/// Points of the display that share a bar, in each mode.
constexpr int kBarWidths[] = {16, 1, 34};

constexpr const char* kChannelModes[] = {"Left", "Right", "Stereo"};

const VoParameterSpec kParameters[] = {
    VoChoiceParameter("mode", "Mode", kModes, 0, "<name>Mode</name> defines analyzer view type."),
    VoRealParameter("average", "Average length", {0.0, 5.0, 0.1}, VoParameterTextTimeMS,
                    "<name>Averaging</name> makes the analyzer show mean values over specified period of "
                    "time, which makes the values \"jump\" less and display more user-friendly value, which "
                    "is however not so accurate in time-domain."),
    VoRealParameter("smooth", "Smooth", {0.0, 0.2, 0.0}, VoParameterTextPercent,
                    "<name>Smooth</name> makes the analyzer smooth out the curve, so it contains less "
                    "buming. It may be easier to understand the frequency distribution afterwards. Note that "
                    "this takes some significant CPU cost too."),
    VoRealParameter("slope", "Slope", {0.0, 6.0, 0.0}, nullptr,
                    "<name>Slope</name> makes the analyzer increase magnitude of higher frequencies, since "
                    "they are typically lower in energy. 3dB per octave is a typical value, which makes pink "
                    "noise horizontal as pink noise contains equal energy in each octave. Therefore if you "
                    "set slope to 3dB, the response would be same for the FFT and 1/3 octave graphs.",
                    "{0.2} dB"),
    VoIntegerParameter("fftsize", "FFT size", {10, 14, 12}, VoParameterTextFFTSize,
                       "<name>FFT size</name> size of the FFT processing block. Higher the value to get "
                       "better resolution and higher CPU impact."),
    VoRealParameter("overlap", "Overlap size", {0.0, 0.8, 0.5}, VoParameterTextPercent,
                    "<name>Overlapping</name> makes the analyzer perform multiple FFT processing on the same "
                    "data which results in better precision at cost of higher CPU impact."),
    VoChoiceParameter("window", "Window type", VoNamesOf(VoSignalWindowType{}),
                      static_cast<int>(VoSignalWindowType::kHann),
                      "<name>Window type</name> defines type of the window used to preprocess source "
                      "samples. This has several consequences in the frequency response, but if you do not "
                      "have specific requirements you can just leave this default."),
    VoChoiceParameter("channelmode", "Channel mode", kChannelModes, 2,
                      "<name>Channel mode</name> defines which channels should be analyzed."),
    VoRealParameter("gain", "Gain", {-24.0, 24.0, 0.0}, nullptr,
                    "<name>Gain</name> defines input gain applied on the analyzed signal.", "{0.2} dB"),
    VoSwitchParameter("psychoacousticsimulation", "Psycho-acoustic simulation", false,
                      "<name>Psycho-acoustic simulation</name> makes the source signal processed through a "
                      "filter that emulates human perceivation of sound. Theory says, that if the result is "
                      "a horizontal line in 0dB slope, then the frequencies are equally balanced."),
};
static_assert(std::size(kParameters) == kParameterCount);

/// Names both the copied document's root and its format on the clipboard.
constexpr VoString kSpectrum = "VoAnalyzerSpectrum";

} // namespace

VoAnalyzerAudioEffectPlugin::VoAnalyzerAudioEffectPlugin() : VoAudioEffectPlugin(kParameters) {
    SetThirdStatus();
}

void VoAnalyzerAudioEffectPlugin::SetWatched(bool isWatched) {
    const EditScope edit(*this);
    if (isWatched)
        SetUpAnalysis(!switches_.isFrozen);
    isWatched_ = isWatched;
}

int VoAnalyzerAudioEffectPlugin::GetBarWidth() const {
    return kBarWidths[GetParameter(kMode).GetLimitedInteger()];
}

VoDisplaySpectrum VoAnalyzerAudioEffectPlugin::GetGraph(VoAnalyzerGraph graph) const {
    VoDisplaySpectrum spectrum, peaks;
    {
        const VoScopedLock lock(GetLock());
        peaks = analyzer_.GetPeaks();
        spectrum = graph == VoAnalyzerGraph::kCurrent ? analyzer_.GetAverage()
                   : graph == VoAnalyzerGraph::kPeaks ? peaks
                                                      : comparison_;
    }
    const int mode = GetParameter(kMode).GetLimitedInteger();
    const double smoothing = GetParameter(kSmooth).GetLimitedReal();
    const double slope = mode == kThirdOctaves ? 3.0 : GetParameter(kSlope).GetLimitedReal();
    spectrum = VoShapeSpectrum(spectrum, smoothing, slope);
    VoGroupIntoBars(spectrum, kBarWidths[mode]);

    double gain = 1.0;
    if (switches_.isNormalized) {
        // The highest peak gives a scale that rests. To be compared, every spectrum fills the graph by itself: equal ones
        // look equal, whatever was louder before.
        VoDisplaySpectrum highest = spectrum;
        if (graph != VoAnalyzerGraph::kComparison && !switches_.showsComparison) {
            highest = VoShapeSpectrum(peaks, smoothing, slope);
            VoGroupIntoBars(highest, kBarWidths[mode]);
        }
        const double maximum = VoVectorMaximum(highest.data(), static_cast<int>(highest.size()));
        if (maximum > 1e-5)
            gain = 1.0 / maximum;
    }
    VoScaleToHeights(spectrum, gain);
    return spectrum;
}

void VoAnalyzerAudioEffectPlugin::ClearPeaks() {
    const VoScopedLock lock(GetLock());
    analyzer_.ClearPeaks();
}

void VoAnalyzerAudioEffectPlugin::CopyComparison() const {
    VoDisplaySpectrum average;
    {
        const VoScopedLock lock(GetLock());
        average = analyzer_.GetAverage();
    }
    VoXMLItem item(kSpectrum);
    VoSaveSpectrum(average, item);
    item.WriteToClipboard(VoRegisterClipboardFormat(kSpectrum));
}

void VoAnalyzerAudioEffectPlugin::PasteComparison() {
    VoXMLItem item;
    item.ReadFromClipboard(VoRegisterClipboardFormat(kSpectrum));
    const VoDisplaySpectrum spectrum = VoLoadSpectrum(item);
    const EditScope edit(*this);
    SetComparison(spectrum);
    switches_.showsComparison = true;
    NotifyHost(kVoSettingsChanged);
}

void VoAnalyzerAudioEffectPlugin::SetComparison(const VoDisplaySpectrum& spectrum) {
    const EditScope edit(*this);
    const VoScopedLock lock(GetLock());
    comparison_ = spectrum;
}

void VoAnalyzerAudioEffectPlugin::Notify(std::int32_t code) {
    UpdateAnalysis(code == 1 || code == 4 || code == 5);
}

void VoAnalyzerAudioEffectPlugin::SetUpAnalysis(bool isFresh) {
    const int size = 1 << GetParameter(kFFTSize).GetLimitedInteger();
    VoSignalWindow window(size, static_cast<VoSignalWindowType>(GetParameter(kWindow).GetLimitedInteger()));
    VoSpectrumAnalyzer::Settings settings(size, GetParameter(kOverlap).GetLimitedReal(),
                                          GetParameter(kAverage).GetLimitedReal(), GetSampleRate());
    if (GetParameter(kPsychoAcousticSimulation).IsOn())
        settings.ear = VoDesignEar(GetSampleRate());
    const VoScopedLock lock(GetLock());
    analyzer_.SetUp(settings, window);
    if (isFresh)
        analyzer_.ClearAverage();
}

void VoAnalyzerAudioEffectPlugin::SaveSettings(VoXMLItem& settings) const {
    VoPlugin::SaveSettings(settings);
    settings.SetInteger("Normalize", switches_.isNormalized);
    settings.SetInteger("ShowPeaks", switches_.showsPeaks);
    settings.SetInteger("ShowComparison", switches_.showsComparison);
    settings.RemoveSubItems("Comparison");
    if (switches_.showsComparison)
        VoSaveSpectrum(comparison_, settings.AppendSubItem("Comparison"));
}

void VoAnalyzerAudioEffectPlugin::LoadSettings(const VoXMLItem& settings) {
    const bool isNormalized = settings.GetInteger("Normalize", 0) != 0;
    const bool showsPeaks = settings.GetInteger("ShowPeaks", 1) != 0;
    const bool showsComparison = settings.GetInteger("ShowComparison", 0) != 0;
    std::optional<VoDisplaySpectrum> comparison;
    if (showsComparison)
        comparison = VoLoadSpectrum(settings.CopySubItem("Comparison"));
    VoVector<double> values = ReadParameters(settings);
    const VoExchangeScope parameters([&] { ExchangeParameters(values); });
    UpdateAnalysis(true);
    switches_.isNormalized = isNormalized;
    switches_.showsPeaks = showsPeaks;
    switches_.showsComparison = showsComparison;
    if (comparison)
        SetComparison(*comparison);
}

void VoAnalyzerAudioEffectPlugin::Process(const VoChannels& input, VoChannels output) {
    if (IsAnalysing()) {
        analyzer_.Feed(input, static_cast<VoAnalyzedChannels>(GetParameter(kChannelMode).GetLimitedInteger()),
                       static_cast<float>(GetParameter(kGain).GetGain()));
        RequestRepaint();
    }
    input.CopyTo(0, input.GetLength(), output, 0);
}

void VoAnalyzerAudioEffectPlugin::Skip(int frames) {
    // What was heard earlier is gone from every mean by then.
    constexpr double kMostSeconds = 30;
    if (IsAnalysing()) {
        analyzer_.FeedSilence(std::min(frames, VoTruncate<int>(kMostSeconds * GetSampleRate())));
        RequestRepaint();
    }
}

VO_PLUGIN_ENTRY(Analyzer, AudioEffect)

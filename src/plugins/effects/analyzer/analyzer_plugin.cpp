/*
 * Feeds the incoming sound to a spectrum analyzer and turns its spectra into graph heights for the
 * panel. `Process` and `Skip` feed it only while the analysis is on and the display is not frozen.
 * Most parameters reach the analyzer through `ConfigureAnalyzer`, but `Process` reads the gain and
 * the channel mode on each call, and `GetGraphHeights` reads the mode, smoothing and slope. The
 * functions for the panel hold the plug-in lock just long enough to copy or change a spectrum, and
 * do their calculations outside it.
 */
#include "plugins/effects/analyzer/analyzer_plugin.h"

#include "audio/dsp/vector_ops.h"
#include "audio/plugin/parameter_text.h"
#include "core/clipboard/clipboard.h"
#include "core/memory/swap_with_rollback.h"
#include "core/rounding.h"
#include "data/values/typed_number.h"
#include "data/xml/item.h"
#include "plugins/common/plugin_entry.h"
#include "plugins/effects/analyzer/spectrum_view.h"

#include <bit>
#include <optional>

namespace {

// Indices into `kParameters`, so both must have the same order. The assertion below the table
// compares only the number of entries and would not notice two that are swapped.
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

/// Formats or parses the FFT size. The value of the parameter is the base-2 logarithm of the size.
VoString VoParameterTextFFTSize(VoParameterDescriptor& parameter, const VoString& input) {
    // Empty input asks for the text of the current value: 12 gives "4096".
    if (input.IsEmpty())
        return VoString::FromInt64(1 << parameter.GetClampedInteger());
    // Text that is no number, zero or a negative number leaves the parameter as it was.
    if (const std::int64_t size = VoParseTypedNumber<std::int64_t>(input, "{0} samples").value_or(0);
        size > 0) {
        // Rounds down to a power of two: 3000 has a bit width of 12, which gives 11 and thus 2048
        // samples. The clamp then keeps the result within the range of the parameter, so 100000
        // gives 16 at first and ends as 14, or 16384 samples.
        const auto logarithm = static_cast<int>(std::bit_width(static_cast<std::uint64_t>(size))) - 1;
        const auto& range = parameter.values.integer;
        parameter.SetInteger(std::clamp(logarithm, range.minimum, range.maximum));
    }
    return {};
}

// The position of a name is the value of the mode parameter, which also selects the entry of
// `kPointsPerBar`. `kThirdOctaveMode` must follow if the order changes.
constexpr const char* kModeNames[] = {"Spectrum meter (64 bands)", "FFT", "1/3 octave"};
constexpr int kThirdOctaveMode = 2;
/// The number of points of a `VoDisplaySpectrum` in one bar, for each mode. 34 points are about 1/3 octave.
constexpr int kPointsPerBar[] = {16, 1, 34};

// `Process` casts the position to `VoAnalyzerChannelMode`, so the order must match that
// enumeration.
constexpr const char* kChannelModeNames[] = {"Left", "Right", "Stereo"};

const VoParameterSpec kParameters[] = {
    VoChoiceParameter("mode", "Mode", kModeNames, 0, "<name>Mode</name> defines analyzer view type."),
    VoRealParameter(
        "average", "Average length", {0.0, 5.0, 0.1}, VoParameterTextTimeMS,
        "<name>Averaging</name> makes the analyzer show mean values over specified period of time. The "
        "values \"jump\" less and are easier to read, but they show short changes less accurately."),
    VoRealParameter("smooth", "Smooth", {0.0, 0.2, 0.0}, VoParameterTextPercent,
                    "<name>Smooth</name> makes the analyzer smooth out the curve, so it contains fewer "
                    "bumps. It may be easier to understand the frequency distribution afterwards. Note that "
                    "this also takes some CPU time."),
    VoRealParameter("slope", "Slope", {0.0, 6.0, 0.0}, nullptr,
                    "<name>Slope</name> makes the analyzer increase magnitude of higher frequencies, since "
                    "they are typically lower in energy. 3dB per octave is a typical value, which makes pink "
                    "noise horizontal as pink noise contains equal energy in each octave. Therefore if you "
                    "set slope to 3dB, the response will be the same for the FFT and 1/3 octave graphs.",
                    "{0.2} dB"),
    VoIntegerParameter("fftsize", "FFT size", {10, 14, 12}, VoParameterTextFFTSize,
                       "<name>FFT size</name> defines size of the FFT processing block. Higher values "
                       "provide better resolution, but also higher CPU load."),
    VoRealParameter("overlap", "Overlap size", {0.0, 0.8, 0.5}, VoParameterTextPercent,
                    "<name>Overlapping</name> makes the FFT processing blocks overlap, so that the same data "
                    "is processed several times. This provides better precision, but also higher CPU load."),
    VoChoiceParameter("window", "Window type", VoGetNameTable(VoSignalWindowType{}),
                      static_cast<int>(VoSignalWindowType::kHann),
                      "<name>Window type</name> defines type of the window used to preprocess source "
                      "samples. This has several consequences in the frequency response, but if you do not "
                      "have specific requirements you can just leave this default."),
    VoChoiceParameter("channelmode", "Channel mode", kChannelModeNames, 2,
                      "<name>Channel mode</name> defines which channels should be analyzed."),
    VoRealParameter("gain", "Gain", {-24.0, 24.0, 0.0}, nullptr,
                    "<name>Gain</name> defines input gain applied on the analyzed signal.", "{0.2} dB"),
    VoSwitchParameter("psychoacousticsimulation", "Psycho-acoustic simulation", false,
                      "<name>Psycho-acoustic simulation</name> processes the source signal through a filter "
                      "that emulates human perception of sound. Theory says that if the result is a "
                      "horizontal line at 0dB slope, then the frequencies are equally balanced."),
};
static_assert(std::size(kParameters) == kParameterCount);

/// The name of the clipboard format for spectra. The root element of a copied spectrum has the same name.
constexpr VoString kClipboardFormatName = "VoAnalyzerSpectrum";

} // namespace

VoAnalyzerAudioEffectPlugin::VoAnalyzerAudioEffectPlugin() : VoAudioEffectPlugin(kParameters) {
    SetThirdStatusByte();
}

void VoAnalyzerAudioEffectPlugin::SetAnalysisEnabled(bool isEnabled) {
    const EditScope edit(*this);
    // Configures before the flag is set. In the opposite order, `Process` could feed the analyzer
    // while it still has outdated settings, because changes made during the pause were not
    // applied.
    if (isEnabled)
        ConfigureAnalyzer(!displayOptions_.isFrozen);
    isAnalysisEnabled_ = isEnabled;
}

int VoAnalyzerAudioEffectPlugin::GetPointsPerBar() const {
    return kPointsPerBar[GetParameter(kMode).GetClampedInteger()];
}

// Works on copies in a fixed sequence: smoothing and slope, averaging within bars, gain, then
// conversion to heights. The reference for normalization must go through the same first two steps,
// or its maximum would not match what is drawn.
VoDisplaySpectrum VoAnalyzerAudioEffectPlugin::GetGraphHeights(VoAnalyzerGraph graph) const {
    VoDisplaySpectrum spectrum, peaks;
    {
        // Both copies are made under one lock, so the peaks and the average belong to the same
        // moment.
        const VoScopedLock lock(GetPluginLock());
        peaks = analyzer_.GetPeaks();
        spectrum = graph == VoAnalyzerGraph::kCurrent ? analyzer_.GetAverage()
                   : graph == VoAnalyzerGraph::kPeaks ? peaks
                                                      : comparison_;
    }
    const int mode = GetParameter(kMode).GetClampedInteger();
    const double smoothing = GetParameter(kSmooth).GetClampedReal();
    // Bars of equal width in octaves use a fixed slope, and the slope parameter has no effect on
    // them.
    const double slope = mode == kThirdOctaveMode ? 3.0 : GetParameter(kSlope).GetClampedReal();
    spectrum = VoSmoothAndTiltSpectrum(spectrum, smoothing, slope);
    VoAverageWithinBars(spectrum, kPointsPerBar[mode]);

    double gain = 1.0;
    if (displayOptions_.isNormalized) {
        // Normalize all graphs to the highest peak, so that the scale doesn't change all the time. During a
        // comparison, normalize each graph to its own maximum instead, so that spectra look the same if they
        // only differ in volume.
        VoDisplaySpectrum reference = spectrum;
        if (graph != VoAnalyzerGraph::kComparison && !displayOptions_.showsComparison) {
            reference = VoSmoothAndTiltSpectrum(peaks, smoothing, slope);
            VoAverageWithinBars(reference, kPointsPerBar[mode]);
        }
        const double maximum = VoVectorMaximum(reference.data(), static_cast<int>(reference.size()));
        // A maximum of 0.25 gives a gain of 4, which lifts the highest point to 1, the top of the
        // graph. Near silence the gain stays 1, which avoids a division by zero and an extreme
        // magnification of noise.
        if (maximum > 1e-5)
            gain = 1.0 / maximum;
    }
    VoConvertToGraphHeights(spectrum, gain);
    return spectrum;
}

void VoAnalyzerAudioEffectPlugin::ClearPeaks() {
    const VoScopedLock lock(GetPluginLock());
    analyzer_.ClearPeaks();
}

// Writes the average as the analyzer holds it, before smoothing, slope and normalization. The
// analyzer that shows it applies its own display settings.
void VoAnalyzerAudioEffectPlugin::CopyComparison() const {
    VoDisplaySpectrum average;
    {
        const VoScopedLock lock(GetPluginLock());
        average = analyzer_.GetAverage();
    }
    VoXMLItem item(kClipboardFormatName);
    VoSaveSpectrum(average, item);
    item.WriteToClipboard(VoRegisterClipboardFormat(kClipboardFormatName));
}

void VoAnalyzerAudioEffectPlugin::PasteComparison() {
    VoXMLItem item;
    item.ReadFromClipboard(VoRegisterClipboardFormat(kClipboardFormatName));
    // Throws if the text is too short. It therefore stands before the first change, so that a
    // failed paste leaves the old comparison and its button alone.
    const VoDisplaySpectrum spectrum = VoLoadSpectrum(item);
    const EditScope edit(*this);
    SetComparisonSpectrum(spectrum);
    displayOptions_.showsComparison = true;
    NotifyHost(kVoSettingsChanged);
}

// Opens its own edit scope although `PasteComparison` already holds one, so `EditScope` must allow
// nesting. The edit scope comes first and the plug-in lock second; keep this order wherever both
// are needed.
void VoAnalyzerAudioEffectPlugin::SetComparisonSpectrum(const VoDisplaySpectrum& spectrum) {
    const EditScope edit(*this);
    const VoScopedLock lock(GetPluginLock());
    comparison_ = spectrum;
}

void VoAnalyzerAudioEffectPlugin::Notify(std::int32_t code) {
    // Every notification reconfigures the analyzer. Hosts expect that these three codes also clear the
    // average.
    ConfigureAnalyzerIfEnabled(code == 1 || code == 4 || code == 5);
}

// Applies the current parameters. Without `clearsAverage`, the average is rebuilt from the stored
// spectra, which works even after a change of the FFT size because they are stored as display
// points and not as bins.
void VoAnalyzerAudioEffectPlugin::ConfigureAnalyzer(bool clearsAverage) {
    const int size = 1 << GetParameter(kFFTSize).GetClampedInteger();
    VoSignalWindow window(size, static_cast<VoSignalWindowType>(GetParameter(kWindow).GetClampedInteger()));
    VoSpectrumAnalyzer::Settings settings(size, GetParameter(kOverlap).GetClampedReal(),
                                          GetParameter(kAverage).GetClampedReal(), GetSampleRate());
    if (GetParameter(kPsychoAcousticSimulation).IsOn())
        settings.psychoacousticFilters = VoDesignPsychoacousticFilters(GetSampleRate());
    // The window, the settings and the filters are computed before this point, so that the lock is
    // held only while the analyzer itself changes. `window` is declared earlier and is thus
    // destroyed after the lock is released.
    const VoScopedLock lock(GetPluginLock());
    analyzer_.Configure(settings, window);
    if (clearsAverage)
        analyzer_.ClearAverage();
}

void VoAnalyzerAudioEffectPlugin::SaveSettings(VoXMLItem& settings) const {
    VoPlugin::SaveSettings(settings);
    settings.SetInteger("Normalize", displayOptions_.isNormalized);
    settings.SetInteger("ShowPeaks", displayOptions_.showsPeaks);
    settings.SetInteger("ShowComparison", displayOptions_.showsComparison);
    // The item may still hold a comparison from an earlier saving. Without the removal, appending
    // would leave two of them, and a hidden comparison would stay in the settings.
    settings.RemoveSubItems("Comparison");
    if (displayOptions_.showsComparison)
        VoSaveSpectrum(comparison_, settings.AppendSubItem("Comparison"));
}

// Reads the display options, the comparison and the parameter values into local variables first,
// so that a damaged comparison throws before anything has changed. Missing entries get the same
// values that a new plug-in starts with.
void VoAnalyzerAudioEffectPlugin::LoadSettings(const VoXMLItem& settings) {
    const bool isNormalized = settings.GetInteger("Normalize", 0) != 0;
    const bool showsPeaks = settings.GetInteger("ShowPeaks", 1) != 0;
    const bool showsComparison = settings.GetInteger("ShowComparison", 0) != 0;
    // Stays empty if the settings show no comparison; `comparison_` then keeps its previous
    // content.
    std::optional<VoDisplaySpectrum> comparison;
    if (showsComparison)
        comparison = VoLoadSpectrum(settings.CopySubItem("Comparison"));
    VoVector<double> values = ReadParameterValues(settings);
    // The new values must be in place before the analyzer is configured, since `ConfigureAnalyzer`
    // reads them through `GetParameter`.
    const VoSwapWithRollback scopedSwap([&] { SwapParameterValues(values); });
    ConfigureAnalyzerIfEnabled(true);
    displayOptions_.isNormalized = isNormalized;
    displayOptions_.showsPeaks = showsPeaks;
    displayOptions_.showsComparison = showsComparison;
    if (comparison)
        SetComparisonSpectrum(*comparison);
}

// The gain and the channel mode affect only what is analyzed, never the output.
void VoAnalyzerAudioEffectPlugin::Process(const VoChannels& input, VoChannels output) {
    if (IsAnalyzing()) {
        analyzer_.Feed(input,
                       static_cast<VoAnalyzerChannelMode>(GetParameter(kChannelMode).GetClampedInteger()),
                       static_cast<float>(GetParameter(kGain).GetLinearGain()));
        RequestRepaint();
    }
    // Stands outside the condition, because the sound must pass through even while the analysis is
    // off or frozen.
    input.CopyTo(0, input.GetLength(), output, 0);
}

void VoAnalyzerAudioEffectPlugin::Skip(int frames) {
    // Analyze at most 30 seconds of silence, to limit the processing time. The average covers at most 5
    // seconds, so it is silent by then.
    constexpr double kMaxSeconds = 30;
    if (IsAnalyzing()) {
        // At 48000 Hz the limit is 1440000 frames; a shorter pause is fed in full.
        analyzer_.FeedSilence(std::min(frames, VoTruncate<int>(kMaxSeconds * GetSampleRate())));
        RequestRepaint();
    }
}

VO_PLUGIN_ENTRY(Analyzer, AudioEffect)

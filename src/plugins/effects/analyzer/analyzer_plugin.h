#pragma once

#include "audio/plugin/effect_plugin.h"
#include "plugins/effects/analyzer/spectrum_analyzer.h"

#include <atomic>

enum class VoAnalyzerGraph {
    kCurrent,
    kPeaks,
    kComparison ///< a spectrum that the user has pasted
};

/// A spectrum analyzer. The sound passes through it unchanged.
///
/// The functions from `SetAnalysisEnabled` to `PasteComparison` are for the panel. Call them on the
/// user-interface thread.
class VoAnalyzerAudioEffectPlugin final : public VoAudioEffectPlugin {
public:
    /// The states of the panel's toggle buttons.
    struct DisplayOptions {
        std::atomic<bool> isFrozen = false; ///< not saved
        std::atomic<bool> isNormalized = false;
        std::atomic<bool> showsPeaks = true;
        std::atomic<bool> showsComparison = false;
    };

    VoAnalyzerAudioEffectPlugin();

    /// Starts or stops the analysis, which only runs while the panel is open. Starting clears the average
    /// spectrum, unless the display is frozen. Stopping keeps all spectra.
    void SetAnalysisEnabled(bool isEnabled);
    DisplayOptions& GetDisplayOptions() { return displayOptions_; }
    /// Returns the number of display points in one bar. If this number is 1, the panel draws a line instead
    /// of bars.
    int GetPointsPerBar() const;
    /// Returns the height of each point in the graph: 0 for -60 dB and below, 1 for 0 dB.
    VoDisplaySpectrum GetGraphHeights(VoAnalyzerGraph graph) const;
    void ClearPeaks();
    /// Copies the current spectrum to the clipboard, so that any analyzer can show it for comparison.
    void CopyComparison() const;
    /// Shows the spectrum from the clipboard for comparison. If the clipboard contains no spectrum, throws
    /// and changes nothing.
    void PasteComparison();

    void Notify(std::int32_t code) override;
    void SaveSettings(VoXMLItem& settings) const override;
    void LoadSettings(const VoXMLItem& settings) override;

protected:
    void SetFormat() override { ConfigureAnalyzerIfEnabled(true); }
    void Process(const VoChannels& input, VoChannels output) override;
    void Skip(int frames) override;

private:
    void ConfigureAnalyzer(bool clearsAverage);
    /// Applies changed parameters to the analyzer. Does nothing while the analysis is off, because
    /// `SetAnalysisEnabled` applies them later.
    void ConfigureAnalyzerIfEnabled(bool clearsAverage) {
        if (isAnalysisEnabled_)
            ConfigureAnalyzer(clearsAverage);
    }
    void SetComparisonSpectrum(const VoDisplaySpectrum& spectrum);
    bool IsAnalyzing() const { return isAnalysisEnabled_ && !displayOptions_.isFrozen; }

    DisplayOptions displayOptions_;
    std::atomic<bool> isAnalysisEnabled_ = false;
    VoSpectrumAnalyzer analyzer_;
    VoDisplaySpectrum comparison_ = {}; ///< changed only under the edit lock and the plug-in lock
};

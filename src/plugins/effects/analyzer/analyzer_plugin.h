#pragma once

#include "audio/plugin/effect_plugin.h"
#include "plugins/effects/analyzer/spectrum_analyzer.h"

#include <atomic>

enum class VoAnalyzerGraph {
    kCurrent,
    kPeaks,
    kComparison ///< a spectrum that the user has pasted
};

/// Shows the spectrum of the sound and leaves the sound as it is.
///
/// Its panel uses the operations below, on the user-interface thread.
class VoAnalyzerAudioEffectPlugin final : public VoAudioEffectPlugin {
public:
    /// What the buttons of the panel switch.
    struct Switches {
        std::atomic<bool> isFrozen = false; ///< not saved
        std::atomic<bool> isNormalized = false;
        std::atomic<bool> showsPeaks = true;
        std::atomic<bool> showsComparison = false;
    };

    VoAnalyzerAudioEffectPlugin();

    /// Sound is analysed only while somebody watches. The graphs stay as they are meanwhile; the current one
    /// starts afresh unless it is frozen.
    void SetWatched(bool isWatched);
    Switches& GetSwitches() { return switches_; }
    /// How many points of the graphs share a bar; with one each, they are lines.
    int GetBarWidth() const;
    /// The height of every point: 0 is -60 dB and less, 1 is 0 dB.
    VoDisplaySpectrum GetGraph(VoAnalyzerGraph graph) const;
    void ClearPeaks();
    /// Puts the current spectrum on the clipboard, for this or another analyser.
    void CopyComparison() const;
    /// Shows what is on the clipboard. Raises and changes nothing when that is no spectrum.
    void PasteComparison();

    void Notify(std::int32_t code) override;
    void SaveSettings(VoXMLItem& settings) const override;
    void LoadSettings(const VoXMLItem& settings) override;

protected:
    void SetFormat() override { UpdateAnalysis(true); }
    void Process(const VoChannels& input, VoChannels output) override;
    void Skip(int frames) override;

private:
    void SetUpAnalysis(bool isFresh);
    /// While nobody watches, that can wait.
    void UpdateAnalysis(bool isFresh) {
        if (isWatched_)
            SetUpAnalysis(isFresh);
    }
    void SetComparison(const VoDisplaySpectrum& spectrum);
    bool IsAnalysing() const { return isWatched_ && !switches_.isFrozen; }

    Switches switches_;
    std::atomic<bool> isWatched_ = false;
    VoSpectrumAnalyzer analyzer_;
    VoDisplaySpectrum comparison_ = {}; ///< changes under both locks
};

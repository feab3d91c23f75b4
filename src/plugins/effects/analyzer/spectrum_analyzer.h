#pragma once

#include "audio/dsp/biquad_filter.h"
#include "audio/dsp/channels.h"
#include "audio/dsp/fft_reader.h"
#include "plugins/effects/analyzer/display_spectrum.h"

#include <optional>

/// A chain of filters that weights frequencies like the human ear.
using VoPsychoacousticFilters = std::array<VoBiquadFilter, 5>;
VoPsychoacousticFilters VoDesignPsychoacousticFilters(double sampleRate);

/// The channels to analyze, in the order of the parameter's choices.
enum class VoAnalyzerChannelMode { kLeft, kRight, kStereo };

/// Divides a stream of sound into overlapping frames and computes the spectrum of each frame. Provides the
/// average of the latest spectra, and peaks that fall slowly.
class VoSpectrumAnalyzer : private VoAudioFFTReader {
public:
    struct Settings {
        /// `fftSize` is the length of a frame in samples, and `averageTime` is in seconds.
        Settings(int fftSize, double overlapFraction, double averageTime, double sampleRate);

        double overlap; ///< fraction of each frame that also belongs to the next frame
        std::size_t averagedSpectrumCount;
        /// The FFT bin at the frequency of each display point. Fractions are positions between two bins.
        std::array<float, kVoDisplayPointCount> binPositions;
        /// If set, these filters are applied to the sound before the analysis.
        std::optional<VoPsychoacousticFilters> psychoacousticFilters;
    };

    /// Applies settings, and swaps the current window function with `window`. The length of `window` must be
    /// the FFT size.
    void Configure(const Settings& settings, VoSignalWindow& window);

    /// Analyzes a block, multiplied by `gain`. Mono sound counts as two equal channels.
    void Feed(const VoChannels& sound, VoAnalyzerChannelMode channelMode, float gain);
    using VoAudioFFTReader::FeedSilence;

    /// Returns the average of the latest spectra. After `ClearAverage`, missing spectra count as silence
    /// until enough new ones have been computed.
    const VoDisplaySpectrum& GetAverage() const { return average_; }
    const VoDisplaySpectrum& GetPeaks() const { return peaks_; }
    void ClearAverage();
    void ClearPeaks() { peaks_ = {}; }

private:
    static constexpr std::size_t kMaxAveragedSpectra = 256;

    void OnSpectrum(int size, const float* spectrum) override;
    void RecomputeAverage();
    /// Adds a spectrum from the history to the average, multiplied by `factor`. `spectrumIndex` is 0 for the
    /// first spectrum after `ClearAverage`.
    void AddSpectrumToAverage(std::size_t spectrumIndex, float factor);

    Settings settings_{4096, 0.0, 0.0, 1.0};
    std::array<VoBiquadFilter::State, std::tuple_size_v<VoPsychoacousticFilters>> psychoacousticStates_;
    /// A ring buffer with the latest spectra. It has space for one more spectrum than the average can cover,
    /// because a new spectrum is stored before the oldest one is subtracted from the average.
    std::array<VoDisplaySpectrum, kMaxAveragedSpectra + 1> history_;
    std::size_t spectrumCount_ = 0; ///< number of spectra since `ClearAverage`
    VoDisplaySpectrum average_ = {};
    VoDisplaySpectrum peaks_ = {};
};

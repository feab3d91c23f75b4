#pragma once

#include "audio/dsp/biquad_filter.h"
#include "audio/dsp/channels.h"
#include "audio/dsp/fft_reader.h"
#include "plugins/effects/analyzer/display_spectrum.h"

#include <optional>

/// Filters, one after the other, that let through what an ear would hear.
using VoEar = std::array<VoBiquadFilter, 5>;
VoEar VoDesignEar(double sampleRate);

/// In the order in which the analyser offers them.
enum class VoAnalyzedChannels { kLeft, kRight, kStereo };

/// Measures the spectrum of running sound: the average over its last frames, and peaks that fall slowly.
class VoSpectrumAnalyzer : private VoAudioFFTReader {
public:
    struct Settings {
        /// `averageTime` is in seconds.
        Settings(int frameSize, double frameOverlap, double averageTime, double sampleRate);

        double overlap;                             ///< the part of a frame that the next one starts with
        std::size_t averageLength;                  ///< frames
        std::array<float, kVoDisplayPoints> places; ///< of the display's points between a frame's bins
        std::optional<VoEar> ear;                   ///< comes before everything else
    };

    /// The window is as long as a frame.
    void SetUp(const Settings& settings, VoSignalWindow& window);

    /// A missing channel is replaced by the last one that there is.
    void Feed(const VoChannels& sound, VoAnalyzedChannels channels, float gain);
    using VoAudioFFTReader::FeedSilence;

    /// Until enough frames have come since it was cleared, silence stands for the missing ones.
    const VoDisplaySpectrum& GetAverage() const { return average_; }
    const VoDisplaySpectrum& GetPeaks() const { return peaks_; }
    void ClearAverage();
    void ClearPeaks() { peaks_ = {}; }

private:
    static constexpr std::size_t kLongestAverage = 256; ///< frames

    void OnSpectrum(int size, const float* spectrum) override;
    void AverageHistory();
    /// Frames count from when the average was cleared.
    void AddToAverage(std::size_t frame, float times);

    Settings settings_{4096, 0.0, 0.0, 1.0};
    std::array<VoBiquadFilter::State, std::tuple_size_v<VoEar>> earStates_;
    /// The last frames, in a ring: those of the average and the one that leaves it.
    std::array<VoDisplaySpectrum, kLongestAverage + 1> history_;
    std::size_t frameCount_ = 0; ///< since the average was cleared
    VoDisplaySpectrum average_ = {};
    VoDisplaySpectrum peaks_ = {};
};

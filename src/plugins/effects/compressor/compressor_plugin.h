#pragma once

#include "core/memory/release_pool.h"
#include "plugins/common/curve_plugin.h"
#include "plugins/effects/compressor/compressor.h"

#include <atomic>

/// An effect that reduces the dynamic range. It attenuates loud sound, and can then amplify the whole output.
class VoCompressorAudioEffectPlugin final : public VoCurvePlugin {
public:
    /// The settings of the side chain: a filtered copy of the sound, in which the level is measured. The two
    /// frequencies are the cutoff frequencies of the filters, in Hz. A filter is off while its frequency has
    /// the initial value.
    struct SideChain {
        static constexpr double kMinFrequency = 20.0, kMaxFrequency = 20000.0;

        bool isEnabled = false;
        bool isAudible = false; ///< whether the output is the side chain instead of the compressed sound
        double minFrequency = kMinFrequency, maxFrequency = kMaxFrequency;
    };

    VoCompressorAudioEffectPlugin();

    void UpdateParameters() override;
    void SaveSettings(VoXMLItem& settings) const override;
    void LoadSettings(const VoXMLItem& settings) override;

    // Functions for panels. The caller must hold the edit lock.
    const SideChain& GetSideChain() const { return sideChain_; }
    void SetSideChain(const SideChain& sideChain) { sideChain_ = sideChain; }
    /// Replaces the drawn curve by a simplified copy of the curve that the parameters describe. The user can
    /// then edit this copy. `UpdateParameters` also calls this function. The drawn curve is kept:
    /// - while the compressor uses it
    /// - if the parameters still describe the same curve as before, or as in the loaded settings
    /// - while no panel is open, unless the drawn curve is a copy that the user hasn't edited
    void UpdateDrawnCurveFromParameters();

    // Functions for panels. Any thread may call them.

    /// Returns whether the compressor uses the drawn curve instead of the curve that the parameters describe.
    bool UsesDrawnCurve() const;
    /// The curve that the parameters describe.
    struct TransferCurve {
        VoCompressorCurve curve;
        double makeupGain; ///< gain after the curve
        /// Linear levels. `fullScaleOutput` is the output level for an input at full scale, without the
        /// makeup gain.
        double threshold, fullScaleOutput;
    };
    TransferCurve GetTransferCurve() const;
    /// Measurements of the current sound. They are only updated while a panel is open. The output peaks are
    /// the largest positive samples of the first channel.
    struct Meters {
        std::atomic<float> outputPeak = 0;              ///< output peak that falls quickly
        std::atomic<float> heldOutputPeak = 0;          ///< output peak that falls slowly
        std::atomic<float> curveGain = 1;               ///< gain that the curve applies to the first channel
        std::atomic<float> levels[kVoMaxChannels] = {}; ///< measured level of each channel
        std::atomic<int> levelCount = 0;
    };
    const Meters& GetMeters() const { return meters_; }

protected:
    void Clear() override { compressor_.Clear(GetSampleRate()); }
    void Process(const VoChannels& input, VoChannels output) override;
    void Skip(int frames) override;

private:
    VoCompressor::Settings CreateCompressorSettings() const;
    void UpdateMeters(float peak, int frames);

    SideChain sideChain_; ///< protected by the edit lock
    /// The curve that the parameters described when the drawn curve was last copied, loaded, or used after an
    /// edit. If they describe another curve now, the drawn curve may be replaced. Initially empty. Protected
    /// by the edit lock.
    VoEnvelopeData parameterCurve_;
    VoReleasePool<VoCompressor::Settings> settings_;
    VoCompressor compressor_;
    Meters meters_;
};

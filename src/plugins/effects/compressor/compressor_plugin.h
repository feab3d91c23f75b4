#pragma once

#include "core/memory/shared_objects.h"
#include "plugins/common/curve_plugin.h"
#include "plugins/effects/compressor/compressor.h"

#include <atomic>

/// Makes loud sound softer, and then all of it louder.
class VoCompressorAudioEffectPlugin final : public VoCurvePlugin {
public:
    /// Limits the frequencies, in Hz, that the level is taken from. At either end nothing is cut off.
    struct SideChain {
        static constexpr double kLowest = 20.0, kHighest = 20000.0;

        bool isEnabled = false;
        bool isPlayed = false;
        double minimum = kLowest, maximum = kHighest;
    };

    VoCompressorAudioEffectPlugin();

    void UpdateParameters() override;
    void SaveSettings(VoXMLItem& settings) const override;
    void LoadSettings(const VoXMLItem& settings) override;

    // For panels.
    /// Under the edit lock.
    const SideChain& GetSideChain() const { return sideChain_; }
    void SetSideChain(const SideChain& sideChain) { sideChain_ = sideChain; }
    /// The drawn curve becomes the corners of the present one, unless it is the one that counts: so the user
    /// starts from there. While a panel is open it follows the parameters by itself. Under the edit lock.
    void DrawCorners();

    // For panels, on any thread.
    /// Whether the drawn curve counts.
    bool IsShapeDrawn() const;
    /// What the parameters make of levels when it doesn't.
    struct Transfer {
        VoCompressorCurve curve;
        double makeup;               ///< makes all of it louder
        double threshold, fullScale; ///< the curve's corner, and what it leaves of full scale
    };
    Transfer MakeTransfer() const;
    /// The running sound. It is followed while a panel is open.
    struct Meters {
        std::atomic<float> output = 0;                  ///< the present peak, as long as the eye holds it
        std::atomic<float> peak = 0;                    ///< the same for longer
        std::atomic<float> reduction = 1;               ///< what the curve leaves of the first channel
        std::atomic<float> levels[kVoMaxChannels] = {}; ///< that the curve is applied to
        std::atomic<int> levelCount = 0;
    };
    const Meters& GetMeters() const { return meters_; }

protected:
    void Clear() override { compressor_.Clear(GetSampleRate()); }
    void Process(const VoChannels& input, VoChannels output) override;
    void Skip(int frames) override;

private:
    VoCompressor::Settings MakeSettings() const;
    void ShowSound(float peak, int frames);

    SideChain sideChain_; ///< under the edit lock
    VoSharedObjects<VoCompressor::Settings> settings_;
    VoCompressor compressor_;
    Meters meters_;
};

#pragma once

#include "audio/dsp/channels.h"
#include "audio/dsp/signal_generator.h"
#include "plugins/common/phase.h"

#include <array>

/// Mixes the sound with a copy whose phases are turned by a row of all-pass stages. The frequencies that
/// cancel out wander with a wave.
class VoPhaser {
public:
    static constexpr int kMostStages = 10;

    struct Settings {
        double lowest = 0.0; ///< corner frequency of the stages beside half the sample rate
        double highest = 0.0;
        double phaseDifference = 0.0; ///< periods between neighbouring channels
        double feedback = 0.0;        ///< with a gain of 1 the sound never fades
        int stages = 0;
    };

    VoPhase phase; ///< of the first channel

    /// Stages that join in start silent.
    void Set(const Settings& settings);
    void Process(const VoChannels& input, VoChannels output, const VoSignalGenerator& shape, double depth);
    /// Empties the stages.
    void Clear() { channels_ = {}; }

private:
    struct Channel {
        double last = 0.0; ///< what the stages put out for the frame before
        std::array<double, kMostStages> stages = {};
    };

    Settings settings_;
    std::array<Channel, kVoMaxChannels> channels_;
};

#pragma once

#include "plugins/common/modulation_plugin.h"

#include <array>

/// Mixes the sound with a copy whose phases are turned by a row of all-pass stages. The frequencies that
/// cancel out wander with a wave.
class VoPhaser {
public:
    static constexpr int kMostStages = 10;

    struct Settings {
        double lowest = 0.0; ///< corner frequency of the stages beside half the sample rate
        double highest = 0.0;
        double step = 0.0;            ///< periods of the wave a frame
        double phaseDifference = 0.0; ///< periods between neighbouring channels
        double feedback = 0.0;        ///< a gain below 1, or the sound never fades
        int stages = 0;
    };
    /// Stages that join in start silent.
    void Set(const Settings& settings);

    void Process(const VoChannels& input, VoChannels output, const VoSignalGenerator& shape, double depth);
    /// Empties the stages.
    void Skip(int frames);

private:
    struct Channel {
        VoPhase phase;
        double last = 0.0; ///< what the stages put out for the frame before
        std::array<double, kMostStages> stages = {};
    };

    Settings settings_;
    std::array<Channel, kVoMaxChannels> channels_;
};

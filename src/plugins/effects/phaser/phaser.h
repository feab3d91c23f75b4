#pragma once

#include "audio/dsp/channels.h"
#include "audio/dsp/fade.h"
#include "audio/dsp/signal_generator.h"
#include "plugins/common/phase.h"

#include <array>

/// Mixes the sound with a copy whose phases are turned by a row of all-pass stages. The frequencies that
/// cancel out wander with a wave.
class VoPhaser {
public:
    static constexpr int kMostStages = 10;
    static constexpr double kMostFeedback = 0.98; ///< with a gain of 1 the sound would never fade

    struct Settings {
        double lowest = 0.0; ///< corner frequency of the stages beside half the sample rate
        double highest = 0.0;
        double phaseDifference = 0.0; ///< periods between neighbouring channels
        double feedback = 0.0;        ///< gain of what goes through the stages again
        double depth = 0.0;           ///< how much of the copy is heard, from 0 to 1
        int stages = 0;
        std::shared_ptr<const VoWave> wave = nullptr;

        bool operator==(const Settings&) const = default;
    };

    VoPhase phase; ///< of the first channel

    /// Other settings than before fade in.
    void Process(const VoChannels& input, VoChannels output, const Settings& settings);
    /// Whether nothing sounds in the stages.
    bool IsSilent() const;
    /// Goes on from silence, at that rate.
    void Clear(int sampleRate);

private:
    struct Channel {
        double last = 0.0; ///< what the stages put out for the frame before
        std::array<double, kMostStages> stages = {};
    };
    struct Row {
        template <int kStages = kMostStages>
        void Process(const VoChannels& input, VoChannels output, const VoPhase& begin);

        Settings settings;
        std::array<Channel, kVoMaxChannels> channels;
    };

    void Exchange(Settings settings);

    Row row_, before_;
    VoFade fade_; ///< from `before_` to `row_`
};

#pragma once

#include "audio/dsp/crossfade.h"
#include "audio/dsp/filter_coefficients.h"

#include <utility>
#include <variant>

/// The settings of an effect, which may change during playback. The output then crossfades from the old
/// settings to the new ones. After silence, new settings apply at once, without a crossfade.
///
/// If the object that processes the sound has a state, such as a phase, pass its class as `Effect`. During a
/// crossfade, a copy of this object plays the old settings. So the object should be small.
template <class Settings, class Effect = std::monostate>
class VoCrossfadingSettings {
public:
    /// Processes a block. `processSound(effect, settings, input, output)` computes the sound for the given
    /// settings. `output` may be `input`.
    template <class ProcessSound>
    void Process(Effect& effect, const Settings& settings, const VoChannels& input, VoChannels output,
                 ProcessSound processSound) {
        const auto applyChanges = [&] {
            if (settings == current_)
                return;
            previous_ = std::exchange(current_, settings);
            if (!isAudible_)
                return;
            previousEffect_ = effect;
            crossfade_.StartImmediately();
        };
        const auto processOld = [&](const VoChannels& in, VoChannels out) {
            processSound(previousEffect_, previous_, in, out);
        };
        const auto processNew = [&](const VoChannels& in, VoChannels out) {
            const bool isAudible = !in.EndsInSilence(kVoSilenceThreshold);
            processSound(effect, current_, in, out);
            isAudible_ = isAudible;
        };
        crossfade_.Process(input, output, applyChanges, processOld, processNew);
    }
    /// Processes a block of an effect without a state. `processSound(settings, input, output)` computes the
    /// sound.
    template <class ProcessSound>
    void Process(const Settings& settings, const VoChannels& input, VoChannels output,
                 ProcessSound processSound) {
        Effect none;
        Process(none, settings, input, output,
                [&](Effect&, const Settings& activeSettings, const VoChannels& in, VoChannels out) {
                    processSound(activeSettings, in, out);
                });
    }
    /// Sets the sample rate in Hz. The next block starts without a crossfade, as after silence.
    void Reset(int sampleRate) {
        crossfade_ = VoCrossfade(sampleRate);
        isAudible_ = false;
    }

private:
    Settings current_ = {}, previous_ = {};
    Effect previousEffect_ = {};
    VoCrossfade crossfade_; ///< from `previous_` to `current_`
    bool isAudible_ = false;
};

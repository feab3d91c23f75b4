#pragma once

#include "audio/dsp/fade.h"
#include "audio/dsp/two_pole.h"

#include <utility>
#include <variant>

/// Settings that may change while sound passes: what comes out then fades from the old ones to the new ones.
/// What begins after silence has the new ones from its first sample.
///
/// `Effect` is what moves on with the sound. It is small: the old settings go on with a copy.
template <class Settings, class Effect = std::monostate>
class VoFadingSettings {
public:
    /// `play(effect, settings, input, output)` sends sound through; `output` may be `input`.
    template <class Play>
    void Process(Effect& effect, const Settings& settings, const VoChannels& input, VoChannels output,
                 Play play) {
        const auto exchange = [&] {
            if (settings == now_)
                return;
            before_ = std::exchange(now_, settings);
            if (!isSounding_)
                return;
            beforeEffect_ = effect;
            fade_.StartSettled();
        };
        const auto playOld = [&](const VoChannels& in, VoChannels out) {
            play(beforeEffect_, before_, in, out);
        };
        const auto playNew = [&](const VoChannels& in, VoChannels out) {
            const bool isSounding = !in.EndsSilent(kVoSilence);
            play(effect, now_, in, out);
            isSounding_ = isSounding;
        };
        fade_.Process(input, output, exchange, playOld, playNew);
    }
    /// The same for an effect that has nothing but settings: `play(settings, input, output)`.
    template <class Play>
    void Process(const Settings& settings, const VoChannels& input, VoChannels output, Play play) {
        Effect none;
        Process(none, settings, input, output,
                [&](Effect&, const Settings& present, const VoChannels& in, VoChannels out) {
                    play(present, in, out);
                });
    }
    /// Goes on from silence, at that rate.
    void Clear(int sampleRate) {
        fade_ = VoFade(sampleRate);
        isSounding_ = false;
    }

private:
    Settings now_ = {}, before_ = {};
    Effect beforeEffect_ = {};
    VoFade fade_; ///< from `before_` to `now_`
    bool isSounding_ = false;
};

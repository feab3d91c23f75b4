#include "plugins/effects/vibrato/vibrato.h"

#include "audio/dsp/parts.h"

void VoVibrato::SetFormat(int channelCount, int sampleRate) {
    VoModulatedDelay now, before;
    now.SetChannelCount(channelCount);
    before.SetChannelCount(channelCount);
    now_.delay = std::move(now);
    before_.delay = std::move(before);
    fade_ = VoFade(sampleRate);
}

void VoVibrato::Process(const VoChannels& input, VoChannels output, const Settings& settings) {
    const auto exchange = [&] {
        if (settings == now_.settings)
            return;
        if (!now_.delay.IsSilent(0.0f)) {
            before_.settings = now_.settings;
            before_.phase = now_.phase;
            before_.delay.TakeOver(now_.delay);
            fade_.StartSettled();
        }
        now_.settings = settings;
        now_.phase.SetStep(settings.step);
    };
    const auto playOld = [&](const VoChannels& in, VoChannels out) { before_.Process(in, out); };
    const auto play = [&](const VoChannels& in, VoChannels out) { now_.Process(in, out); };
    fade_.Process(input, output, exchange, playOld, play);
}

void VoVibrato::Skip(int frames, const Settings& settings) {
    now_.phase.SetStep(settings.step);
    now_.phase.Advance(frames);
}

void VoVibrato::Reader::Process(const VoChannels& input, VoChannels output) {
    constexpr double kMiddle = 4 + kLargestSwing; // frames
    // With a negative difference the phases count down to that of a ninth channel.
    const int first = settings.phaseDifference < 0.0 ? -kVoMaxChannels : 0;
    VoForEachPart(input, output, [&](const VoChannels& in, VoChannels out) {
        double delays[kVoPartFrames];
        for (int channel = 0; channel < in.GetChannelCount(); ++channel) {
            phase.Read(*settings.wave, (first + channel) * settings.phaseDifference, delays, in.GetLength());
            for (int i = 0; i < in.GetLength(); ++i)
                delays[i] = kMiddle - delays[i] * settings.swing;
            delay.Process(channel, in[channel], out[channel], in.GetLength(), delays);
        }
        phase.Advance(in.GetLength());
    });
}

/*
 * Passes the parameters to a VoLimiter and feeds it with audio. UpdateParameters prepares the
 * limiter and the gain in `nextSettings_`, and Process adds the even harmonics and hands
 * everything to `settings_`, which calls back with the settings to apply. The callback uses the
 * limiter without a null check, so UpdateParameters must have run before the first block.
 */
#include "plugins/effects/limiter/limiter_plugin.h"

#include "audio/dsp/vector_ops.h"
#include "plugins/common/old_gain.h"
#include "plugins/common/plugin_entry.h"
#include "plugins/common/shared_parameters.h"

#include <algorithm>
#include <utility>

namespace {

enum Parameter { kGain, kThreshold, kEvenHarmonics, kMode, kParameterCount };

// The 13 dB in the threshold text come from the last shape: close to a threshold of 0, its slope
// is 2 pi / atan(2 pi), about 4.45. The modes are listed in the order of VoLimiter::Shape, on
// which GetShape relies.
constexpr VoParameterSpec kParameters[] = {
    VoRealParameter("gain", "Gain", {-24.0, 24.0, 0.0}, nullptr, "<name>Gain</name> defines input gain.",
                    "{0}dB"),
    VoRealParameter("threshold", "Threshold", {1e-40, 1.0, 0.8}, VoParameterTextSquaredGain,
                    "<name>Threshold</name> determines minimal signal power at which the effect applies. "
                    "Note that a lower threshold amplifies quiet sound, by up to 13dB."),
    VoRealParameter("evenharmonics", "Even harmonics", {0.0, 1.0, 0.0}, VoParameterTextPercent,
                    "<name>Even harmonics</name> determines amount of even harmonics added to the signal, "
                    "which change the sound character."),
    VoChoiceParameter("mode", "Mode", VoLimiter::kShapeNames, 0, "<name>Mode</name> defines limiting shape."),
};
static_assert(std::size(kParameters) == kParameterCount);

} // namespace

VoLimiterAudioEffectPlugin::VoLimiterAudioEffectPlugin() : VoAudioEffectPlugin(kParameters) {
    SetThirdStatusByte();
}

void VoLimiterAudioEffectPlugin::UpdateParameters() {
    std::shared_ptr<const VoLimiter> limiter = nextSettings_.limiter;
    // Building a limiter fills a table of more than 2000 values, so it happens before the lock,
    // and only on the first call or if threshold or shape has changed. Keeping the same object
    // also matters for comparing Settings, which compares the pointers and not the curves.
    if (!limiter || !limiter->MatchesParameters(GetThreshold(), GetShape()))
        limiter = limiters_.Create(GetThreshold(), GetShape());
    const VoScopedLock lock(GetPluginLock());
    nextSettings_.limiter = std::move(limiter);
    // The gain isn't part of the limiter, so changing it needs no new table.
    nextSettings_.gain = static_cast<float>(GetParameter(kGain).GetLinearGain());
}

void VoLimiterAudioEffectPlugin::SaveSettings(VoXMLItem& settings) const {
    VoPlugin::SaveSettings(settings);
    settings.SetInteger("halfgain", 0);
}

void VoLimiterAudioEffectPlugin::LoadSettings(const VoXMLItem& settings) {
    // The conversion modifies its argument, so it gets a copy. It must come before the base class
    // reads the parameters.
    VoXMLItem current(settings);
    VoConvertOldGain(current);
    VoPlugin::LoadSettings(current);
}

void VoLimiterAudioEffectPlugin::Process(const VoChannels& input, VoChannels output) {
    if (IsPanelOpen())
        UpdateInputLevel(input);
    // Reading this parameter for every block makes its changes effective without UpdateParameters.
    nextSettings_.evenHarmonics = static_cast<float>(GetParameter(kEvenHarmonics).GetClampedReal());
    // The callback must use the settings it receives, not `nextSettings_`, because `settings_`
    // decides which ones apply to which buffers.
    settings_.Process(nextSettings_, input, output,
                      [](const Settings& settings, const VoChannels& in, VoChannels out) {
                          settings.limiter->Process(in, out, settings.gain, settings.evenHarmonics);
                      });
}

void VoLimiterAudioEffectPlugin::UpdateInputLevel(const VoChannels& input) {
    float peak = 0;
    for (int channel = 0; channel < input.GetChannelCount(); ++channel)
        peak = std::max(peak, VoVectorMaximum(input[channel], input.GetLength()));
    // Moves 80% of the way to the new peak with each block. With a peak of 0.5 and a gain of 2,
    // the level rises from 0 to 0.8 and then to 0.96. The peak starts at 0, so a block with only
    // negative samples counts as silence.
    inputLevel_ = 0.8F * peak * nextSettings_.gain + 0.2F * inputLevel_;
    RequestRepaint();
}

// The parameter is the square root of the amplitude, so its default of 0.8 means a threshold of
// 0.64. Equal parameters give exactly equal results, which MatchesParameters needs.
double VoLimiterAudioEffectPlugin::GetThreshold() const {
    const double root = GetParameter(kThreshold).GetClampedReal();
    return root * root;
}

VoLimiter::Shape VoLimiterAudioEffectPlugin::GetShape() const {
    // Clamping keeps a stored mode that is out of range from becoming an invalid shape.
    return static_cast<VoLimiter::Shape>(GetParameter(kMode).GetClampedInteger());
}

VO_PLUGIN_ENTRY(Limiter, AudioEffect)

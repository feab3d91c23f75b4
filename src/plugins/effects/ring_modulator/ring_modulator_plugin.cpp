#include "audio/plugin/parameter_text.h"
#include "plugins/common/entry.h"
#include "plugins/common/fading_settings.h"
#include "plugins/common/modulation_plugin.h"
#include "plugins/effects/ring_modulator/ring_modulator.h"

namespace {

/// The parameters of one oscillator follow those of the other.
enum Parameter {
    kModulate,
    kHeading,
    kEnable,
    kDepth,
    kFrequency,
    kPhase,
    kEnd,
    kPerOscillator = kEnd - kHeading
};

constexpr char kEnableHelp[] = "<name>Enable checkbox</name> enables or disables the oscillator.";
constexpr char kDepthHelp[] =
    "<name>Depth</name> defines how powerful the oscillator is, thus this is the ratio between "
    "dry and wet signal.";
constexpr char kFrequencyHelp[] =
    "<name>Frequency</name> defines speed of the tremolo low frequency oscilltor.";
constexpr char kPhaseHelp[] =
    "<name>Phase</name> defines phase difference between channels, so this is quite a cool way "
    "to accomplish some kind of stereo expansion.";

constexpr VoParameterSpec kParameters[] = {
    VoSwitchParameter(
        "modulate", "Modulate oscillators", false,
        "When <name>Modulate checkbox</name> is enabled, source signal is modulated by signal compounding "
        "from all enabled oscillators. Otherwise each oscillator modifies the signal separately."),

    VoParameterHeading("Oscillator 1",
                       "<name>Oscillator 1 panel</name> provides parameters of an oscillator used by "
                       "ring modulator."),
    VoSwitchParameter("enable0", "Enable", true, kEnableHelp),
    VoRealParameter("depth0", "Depth", {0.0, 1.0, 1.0}, VoParameterTextPercent, kDepthHelp),
    VoRealParameter("frequency0", "Frequency", {2.0, 4.0, 3.0}, VoParameterTextFrequencyLog, kFrequencyHelp),
    VoRealParameter("phase0", "Phase", {0.0, 1.0, 0.1}, VoParameterTextPhase, kPhaseHelp),

    VoParameterHeading("Oscillator 2",
                       "<name>Oscillator 2 panel</name> provides parameters of an oscillator used by "
                       "ring modulator."),
    VoSwitchParameter("enable1", "Enable", false, kEnableHelp),
    VoRealParameter("depth1", "Depth", {0.0, 1.0, 1.0}, VoParameterTextPercent, kDepthHelp),
    VoRealParameter("frequency1", "Frequency", {2.0, 4.0, 3.0}, VoParameterTextFrequencyLog, kFrequencyHelp),
    VoRealParameter("phase1", "Phase", {0.0, 1.0, 0.1}, VoParameterTextPhase, kPhaseHelp),
};
static_assert(std::size(kParameters) == kHeading + 2 * kPerOscillator);

/// Gives the sound the pitches of bells and robots.
class VoRingModulatorAudioEffectPlugin final : public VoModulationPlugin {
public:
    VoRingModulatorAudioEffectPlugin()
        : VoModulationPlugin(kParameters,
                             {{"Oscillator 1 shape", "Shape0"}, {"Oscillator 2 shape", "Shape1"}}) {}

    void UpdateParameters() override {
        const VoScopedLock lock(GetLock());
        for (const int i : {0, 1})
            steps_[i] = GetPhaseStep(kFrequency + i * kPerOscillator);
    }

protected:
    void Clear() override { settings_.Clear(GetSampleRate()); }
    void Process(const VoChannels& input, VoChannels output) override {
        Settings present = {.isSum = GetParameter(kModulate).IsOn(), .oscillators = {}};
        for (const int i : {0, 1})
            present.oscillators[i] = {steps_[i], GetParameter(kEnable + i * kPerOscillator).IsOn(),
                                      GetParameter(kDepth + i * kPerOscillator).GetLimitedReal(),
                                      GetParameter(kPhase + i * kPerOscillator).GetLimitedReal(),
                                      GetShape(i).sound};
        settings_.Process(
            modulator_, present, input, output,
            [&](VoRingModulator& modulator, const Settings& settings, const VoChannels& in, VoChannels out) {
                for (const int i : {0, 1}) {
                    modulator.oscillators[i].wave = settings.oscillators[i].wave.get();
                    modulator.oscillators[i].phase.SetStep(settings.oscillators[i].step);
                    modulator.oscillators[i].isOn = settings.oscillators[i].isOn;
                    modulator.oscillators[i].depth = settings.oscillators[i].depth;
                    modulator.oscillators[i].phaseDifference = settings.oscillators[i].phaseDifference;
                }
                modulator.Process(in, out, settings.isSum);
            });
    }
    void Skip(int frames) override {
        Clear();
        for (const int i : {0, 1}) {
            modulator_.oscillators[i].phase.SetStep(steps_[i]);
            modulator_.oscillators[i].phase.Advance(frames);
        }
    }

private:
    struct Settings {
        struct Oscillator {
            bool operator==(const Oscillator&) const = default;

            double step = 0.0; ///< periods a frame
            bool isOn = false;
            double depth = 0.0, phaseDifference = 0.0;
            std::shared_ptr<const VoWave> wave;
        };
        bool operator==(const Settings&) const = default;

        bool isSum = false;
        std::array<Oscillator, 2> oscillators;
    };

    VoRingModulator modulator_;
    double steps_[2] = {};
    VoFadingSettings<Settings, VoRingModulator> settings_;
};

} // namespace

VO_PLUGIN_ENTRY(RingModulator, AudioEffect)

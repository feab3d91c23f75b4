/*
 * Connects the parameters and the two selectable wave shapes to a ring modulator. UpdateParameters
 * caches only the phase steps; Process reads the other parameters and collects everything in a
 * Settings snapshot for each block. VoCrossfadingSettings receives this snapshot together with a
 * callback that copies settings into a modulator and runs it. The phases live in the modulator,
 * not in the settings, so Skip advances them there directly.
 */
#include "audio/plugin/parameter_text.h"
#include "plugins/common/crossfading_settings.h"
#include "plugins/common/modulation_plugin.h"
#include "plugins/common/plugin_entry.h"
#include "plugins/effects/ring_modulator/ring_modulator.h"

namespace {

/// The indices of the parameters: first `kModulate`, which applies to both oscillators, and then the
/// parameters of the first oscillator. The second oscillator's parameters follow in the same order.
enum Parameter {
    kModulate,
    kHeading,
    kEnable,
    kDepth,
    kFrequency,
    kPhase,
    kEnd,
    // The heading counts as a parameter of its oscillator, so this is 6 - 1 = 5. Adding it to an
    // index of the first oscillator gives that of the second: kDepth is 3, and the second depth is
    // at 8.
    kParametersPerOscillator = kEnd - kHeading
};

// The help texts are shared by both oscillators, so they must not mention a number.
constexpr char kEnableHelp[] = "<name>Enable checkbox</name> enables or disables the oscillator.";
constexpr char kDepthHelp[] =
    "<name>Depth</name> defines how powerful the oscillator is, thus this is the ratio between "
    "dry and wet signal.";
constexpr char kFrequencyHelp[] = "<name>Frequency</name> defines frequency of the oscillator.";
constexpr char kPhaseHelp[] =
    "<name>Phase</name> defines phase difference between channels, so this is quite a cool way "
    "to accomplish some kind of stereo expansion.";

// The entries of both oscillators must have the same order, because the second set is found by
// adding kParametersPerOscillator. Frequencies are base-10 logarithms: 2 to 4 means 100 Hz to 10
// kHz, and the default of 3 means 1000 Hz.
constexpr VoParameterSpec kParameters[] = {
    VoSwitchParameter(
        "modulate", "Modulate oscillators", false,
        "When <name>Modulate checkbox</name> is enabled, source signal is modulated by the sum of all "
        "enabled oscillators. Otherwise each oscillator modifies the signal separately."),

    VoHeadingParameter("Oscillator 1",
                       "<name>Oscillator 1 panel</name> provides parameters of an oscillator used by "
                       "ring modulator."),
    VoSwitchParameter("enable0", "Enable", true, kEnableHelp),
    VoRealParameter("depth0", "Depth", {0.0, 1.0, 1.0}, VoParameterTextPercent, kDepthHelp),
    VoRealParameter("frequency0", "Frequency", {2.0, 4.0, 3.0}, VoParameterTextFrequencyLog, kFrequencyHelp),
    VoRealParameter("phase0", "Phase", {0.0, 1.0, 0.1}, VoParameterTextPhase, kPhaseHelp),

    VoHeadingParameter("Oscillator 2",
                       "<name>Oscillator 2 panel</name> provides parameters of an oscillator used by "
                       "ring modulator."),
    VoSwitchParameter("enable1", "Enable", false, kEnableHelp),
    VoRealParameter("depth1", "Depth", {0.0, 1.0, 1.0}, VoParameterTextPercent, kDepthHelp),
    VoRealParameter("frequency1", "Frequency", {2.0, 4.0, 3.0}, VoParameterTextFrequencyLog, kFrequencyHelp),
    VoRealParameter("phase1", "Phase", {0.0, 1.0, 0.1}, VoParameterTextPhase, kPhaseHelp),
};
// One shared parameter plus two sets of five makes 11. A parameter added to only one oscillator
// breaks this check.
static_assert(std::size(kParameters) == kHeading + 2 * kParametersPerOscillator);

/// An effect that gives sound a metallic or robotic character.
class VoRingModulatorAudioEffectPlugin final : public VoModulationPlugin {
public:
    // The order of the shapes matters, since Process calls GetShape with the index of the
    // oscillator.
    VoRingModulatorAudioEffectPlugin()
        : VoModulationPlugin(kParameters,
                             {{"Oscillator 1 shape", "Shape0"}, {"Oscillator 2 shape", "Shape1"}}) {}

    // Stores the steps in phaseSteps_ rather than in the modulator. They reach the oscillators
    // through the settings in Process, so a new frequency counts as a changed setting like a new
    // depth does.
    void UpdateParameters() override {
        const VoScopedLock lock(GetPluginLock());
        for (const int i : {0, 1})
            phaseSteps_[i] = GetPhaseStep(kFrequency + i * kParametersPerOscillator);
    }

protected:
    void Clear() override { settings_.Reset(GetSampleRate()); }
    void Process(const VoChannels& input, VoChannels output) override {
        // The oscillators are filled in by position below, so the values must follow the member
        // order of Settings::Oscillator.
        Settings currentSettings = {.addsOscillators = GetParameter(kModulate).IsOn(), .oscillators = {}};
        for (const int i : {0, 1})
            currentSettings.oscillators[i] = {
                phaseSteps_[i], GetParameter(kEnable + i * kParametersPerOscillator).IsOn(),
                GetParameter(kDepth + i * kParametersPerOscillator).GetClampedReal(),
                GetParameter(kPhase + i * kParametersPerOscillator).GetClampedReal(), GetShape(i).sharedWave};
        // The callback takes everything from its arguments and touches neither modulator_ nor
        // currentSettings. It therefore works for whichever modulator and settings it is called
        // with.
        settings_.Process(
            modulator_, currentSettings, input, output,
            [&](VoRingModulator& modulator, const Settings& settings, const VoChannels& in, VoChannels out) {
                for (const int i : {0, 1}) {
                    // The modulator gets a plain pointer that doesn't own the wave. The shared
                    // pointer in the settings keeps the wave alive, and the pointer is renewed
                    // here before each call of Process, so none is left over from earlier
                    // settings.
                    modulator.oscillators[i].wave = settings.oscillators[i].wave.get();
                    modulator.oscillators[i].phase.SetPhaseStep(settings.oscillators[i].phaseStep);
                    modulator.oscillators[i].isOn = settings.oscillators[i].isOn;
                    modulator.oscillators[i].depth = settings.oscillators[i].depth;
                    modulator.oscillators[i].phaseDifference = settings.oscillators[i].phaseDifference;
                }
                modulator.Process(in, out, settings.addsOscillators);
            });
    }
    // Sets the phase steps before advancing, because otherwise only the callback in Process sets
    // them, and a frequency changed in the meantime would be missed. Both oscillators advance
    // here, even one that is off.
    void Skip(int frames) override {
        Clear();
        for (const int i : {0, 1}) {
            modulator_.oscillators[i].phase.SetPhaseStep(phaseSteps_[i]);
            modulator_.oscillators[i].phase.Advance(frames);
        }
    }

private:
    struct Settings {
        // Comparing two of these compares the wave pointers, not the samples, so another wave
        // object counts as a change even if its content is equal. Owning the wave lets old
        // settings stay usable after another shape is selected.
        struct Oscillator {
            bool operator==(const Oscillator&) const = default;

            double phaseStep = 0.0; ///< periods per frame
            bool isOn = false;
            double depth = 0.0, phaseDifference = 0.0;
            std::shared_ptr<const VoWavetable> wave;
        };
        bool operator==(const Settings&) const = default;

        bool addsOscillators = false;
        std::array<Oscillator, 2> oscillators;
    };

    VoRingModulator modulator_;
    // Written by UpdateParameters; read by Process and Skip. Periods per frame.
    double phaseSteps_[2] = {};
    VoCrossfadingSettings<Settings, VoRingModulator> settings_;
};

} // namespace

VO_PLUGIN_ENTRY(RingModulator, AudioEffect)

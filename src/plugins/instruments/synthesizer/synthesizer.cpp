#include "plugins/instruments/synthesizer/synthesizer.h"

namespace {

void Number(VoAudioGeneratorObject& source, const VoString& number) {
    source.name += " " + number;
    source.typeName += number;
}

/// Lets `filter` take its sound from `input`.
void Connect(VoAudioFilter& filter, VoAudioGeneratorObject& input, const VoString& ending) {
    filter.input = &input;
    filter.typeName += ending;
}

} // namespace

// Settings are stored under the type names, which therefore stay as odd as they are.
VoSynthesizer::VoSynthesizer(VoSynchronizer& lock) {
    int count = 0;
    for (auto& [source, filter, envelope] : oscillators_) {
        const VoString number = VoString::FromInt64(++count);
        source.generator.lock = &lock;
        Number(source, number);
        Connect(filter, source, "oscillator" + number);
        Connect(envelope, filter, number);
        envelope.mixerInput.enabled = count == 1;
        mixer.inputs.push_back(&envelope);
    }
    count = 0;
    for (auto& [source, filter, envelope] : noises_) {
        const VoString number = VoString::FromInt64(++count);
        Number(source, number);
        Connect(envelope, source, "noise" + number);
        Connect(filter, envelope, number);
        filter.mixerInput.enabled = 0;
        mixer.inputs.push_back(&filter);
    }
}

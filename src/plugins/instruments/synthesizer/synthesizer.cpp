#include "plugins/instruments/synthesizer/synthesizer.h"

#include <algorithm>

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
    for (auto& [source, filter, envelope] : oscillators) {
        const VoString number = VoString::FromInt64(++count);
        source.generator.lock = &lock;
        Number(source, number);
        Connect(filter, source, "oscillator" + number);
        Connect(envelope, filter, number);
        envelope.mixerInput.enabled = count == 1;
        mixer.inputs.push_back(&envelope);
        objects_.insert(objects_.end(), {&source, &filter, &envelope});
    }
    count = 0;
    for (auto& [source, filter, envelope] : noises) {
        const VoString number = VoString::FromInt64(++count);
        Number(source, number);
        Connect(envelope, source, "noise" + number);
        Connect(filter, envelope, number);
        filter.mixerInput.enabled = 0;
        mixer.inputs.push_back(&filter);
        objects_.insert(objects_.end(), {&source, &filter, &envelope});
    }
}

void VoSynthesizer::CopyFrom(const VoSynthesizer& other) {
    for (const VoAudioGeneratorObject* object : other.objects_)
        CopyObject(*object);
}

void VoSynthesizer::CopyObject(const VoAudioGeneratorObject& object) {
    VoAudioGeneratorObject& own = FindLike(object);
    own.CopyFrom(object);
    own.mixerInput = object.mixerInput;
}

VoAudioGeneratorObject& VoSynthesizer::FindLike(const VoAudioGeneratorObject& object) const {
    return **std::ranges::find(objects_, object.typeName, &VoAudioGeneratorObject::typeName);
}

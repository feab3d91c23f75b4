/*
 * Wires the sources, filters and envelopes into chains that feed the mixer, and copies settings
 * between synthesizers. The constructor completes the type names and registers the objects in
 * `objects_`. `CopyFrom` and `CopyObjectSettings` rely on these names to find the counterpart of
 * an object.
 */
#include "plugins/instruments/synthesizer/synthesizer.h"

#include <algorithm>

namespace {

void AppendNumber(VoAudioGeneratorObject& source, const VoString& number) {
    source.name += " " + number;
    source.typeName += number;
}

void ConnectInput(VoAudioFilter& filter, VoAudioGeneratorObject& input, const VoString& typeNameSuffix) {
    // Keeps a plain pointer to a member of the same synthesizer, which is why a synthesizer can't
    // be copied or assigned.
    filter.input = &input;
    filter.typeName += typeNameSuffix;
}

} // namespace

// This constructor completes the type names of the sources, filters and envelopes. Don't change these names,
// although they are inconsistent, because the elements of saved settings have the same names.
VoSynthesizer::VoSynthesizer(VoSynchronizer& lock) {
    int count = 0;
    for (auto& [source, filter, envelope] : oscillators) {
        const VoString number = VoString::FromInt64(++count);
        source.generator.lock = &lock;
        AppendNumber(source, number);
        ConnectInput(filter, source, "oscillator" + number);
        // Oscillators run through the filter and then the envelope, so the envelope is the mixer
        // input. For the first chain, the filter's type name ends in "oscillator1" and the
        // envelope's in "1".
        ConnectInput(envelope, filter, number);
        envelope.mixerInput.enabled = count == 1;
        mixer.inputs.push_back(&envelope);
        objects_.insert(objects_.end(), {&source, &filter, &envelope});
    }
    // Noise chains are numbered from 1 again. Their order is reversed: the envelope comes before
    // the filter, so the filter is the mixer input and gets the plain number.
    count = 0;
    for (auto& [source, filter, envelope] : noises) {
        const VoString number = VoString::FromInt64(++count);
        AppendNumber(source, number);
        ConnectInput(envelope, source, "noise" + number);
        ConnectInput(filter, envelope, number);
        filter.mixerInput.enabled = 0;
        mixer.inputs.push_back(&filter);
        objects_.insert(objects_.end(), {&source, &filter, &envelope});
    }
}

void VoSynthesizer::CopyFrom(const VoSynthesizer& other) {
    for (const VoAudioGeneratorObject* object : other.objects_)
        CopyObjectSettings(*object);
}

void VoSynthesizer::CopyObjectSettings(const VoAudioGeneratorObject& object) {
    VoAudioGeneratorObject& target = FindCorrespondingObject(object);
    target.CopyFrom(object);
    // The mixer settings are assigned separately from the object's own settings.
    target.mixerInput = object.mixerInput;
}

VoAudioGeneratorObject& VoSynthesizer::FindCorrespondingObject(const VoAudioGeneratorObject& object) const {
    // Type names must be unique within `objects_`, because the first match wins. The name must
    // also exist there, since the result is dereferenced without a test for the end.
    return **std::ranges::find(objects_, object.typeName, &VoAudioGeneratorObject::typeName);
}

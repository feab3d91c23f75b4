#include "audio/generators/audio_filter.h"

#include "audio/generators/mixer.h"
#include "data/xml/item.h"

#include <algorithm>
#include <typeinfo>

namespace {

/// Returns whether the filter can save its settings in the same element as its input, as most filters do.
/// This isn't possible in two cases:
/// - The input contains another filter of the same class. Both would use the same attribute names.
/// - The input contains a mixer, and one of the mixer's inputs has the same type name as the filter's input.
///   `LoadInput` would then read the wrong element.
bool CanShareElement(const VoAudioFilter& filter) {
    const VoAudioGeneratorObject* object = filter.input;
    while (const auto* below = dynamic_cast<const VoAudioFilter*>(object)) {
        if (typeid(*below) == typeid(filter) || !CanShareElement(*below))
            return false;
        object = below->input;
    }
    const auto* mixer = dynamic_cast<const VoMixerAudioFilter*>(object);
    return !mixer || std::ranges::none_of(mixer->inputs, [&](const VoAudioGeneratorObject* input) {
        return VoNamesMatch(input->typeName, filter.input->typeName);
    });
}

} // namespace

void VoAudioFilter::SetFormat(int channelCount, int sampleRate) {
    VoAudioGeneratorObject::SetFormat(channelCount, sampleRate);
    input->SetFormat(channelCount, sampleRate);
}

void VoAudioFilter::SubscribeChanged(const VoHandler<VoOnNotifyParams>& handler) {
    VoAudioGeneratorObject::SubscribeChanged(handler);
    input->SubscribeChanged(handler);
}

void VoAudioFilter::SaveInput(VoXMLItem& item) const {
    input->Save(CanShareElement(*this) ? item : item.RecreateSubItem(input->typeName));
}

VoAudioGeneratorObject::Commit VoAudioFilter::LoadInput(const VoXMLItem& item) const {
    std::optional<VoXMLItem> renamed;
    return input->Load(item.GetNestedSettings(input->typeName, renamed));
}

#include "audio/generators/audio_filter.h"

#include "audio/generators/mixer.h"
#include "data/xml/item.h"

#include <algorithm>
#include <typeinfo>

namespace {

/// Whether a filter may write into the element of what lies below it, as most do. There, two of one kind would use the
/// same names, and a mixer's input that has the name of the filter's own would be read in its place.
bool CanShareElement(const VoAudioFilter& filter) {
    const VoAudioGeneratorObject* object = filter.input;
    while (const auto* below = dynamic_cast<const VoAudioFilter*>(object)) {
        if (typeid(*below) == typeid(filter) || !CanShareElement(*below))
            return false;
        object = below->input;
    }
    const auto* mixer = dynamic_cast<const VoMixerAudioFilter*>(object);
    return !mixer || std::ranges::none_of(mixer->inputs, [&](const VoAudioGeneratorObject* input) {
        return VoSameName(input->typeName, filter.input->typeName);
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
    input->Save(CanShareElement(*this) ? item : item.ReplaceSubItems(input->typeName));
}

VoAudioGeneratorObject::Commit VoAudioFilter::LoadInput(const VoXMLItem& item) const {
    std::optional<VoXMLItem> renamed;
    return input->Load(item.GetInnerSettings(input->typeName, renamed));
}

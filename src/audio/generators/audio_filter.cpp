#include "audio/generators/audio_filter.h"

#include "data/xml/item.h"

void VoAudioFilter::SetFormat(int channelCount, int sampleRate) {
    VoAudioGeneratorObject::SetFormat(channelCount, sampleRate);
    input->SetFormat(channelCount, sampleRate);
}

void VoAudioFilter::SubscribeChanged(const VoHandler<VoOnNotifyParams>& handler) {
    VoAudioGeneratorObject::SubscribeChanged(handler);
    input->SubscribeChanged(handler);
}

VoAudioGeneratorObject::Commit VoAudioFilter::LoadInput(const VoXMLItem& item) const {
    std::optional<VoXMLItem> renamed;
    return input->Load(item.GetInnerSettings(input->typeName, renamed));
}

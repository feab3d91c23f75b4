#pragma once

#include "audio/generators/generator_object.h"

/// An object that changes the sound of one other, and otherwise answers for it.
class VoAudioFilter : public VoAudioGeneratorObject {
public:
    using VoAudioGeneratorObject::VoAudioGeneratorObject;

    VoString GetDescription() const override { return input->GetDescription(); }
    void SetFormat(int channelCount, int sampleRate) override;
    double GetLength() const override { return input->GetLength(); }
    void SubscribeChanged(const VoHandler<VoOnNotifyParams>& handler) override;

    VoAudioGeneratorObject* input = nullptr; ///< the instrument's, which sets it before it uses the filter

protected:
    void SaveInput(VoXMLItem& item) const;
    Commit LoadInput(const VoXMLItem& item) const;
};

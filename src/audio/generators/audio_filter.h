#pragma once

#include "audio/generators/generator_object.h"

/// The base class of objects that change the sound of another object, which is called their input. A filter
/// has the description and the length of its input.
class VoAudioFilter : public VoAudioGeneratorObject {
public:
    using VoAudioGeneratorObject::VoAudioGeneratorObject;

    VoString GetDescription() const override { return input->GetDescription(); }
    void SetFormat(int channelCount, int sampleRate) override;
    double GetLength() const override { return input->GetLength(); }
    void SubscribeChanged(const VoHandler<VoOnNotifyParams>& handler) override;

    /// The input, which the instrument owns. Must be set before any other use of the filter.
    VoAudioGeneratorObject* input = nullptr;

protected:
    void SaveInput(VoXMLItem& item) const;
    Commit LoadInput(const VoXMLItem& item) const;
};

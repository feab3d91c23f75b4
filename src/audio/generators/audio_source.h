#pragma once

#include "audio/generators/generator_object.h"

/// An object that makes sound of a set length.
class VoAudioSource : public VoAudioGeneratorObject {
public:
    using VoAudioGeneratorObject::VoAudioGeneratorObject;

    double GetLength() const override { return length; }
    void CopyFrom(const VoAudioGeneratorObject& other) override;

    double length = 0.1; ///< seconds, 0.01 to 10

protected:
    void SaveLength(VoXMLItem& item) const;
    static double LoadLength(const VoXMLItem& item);
};

/// A voice of a source: one signal on all channels, and silence behind it.
class VoSourceVoice : public VoVoice {
public:
    explicit VoSourceVoice(int frames) : remaining_(frames) {}

    bool Render(VoChannels output) final;

protected:
    /// Makes the next frames of the signal.
    virtual void Generate(float* out, int frames) = 0;

private:
    int remaining_;
};

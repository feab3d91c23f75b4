#pragma once

#include "audio/generators/generator_object.h"

/// The base class of objects that generate sound. The user sets the length of the sound.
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

/// A voice that plays the same signal on all channels, for a fixed number of frames.
class VoSourceVoice : public VoVoice {
public:
    explicit VoSourceVoice(int frames) : remainingFrames_(frames) {}

    bool Render(VoChannels output) final;

protected:
    /// Writes the next frames of the signal.
    virtual void Generate(float* out, int frames) = 0;

private:
    int remainingFrames_;
};

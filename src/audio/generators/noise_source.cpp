/*
 * Plays random samples for the length set in the source and ignores the pitch.
 */
#include "audio/generators/noise_source.h"

#include "core/random.h"

namespace {

class NoiseVoice final : public VoSourceVoice {
public:
    NoiseVoice(int frames, double gain) : VoSourceVoice(frames), gain_(static_cast<float>(gain)) {}

private:
    void Generate(float* out, int frames) override {
        VoRandom random = VoTakeSharedRandom(static_cast<std::uint32_t>(frames));
        // Subtracting 0.5 shifts the fraction before scaling. With a gain of 0.8, a fraction of
        // 0.75 becomes 0.2.
        for (int i = 0; i < frames; ++i)
            out[i] = static_cast<float>((random.NextFraction() - 0.5) * gain_);
    }

    float gain_;
};

} // namespace

std::unique_ptr<VoVoice> VoNoiseGeneratorAudioSource::CreateVoice(double gain, double) const {
    return std::make_unique<NoiseVoice>(GetLengthInFrames(), gain);
}

VoAudioGeneratorObject::Commit VoNoiseGeneratorAudioSource::Load(const VoXMLItem& item) {
    // Reads the length now but assigns it only when the commit runs.
    return [this, next = LoadLength(item)] { length = next; };
}

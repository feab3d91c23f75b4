#include "audio/generators/band_pass_filter.h"

#include "audio/dsp/filter_chain.h"
#include "audio/dsp/resonant_filter.h"
#include "core/rounding.h"
#include "data/xml/item.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double kHighest = 20000.0; ///< Hz

double LimitFrequency(double frequency) {
    return std::clamp(frequency, 20.0, kHighest);
}

/// What filters still give when nothing comes in any more. It goes on until nobody hears it, for two seconds at most,
/// and is faded out.
class Ringing {
public:
    /// `deepest` is the lowest frequency that rings, in Hz.
    Ringing(int sampleRate, double deepest)
        : longest_(VoTruncate<int>(2.0 * sampleRate)),
          halfWave_(std::max(static_cast<int>(sampleRate / deepest / 2), 1)) {}

    bool IsOver() const { return gain_ == 0; }
    void Process(VoChannels sound) {
        constexpr float kAudible = 1e-4F; // -80 dB
        for (int i = 0; i < sound.GetLength(); ++i) {
            float level = 0;
            for (int channel = 0; channel < sound.GetChannelCount(); ++channel)
                level = std::max(level, std::abs(sound[channel][i]));
            ++age_;
            if (level >= kAudible)
                lastHeard_ = age_;
            if (age_ > std::min(lastHeard_ + halfWave_, longest_))
                gain_ = std::max(gain_ - 1.0F / static_cast<float>(halfWave_), 0.0F);
            for (int channel = 0; channel < sound.GetChannelCount(); ++channel)
                sound[channel][i] *= gain_;
        }
    }

private:
    int longest_;  ///< frames
    int halfWave_; ///< frames that may lie between two peaks; a fade as long is gentler than the wave
    int age_ = 0, lastHeard_ = 0; ///< frames
    float gain_ = 1;
};

class BandPassVoice final : public VoVoice {
public:
    BandPassVoice(const VoBandPassAudioFilter::Settings& settings, double pitch, int sampleRate,
                  std::unique_ptr<VoVoice> input, int inputFrames)
        : input_(std::move(input)), left_(inputFrames), filters_(Design(settings, pitch, sampleRate)),
          ringing_(sampleRate, GetDeepest(settings, pitch)) {}

    bool Render(VoChannels output) override {
        input_->Render(output);
        filters_.Process(output);
        const int frames = std::min(left_, output.GetLength());
        left_ -= frames;
        if (frames < output.GetLength())
            ringing_.Process(output.GetPart(frames, output.GetLength()));
        return !ringing_.IsOver();
    }

private:
    using Chain = VoFilterChain<VoResonantFilter, 2>;

    static Chain::Filters Design(const VoBandPassAudioFilter::Settings& settings, double pitch,
                                 double sampleRate) {
        Chain::Filters filters;
        if (settings.lowPassEnabled)
            filters[0].emplace().DesignLowPass(LimitFrequency(settings.lowPassCutOff * pitch),
                                               1 - settings.resonance, sampleRate);
        if (settings.highPassEnabled)
            filters[1].emplace().DesignHighPass(LimitFrequency(settings.highPassCutOff * pitch),
                                                1 - settings.resonance, sampleRate);
        return filters;
    }

    static double GetDeepest(const VoBandPassAudioFilter::Settings& settings, double pitch) {
        const double lowPass = settings.lowPassEnabled ? settings.lowPassCutOff : kHighest;
        const double highPass = settings.highPassEnabled ? settings.highPassCutOff : kHighest;
        return LimitFrequency(std::min(lowPass, highPass) * pitch);
    }

    std::unique_ptr<VoVoice> input_;
    int left_; ///< frames until the input ends
    Chain filters_;
    Ringing ringing_;
};

} // namespace

std::unique_ptr<VoVoice> VoBandPassAudioFilter::CreateVoice(double gain, double pitch) const {
    std::unique_ptr<VoVoice> voice = input->CreateVoice(gain, pitch);
    if (!settings.lowPassEnabled && !settings.highPassEnabled)
        return voice;
    return std::make_unique<BandPassVoice>(settings, pitch, GetSampleRate(), std::move(voice),
                                           input->GetLengthInFrames());
}

void VoBandPassAudioFilter::Save(VoXMLItem& item) const {
    SaveInput(item);
    item.SetInteger("lpenable", settings.lowPassEnabled);
    item.SetNumber("lpcutoff", settings.lowPassCutOff);
    item.SetInteger("hpenable", settings.highPassEnabled);
    item.SetNumber("hpcutoff", settings.highPassCutOff);
    item.SetNumber("resonance", settings.resonance);
}

VoAudioGeneratorObject::Commit VoBandPassAudioFilter::Load(const VoXMLItem& item) {
    const auto fraction = [&](const VoString& attribute) {
        return std::clamp(item.GetNumber(attribute, 0.5), 0.0, 1.0);
    };
    const Settings next = {
        .lowPassEnabled = item.GetInteger("lpenable", 0),
        .lowPassCutOff = LimitFrequency(item.GetNumber("lpcutoff", 2000.0)),
        .highPassEnabled = item.GetInteger("hpenable", 0),
        .highPassCutOff = LimitFrequency(item.GetNumber("hpcutoff", 1000.0)),
        // Older settings hold the opposite.
        .resonance = item.FindAttribute("resonance") ? fraction("resonance") : 1.0 - fraction("res"),
    };
    return [this, next, commitInput = LoadInput(item)] {
        settings = next;
        commitInput();
    };
}

void VoBandPassAudioFilter::CopyFrom(const VoAudioGeneratorObject& other) {
    VoAudioFilter::CopyFrom(other);
    settings = dynamic_cast<const VoBandPassAudioFilter&>(other).settings;
}

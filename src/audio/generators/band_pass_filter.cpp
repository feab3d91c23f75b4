#include "audio/generators/band_pass_filter.h"

#include "audio/dsp/filter_chain.h"
#include "audio/dsp/resonant_filter.h"
#include "data/xml/item.h"

#include <algorithm>

namespace {

double LimitFrequency(double frequency) {
    return std::clamp(frequency, 20.0, 20000.0);
}

class BandPassVoice final : public VoVoice {
public:
    BandPassVoice(const VoBandPassAudioFilter::Settings& settings, double pitch, double sampleRate,
                  std::unique_ptr<VoVoice> input)
        : input_(std::move(input)), filters_(Design(settings, pitch, sampleRate)) {}

    bool Render(VoChannels output) override {
        const bool isPlaying = input_->Render(output);
        filters_.Process(output);
        return isPlaying;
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

    std::unique_ptr<VoVoice> input_;
    Chain filters_;
};

} // namespace

std::unique_ptr<VoVoice> VoBandPassAudioFilter::CreateVoice(double gain, double pitch) const {
    return std::make_unique<BandPassVoice>(settings, pitch, GetSampleRate(), input->CreateVoice(gain, pitch));
}

void VoBandPassAudioFilter::Save(VoXMLItem& item) const {
    input->Save(item);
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

/*
 * Filters the sound of an input with an optional low-pass and an optional high-pass filter. A new
 * voice designs its filters once, from the settings and the pitch of the note, and then renders
 * its input and filters the result in place. Because filters keep ringing after their input has
 * ended, the voice counts down the input's frames and lets a tail object decide when the note is
 * over. Loading reads and limits all values first and applies them later in the returned function.
 */
#include "audio/generators/band_pass_filter.h"

#include "audio/dsp/filter_chain.h"
#include "audio/dsp/resonant_filter.h"
#include "core/rounding.h"
#include "data/xml/item.h"

#include <algorithm>
#include <cmath>

namespace {

// Also stands in for the cutoff of a disabled filter when the lowest frequency is determined.
constexpr double kMaxFrequency = 20000.0; ///< Hz

double ClampFrequency(double frequency) {
    return std::clamp(frequency, 20.0, kMaxFrequency);
}

/// The tail of a filter, which starts when the filter's input has ended. The tail ends with a short fade-out,
/// which starts when the tail has become inaudible, but at the latest after two seconds.
class FilterTail {
public:
    /// Creates the tail of a filter. `lowestFrequency` is the filter's lowest cutoff frequency, in Hz.
    FilterTail(int sampleRate, double lowestFrequency)
        : maxLength_(VoTruncate<int>(2.0 * sampleRate)),
          halfPeriod_(std::max(static_cast<int>(sampleRate / lowestFrequency / 2), 1)) {}

    // The exact comparison works because the fade-out is clamped at 0.
    bool IsOver() const { return gain_ == 0; }
    void Process(VoChannels sound) {
        constexpr float kAudibleLevel = 1e-4F; // -80 dB
        for (int i = 0; i < sound.GetLength(); ++i) {
            float level = 0;
            for (int channel = 0; channel < sound.GetChannelCount(); ++channel)
                level = std::max(level, std::abs(sound[channel][i]));
            ++age_;
            // The level is measured before the gain is applied, so the fade-out itself can't make
            // the tail count as quiet.
            if (level >= kAudibleLevel)
                lastAudible_ = age_;
            // With 44100 Hz and a lowest frequency of 100 Hz, half a period is 220 frames. If
            // frame 1000 was the last audible one, the gain starts to fall at frame 1221 and needs
            // about 220 frames to reach 0. If the sound becomes audible again before the
            // two-second limit, the fade-out pauses, but the gain doesn't rise again.
            if (age_ > std::min(lastAudible_ + halfPeriod_, maxLength_))
                gain_ = std::max(gain_ - 1.0F / static_cast<float>(halfPeriod_), 0.0F);
            for (int channel = 0; channel < sound.GetChannelCount(); ++channel)
                sound[channel][i] *= gain_;
        }
    }

private:
    int maxLength_; ///< frames
    /// Half a period of the lowest frequency, in frames. The tail only counts as inaudible if it stays quiet
    /// for this time, because a wave is also quiet between its peaks. The fade-out has the same length.
    int halfPeriod_;
    int age_ = 0, lastAudible_ = 0; ///< frames
    float gain_ = 1;
};

class BandPassVoice final : public VoVoice {
public:
    BandPassVoice(const VoBandPassAudioFilter::Settings& settings, double pitch, int sampleRate,
                  std::unique_ptr<VoVoice> input, int inputFrames)
        : input_(std::move(input)), remainingInputFrames_(inputFrames),
          filters_(DesignFilters(settings, pitch, sampleRate)),
          tail_(sampleRate, GetLowestFrequency(settings, pitch)) {}

    bool Render(VoChannels output) override {
        // The result is ignored because the filters may still ring when the input has ended. The
        // input must therefore accept further calls after it has reported its end.
        input_->Render(output);
        filters_.Process(output);
        const int frames = std::min(remainingInputFrames_, output.GetLength());
        remainingInputFrames_ -= frames;
        if (frames < output.GetLength())
            tail_.Process(output.GetBlock(frames, output.GetLength()));
        return !tail_.IsOver();
    }

private:
    using Chain = VoFilterChain<VoResonantFilter, 2>;

    // Slot 0 is the low-pass and slot 1 the high-pass filter; the slot of a disabled filter stays
    // empty. The limits apply after the multiplication by the pitch: 15000 Hz at pitch 2 becomes
    // 20000 Hz, not 30000 Hz.
    static Chain::Filters DesignFilters(const VoBandPassAudioFilter::Settings& settings, double pitch,
                                        double sampleRate) {
        Chain::Filters filters;
        if (settings.lowPassEnabled)
            filters[0].emplace().DesignLowPass(ClampFrequency(settings.lowPassCutOff * pitch),
                                               1 - settings.resonance, sampleRate);
        if (settings.highPassEnabled)
            filters[1].emplace().DesignHighPass(ClampFrequency(settings.highPassCutOff * pitch),
                                                1 - settings.resonance, sampleRate);
        return filters;
    }

    // A disabled filter must not lengthen the tail, so it counts as the maximum frequency and
    // loses the comparison. With just a high-pass filter at 1000 Hz and pitch 0.5, the result is
    // 500 Hz.
    static double GetLowestFrequency(const VoBandPassAudioFilter::Settings& settings, double pitch) {
        const double lowPass = settings.lowPassEnabled ? settings.lowPassCutOff : kMaxFrequency;
        const double highPass = settings.highPassEnabled ? settings.highPassCutOff : kMaxFrequency;
        return ClampFrequency(std::min(lowPass, highPass) * pitch);
    }

    std::unique_ptr<VoVoice> input_;
    int remainingInputFrames_;
    Chain filters_;
    FilterTail tail_;
};

} // namespace

// Without an enabled filter, the input's voice is returned directly, so the note gets no filter
// tail and ends when that voice ends.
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
        .lowPassCutOff = ClampFrequency(item.GetNumber("lpcutoff", 2000.0)),
        .highPassEnabled = item.GetInteger("hpenable", 0),
        .highPassCutOff = ClampFrequency(item.GetNumber("hpcutoff", 1000.0)),
        // Older settings contain "res" instead, which is 1 minus the resonance.
        .resonance = item.FindAttribute("resonance") ? fraction("resonance") : 1.0 - fraction("res"),
    };
    // The input's settings are read here, when the function is created, and not when it is called.
    // The function thus needs no access to the item.
    return [this, next, commitInput = LoadInput(item)] {
        settings = next;
        commitInput();
    };
}

void VoBandPassAudioFilter::CopyFrom(const VoAudioGeneratorObject& other) {
    VoAudioFilter::CopyFrom(other);
    // The cast throws if the other object has a different class. The pointer to the input stays
    // unchanged.
    settings = dynamic_cast<const VoBandPassAudioFilter&>(other).settings;
}

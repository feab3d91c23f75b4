#include "audio/plugin/parameter_text.h"
#include "core/memory/exchange_scope.h"
#include "plugins/common/entry.h"
#include "plugins/common/sample_instrument.h"
#include "plugins/instruments/scratcher/scratch_voice.h"

#include <cmath>

namespace {

enum Parameter { kLength };

constexpr VoParameterSpec kParameters[] = {
    VoRealParameter("length", "Length", {0.01, 10.0, 1.0}, VoParameterTextTimeMS,
                    "<name>Length</name> defines length of resulting sound."),
};

/// Moves through a sample along a curve that the user draws.
class VoScratcherAudioStreamPlugin final : public VoSampleInstrument {
public:
    VoScratcherAudioStreamPlugin() : VoSampleInstrument(kParameters, "FileName") {
        volume_.AddEndPoints(1, 1);
        position_.AddEndPoints(0, 1);
    }

    void SaveSettings(VoXMLItem& settings) const override {
        VoSampleInstrument::SaveSettings(settings);
        volume_.Save(settings.ReplaceSubItems("Envelope"));
        position_.Save(settings.ReplaceSubItems("Scratch"));
    }

    void LoadSettings(const VoXMLItem& settings) override {
        VoEnvelopeData volume = volume_, position = position_;
        volume.Load(settings.CopySubItem("Envelope"));
        position.Load(settings.CopySubItem("Scratch"));
        const VoExchangeScope exchange([&] {
            const VoScopedLock lock(GetLock());
            std::swap(volume_, volume);
            std::swap(position_, position);
        });
        VoSampleInstrument::LoadSettings(settings);
    }

protected:
    std::unique_ptr<VoVoice> CreateVoice(const VoStreamRequest& request) override {
        const VoCachedSample& sample = GetSample();
        // The pitch both shortens the curves and speeds up the way through them.
        const double length =
            std::trunc(GetParameter(kLength).GetLimitedReal() * GetSampleRate()) / request.pitch;
        if (!sample || sample->GetLength() == 0 || length < 1)
            return nullptr;
        return std::make_unique<VoScratchVoice>(sample, volume_, position_, length, request.pitch,
                                                request.gain);
    }

private:
    // Over the length of a voice; both change under the edit lock and the plug-in lock.
    VoEnvelopeData volume_;
    VoEnvelopeData position_; ///< in the sample, of which 1 is the end
};

} // namespace

VO_PLUGIN_ENTRY(Scratcher, AudioStream)

#include "audio/plugin/stream_plugin.h"
#include "plugins/common/entry.h"
#include "plugins/instruments/synthesizer/synthesizer.h"

namespace {

/// Makes every note from waves and noise.
class VoSynthesizer4NNAudioStreamPlugin final : public VoAudioStreamPlugin {
public:
    VoSynthesizer4NNAudioStreamPlugin() : VoAudioStreamPlugin(std::span<const VoParameterSpec>()) {}

    void SaveSettings(VoXMLItem& settings) const override { synthesizer_.mixer.Save(settings); }

    void LoadSettings(const VoXMLItem& settings) override {
        const auto commit = synthesizer_.mixer.Load(settings);
        const VoScopedLock lock(GetLock());
        commit();
    }

protected:
    void SetFormat() override { synthesizer_.mixer.SetFormat(GetChannelCount(), GetSampleRate()); }

    std::unique_ptr<VoVoice> CreateVoice(const VoStreamRequest& request) override {
        return synthesizer_.mixer.CreateVoice(request.gain, request.pitch);
    }

private:
    VoSynthesizer synthesizer_{GetLock()}; ///< changes only under both locks
};

} // namespace

VO_PLUGIN_ENTRY(Synthesizer4NN, AudioStream)

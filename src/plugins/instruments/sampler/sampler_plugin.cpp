#include "core/files/path.h"
#include "core/memory/exchange_scope.h"
#include "plugins/common/entry.h"
#include "plugins/common/sample_import.h"
#include "plugins/common/sample_instrument.h"
#include "plugins/common/shared_parameters.h"
#include "plugins/common/sound_voice.h"

#include <cmath>

namespace {

enum Parameter { kDelay };

constexpr VoParameterSpec kParameters[] = {
    VoSampleDelayParameter(),
};

/// Plays a sample once for every voice.
class VoSamplerAudioStreamPlugin final : public VoSampleInstrument {
public:
    VoSamplerAudioStreamPlugin() : VoSampleInstrument(kParameters, "filename", 1) {
        volume_.AddEndPoints(1, 1);
    }

    void SaveSettings(VoXMLItem& settings) const override {
        VoSampleInstrument::SaveSettings(settings);
        volume_.Save(settings.ReplaceSubItems("envelope"));
    }

    void LoadSettings(const VoXMLItem& settings) override {
        VoEnvelopeData volume = volume_;
        volume.Load(settings.CopySubItem("envelope"));
        const VoExchangeScope exchange([&] {
            const VoScopedLock lock(GetLock());
            std::swap(volume_, volume);
        });
        VoSampleInstrument::LoadSettings(settings);
    }

    std::intptr_t CallService(const VoString& name, VoServiceArgs* args) override {
        if (!VoSameName(name, "ImportSample") || !args)
            return -1;
        const auto getText = [&](int index) {
            const char* text = args->GetPointer<char>(index);
            return VoString::FromUTF8(text ? text : "");
        };
        ImportSample(getText(0), getText(1), getText(2));
        return GetSample() ? 0 : 1;
    }

protected:
    std::unique_ptr<VoVoice> CreateVoice(const VoStreamRequest& request) override {
        const VoCachedSample& sample = GetSample();
        if (!sample)
            return nullptr;
        const double start = std::trunc(-GetParameter(kDelay).GetLimitedReal() * GetSampleRate());
        const double step = sample->GetSampleRate() * request.pitch / GetSampleRate();
        return std::make_unique<VoSoundVoice>(sample, VoPlayhead(start, step, sample->GetLength(), volume_),
                                              static_cast<float>(request.gain));
    }

private:
    /// Plays a file from anywhere. One outside the folder of samples is copied to `group` in it first.
    void ImportSample(const VoString& group, const VoString& folder, const VoString& fileName) {
        std::optional<VoString> subPath = VoFindInSampleFolder(folder);
        if (!subPath) {
            subPath = "Imported/" + group;
            VoCopyToSampleFolder(VoJoinPath(VoGetAbsolutePath(folder), fileName), *subPath, fileName);
        }
        SetSample(*subPath, fileName, false);
    }

    VoEnvelopeData volume_; ///< over the sample; changes under the edit lock and the plug-in lock
};

} // namespace

VO_PLUGIN_ENTRY(Sampler, AudioStream)

#include "audio/library/audio_plugins_configuration.h"
#include "audio/plugin/stream_plugin.h"
#include "core/memory/exchange_scope.h"
#include "plugins/common/entry.h"
#include "plugins/common/sound_voice.h"
#include "plugins/instruments/subsample_synthesizer/random_bands.h"

#include <algorithm>

namespace {

VoSubSampleGenerator MakeInitialBands() {
    constexpr int kOffsets[] = {0, 16, 32, 80, 128, 576, 1024, 2560, 4096, 6144};
    VoSubSampleGenerator generator;
    for (std::size_t i = 0; i < generator.bands.size(); ++i)
        generator.bands[i].offset = kOffsets[i];
    return generator;
}

/// Mixes one sound out of a library of spectra and plays it once for every voice. `Regenerate` finds another
/// sound in the same library.
class VoSubSampleSynthesizerAudioStreamPlugin final : public VoAudioStreamPlugin {
public:
    VoSubSampleSynthesizerAudioStreamPlugin() : VoAudioStreamPlugin(std::span<const VoParameterSpec>()) {
        volume_.AddEndPoints(1, 1);
    }

    void Regenerate() override {
        ReloadLibrary();
        if (library_) {
            VoSharedRandom random;
            VoRandomizeBands(generator_, *library_, {}, random);
        }
        RenderSound(volume_);
    }

    void SaveSettings(VoXMLItem& settings) const override {
        settings.SetAttribute("subpath", subPath_);
        settings.SetAttribute("filename", fileName_);
        settings.SetNumber("coloroffset", static_cast<double>(spread_));
        volume_.Save(settings.ReplaceSubItems("envelope"));
        generator_.Save(settings.ReplaceSubItems("generator"));
    }

    void LoadSettings(const VoXMLItem& settings) override {
        VoString subPath = settings.GetAttribute("subpath");
        VoString fileName = settings.GetAttribute("filename");
        auto spread = static_cast<float>(
            std::clamp(settings.GetNumber("coloroffset", static_cast<double>(spread_)), 0.0, 1.0));
        VoSubSampleGenerator generator = generator_;
        generator.Load(settings.CopySubItem("generator"));
        VoEnvelopeData volume = volume_;
        volume.Load(settings.CopySubItem("envelope"));
        const VoExchangeScope exchange([&] {
            std::swap(subPath_, subPath);
            std::swap(fileName_, fileName);
            std::swap(spread_, spread);
            std::swap(generator_, generator);
        });
        ReloadLibrary();
        RenderSound(std::move(volume));
    }

protected:
    std::unique_ptr<VoVoice> CreateVoice(const VoStreamRequest& request) override {
        if (sound_.GetLength() == 0)
            return nullptr;
        // Nobody owns the sound but this plug-in: a voice goes on in what takes its place.
        const std::shared_ptr<const VoSampleBuffer> sound(std::shared_ptr<void>(), &sound_);
        const double step = sound->GetSampleRate() * request.pitch / GetSampleRate();
        return std::make_unique<VoSoundVoice>(sound, VoPlayhead(0, step, sound->GetLength(), volume_),
                                              static_cast<float>(request.gain));
    }

private:
    void ReloadLibrary() {
        VoAudioPluginsConfiguration& configuration = *VoAudioPluginsConfiguration::Get();
        const VoString path = configuration.SubSampleLibraryPath(subPath_, fileName_);
        library_.reset(); // first, so that the file is read again when it has changed
        library_ = configuration.AcquireSubSampleLibrary(path);
    }

    /// Puts the sound of the bands in place together with its volume. Without a library, and with one that is
    /// damaged, there is no sound.
    void RenderSound(VoEnvelopeData volume) {
        VoSampleBuffer sound;
        sound.Allocate(2, 0);
        const auto render = [&] {
            generator_.Render(*library_, sound, spread_);
            return true;
        };
        if (library_ && VoGuarded("RenderSound", false, render))
            NotifyHost(kVoSettingsChanged);
        else
            sound.Free();
        const VoScopedLock lock(GetLock());
        std::swap(sound_, sound);
        std::swap(volume_, volume);
    }

    // Under the edit lock.
    VoString subPath_ = "Natural";
    VoString fileName_ = "Natural Bass.kdSubSampleLib";
    std::shared_ptr<VoSubSampleLibrary> library_;
    VoSubSampleGenerator generator_ = MakeInitialBands();
    float spread_ = 0.2F; ///< between the colours of two channels

    // These change under the edit lock and the plug-in lock.
    VoEnvelopeData volume_; ///< over the sound
    VoSampleBuffer sound_;
};

} // namespace

VO_PLUGIN_ENTRY(SubSampleSynthesizer, AudioStream)

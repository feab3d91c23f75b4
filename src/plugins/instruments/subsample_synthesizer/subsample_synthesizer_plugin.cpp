#include "plugins/instruments/subsample_synthesizer/subsample_synthesizer_plugin.h"

#include "audio/library/audio_plugins_configuration.h"
#include "core/memory/exchange_scope.h"
#include "plugins/common/entry.h"
#include "plugins/instruments/subsample_synthesizer/subsample_voice.h"

#include <algorithm>

namespace {

VoSubSampleGenerator MakeInitialBands() {
    constexpr int kOffsets[] = {0, 16, 32, 80, 128, 576, 1024, 2560, 4096, 6144};
    VoSubSampleGenerator generator;
    for (std::size_t i = 0; i < generator.bands.size(); ++i)
        generator.bands[i].offset = kOffsets[i];
    return generator;
}

} // namespace

VoSubSampleSynthesizerAudioStreamPlugin::VoSubSampleSynthesizerAudioStreamPlugin()
    : VoFileInstrument(std::span<const VoParameterSpec>()), generator_(MakeInitialBands()),
      sound_(sounds_.Make()) {
    file_ = GetInitialFile();
}

void VoSubSampleSynthesizerAudioStreamPlugin::Regenerate() {
    ReloadLibrary();
    Randomize();
}

void VoSubSampleSynthesizerAudioStreamPlugin::SetFile(const VoSoundFile& file) {
    const bool isOther = std::exchange(file_, file) != file;
    ReloadLibrary();
    if (!isOther) {
        RenderSound(volume_);
        return;
    }
    generator_ = MakeInitialBands();
    Randomize();
}

void VoSubSampleSynthesizerAudioStreamPlugin::Randomize() {
    FollowLibrary();
    if (library_) {
        VoSharedRandom random;
        VoRandomizeBands(generator_, *library_, deviances, random);
    }
    RenderSound(volume_);
}

void VoSubSampleSynthesizerAudioStreamPlugin::SetBands(const VoSubSampleGenerator& generator, float spread) {
    generator_ = generator;
    spread_ = spread;
    FollowLibrary();
    RenderSound(volume_);
}

std::shared_ptr<const VoSampleBuffer> VoSubSampleSynthesizerAudioStreamPlugin::GetDisplaySound() const {
    return sound_->GetLength() > 0 ? sound_ : nullptr;
}

void VoSubSampleSynthesizerAudioStreamPlugin::SaveSettings(VoXMLItem& settings) const {
    settings.SetAttribute("subpath", file_.subPath);
    settings.SetAttribute("filename", file_.name);
    settings.SetNumber("coloroffset", static_cast<double>(spread_));
    volume_.Save(settings.ReplaceSubItems("envelope"));
    generator_.Save(settings.ReplaceSubItems("generator"));
}

void VoSubSampleSynthesizerAudioStreamPlugin::LoadSettings(const VoXMLItem& settings) {
    VoSoundFile file = {.subPath = settings.GetAttribute("subpath"),
                        .name = settings.GetAttribute("filename")};
    auto spread = static_cast<float>(
        std::clamp(settings.GetNumber("coloroffset", static_cast<double>(spread_)), 0.0, 1.0));
    VoSubSampleGenerator generator = generator_;
    generator.Load(settings.CopySubItem("generator"));
    VoEnvelopeData volume = volume_;
    volume.Load(settings.CopySubItem("envelope"));
    const VoExchangeScope exchange([&] {
        std::swap(file_, file);
        std::swap(spread_, spread);
        std::swap(generator_, generator);
    });
    if (!library_ || !IsSameFile(Identify(file_)))
        ReloadLibrary();
    RenderSound(std::move(volume));
}

std::unique_ptr<VoVoice>
VoSubSampleSynthesizerAudioStreamPlugin::CreateVoice(const VoStreamRequest& request) {
    if (sound_->GetLength() == 0)
        return nullptr;
    const double step = sound_->GetSampleRate() * request.pitch / GetSampleRate();
    return std::make_unique<VoSubSampleVoice>(sound_, VoPlayhead(0, step, sound_->GetLength(), volume_),
                                              static_cast<float>(request.gain), GetSampleRate());
}

void VoSubSampleSynthesizerAudioStreamPlugin::ReloadLibrary() {
    read_ = Identify(file_);
    library_.reset(); // first, which makes room for the next
    library_ = VoAudioPluginsConfiguration::Get()->AcquireSubSampleLibrary(read_.path);
}

void VoSubSampleSynthesizerAudioStreamPlugin::FollowLibrary() {
    const Reading file = Identify(file_);
    if (file != read_ && file.version != VoFileVersion()) // one that is away plays on
        ReloadLibrary();
}

VoString VoSubSampleSynthesizerAudioStreamPlugin::FindFile(const VoSoundFile& file) const {
    return VoAudioPluginsConfiguration::Get()->SubSampleLibraryPath(file.subPath, file.name);
}

void VoSubSampleSynthesizerAudioStreamPlugin::RenderSound(VoEnvelopeData volume) {
    VoSampleBuffer sound;
    sound.Allocate(2, 0);
    const auto render = [&] {
        generator_.Render(*library_, sound, spread_);
        return true;
    };
    if (library_ && VoGuarded("VoSubSampleSynthesizerAudioStreamPlugin::RenderSound", false, render))
        NotifyHost(kVoSettingsChanged);
    else
        sound.Free();
    std::shared_ptr<const VoSampleBuffer> next = sounds_.Make(std::move(sound));
    const VoScopedLock lock(GetLock());
    std::swap(sound_, next);
    std::swap(volume_, volume);
}

VO_PLUGIN_ENTRY(SubSampleSynthesizer, AudioStream)

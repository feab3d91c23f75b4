/*
 * Renders a sound from a spectrum library in advance, and plays the finished sound for each note.
 * Changes to the file, the bands or the color spread end in `RenderSound`, which publishes the
 * sound together with the volume curve. `ReloadLibrary` remembers the state of the file that it
 * read, so that `ReloadLibraryIfChanged` can detect a newer one. The edit lock guards the library
 * and the generator, while the plug-in lock is held just for the final swap.
 */
#include "plugins/instruments/subsample_synthesizer/subsample_synthesizer_plugin.h"

#include "audio/library/audio_plugins_configuration.h"
#include "core/memory/swap_with_rollback.h"
#include "plugins/common/plugin_entry.h"
#include "plugins/instruments/subsample_synthesizer/subsample_voice.h"

#include <algorithm>

namespace {

VoSubSampleGenerator CreateInitialGenerator() {
    // The start of each band in the spectrum, by band index. There must be an entry for every band
    // of the generator.
    constexpr int kOffsets[] = {0, 16, 32, 80, 128, 576, 1024, 2560, 4096, 6144};
    VoSubSampleGenerator generator;
    for (std::size_t i = 0; i < generator.bands.size(); ++i)
        generator.bands[i].offset = kOffsets[i];
    return generator;
}

} // namespace

VoSubSampleSynthesizerAudioStreamPlugin::VoSubSampleSynthesizerAudioStreamPlugin()
    : VoFileInstrument(std::span<const VoParameterSpec>()), generator_(CreateInitialGenerator()),
      sound_(sounds_.Create()) {
    // This only names the file. The library stays null until a later call loads it, and `sound_`
    // is an empty buffer rather than null.
    file_ = GetInitialFile();
}

void VoSubSampleSynthesizerAudioStreamPlugin::Regenerate() {
    // Reads the file even if it seems unchanged. `RandomizeBands` alone would reload it only after
    // a change.
    ReloadLibrary();
    RandomizeBands();
}

void VoSubSampleSynthesizerAudioStreamPlugin::SetFile(const VoSoundFile& file) {
    // Stores the new file and compares the old one with it in a single step.
    const bool isDifferentFile = std::exchange(file_, file) != file;
    ReloadLibrary();
    if (!isDifferentFile) {
        RenderSound(volumeCurve_);
        return;
    }
    // If the library can't be loaded, `RandomizeBands` leaves these initial bands in place, and
    // the sound becomes empty.
    generator_ = CreateInitialGenerator();
    RandomizeBands();
}

void VoSubSampleSynthesizerAudioStreamPlugin::RandomizeBands() {
    ReloadLibraryIfChanged();
    if (library_) {
        VoRandom random = VoTakeSharedRandom(3 * VoSubSampleLibrary::kGroupCount); // three for each band
        VoRandomizeBands(generator_, *library_, bandDeviances, random);
    }
    // Also runs without a library, to replace the old sound with an empty one.
    RenderSound(volumeCurve_);
}

void VoSubSampleSynthesizerAudioStreamPlugin::SetGenerator(const VoSubSampleGenerator& generator,
                                                           float colorSpread) {
    generator_ = generator;
    colorSpread_ = colorSpread;
    ReloadLibraryIfChanged();
    RenderSound(volumeCurve_);
}

std::shared_ptr<const VoSampleBuffer> VoSubSampleSynthesizerAudioStreamPlugin::GetSoundForDisplay() const {
    return sound_->GetLength() > 0 ? sound_ : nullptr;
}

void VoSubSampleSynthesizerAudioStreamPlugin::SaveSettings(VoXMLItem& settings) const {
    settings.SetAttribute("subpath", file_.subPath);
    settings.SetAttribute("filename", file_.name);
    settings.SetNumber("coloroffset", static_cast<double>(colorSpread_));
    volumeCurve_.Save(settings.RecreateSubItem("envelope"));
    generator_.Save(settings.RecreateSubItem("generator"));
}

void VoSubSampleSynthesizerAudioStreamPlugin::LoadSettings(const VoXMLItem& settings) {
    // Everything is read into local variables first, so a failure while reading leaves the
    // instrument unchanged. Missing text for the color spread falls back to the current value.
    VoSoundFile file = {.subPath = settings.GetAttribute("subpath"),
                        .name = settings.GetAttribute("filename")};
    auto colorSpread = static_cast<float>(
        std::clamp(settings.GetNumber("coloroffset", static_cast<double>(colorSpread_)), 0.0, 1.0));
    VoSubSampleGenerator generator = generator_;
    generator.Load(settings.CopySubItem("generator"));
    VoEnvelopeData volume = volumeCurve_;
    volume.Load(settings.CopySubItem("envelope"));
    // Undone if a later step throws. The volume curve isn't part of this swap, because
    // `RenderSound` must exchange it together with the sound.
    const VoSwapWithRollback scopedSwap([&] {
        std::swap(file_, file);
        std::swap(colorSpread_, colorSpread);
        std::swap(generator_, generator);
    });
    if (!library_ || !CanKeepSound(GetFileState(file_)))
        ReloadLibrary();
    RenderSound(std::move(volume));
}

std::unique_ptr<VoVoice>
VoSubSampleSynthesizerAudioStreamPlugin::CreateVoice(const VoStreamRequest& request) {
    if (sound_->GetLength() == 0)
        return nullptr;
    const double step = sound_->GetSampleRate() * request.pitch / GetSampleRate();
    // The voice keeps a reference to `sound_` itself, through which it notices a new sound. A
    // local copy of the pointer would leave that reference dangling.
    return std::make_unique<VoSubSampleVoice>(sound_, VoPlayhead(0, step, sound_->GetLength(), volumeCurve_),
                                              static_cast<float>(request.gain), GetSampleRate());
}

void VoSubSampleSynthesizerAudioStreamPlugin::ReloadLibrary() {
    // The state is recorded before the file is read. If the file changes during the reading, the
    // next comparison still finds a difference.
    lastReadFile_ = GetFileState(file_);
    library_.reset(); // frees memory before the file is read
    library_ = VoAudioPluginsConfiguration::GetInstance()->AcquireSubSampleLibrary(lastReadFile_.path);
}

void VoSubSampleSynthesizerAudioStreamPlugin::ReloadLibraryIfChanged() {
    const FileState file = GetFileState(file_);
    if (file != lastReadFile_ && file.version != VoFileVersion()) // if the file is missing, keep the library
        ReloadLibrary();
}

VoString VoSubSampleSynthesizerAudioStreamPlugin::FindFile(const VoSoundFile& file) const {
    return VoAudioPluginsConfiguration::GetInstance()->SubSampleLibraryPath(file.subPath, file.name);
}

void VoSubSampleSynthesizerAudioStreamPlugin::RenderSound(VoEnvelopeData volumeCurve) {
    VoSampleBuffer sound;
    sound.Allocate(2, 0);
    // `render` dereferences `library_`, so the condition below must test the pointer first. An
    // exception from a damaged library turns into `false`, and `Free` then discards whatever was
    // rendered so far.
    const auto render = [&] {
        generator_.Render(*library_, sound, colorSpread_);
        return true;
    };
    if (library_ && VoCatchAll("VoSubSampleSynthesizerAudioStreamPlugin::RenderSound", false, render))
        NotifyHost(kVoSettingsChanged);
    else
        sound.Free();
    std::shared_ptr<const VoSampleBuffer> next = sounds_.Create(std::move(sound));
    // The slow rendering is already done, so notes wait only for two swaps. Afterwards, `next` and
    // `volumeCurve` hold the old values. They are destroyed after `lock`, because they were
    // created before it, so no memory is freed under the lock.
    const VoScopedLock lock(GetPluginLock());
    std::swap(sound_, next);
    std::swap(volumeCurve_, volumeCurve);
}

VO_PLUGIN_ENTRY(SubSampleSynthesizer, AudioStream)

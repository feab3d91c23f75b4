/*
 * Loads multisamples, keeps their track mix and curves, and starts a voice for each note. Files
 * are read without holding the plug-in lock, which is taken only to exchange the results. The mix
 * exists in two forms: complete values for the loaded file, which playing notes share, and
 * optional values for saved settings, where a gap means the default of the file. While no file is
 * loaded, the optional form is what gets saved.
 */
#include "plugins/instruments/multisampler/multisampler_plugin.h"

#include "audio/library/audio_plugins_configuration.h"
#include "audio/plugin/parameter_text.h"
#include "core/memory/swap_with_rollback.h"
#include "core/random.h"
#include "plugins/common/plugin_entry.h"
#include "plugins/common/shared_parameters.h"
#include "plugins/instruments/multisampler/multisample_voice.h"

#include <algorithm>

namespace {

// The values are used as parameter indices, so their order must match `kParameters`. The assertion
// below only compares the counts.
enum Parameter { kDelay, kMaximalLength, kSingleSample, kParameterCount };

constexpr VoParameterSpec kParameters[] = {
    VoSampleDelayParameter(),
    VoRealParameter("maxlength", "Maximal length", {1.0, 20.0, 20.0}, VoParameterTextTimeUnlimited,
                    "<name>Maximal length</name> defines maximal length of each sample. If specified, every "
                    "longer sample is shortened to that value and faded out. Maximal length can "
                    "significantly reduce memory and CPU usage for long sounds such as ride cymbals."),
    VoSwitchParameter("singlesample", "Single sample", false,
                      "<name>Single sample</name> causes multisampler to use only one sample (which is from "
                      "the maximal velocity layer). It can significantly reduce memory and CPU usage, "
                      "especially for long sounds such as ride cymbals."),
};
static_assert(std::size(kParameters) == kParameterCount);

/// The notification code with which the host asks the plug-in to load its file again.
constexpr std::int32_t kReloadFile = 1;
/// The volume of a recording is divided by its RMS value, to normalize the loudness. The divisor is at least
/// this value, so that nearly silent recordings don't become loud.
constexpr double kMinRMS = 0.05;

/// The names of the attributes that store the settings of a track.
struct TrackAttributes {
    explicit TrackAttributes(std::size_t track) : number(VoString::FromUInt64(track)) {}

    // Must stay the first member, because the initializers below read it. Track 3 gets the names
    // "volume3", "pan3" and "enabling3".
    VoString number;
    VoString volume = "volume" + number;
    VoString pan = "pan" + number;
    VoString enabling = "enabling" + number;
};

// A missing attribute leaves its value empty, which differs from a stored 0: `CreateTrackMix`
// replaces only empty values by those of the file.
VoTrackMixSettings LoadTrackMix(const VoXMLItem& settings) {
    VoTrackMixSettings mix;
    for (std::size_t i = 0; i < mix.size(); ++i) {
        const TrackAttributes attributes(i);
        if (settings.FindAttribute(attributes.volume))
            mix[i].volume = settings.GetNumber(attributes.volume, 0.0);
        if (settings.FindAttribute(attributes.pan))
            mix[i].pan = settings.GetNumber(attributes.pan, 0.0);
        if (settings.FindAttribute(attributes.enabling))
            mix[i].isEnabled = settings.GetInteger(attributes.enabling, 1) != 0;
    }
    return mix;
}

void SaveTrackMix(const VoTrackMixSettings& mix, VoXMLItem& settings) {
    for (std::size_t i = 0; i < mix.size(); ++i) {
        const TrackAttributes attributes(i);
        // Remove old attributes for all possible tracks first. Otherwise, values of a previous
        // file with more tracks would remain in the settings.
        for (const VoString& name : {attributes.volume, attributes.pan, attributes.enabling})
            settings.RemoveAttributes(name);
        if (mix[i].volume)
            settings.SetNumber(attributes.volume, *mix[i].volume);
        if (mix[i].pan)
            settings.SetNumber(attributes.pan, *mix[i].pan);
        if (mix[i].isEnabled)
            settings.SetInteger(attributes.enabling, *mix[i].isEnabled);
    }
}

// Combines each value separately: a track with a saved volume of 0.5 but no saved pan gets the
// volume 0.5 and the pan of the file. The solo track isn't part of `settings`, so callers that
// want to keep it must copy it.
VoTrackMix CreateTrackMix(const VoMultiSample& multisample, const VoTrackMixSettings& settings = {}) {
    VoTrackMix mix;
    mix.trackCount = static_cast<int>(multisample.GetTracks().size());
    for (std::size_t i = 0; i < multisample.GetTracks().size(); ++i) {
        const VoMultiSample::Track& track = multisample.GetTracks()[i];
        mix.tracks[i] = {settings[i].volume.value_or(track.volume), settings[i].pan.value_or(track.pan),
                         settings[i].isEnabled.value_or(true)};
    }
    return mix;
}

} // namespace

VoMultiSamplerAudioStreamPlugin::VoMultiSamplerAudioStreamPlugin() : VoFileInstrument(kParameters) {
    velocityCurve_.AddEndPoints(0, 1);
}

void VoMultiSamplerAudioStreamPlugin::Notify(std::int32_t code) {
    // If no multisample is loaded, the mix remembered for the missing file is applied. If one is
    // loaded, reloading resets the mix to the values in the file.
    if (code == kReloadFile)
        SetFile(file_, !multisample_);
}

void VoMultiSamplerAudioStreamPlugin::UpdateParameters() {
    // `ReadMultiSample` stores the length even if it fails, so a failed attempt isn't repeated
    // until the length changes again.
    if (!multisample_ || GetMaxSampleLength() == lastMaxLength_)
        return;
    // If the file can't be read, keep the current multisample.
    if (std::shared_ptr<VoMultiSample> multisample = ReadMultiSample()) {
        VoTrackMix mix = CreateTrackMix(*multisample, GetTrackMixSettings());
        mix.soloTrack = trackMix_->soloTrack;
        // The mix is assigned to the existing shared object, so notes that are playing still
        // respond when tracks are switched. The old multisample ends up in the local pointer,
        // which is released after the lock.
        const VoScopedLock lock(GetPluginLock());
        multisample_.swap(multisample);
        *trackMix_ = mix;
    }
}

void VoMultiSamplerAudioStreamPlugin::SetFile(const VoSoundFile& file) {
    SetFile(file, file == file_);
}

void VoMultiSamplerAudioStreamPlugin::SetFile(const VoSoundFile& file, bool keepsMix) {
    NotifyHost(kVoSettingsChanged);
    // This must come first: the comparison needs the old `file_`, and `GetTrackMixSettings` needs
    // the multisample that `ReloadMultiSample` is about to release.
    mixOfMissingFile_ = file == file_ ? GetTrackMixSettings() : VoTrackMixSettings();
    file_ = file;
    const std::shared_ptr<VoMultiSample> multisample = ReloadMultiSample();
    // If loading fails, `multisample_` stays null and `GetTrackMixSettings` returns
    // `mixOfMissingFile_`, so the mix of the same file survives until it can be read.
    if (multisample) {
        VoTrackMix mix = CreateTrackMix(*multisample, keepsMix ? mixOfMissingFile_ : VoTrackMixSettings());
        if (keepsMix)
            mix.soloTrack = trackMix_->soloTrack;
        const VoScopedLock lock(GetPluginLock());
        multisample_ = multisample;
        *trackMix_ = mix;
    }
}

void VoMultiSamplerAudioStreamPlugin::SetTrackMix(const VoTrackMix& mix) {
    const VoScopedLock lock(GetPluginLock());
    // The file may have been loaded again since the panel read the mix, and may now have more tracks. The
    // additional tracks keep their settings.
    std::copy_n(mix.tracks.begin(), std::min(mix.trackCount, trackMix_->trackCount),
                trackMix_->tracks.begin());
    trackMix_->soloTrack = mix.soloTrack;
}

std::shared_ptr<const VoSampleBuffer> VoMultiSamplerAudioStreamPlugin::GetSoundForDisplay() const {
    if (!multisample_)
        return nullptr;
    // Return a copy, because a pointer into the multisample would keep all of it in memory. If this sound
    // can't be read, return an empty sound. Null would mean that there is nothing to play, but other
    // recordings may still be readable.
    try {
        return std::make_shared<const VoSampleBuffer>(multisample_->LoadSoundForDisplay());
    } catch (...) {
        multisample_->ReportLoadingFailure();
        return std::make_shared<const VoSampleBuffer>();
    }
}

void VoMultiSamplerAudioStreamPlugin::SaveSettings(VoXMLItem& settings) const {
    VoAudioStreamPlugin::SaveSettings(settings);
    settings.SetAttribute("subpath", file_.subPath);
    settings.SetAttribute("filename", file_.name);
    settings.SetInteger("solo", trackMix_->soloTrack);
    volumeCurve_.Save(settings.RecreateSubItem("envelope"));
    velocityCurve_.Save(settings.RecreateSubItem("velocity"));
    // Also works while the file is missing, because the remembered mix is returned then.
    SaveTrackMix(GetTrackMixSettings(), settings);
}

void VoMultiSamplerAudioStreamPlugin::LoadSettings(const VoXMLItem& settings) {
    // Start from copies of the current curves, so that a curve without an item in the settings
    // stays as it is. The members are only replaced at the end.
    VoEnvelopeData volume = volumeCurve_;
    VoEnvelopeData velocity = velocityCurve_;
    if (const VoXMLItem* curve = settings.FindSubItem("envelope"))
        volume.Load(*curve);
    if (const VoXMLItem* curve = settings.FindSubItem("velocity"))
        velocity.Load(*curve);
    const VoTrackMixSettings tracks = LoadTrackMix(settings);
    const int solo = settings.GetInteger("solo", -1);
    VoSoundFile file = {.subPath = settings.GetAttribute("subpath"),
                        .name = settings.GetAttribute("filename")};
    VoVector<double> values = ReadParameterValues(settings);
    NotifyHost(kVoSettingsChanged);
    // The new parameter values and the file must be in place before the multisample is requested
    // below, because that step depends on the file and on the maximal length.
    const VoSwapWithRollback scopedSwap([&] {
        SwapParameterValues(values);
        std::swap(file_, file);
    });

    std::shared_ptr<VoMultiSample> multisample = GetOrReloadMultiSample();
    mixOfMissingFile_ = tracks;
    // Without a multisample, the number of tracks and their defaults are unknown, so the current
    // mix stays and only the solo track changes.
    VoTrackMix mix = multisample ? CreateTrackMix(*multisample, tracks) : *trackMix_;
    mix.soloTrack = solo;
    {
        const VoScopedLock lock(GetPluginLock());
        // After the swaps, the locals hold the old multisample and curves. They outlive this
        // block, so they are destroyed without the lock.
        multisample_.swap(multisample);
        *trackMix_ = mix;
        std::swap(volumeCurve_, volume);
        std::swap(velocityCurve_, velocity);
    }
}

std::unique_ptr<VoVoice> VoMultiSamplerAudioStreamPlugin::CreateVoice(const VoStreamRequest& request) {
    // This is the case while a file is being loaded, or if it couldn't be read.
    if (!multisample_)
        return nullptr;
    const int index = ChooseRecord(request.layerGain[1]);
    const VoMultiSampleRecord& record = multisample_->GetRecords()[index];
    // The second layer gain also selects the velocity layer above. Example: gains of 1 and 0.5
    // with an RMS value of 0.2 give 2.5. For an RMS value of 0.01, the divisor is 0.05 and the
    // gain 10.
    const double gain = request.layerGain[0] * request.layerGain[1] / std::max(kMinRMS, record.GetRMS());
    const double delay = std::trunc(GetParameter(kDelay).GetClampedReal() * GetSampleRate());
    // The step converts between sample rates: a recording at 44100 Hz played at 48000 Hz with
    // pitch 1 advances 0.91875 frames per output frame. The playhead starts at a negative
    // position, by a whole number of frames, to create the delay.
    const double step = multisample_->GetSampleRate() * request.pitch / GetSampleRate();
    VoPlayhead playhead(-delay, step, multisample_->GetLength(), volumeCurve_);
    return std::make_unique<VoMultiSampleVoice>(multisample_, index, std::move(playhead), gain, trackMix_,
                                                GetSampleRate());
}

int VoMultiSamplerAudioStreamPlugin::ChooseRecord(double velocity) {
    const bool isSingle = GetParameter(kSingleSample).IsOn();
    const VoMultiSample::VelocityLayer& layer = VoFindVelocityLayer(
        multisample_->GetVelocityLayers(), velocityCurve_.ValueAt(isSingle ? 1.0 : velocity));
    // In single sample mode, the range shrinks to the first recording of the layer for velocity 1,
    // so no other recording is requested below.
    const int last = isSingle ? layer.firstRecord : layer.lastRecord;
    int record = layer.firstRecord;
    // Example: for the recordings 4 to 7 and the random number 10, 10 % 4 is 2, which selects
    // recording 6.
    if (!isSingle)
        record += static_cast<int>(VoTakeSharedRandom(1).NextInteger()) % (last - layer.firstRecord + 1);
    if (multisample_->GetRecords()[record].IsLoaded())
        return record;
    // Load the layer for later notes. For this note, return the recording whose start is preloaded.
    multisample_->RequestLoad(layer.firstRecord, last);
    return layer.firstRecord;
}

// Tracks beyond those of the multisample stay empty, so `SaveTrackMix` writes nothing for them.
VoTrackMixSettings VoMultiSamplerAudioStreamPlugin::GetTrackMixSettings() const {
    if (!multisample_)
        return mixOfMissingFile_;
    VoTrackMixSettings settings;
    for (std::size_t i = 0; i < multisample_->GetTracks().size(); ++i)
        settings[i] = {trackMix_->tracks[i].volume, trackMix_->tracks[i].pan, trackMix_->tracks[i].isEnabled};
    return settings;
}

double VoMultiSamplerAudioStreamPlugin::GetMaxSampleLength() const {
    const VoParameterDescriptor& length = GetParameter(kMaximalLength);
    const double seconds = length.GetClampedReal();
    // The top of the range means no limit: 19 seconds is returned as it is, but 20 becomes
    // `kUnlimited`.
    return seconds < length.values.real.maximum ? seconds : VoMultiSample::kUnlimited;
}

std::shared_ptr<VoMultiSample> VoMultiSamplerAudioStreamPlugin::ReadMultiSample() {
    // Remember what is being read before trying, because `UpdateParameters` compares this length
    // even after a failure. The result is only returned. Callers have to store it in
    // `multisample_` under the plug-in lock.
    lastMaxLength_ = GetMaxSampleLength();
    lastReadFile_ = GetFileState(file_);
    if (file_.name.IsEmpty())
        return nullptr;
    std::shared_ptr<VoMultiSample> next =
        VoAudioPluginsConfiguration::GetInstance()->AcquireMultiSample(lastReadFile_.path, lastMaxLength_);
    // If reading fails, the current multisample stays in use. Clear the version of the file, so that
    // `LoadSettings` tries to read the file again.
    if (!next && multisample_)
        lastReadFile_.version = {};
    return next;
}

VoString VoMultiSamplerAudioStreamPlugin::FindFile(const VoSoundFile& file) const {
    return VoAudioPluginsConfiguration::GetInstance()->MultiSamplePath(file.subPath, file.name);
}

std::shared_ptr<VoMultiSample> VoMultiSamplerAudioStreamPlugin::GetOrReloadMultiSample() {
    const FileState reading = GetFileState(file_);
    // The current multisample is given up only if it is missing or no longer fits the file.
    if (!multisample_ || !CanKeepSound(reading))
        return ReloadMultiSample();
    // If just the length has changed, the current multisample stays loaded while the file is read,
    // so that it can serve as the fallback below.
    const std::shared_ptr<VoMultiSample> next =
        GetMaxSampleLength() == lastMaxLength_ ? multisample_ : ReadMultiSample();
    return next ? next : multisample_;
}

std::shared_ptr<VoMultiSample> VoMultiSamplerAudioStreamPlugin::ReloadMultiSample() {
    std::shared_ptr<VoMultiSample> previous;
    // Copied before taking the lock, so that no memory is allocated while holding it. The plug-in
    // continues with the copy, whose values are equal until the caller assigns a new mix.
    auto mix = std::make_shared<VoTrackMix>(*trackMix_);
    {
        const VoScopedLock lock(GetPluginLock());
        previous.swap(multisample_);
        // Notes that are playing keep the old mix, so that the mix of the next file doesn't affect them.
        trackMix_.swap(mix);
    }
    // Notes that are playing have their own references, so the old multisample remains in memory
    // until they end too.
    previous.reset(); // frees memory before the file is read
    return ReadMultiSample();
}

VO_PLUGIN_ENTRY(MultiSampler, AudioStream)

#include "plugins/instruments/multisampler/multisampler_plugin.h"

#include "audio/library/audio_plugins_configuration.h"
#include "audio/plugin/parameter_text.h"
#include "core/memory/exchange_scope.h"
#include "core/random.h"
#include "plugins/common/entry.h"
#include "plugins/common/shared_parameters.h"
#include "plugins/instruments/multisampler/multisample_voice.h"

#include <algorithm>

namespace {

enum Parameter { kDelay, kMaximalLength, kSingleSample, kParameterCount };

constexpr VoParameterSpec kParameters[] = {
    VoSampleDelayParameter(),
    VoRealParameter("maxlength", "Maximal length", {1.0, 20.0, 20.0}, VoParameterTextTimeUnlimited,
                    "<name>Maximal length</name> defines maximal length of each sample. If specified, every "
                    "longer sample is shorten to that value and fade-out is applied. Maximal length can "
                    "significantly reduce memory and CPU usage for long sounds such as ride cymbals."),
    VoSwitchParameter("singlesample", "Single sample", false,
                      "<name>Single sample</name> causes multisampler to use only one sample (which is from "
                      "the maximal velocity layer). It can significantly reduce memory and CPU usage, "
                      "especially for long sounds such as ride cymbals."),
};
static_assert(std::size(kParameters) == kParameterCount);

/// The host's notification that asks for the file to be read again.
constexpr std::int32_t kReload = 1;
/// Softer recordings don't get any louder than this one.
constexpr double kLeastRMS = 0.05;

/// The settings of one track.
struct TrackAttributes {
    explicit TrackAttributes(std::size_t track) : number(VoString::FromUInt64(track)) {}

    VoString number;
    VoString volume = "volume" + number;
    VoString pan = "pan" + number;
    VoString enabling = "enabling" + number;
};

VoTrackMixSettings LoadMix(const VoXMLItem& settings) {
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

void SaveMix(const VoTrackMixSettings& mix, VoXMLItem& settings) {
    for (std::size_t i = 0; i < mix.size(); ++i) {
        const TrackAttributes attributes(i);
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

VoTrackMix MakeMix(const VoMultiSample& multisample, const VoTrackMixSettings& settings = {}) {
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
    velocity_.AddEndPoints(0, 1);
}

void VoMultiSamplerAudioStreamPlugin::Notify(std::int32_t code) {
    if (code == kReload)
        SetFile(file_, !multisample_);
}

void VoMultiSamplerAudioStreamPlugin::UpdateParameters() {
    if (!multisample_ || GetMaximalLength() == readLength_)
        return;
    // What plays goes on if the file has gone.
    if (std::shared_ptr<VoMultiSample> multisample = ReadFile()) {
        VoTrackMix mix = MakeMix(*multisample, DescribeMix());
        mix.solo = mix_.solo;
        const VoScopedLock lock(GetLock());
        multisample_.swap(multisample);
        mix_ = mix;
    }
}

void VoMultiSamplerAudioStreamPlugin::SetFile(const VoSoundFile& file) {
    SetFile(file, file == file_);
}

void VoMultiSamplerAudioStreamPlugin::SetFile(const VoSoundFile& file, bool keepsMix) {
    NotifyHost(kVoSettingsChanged);
    missingMix_ = file == file_ ? DescribeMix() : VoTrackMixSettings();
    file_ = file;
    const std::shared_ptr<VoMultiSample> multisample = Reload();
    if (multisample) {
        VoTrackMix mix = MakeMix(*multisample, keepsMix ? missingMix_ : VoTrackMixSettings());
        if (keepsMix)
            mix.solo = mix_.solo;
        const VoScopedLock lock(GetLock());
        multisample_ = multisample;
        mix_ = mix;
    }
}

void VoMultiSamplerAudioStreamPlugin::SetMix(const VoTrackMix& mix) {
    const VoScopedLock lock(GetLock());
    // The file may have got more tracks since the panel read the mix. These tracks keep their settings.
    std::copy_n(mix.tracks.begin(), std::min(mix.trackCount, mix_.trackCount), mix_.tracks.begin());
    mix_.solo = mix.solo;
}

std::shared_ptr<const VoSampleBuffer> VoMultiSamplerAudioStreamPlugin::GetDisplaySound() const {
    if (!multisample_)
        return nullptr;
    // A copy, so that a picture doesn't keep a whole multisample. What can't be read may still play.
    try {
        return std::make_shared<const VoSampleBuffer>(multisample_->LoadDisplaySound());
    } catch (...) {
        multisample_->ReportDamage();
        return std::make_shared<const VoSampleBuffer>();
    }
}

void VoMultiSamplerAudioStreamPlugin::SaveSettings(VoXMLItem& settings) const {
    VoAudioStreamPlugin::SaveSettings(settings);
    settings.SetAttribute("subpath", file_.subPath);
    settings.SetAttribute("filename", file_.name);
    settings.SetInteger("solo", mix_.solo);
    volume_.Save(settings.ReplaceSubItems("envelope"));
    velocity_.Save(settings.ReplaceSubItems("velocity"));
    SaveMix(DescribeMix(), settings);
}

void VoMultiSamplerAudioStreamPlugin::LoadSettings(const VoXMLItem& settings) {
    VoEnvelopeData volume = volume_;
    VoEnvelopeData velocity = velocity_;
    if (const VoXMLItem* curve = settings.FindSubItem("envelope"))
        volume.Load(*curve);
    if (const VoXMLItem* curve = settings.FindSubItem("velocity"))
        velocity.Load(*curve);
    const VoTrackMixSettings tracks = LoadMix(settings);
    const int solo = settings.GetInteger("solo", -1);
    VoSoundFile file = {.subPath = settings.GetAttribute("subpath"),
                        .name = settings.GetAttribute("filename")};
    VoVector<double> values = ReadParameters(settings);
    NotifyHost(kVoSettingsChanged);
    const VoExchangeScope exchange([&] {
        ExchangeParameters(values);
        std::swap(file_, file);
    });

    std::shared_ptr<VoMultiSample> multisample = KeepOrReload();
    missingMix_ = tracks;
    VoTrackMix mix = multisample ? MakeMix(*multisample, tracks) : mix_;
    mix.solo = solo;
    {
        const VoScopedLock lock(GetLock());
        multisample_.swap(multisample);
        mix_ = mix;
        std::swap(volume_, volume);
        std::swap(velocity_, velocity);
    }
}

std::unique_ptr<VoVoice> VoMultiSamplerAudioStreamPlugin::CreateVoice(const VoStreamRequest& request) {
    if (!multisample_)
        return nullptr;
    const int index = ChooseRecord(request.layerGain[1]);
    const VoMultiSampleRecord& record = multisample_->GetRecords()[index];
    const double gain = request.layerGain[0] * request.layerGain[1] / std::max(kLeastRMS, record.GetRMS());
    const double delay = std::trunc(GetParameter(kDelay).GetLimitedReal() * GetSampleRate());
    const double step = multisample_->GetSampleRate() * request.pitch / GetSampleRate();
    VoPlayhead playhead(-delay, step, multisample_->GetLength(), volume_);
    return std::make_unique<VoMultiSampleVoice>(multisample_, index, std::move(playhead), gain, mix_,
                                                GetSampleRate());
}

int VoMultiSamplerAudioStreamPlugin::ChooseRecord(double velocity) {
    const bool isSingle = GetParameter(kSingleSample).IsOn();
    const VoMultiSample::Group& group =
        VoFindGroup(multisample_->GetGroups(), velocity_.ValueAt(isSingle ? 1.0 : velocity));
    const int last = isSingle ? group.first : group.last;
    int record = group.first;
    if (!isSingle)
        record += static_cast<int>(VoSharedRandom().Draw()) % (last - group.first + 1);
    if (multisample_->GetRecords()[record].IsLoaded())
        return record;
    multisample_->RequestLoad(group.first, last); // for later notes
    return group.first;                           // its beginning is always there
}

VoTrackMixSettings VoMultiSamplerAudioStreamPlugin::DescribeMix() const {
    if (!multisample_)
        return missingMix_;
    VoTrackMixSettings settings;
    for (std::size_t i = 0; i < multisample_->GetTracks().size(); ++i)
        settings[i] = {mix_.tracks[i].volume, mix_.tracks[i].pan, mix_.tracks[i].isEnabled};
    return settings;
}

double VoMultiSamplerAudioStreamPlugin::GetMaximalLength() const {
    const VoParameterDescriptor& length = GetParameter(kMaximalLength);
    const double seconds = length.GetLimitedReal();
    return seconds < length.values.real.maximum ? seconds : VoMultiSample::kUnlimited;
}

std::shared_ptr<VoMultiSample> VoMultiSamplerAudioStreamPlugin::ReadFile() {
    readLength_ = GetMaximalLength();
    read_ = Identify(file_);
    if (file_.name.IsEmpty())
        return nullptr;
    std::shared_ptr<VoMultiSample> next =
        VoAudioPluginsConfiguration::Get()->AcquireMultiSample(read_.path, readLength_);
    if (!next && multisample_)
        read_.version = {}; // what plays on is another version or length: the next settings read it again
    return next;
}

VoString VoMultiSamplerAudioStreamPlugin::FindFile(const VoSoundFile& file) const {
    return VoAudioPluginsConfiguration::Get()->MultiSamplePath(file.subPath, file.name);
}

std::shared_ptr<VoMultiSample> VoMultiSamplerAudioStreamPlugin::KeepOrReload() {
    const Reading reading = Identify(file_);
    if (!multisample_ || !IsSameFile(reading))
        return Reload();
    const std::shared_ptr<VoMultiSample> next = GetMaximalLength() == readLength_ ? multisample_ : ReadFile();
    return next ? next : multisample_;
}

std::shared_ptr<VoMultiSample> VoMultiSamplerAudioStreamPlugin::Reload() {
    std::shared_ptr<VoMultiSample> last;
    {
        const VoScopedLock lock(GetLock());
        last.swap(multisample_);
    }
    last.reset(); // first, which makes room for the next
    return ReadFile();
}

VO_PLUGIN_ENTRY(MultiSampler, AudioStream)

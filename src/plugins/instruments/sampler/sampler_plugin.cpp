/*
 * Plays a sample once for each note and offers the service "ImportSample" for loading a sample by
 * folder and file name. `CallService` unpacks the arguments for `ImportSample`, which makes the
 * file available in the sample folder and then selects it with `SetFile`. Later notes get that
 * sample from `GetSample` in `CreateVoice`.
 */
#include "plugins/instruments/sampler/sampler_plugin.h"

#include "core/files/path.h"
#include "platform/file_system.h"
#include "plugins/common/plugin_entry.h"
#include "plugins/common/sample_import.h"
#include "plugins/common/shared_parameters.h"
#include "plugins/instruments/sampler/sampler_voice.h"

#include <cmath>

namespace {

enum Parameter { kDelay, kParameterCount };

constexpr VoParameterSpec kParameters[] = {
    VoSampleDelayParameter(),
};
// Compares just the counts. The enumerators are also indices into `kParameters`, so both lists
// must keep the same order.
static_assert(std::size(kParameters) == kParameterCount);

} // namespace

VoSamplerAudioStreamPlugin::VoSamplerAudioStreamPlugin()
    : VoSampleInstrument(kParameters, "filename", "envelope") {
    SetThirdStatusByte();
}

std::intptr_t VoSamplerAudioStreamPlugin::CallService(const VoString& name, VoServiceArgs* args) {
    // The result is -1 for an unknown service or missing arguments, 0 for a playable sample and 1
    // for a failed import.
    if (!VoNamesMatch(name, "ImportSample") || !args)
        return -1;
    const auto getText = [&](int index) {
        const char* text = args->GetPointer<char>(index);
        return VoString::FromUTF8(text ? text : "");
    };
    return ImportSample(getText(0), getText(1), getText(2)) ? 0 : 1;
}

std::unique_ptr<VoVoice> VoSamplerAudioStreamPlugin::CreateVoice(const VoStreamRequest& request) {
    const VoCachedSample& sample = GetSample();
    if (!sample)
        return nullptr;
    // A delay gives a negative start: 0.5 at 44100 Hz becomes -22050.
    const double start = std::trunc(-GetParameter(kDelay).GetClampedReal() * GetSampleRate());
    // Sample frames per output frame: a 22050 Hz sample at pitch 2 and an output rate of 44100 Hz
    // give 1.
    const double step = sample->GetSampleRate() * request.pitch / GetSampleRate();
    return std::make_unique<VoSamplerVoice>(sample,
                                            VoPlayhead(start, step, sample->GetLength(), GetVolumeCurve()),
                                            static_cast<float>(request.gain));
}

bool VoSamplerAudioStreamPlugin::ImportSample(const VoString& group, const VoString& folder,
                                              const VoString& fileName) {
    // A folder inside the sample folder yields its subpath, and the file is used where it is.
    // Without a value, the file must be copied first.
    std::optional<VoString> subPath = VoGetPathInSampleFolder(folder);
    if (!subPath) {
        const VoString source = VoJoinPath(VoGetAbsolutePath(folder), fileName);
        // A file that can't be played must not replace an older copy, which other instruments may play. If
        // the file can't even be read, copying it reports the reason.
        const bool isReadable = !VoTestReadAccess(source.ToUTF8());
        if (isReadable && !VoAudioPluginsConfiguration::GetInstance()->AcquireSample(source))
            return false;
        subPath = "Imported/" + group;
        VoCopyToSampleFolder(source, *subPath, fileName);
    }
    SetFile({.subPath = *subPath, .name = fileName});
    // `SetFile` returns nothing that is used here, so the presence of a sample decides the result.
    return GetSample() != nullptr;
}

VO_PLUGIN_ENTRY(Sampler, AudioStream)

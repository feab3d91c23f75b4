#include "plugins/instruments/scratcher/scratcher_plugin.h"

#include "audio/plugin/parameter_text.h"
#include "core/memory/exchange_scope.h"
#include "plugins/common/entry.h"
#include "plugins/instruments/scratcher/scratch_voice.h"

#include <cmath>

namespace {

enum Parameter { kLength, kParameterCount };

constexpr VoParameterSpec kParameters[] = {
    VoRealParameter("length", "Length", {0.01, 10.0, 1.0}, VoParameterTextTimeMS,
                    "<name>Length</name> defines length of resulting sound."),
};
static_assert(std::size(kParameters) == kParameterCount);

} // namespace

VoScratcherAudioStreamPlugin::VoScratcherAudioStreamPlugin()
    : VoSampleInstrument(kParameters, "FileName", "Envelope") {
    position_.AddEndPoints(0, 1);
}

void VoScratcherAudioStreamPlugin::SaveSettings(VoXMLItem& settings) const {
    VoSampleInstrument::SaveSettings(settings);
    position_.Save(settings.ReplaceSubItems("Scratch"));
}

void VoScratcherAudioStreamPlugin::LoadSettings(const VoXMLItem& settings) {
    VoEnvelopeData position = position_;
    position.Load(settings.CopySubItem("Scratch"));
    const VoExchangeScope exchange([&] { Exchange(position_, position); });
    VoSampleInstrument::LoadSettings(settings);
}

double VoScratcherAudioStreamPlugin::GetLength() const {
    return GetParameter(kLength).GetLimitedReal();
}

std::unique_ptr<VoVoice> VoScratcherAudioStreamPlugin::CreateVoice(const VoStreamRequest& request) {
    const VoCachedSample& sample = GetSample();
    // The pitch both shortens the curves and speeds up the way through them.
    const double length = std::trunc(GetLength() * GetSampleRate()) / request.pitch;
    if (!sample || sample->GetLength() == 0 || length < 1)
        return nullptr;
    return std::make_unique<VoScratchVoice>(sample, GetVolume(), position_, length, request.pitch,
                                            request.gain);
}

VO_PLUGIN_ENTRY(Scratcher, AudioStream)

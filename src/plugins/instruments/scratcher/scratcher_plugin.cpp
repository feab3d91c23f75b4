/*
 * Creates voices that move through the sample along an editable position curve. `CreateVoice`
 * passes the sample, the inherited volume curve and the position curve to a `VoScratchVoice`. The
 * position curve is saved as the item "Scratch", next to the settings of the base class.
 */
#include "plugins/instruments/scratcher/scratcher_plugin.h"

#include "audio/plugin/parameter_text.h"
#include "core/memory/swap_with_rollback.h"
#include "plugins/common/plugin_entry.h"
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
    positionCurve_.AddEndPoints(0, 1);
}

void VoScratcherAudioStreamPlugin::SaveSettings(VoXMLItem& settings) const {
    VoSampleInstrument::SaveSettings(settings);
    positionCurve_.Save(settings.RecreateSubItem("Scratch"));
}

void VoScratcherAudioStreamPlugin::LoadSettings(const VoXMLItem& settings) {
    // The item is loaded into a copy, so a failure while reading it leaves `positionCurve_` as it
    // was.
    VoEnvelopeData position = positionCurve_;
    position.Load(settings.CopySubItem("Scratch"));
    // The swap precedes the call of the base class, and is undone if that call throws. Thus the
    // curve and the other settings change together or not at all.
    const VoSwapWithRollback scopedSwap([&] { SwapCurve(positionCurve_, position); });
    VoSampleInstrument::LoadSettings(settings);
}

double VoScratcherAudioStreamPlugin::GetNoteLength() const {
    return GetParameter(kLength).GetClampedReal();
}

std::unique_ptr<VoVoice> VoScratcherAudioStreamPlugin::CreateVoice(const VoStreamRequest& request) {
    const VoCachedSample& sample = GetSample();
    // The pitch applies twice, for compatibility: it divides the length of the curves here, and it is also
    // the speed at which the voice moves along the curves.
    const double length = std::trunc(GetNoteLength() * GetSampleRate()) / request.pitch;
    // `VoScratchVoice` needs at least one sample frame. As an example of the length, 1 second at
    // 44100 Hz and pitch 2 gives 22050 curve frames. The voice passes through them in steps of 2,
    // so it lasts 11025 output frames, or a quarter of a second.
    if (!sample || sample->GetLength() == 0 || length < 1)
        return nullptr;
    return std::make_unique<VoScratchVoice>(sample, GetVolumeCurve(), positionCurve_, length, request.pitch,
                                            request.gain);
}

VO_PLUGIN_ENTRY(Scratcher, AudioStream)

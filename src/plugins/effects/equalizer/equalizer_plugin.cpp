#include "plugins/effects/equalizer/equalizer_plugin.h"

#include "core/memory/exchange_scope.h"
#include "plugins/common/entry.h"
#include "plugins/common/old_gain.h"

#include <algorithm>

namespace {

/// Twice what the panel offers: older settings hold gains that turn out so large.
constexpr double kLargestGain = 48.0;

/// A band of older settings, which had three and kept them as attributes.
struct OldBand {
    std::size_t index; ///< of the band that takes its place
    VoString shelf, pitch, gain, q;
    VoFilterType shelfType;
};
const OldBand kOldBands[] = {
    {0, "parameterlowshelf", "parameterlowfreq", "parameterlowgain", "parameterlowq",
     VoFilterType::kLowShelf},
    {3, "", "parametermidfreq", "parametermiddlegain", "parametermiddleq", VoFilterType::kPeak},
    {5, "parameterhighshelf", "parameterhighfreq", "parameterhighgain", "parameterhighq",
     VoFilterType::kHighShelf},
};
/// Tells older settings from newer ones.
constexpr VoString kOldMark = "parameterhighfreq";

void SaveBand(const VoEqualizerBand& band, VoXMLItem& point) {
    point.SetNumber("x", band.pitch);
    point.SetNumber("y", band.gain);
    if (!band.isEnabled)
        point.SetInteger("enabled", 0);
    point.SetNumber("q", band.GetQ());
    point.SetAttribute("type", VoNameOf(band.type));
}

void LoadBand(VoEqualizerBand& band, const VoXMLItem& point, double gainScale) {
    band.pitch = point.GetNumber("x", band.pitch);
    if (point.FindAttribute("y"))
        band.gain = point.GetNumber("y", 0.0) * gainScale;
    band.isEnabled = point.GetInteger("enabled", 1) != 0;
    band.SetQ(point.GetNumber("q", 0.0));
    if (const VoString* type = point.FindAttribute("type"))
        band.type = VoParse<VoFilterType>(*type);
}

void LoadOldBand(VoEqualizerBand& band, const OldBand& old, const VoXMLItem& settings, double gainScale) {
    band.type = settings.GetInteger(old.shelf, 0) != 0 ? old.shelfType : VoFilterType::kPeak;
    band.pitch = settings.GetNumber(old.pitch, 3.0);
    band.gain = settings.GetNumber(old.gain, 0.0) * gainScale;
    band.SetQ(settings.GetNumber(old.q, 1.0));
    band.isEnabled = true;
}

} // namespace

void VoSaveBands(const VoEqualizerBands& bands, VoXMLItem& graph) {
    for (const VoEqualizerBand& band : bands)
        SaveBand(band, graph.AppendSubItem("point"));
}

void VoLoadBands(VoEqualizerBands& bands, const VoXMLItem& graph, double gainScale) {
    VoXMLItemIterator points(graph, "point");
    for (VoEqualizerBand& band : bands)
        if (const VoXMLItem* point = points.Next())
            LoadBand(band, *point, gainScale);
}

VoEqualizerAudioEffectPlugin::VoEqualizerAudioEffectPlugin()
    : VoAudioEffectPlugin(std::span<const VoParameterSpec>()), bands_(VoMakeInitialBands()) {}

VoEqualizer::Filters VoEqualizerAudioEffectPlugin::MakeFilters(const VoEqualizerBands& bands) const {
    double sampleRate = 48000; // to be seen before the host has set a format
    {
        const VoScopedLock lock(GetLock());
        if (GetChannelCount() > 0)
            sampleRate = GetSampleRate();
    }
    return VoEqualizer::Design(bands, sampleRate);
}

void VoEqualizerAudioEffectPlugin::UpdateParameters() {
    const VoEqualizer::Filters filters = MakeFilters(bands_);
    const VoScopedLock lock(GetLock());
    equalizer_.SetFilters(filters);
}

void VoEqualizerAudioEffectPlugin::SaveSettings(VoXMLItem& settings) const {
    for (const OldBand& old : kOldBands)
        for (const VoString& name : {old.shelf, old.pitch, old.gain, old.q})
            settings.RemoveAttributes(name);
    VoSaveBands(bands_, settings.ReplaceSubItems("graph"));
    settings.SetInteger("halfgain", 0);
}

void VoEqualizerAudioEffectPlugin::LoadSettings(const VoXMLItem& settings) {
    const double gainScale = VoHoldsHalfGains(settings) ? 2.0 : 1.0;
    VoEqualizerBands bands = bands_;
    if (const VoXMLItem* graph = settings.FindSubItem("graph"))
        VoLoadBands(bands, *graph, gainScale);
    if (settings.FindAttribute(kOldMark))
        for (const OldBand& old : kOldBands)
            LoadOldBand(bands[old.index], old, settings, gainScale);
    for (VoEqualizerBand& band : bands) {
        band.pitch = std::clamp(band.pitch, VoEqualizerBand::kLowestPitch, VoEqualizerBand::kHighestPitch);
        band.gain = std::clamp(band.gain, -kLargestGain, kLargestGain);
    }
    const VoExchangeScope exchange([&] { std::swap(bands_, bands); });
    UpdateParameters();
}

VO_PLUGIN_ENTRY(Equalizer, AudioEffect)

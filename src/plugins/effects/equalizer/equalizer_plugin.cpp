/*
 * Connects the equalizer to the plug-in interface and stores its bands as XML. The bands in
 * `bands_` are the editable state, and the filters are derived from them, so each change of the
 * bands needs a call of UpdateParameters before it can be heard. Loading works on a copy: points
 * of the graph come first, then attributes of older settings, then the range limits, and only the
 * finished bands replace the current ones. The edit lock protects the bands, while the plug-in
 * lock protects the handover of the filters.
 */
#include "plugins/effects/equalizer/equalizer_plugin.h"

#include "core/memory/swap_with_rollback.h"
#include "plugins/common/old_gain.h"
#include "plugins/common/plugin_entry.h"

#include <algorithm>

namespace {

/// The maximum gain of a loaded band, in dB. This is twice the maximum of the panel, because the gains from
/// older settings are doubled when they are loaded.
constexpr double kMaxStoredGain = 48.0;

/// The format of a band in older settings, which have only three bands and store them as attributes.
struct LegacyBand {
    std::size_t bandIndex; ///< index of the band that receives these values
    VoString shelfAttribute, frequencyAttribute, gainAttribute, qAttribute;
    VoFilterType shelfType;
};
// The three older bands go to the first, fourth and sixth of the six bands. The middle one is a
// peak in any case, because its shelf type is also kPeak.
const LegacyBand kLegacyBands[] = {
    {0, "parameterlowshelf", "parameterlowfreq", "parameterlowgain", "parameterlowq",
     VoFilterType::kLowShelf},
    {3, "", "parametermidfreq", "parametermiddlegain", "parametermiddleq", VoFilterType::kPeak},
    {5, "parameterhighshelf", "parameterhighfreq", "parameterhighgain", "parameterhighq",
     VoFilterType::kHighShelf},
};
/// An attribute that only older settings contain.
constexpr VoString kLegacyAttribute = "parameterhighfreq";

void SaveBand(const VoEqualizerBand& band, VoXMLItem& point) {
    point.SetNumber("x", band.logFrequency);
    point.SetNumber("y", band.gain);
    // Only a disabled band gets this attribute, because LoadBand takes a missing one as enabled.
    if (!band.isEnabled)
        point.SetInteger("enabled", 0);
    point.SetNumber("q", band.GetQ());
    point.SetAttribute("type", VoGetName(band.type));
}

void LoadBand(VoEqualizerBand& band, const VoXMLItem& point, double gainScale) {
    band.logFrequency = point.GetNumber("x", band.logFrequency);
    // The scale applies only to a stored gain. Without "y", the band keeps its gain, which must
    // not be doubled.
    if (point.FindAttribute("y"))
        band.gain = point.GetNumber("y", 0.0) * gainScale;
    band.isEnabled = point.GetInteger("enabled", 1) != 0;
    // Unlike a missing frequency, a missing Q doesn't keep the old value: 0 is clamped to 0.05,
    // which makes the band as wide as possible.
    band.SetQ(point.GetNumber("q", 0.0));
    if (const VoString* type = point.FindAttribute("type"))
        band.type = VoParseEnum<VoFilterType>(*type);
}

void LoadLegacyBand(VoEqualizerBand& band, const LegacyBand& legacy, const VoXMLItem& settings,
                    double gainScale) {
    // Every field is overwritten here, so nothing of the band's earlier state survives. A missing
    // frequency becomes 3.0, which is 1000 Hz.
    band.type = settings.GetInteger(legacy.shelfAttribute, 0) != 0 ? legacy.shelfType : VoFilterType::kPeak;
    band.logFrequency = settings.GetNumber(legacy.frequencyAttribute, 3.0);
    band.gain = settings.GetNumber(legacy.gainAttribute, 0.0) * gainScale;
    band.SetQ(settings.GetNumber(legacy.qAttribute, 1.0));
    band.isEnabled = true;
}

} // namespace

void VoSaveBands(const VoEqualizerBands& bands, VoXMLItem& graph) {
    // Disabled bands are written too, because VoLoadBands assigns points to bands by their
    // position alone.
    for (const VoEqualizerBand& band : bands)
        SaveBand(band, graph.AppendSubItem("point"));
}

void VoLoadBands(VoEqualizerBands& bands, const VoXMLItem& graph, double gainScale) {
    VoXMLItemIterator points(graph, "point");
    for (VoEqualizerBand& band : bands)
        if (const VoXMLItem* point = points.Next())
            LoadBand(band, *point, gainScale);
}

// The parameter list is empty because the whole state is in `bands_`, which SaveSettings and
// LoadSettings handle themselves.
VoEqualizerAudioEffectPlugin::VoEqualizerAudioEffectPlugin()
    : VoAudioEffectPlugin(std::span<const VoParameterSpec>()), bands_(VoGetInitialBands()) {}

VoEqualizer::Filters VoEqualizerAudioEffectPlugin::DesignFilters(const VoEqualizerBands& bands) const {
    double sampleRate = 48000; // used until the host has set a format
    {
        // The lock covers only the reading of the format, so that channel count and sample rate
        // belong together. It is released before the filters are computed.
        const VoScopedLock lock(GetPluginLock());
        if (GetChannelCount() > 0)
            sampleRate = GetSampleRate();
    }
    return VoEqualizer::DesignFilters(bands, sampleRate);
}

void VoEqualizerAudioEffectPlugin::UpdateParameters() {
    // This must come before the lock, because DesignFilters takes the same lock itself.
    const VoEqualizer::Filters filters = DesignFilters(bands_);
    const VoScopedLock lock(GetPluginLock());
    equalizer_.SetFilters(filters);
}

void VoEqualizerAudioEffectPlugin::SaveSettings(VoXMLItem& settings) const {
    // Attributes of older settings have to go, because LoadSettings would let them override the
    // first, fourth and sixth band of the new graph.
    for (const LegacyBand& legacy : kLegacyBands)
        for (const VoString& name :
             {legacy.shelfAttribute, legacy.frequencyAttribute, legacy.gainAttribute, legacy.qAttribute})
            settings.RemoveAttributes(name);
    VoSaveBands(bands_, settings.RecreateSubItem("graph"));
    settings.SetInteger("halfgain", 0);
}

void VoEqualizerAudioEffectPlugin::LoadSettings(const VoXMLItem& settings) {
    const double gainScale = VoHasHalvedGains(settings) ? 2.0 : 1.0;
    // Starting from the current bands gives a value to those that the settings don't mention. With
    // only older attributes, the second, third and fifth band stay as they are.
    VoEqualizerBands bands = bands_;
    if (const VoXMLItem* graph = settings.FindSubItem("graph"))
        VoLoadBands(bands, *graph, gainScale);
    if (settings.FindAttribute(kLegacyAttribute))
        for (const LegacyBand& legacy : kLegacyBands)
            LoadLegacyBand(bands[legacy.bandIndex], legacy, settings, gainScale);
    // Limits the values after scaling: a halved gain of 20 dB becomes 40 dB and is kept, but one
    // of 30 dB becomes 60 dB and is cut to 48 dB.
    for (VoEqualizerBand& band : bands) {
        band.logFrequency = std::clamp(band.logFrequency, VoEqualizerBand::kMinLogFrequency,
                                       VoEqualizerBand::kMaxLogFrequency);
        band.gain = std::clamp(band.gain, -kMaxStoredGain, kMaxStoredGain);
    }
    // UpdateParameters reads `bands_`, so the new bands must be in place before the call.
    // Meanwhile `bands` holds the old ones, and the same swap run again would restore them.
    const VoSwapWithRollback scopedSwap([&] { std::swap(bands_, bands); });
    UpdateParameters();
}

VO_PLUGIN_ENTRY(Equalizer, AudioEffect)

/*
 * Builds a sound by summing the spectra of all bands and synthesizing samples from them. `Render`
 * first chooses and loads the records of all bands, because the longest record and the highest
 * channel count determine the format of the sound. It then synthesizes one channel after the
 * other, scales the result and fades out its end. `Save` and `Load` store the bands as a list of
 * items, in which only the order tells which band an item belongs to.
 */
#include "audio/samples/subsample_generator.h"

#include "audio/dsp/spectral_synthesis.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int kSpectrumSize = VoSubSampleRecord::kSpectrumSize;
constexpr int kFadeLength = 200;

/// The two neighboring subsamples that a band blends.
struct RecordBlend {
    const VoSubSampleRecord* first = nullptr;
    const VoSubSampleRecord* second = nullptr; ///< null if only `first` is played
    double fraction = 0;
};

// Limits `color` in place and splits it into an index and a fraction. In a group of 5 records,
// 2.25 blends the records 2 and 3 with a fraction of 0.25. A color of 9 becomes 4 with a fraction
// of 0, so record 5 is never requested. An empty group sets the color to 0 and returns no records.
RecordBlend ChooseRecords(VoSubSampleLibrary& library, int group, float& color) {
    const auto count = static_cast<int>(library.GetGroup(group).records.size());
    color = color > 0 ? std::min(color, static_cast<float>(std::max(count - 1, 0))) : 0;
    if (count == 0)
        return {};
    const int index = static_cast<int>(color);
    const double fraction = static_cast<double>(color) - index;
    return {&library.LoadRecord(group, index),
            fraction == 0 ? nullptr : &library.LoadRecord(group, index + 1), fraction};
}

/// Returns the value of a triangle wave with a period of 2, which rises from 0 to 1 and falls back to 0. So a
/// shifted mix ratio stays between 0 and 1.
double ComputeTriangleWave(double position) {
    // `floor` also wraps negative positions: -0.25 becomes 1.75, and the result is 0.25.
    const double wrapped = position - 2 * std::floor(position / 2);
    return wrapped > 1 ? 2 - wrapped : wrapped;
}

} // namespace

void VoSubSampleGenerator::Render(VoSubSampleLibrary& library, VoSampleBuffer& sound, float spread) {
    std::array<RecordBlend, VoSubSampleLibrary::kGroupCount> blends;
    int length = 0;
    int channelCount = sound.GetChannelCount();
    for (std::size_t band = 0; band < bands.size(); ++band) {
        // All loading happens before `sound` is changed, so an exception from the library leaves
        // the old sound intact.
        blends[band] = ChooseRecords(library, static_cast<int>(band), bands[band].color);
        for (const VoSubSampleRecord* record : {blends[band].first, blends[band].second})
            if (record) {
                length = std::max(length, record->GetLength());
                channelCount = std::max(channelCount, record->GetChannelCount());
            }
    }
    sound.SetFormat(channelCount, library.GetSampleRate(), length, false);
    if (length == 0)
        return;

    for (int channel = 0; channel < channelCount; ++channel) {
        const double shift = static_cast<double>(spread) * channel;
        VoSynthesizeFromSpectra(sound[channel], length, kSpectrumSize, [&](int index, float* spectrum) {
            // `MixInto` adds to the spectrum, so it has to start at zero.
            std::fill_n(spectrum, kSpectrumSize, 0.0F);
            for (std::size_t i = 0; i < bands.size(); ++i) {
                const auto& [first, second, fraction] = blends[i];
                // The first channel has no shift. With a fraction of 0.25 and a spread of 0.5, the
                // second channel uses 0.25 - 0.5, which folds back to 0.25, in even bands, and
                // 0.75 in odd bands.
                const double mixRatio = ComputeTriangleWave(i % 2 == 0 ? fraction - shift : fraction + shift);
                // Added as 64-bit numbers, because the sum of two loaded values may not fit into
                // an int.
                const std::int64_t offset = std::int64_t{bands[i].offset} + bands[i].offsetModification;
                const auto mix = [&](const VoSubSampleRecord* record, double gain) {
                    if (record)
                        record->MixInto(spectrum, index, channel, offset,
                                        static_cast<float>(gain * bands[i].volume));
                };
                mix(first, 1 - mixRatio);
                mix(second, mixRatio);
            }
        });
    }
    // The fade-out comes after the scaling, so it doesn't influence the measured peak.
    sound.ComputePeak();
    sound.ScaleToLevel(1);
    sound.Fade(length - kFadeLength, 1, length - 1, 0);
}

void VoSubSampleGenerator::Save(VoXMLItem& settings) const {
    // Without this, saving twice into the same settings would append a second list, and `Load`
    // would still read the old one.
    settings.RemoveSubItems("item");
    for (const VoSubSampleBand& band : bands) {
        VoXMLItem& item = settings.AppendSubItem("item");
        item.SetNumber("Index", static_cast<double>(band.color));
        item.SetInteger("Offset", band.offset);
        item.SetInteger("OffsetModif", band.offsetModification);
        item.SetNumber("Volume", band.volume);
    }
}

void VoSubSampleGenerator::Load(const VoXMLItem& settings) {
    VoXMLItemIterator<const VoXMLItem> items(settings, "item");
    for (VoSubSampleBand& band : bands) {
        const VoXMLItem* item = items.Next();
        if (!item)
            return;
        // The color isn't limited here, because the size of the group is only known in `Render`.
        band.color = static_cast<float>(item->GetNumber("Index", static_cast<double>(band.color)));
        band.offset = item->GetInteger("Offset", band.offset);
        band.offsetModification = item->GetInteger("OffsetModif", band.offsetModification);
        band.volume = static_cast<float>(std::clamp(item->GetNumber("Volume", band.volume), 0.0, 1.0));
    }
}

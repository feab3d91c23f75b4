#include "audio/samples/subsample_generator.h"

#include "audio/dsp/spectral_synthesis.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int kSpectrumSize = VoSubSampleRecord::kSpectrumSize;
constexpr int kFadeLength = 200;

/// The subsamples that a band plays, and how far it is from the first to the second.
struct Choice {
    const VoSubSampleRecord* first = nullptr;
    const VoSubSampleRecord* second = nullptr; ///< null at a whole number
    double fraction = 0;
};

Choice Choose(VoSubSampleLibrary& library, int group, float& colour) {
    const auto count = static_cast<int>(library.GetGroup(group).records.size());
    colour = colour > 0 ? std::min(colour, static_cast<float>(std::max(count - 1, 0))) : 0;
    if (count == 0)
        return {};
    const int index = static_cast<int>(colour);
    const double fraction = static_cast<double>(colour) - index;
    return {&library.LoadRecord(group, index),
            fraction == 0 ? nullptr : &library.LoadRecord(group, index + 1), fraction};
}

/// Runs from 0 to 1 and back over a distance of 2.
double Triangle(double position) {
    const double wrapped = position - 2 * std::floor(position / 2);
    return wrapped > 1 ? 2 - wrapped : wrapped;
}

} // namespace

void VoSubSampleGenerator::Render(VoSubSampleLibrary& library, VoSampleBuffer& sound, float spread) {
    std::array<Choice, VoSubSampleLibrary::kGroupCount> choices;
    int length = 0;
    int channelCount = sound.GetChannelCount();
    for (std::size_t band = 0; band < bands.size(); ++band) {
        choices[band] = Choose(library, static_cast<int>(band), bands[band].colour);
        for (const VoSubSampleRecord* record : {choices[band].first, choices[band].second})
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
            std::fill_n(spectrum, kSpectrumSize, 0.0F);
            for (std::size_t i = 0; i < bands.size(); ++i) {
                const auto& [first, second, fraction] = choices[i];
                const double part = Triangle(i % 2 == 0 ? fraction - shift : fraction + shift);
                const std::int64_t column = std::int64_t{bands[i].offset} + bands[i].offsetModification;
                const auto mix = [&](const VoSubSampleRecord* record, double share) {
                    if (record)
                        record->MixInto(spectrum, index, channel, column,
                                        static_cast<float>(share * bands[i].volume));
                };
                mix(first, 1 - part);
                mix(second, part);
            }
        });
    }
    sound.ComputePeak();
    sound.ScaleToLevel(1);
    sound.Fade(length - kFadeLength, 1, length - 1, 0);
}

void VoSubSampleGenerator::Save(VoXMLItem& settings) const {
    settings.RemoveSubItems("item");
    for (const VoSubSampleBand& band : bands) {
        VoXMLItem& item = settings.AppendSubItem("item");
        item.SetNumber("Index", static_cast<double>(band.colour));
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
        band.colour = static_cast<float>(item->GetNumber("Index", static_cast<double>(band.colour)));
        band.offset = item->GetInteger("Offset", band.offset);
        band.offsetModification = item->GetInteger("OffsetModif", band.offsetModification);
        band.volume = static_cast<float>(std::clamp(item->GetNumber("Volume", band.volume), 0.0, 1.0));
    }
}

/*
 * Fills a subsample library with random fields and spectra, opens it and renders all bands from
 * it. A VoException is an accepted outcome, but a peak noticeably above 1 aborts the run.
 */
#include "audio/samples/subsample_generator.h"
#include "core/error/exception.h"
#include "support/stream_text.h"
#include "tests/audio/samples/subsample_file.h"

#include <cstdlib>
#include <fuzzer/FuzzedDataProvider.h>

/// Loads a file with random groups, records and spectra, and generates a sound from it.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    FuzzedDataProvider input(data, size);
    // Single bytes often give valid fields, while the full range of int reaches limits and
    // overflows.
    const auto number = [&] {
        return input.ConsumeBool() ? input.ConsumeIntegral<std::uint8_t>() : input.ConsumeIntegral<int>();
    };
    SubSampleFile file;
    for (SubSampleFile::Group& group : file.groups) {
        if (input.ConsumeBool())
            group = {number(), number(), {}};
        while (group.records.size() < 3 && input.ConsumeBool())
            group.records.push_back({number(), number(), input.ConsumeIntegralInRange(0, 9), number()});
    }
    VoSubSampleGenerator generator;
    for (VoSubSampleBand& band : generator.bands)
        band = {input.ConsumeFloatingPoint<float>(), number(), number(), 1};
    // This must come last, because it takes all the remaining input as spectra.
    file.data = input.ConsumeRemainingBytesAsString();
    try {
        VoSubSampleLibrary library(std::make_unique<VoMemoryStream>(MakeStream(file.GetContent())));
        VoSampleBuffer sound;
        generator.Render(library, sound, 0.2F);
        // The negated comparison is also true if the peak is NaN, which `>=` would miss.
        if (!(sound.ComputePeak() < 1.001F))
            std::abort();
    } catch (const VoException&) {
    }
    return 0;
}

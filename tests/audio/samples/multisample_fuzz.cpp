/*
 * Builds a small multisample file, overwrites attributes anywhere in its index with random numbers
 * and loads the result. A VoException is an accepted outcome, while a crash or another exception
 * ends the run as a failure.
 */
#include "audio/samples/multisample.h"
#include "tests/audio/samples/multisample_file.h"

#include <fuzzer/FuzzedDataProvider.h>

/// Loads a file with random values in its index. The parser of the index has its own fuzz target.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    FuzzedDataProvider input(data, size);
    const bool isCompressed = input.ConsumeBool();
    // A file may have 1 to 16 tracks, so both ends of this range lead to a rejection.
    MultiSampleFile file(input.ConsumeIntegralInRange(0, 17), isCompressed);
    for (int records = input.ConsumeIntegralInRange(0, 4); records > 0; --records)
        file.AddSample(records / 2, input.ConsumeIntegralInRange(0, 5000));
    // Each round uses up input, because all elements have attributes and ConsumeBool takes a byte.
    // Otherwise, the loop wouldn't end.
    while (input.remaining_bytes() > 0) {
        VoXMLItem* element = &file.index;
        // Walks down to a random depth. When the input is used up, ConsumeBool returns false and
        // ends the walk.
        while (!element->GetSubItems().empty() && input.ConsumeBool())
            element = element->GetSubItems()[input.ConsumeIntegralInRange<std::size_t>(
                0, element->GetSubItems().size() - 1)];
        const auto& attributes = element->GetAttributes();
        if (!attributes.empty())
            element->SetInteger(
                attributes[input.ConsumeIntegralInRange<std::size_t>(0, attributes.size() - 1)].name,
                input.ConsumeBool() ? input.ConsumeIntegral<std::int8_t>()
                                    : input.ConsumeIntegral<std::int64_t>());
    }
    try {
        VoMultiSample multisample(file.Make(), input.ConsumeBool() ? 1 : VoMultiSample::kUnlimited);
        multisample.RequestLoad(0, static_cast<int>(multisample.GetRecords().size()) - 1);
        multisample.LoadSoundForDisplay();
    } catch (const VoException&) {
    }
    return 0;
}

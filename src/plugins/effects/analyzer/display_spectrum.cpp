/*
 * Maps display points to frequencies and converts spectra to and from the text of an XML element.
 * The text holds the raw bytes of the floats, 4096 for 1024 points.
 */
#include "plugins/effects/analyzer/display_spectrum.h"

#include "core/stream/memory_stream.h"
#include "data/xml/item.h"

#include <algorithm>
#include <cmath>

double VoGetDisplayPointFrequency(int point) {
    // Half a step is added to center each point: point 0 lies at about 20.07 Hz and point 1023 at
    // about 19933 Hz.
    return 20.0 * std::pow(1000.0, (point + 0.5) / kVoDisplayPointCount);
}

void VoSaveSpectrum(const VoDisplaySpectrum& spectrum, VoXMLItem& item) {
    VoMemoryStream stream;
    stream.AttachExternal(std::as_bytes(std::span(spectrum)));
    item.SetBinaryText(stream, false);
}

VoDisplaySpectrum VoLoadSpectrum(const VoXMLItem& item) {
    VoMemoryStream stream;
    item.GetBinaryText(stream, false);
    VoDisplaySpectrum spectrum;
    stream.ReadExactly(std::as_writable_bytes(std::span(spectrum)));
    // Arbitrary bytes can form a NaN or a huge number, which must not reach the graph
    // calculations.
    std::ranges::transform(spectrum, spectrum.begin(), VoSanitizeAmplitude);
    return spectrum;
}

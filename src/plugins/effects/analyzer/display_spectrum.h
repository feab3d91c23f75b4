#pragma once

#include <array>

class VoXMLItem;

constexpr int kVoDisplayPointCount = 1024;

/// A spectrum for display. It contains the linear amplitudes at points that are evenly spaced on a
/// logarithmic frequency axis from 20 Hz to 20 kHz. The first and the last point are half a step inside this
/// range.
using VoDisplaySpectrum = std::array<float, kVoDisplayPointCount>;

/// Returns `amplitude`, or 0 if it is NaN or far too large for real sound.
constexpr float VoSanitizeAmplitude(float amplitude) {
    return amplitude < 1e15f ? amplitude : 0.0f;
}

/// Returns the frequency in Hz of the display point with the index `point`.
double VoGetDisplayPointFrequency(int point);

/// Saves a spectrum as hexadecimal text in an XML element.
void VoSaveSpectrum(const VoDisplaySpectrum& spectrum, VoXMLItem& item);
/// Loads a spectrum from the text of an XML element. Throws "Could not read required data from stream." if
/// the text is too short.
VoDisplaySpectrum VoLoadSpectrum(const VoXMLItem& item);

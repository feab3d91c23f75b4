#pragma once

#include <array>

class VoXMLItem;

constexpr int kVoDisplayPoints = 1024;

/// A spectrum as it is shown: how loud the sound is, as linear amplitudes, at points that lie evenly over the
/// pitch from 20 Hz to 20 kHz.
using VoDisplaySpectrum = std::array<float, kVoDisplayPoints>;

/// What is no number, or louder than any sound, counts as silence.
constexpr float VoDropWildAmplitude(float amplitude) {
    return amplitude < 1e15f ? amplitude : 0.0f;
}

/// In Hz, at the middle of what the point stands for.
double VoGetDisplayFrequency(int point);

/// Keeps a spectrum as the element's text.
void VoSaveSpectrum(const VoDisplaySpectrum& spectrum, VoXMLItem& item);
/// Raises "Could not read required data from stream." when the text is too short.
VoDisplaySpectrum VoLoadSpectrum(const VoXMLItem& item);

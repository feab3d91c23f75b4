#pragma once

#include "audio/envelope/envelope_data.h"
#include "core/text/string.h"

// Texts that editors show for a point of a curve. `length` is the length of the sound in seconds.

/// Returns "Time : 50ms" and, in a second line, "Volume : -6.02 dB". The point's y is a linear gain.
VoString VoEnvelopeHintTimeVolume(const VoEnvelopePoint& point, double length);
/// Returns "Time : 50ms" and, in a second line, "Frequency : 441Hz". The point's y is the decimal logarithm
/// of the frequency.
VoString VoEnvelopeHintTimeFrequency(const VoEnvelopePoint& point, double length);
/// Returns "Time : 50ms" and, in a second line, "Source position : 20ms". The point's y is a position in the
/// sample, from 0 to 1. `sampleLength` is in seconds.
VoString VoEnvelopeHintTimePosition(const VoEnvelopePoint& point, double length, double sampleLength);

/// Returns "In : -6.02 dB" and, in a second line, "Out : -12.0 dB". The point's x and y are square roots of
/// linear gains.
VoString VoTransferPointHint(const VoEnvelopePoint& point);
/// Returns "Frequency : 100Hz" and, in a second line, "Gain : -6.02 dB". The point's x is the decimal
/// logarithm of the frequency. Its y is the square root of the linear gain.
VoString VoResponsePointHint(const VoEnvelopePoint& point);

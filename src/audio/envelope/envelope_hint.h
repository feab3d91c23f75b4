#pragma once

#include "audio/envelope/envelope_data.h"
#include "core/text/string.h"

// What editors say of a point under the mouse, on curves over a sound of `length` seconds.

/// "Time : 50ms", and below it "Volume : -6.02 dB": the point's y is a linear gain.
VoString VoEnvelopeHintTimeVolume(const VoEnvelopePoint& point, double length);
/// "Time : 50ms", and below it "Frequency : 441Hz": the point's y is the frequency's decimal logarithm.
VoString VoEnvelopeHintTimeFrequency(const VoEnvelopePoint& point, double length);
/// "Time : 50ms", and below it "Source position : 20ms": the point's y is a place in a sample, from 0 to 1.
VoString VoEnvelopeHintTimePosition(const VoEnvelopePoint& point, double length, double sampleLength);

/// "In : -6.02 dB", and below it "Out : -12.0 dB", on a curve from levels to levels, which lie at the square roots
/// of their gains.
VoString VoTransferPointHint(const VoEnvelopePoint& point);
/// "Frequency : 100Hz", and below it "Gain : -6.02 dB", on a curve from the frequencies' decimal logarithms to the
/// square roots of gains.
VoString VoResponsePointHint(const VoEnvelopePoint& point);

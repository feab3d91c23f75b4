/*
 * Turns the stored coordinates of a point into two-line texts: relative positions become
 * milliseconds, square roots of gains are squared, and logarithmic frequencies go unchanged to
 * their own formatter.
 */
#include "audio/envelope/envelope_hint.h"

#include "core/rounding.h"
#include "core/text/formatter.h"
#include "data/values/unit_text.h"

namespace {

// `position` is a fraction of `length`: 0.25 in a sound of 0.2 seconds gives 50.
std::int64_t GetMilliseconds(double position, double length) {
    return VoTruncateWithTolerance(position * length * 1000.0);
}

} // namespace

VoString VoEnvelopeHintTimeVolume(const VoEnvelopePoint& point, double length) {
    return VoFormat("Time : {0}ms\nVolume : {1}", GetMilliseconds(point.x, length), VoVolumeText(point.y));
}

VoString VoEnvelopeHintTimeFrequency(const VoEnvelopePoint& point, double length) {
    return VoFormat("Time : {0}ms\nFrequency : {1}", GetMilliseconds(point.x, length),
                    VoFrequencyLogText(point.y));
}

VoString VoEnvelopeHintTimePosition(const VoEnvelopePoint& point, double length, double sampleLength) {
    return VoFormat("Time : {0}ms\nSource position : {1}ms", GetMilliseconds(point.x, length),
                    GetMilliseconds(point.y, sampleLength));
}

// Squares both coordinates to get linear gains: y = 0.5 gives 0.25, which is about -12 dB.
VoString VoTransferPointHint(const VoEnvelopePoint& point) {
    return VoFormat("In : {0}\nOut : {1}", VoVolumeText(point.x * point.x), VoVolumeText(point.y * point.y));
}

VoString VoResponsePointHint(const VoEnvelopePoint& point) {
    return VoFormat("Frequency : {0}\nGain : {1}", VoFrequencyLogText(point.x),
                    VoVolumeText(point.y * point.y));
}

#include "audio/envelope/envelope_hint.h"

#include "core/rounding.h"
#include "core/text/formatter.h"
#include "data/values/unit_text.h"

namespace {

std::int64_t GetMilliseconds(const VoEnvelopePoint& point, double length) {
    return VoCutToWhole(point.x * length * 1000.0);
}

} // namespace

VoString VoEnvelopeHintTimeVolume(const VoEnvelopePoint& point, double length) {
    return VoFormat("Time : {0}ms\nVolume : {1}", GetMilliseconds(point, length), VoVolumeText(point.y));
}

VoString VoEnvelopeHintTimeFrequency(const VoEnvelopePoint& point, double length) {
    return VoFormat("Time : {0}ms\nFrequency : {1}", GetMilliseconds(point, length),
                    VoFrequencyLogText(point.y));
}

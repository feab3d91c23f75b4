#include "plugins/common/playhead.h"

#include <algorithm>
#include <cmath>

VoPlayhead::VoPlayhead(double position, double step, int length, const VoEnvelopeData& volume)
    : position_(position), step_(step), endPosition_(length) {
    if (std::ranges::all_of(volume.points, [](const VoEnvelopePoint& point) { return point.y == 1; }))
        return;
    VoEnvelopeData scaled = volume;
    scaled.ScaleX(length);
    scaled.FlattenSilentEnd();
    envelope_.emplace(scaled);
    if (envelope_->GetSilentFrom() < endPosition_)
        endPosition_ = std::trunc(envelope_->GetSilentFrom());
}

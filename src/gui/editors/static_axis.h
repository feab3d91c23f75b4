#pragma once

#include "gui/control/control.h"

class VoAxisRenderer;

/// The labels of an axis with a tick at each, to stand beside a meter.
class VoStaticAxis final : public VoControl {
public:
    /// `isFarSide`: the ticks lie at the bottom or at the left, not at the top or at the right.
    VoStaticAxis(VoControl* parent, const VoString& name, std::shared_ptr<const VoAxisRenderer> renderer,
                 bool isFarSide = false);

    void PaintContent(VoDrawer& drawer) const override;

private:
    std::shared_ptr<const VoAxisRenderer> renderer_;
    bool isFarSide_;
};

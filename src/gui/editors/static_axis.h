#pragma once

#include "gui/control/control.h"

class VoAxisRenderer;

/// A control that displays the labels and ticks of an axis, for example beside a meter.
class VoStaticAxis final : public VoControl {
public:
    /// The ticks are at the top of a horizontal axis or at the right of a vertical one. If `isMirrored` is
    /// true, they are at the bottom or at the left.
    VoStaticAxis(VoControl* parent, const VoString& name, std::shared_ptr<const VoAxisRenderer> renderer,
                 bool isMirrored = false);

    void PaintContent(VoDrawer& drawer) const override;

private:
    std::shared_ptr<const VoAxisRenderer> renderer_;
    bool isMirrored_;
};

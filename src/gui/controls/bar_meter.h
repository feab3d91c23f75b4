#pragma once

#include "gui/control/control.h"

#include <variant>

/// A level meter: a faint scale of fine segments, of which ranges are lit in colours.
class VoBarMeter final : public VoControl {
public:
    explicit VoBarMeter(VoControl* parent, const VoString& name = {});

    /// One of the style's colours or one of its own.
    using Color = std::variant<VoStdColor, VoColor>;

    /// What is lit from a first to a last level. The levels may be variables that somebody else changes, who
    /// then asks for a repaint.
    struct Range {
        VoValueSource<double> first = 0.0;
        VoValueSource<double> last = 0.0;
        Color color = VoStdColor::kShape;
        /// From this level on another colour counts.
        std::optional<double> split = {};
        Color splitColor = VoStdColor::kRed;
    };
    void AddRange(const Range& range) { ranges_.push_back(range); }
    void SetScale(double minimum, double maximum);

    VoPoint ComputeMinimalSize() override { return {10, 10}; }
    void PaintContent(VoDrawer& drawer) const override;

private:
    void DrawSegments(VoDrawer& drawer, double first, double last, VoColor color) const;

    double minimum_ = 0;
    double maximum_ = 1;
    VoVector<Range> ranges_;
};

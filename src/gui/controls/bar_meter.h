#pragma once

#include "gui/control/control.h"

#include <functional>
#include <variant>

/// A level meter: a faint scale of fine segments, of which ranges are lit in colours.
class VoBarMeter final : public VoControl {
public:
    explicit VoBarMeter(VoControl* parent, const VoString& name = {});

    /// One of the style's colours or one of its own.
    using Color = std::variant<VoStdColor, VoColor>;

    /// Asked for whenever the meter is painted. Whoever changes it asks for a repaint.
    using Level = std::function<double()>;

    /// What is lit from a first to a last level.
    struct Range {
        Level first = [] { return 0.0; };
        Level last = [] { return 1.0; };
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

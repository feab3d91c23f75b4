#pragma once

#include "gui/control/control.h"

#include <functional>
#include <variant>

/// A level meter that draws colored ranges over a faint scale of thin segments.
class VoBarMeter final : public VoControl {
public:
    explicit VoBarMeter(VoControl* parent, const VoString& name = {});

    /// One of the style's colors or a fixed color.
    using Color = std::variant<VoStdColor, VoColor>;

    /// A function that returns a level. The meter calls this function whenever it is painted, so the caller
    /// must repaint the meter when the level has changed.
    using LevelSource = std::function<double()>;

    /// A colored range between two levels.
    struct Range {
        LevelSource first = [] { return 0.0; };
        LevelSource last = [] { return 1.0; };
        Color color = VoStdColor::kShape;
        /// The level above which the range is drawn in `splitColor`.
        std::optional<double> splitLevel = {};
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

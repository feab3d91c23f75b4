#pragma once

#include "gui/editors/graph.h"

#include <span>

/// Vertical lines at places of the x axis, in shares of it. Those out of view are left out.
void VoDrawMarkerLines(const VoGraphEditor& editor, VoDrawer& drawer, std::span<const double> positions,
                       VoColor color);

/// Such lines as a graph: a level, a position in time.
class VoVerticalLineGraph final : public VoGraph {
public:
    void SetPositions(std::span<const double> positions) {
        positions_.assign(positions.begin(), positions.end());
    }

    void Draw(const VoGraphEditor& editor, VoDrawer& drawer) const override;

private:
    VoVector<double> positions_;
};

/// Values as bars side by side, which rise and fall from a base.
class VoBarGraph final : public VoGraph {
public:
    explicit VoBarGraph(const VoSpan& range = {}, double base = 0) : range_(range), base_(base) {}

    void SetValues(std::span<const double> values) { values_.assign(values.begin(), values.end()); }

    VoSpan GetRangeY() const override { return range_; }
    void Draw(const VoGraphEditor& editor, VoDrawer& drawer) const override;

private:
    VoSpan range_;
    double base_;
    VoVector<double> values_;
};

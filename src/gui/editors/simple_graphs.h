#pragma once

#include "gui/editors/graph.h"

#include <span>

/// Draws vertical lines. Their positions are fractions of the horizontal axis. Lines outside of the view are
/// skipped.
void VoDrawMarkerLines(const VoGraphEditor& editor, VoDrawer& drawer, std::span<const double> positions,
                       VoColor color);

/// A graph that consists of vertical lines. They mark a level or a time, for example.
class VoVerticalLineGraph final : public VoGraph {
public:
    void SetPositions(std::span<const double> positions) {
        positions_.assign(positions.begin(), positions.end());
    }

    void Draw(const VoGraphEditor& editor, VoDrawer& drawer) const override;

private:
    VoVector<double> positions_;
};

/// A bar chart. The bars extend upwards or downwards from a baseline.
class VoBarGraph final : public VoGraph {
public:
    explicit VoBarGraph(const VoValueRange& range = {}, double baseline = 0)
        : range_(range), baseline_(baseline) {}

    void SetValues(std::span<const double> values) { values_.assign(values.begin(), values.end()); }

    VoValueRange GetRangeY() const override { return range_; }
    void Draw(const VoGraphEditor& editor, VoDrawer& drawer) const override;

private:
    VoValueRange range_;
    double baseline_;
    VoVector<double> values_;
};

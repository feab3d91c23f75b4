#pragma once

#include "gui/editors/graph.h"

#include <span>

/// Draws a function as a line, with an optional filled area between the line and a baseline.
class VoFunctionGraph : public VoGraph {
public:
    bool isFilled = true; ///< whether to fill the area between the line and the baseline

    VoFunctionGraph(const VoValueRange& rangeX, const VoValueRange& rangeY, double baseline = 0)
        : rangeX_(rangeX), rangeY_(rangeY), baseline_(baseline) {
        acceptsInput = false;
    }

    VoValueRange GetRangeX() const override { return rangeX_; }
    VoValueRange GetRangeY() const override { return rangeY_; }
    void Draw(const VoGraphEditor& editor, VoDrawer& drawer) const override;

protected:
    /// Computes the y value for each x value. Values outside the range are drawn at its edges, and invalid
    /// values at the baseline.
    ///
    /// Each repaint calls this function only once. So an implementation can first copy data that other
    /// threads change, and then compute all values from the copy.
    virtual void ComputeValues(std::span<const double> xValues, std::span<double> yValues) const = 0;

private:
    VoValueRange rangeX_;
    VoValueRange rangeY_;
    double baseline_;
};

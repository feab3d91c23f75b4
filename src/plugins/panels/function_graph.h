#pragma once

#include "gui/editors/graph.h"

#include <span>

/// Draws a function of the x axis as a line over an area that it fills from a base on.
class VoFunctionGraph : public VoGraph {
public:
    bool isFilled = true; ///< otherwise there is only the line

    VoFunctionGraph(const VoSpan& x, const VoSpan& y, double base = 0) : x_(x), y_(y), base_(base) {
        takesInput = false;
    }

    VoSpan GetRangeX() const override { return x_; }
    VoSpan GetRangeY() const override { return y_; }
    void Draw(const VoGraphEditor& editor, VoDrawer& drawer) const override;

protected:
    /// The value at every place. One call draws one picture, so it can take what another thread changes first.
    /// Values beyond the range are drawn at its ends, and what is no number at the base.
    virtual void Compute(std::span<const double> places, std::span<double> values) const = 0;

private:
    VoSpan x_;
    VoSpan y_;
    double base_;
};

#pragma once

#include "data/content/content.h"
#include "graphics/drawer.h"
#include "gui/layout/axis.h"

/// A label at a position on an axis.
struct VoAxisMark {
    double position; ///< 0 at the left or bottom end of the axis, 1 at the other end
    VoContentDataRef label;
};

/// A mark whose label is displayed, with its position on the screen.
struct VoVisibleAxisMark {
    const VoAxisMark* mark;
    int pixel; ///< x coordinate on a horizontal axis, y coordinate on a vertical one
    VoRect labelRect;
};

/// The labels of an axis. Only as many labels are displayed as fit without touching each other.
class VoAxisRenderer : public VoObject {
public:
    /// Returns the marks whose labels fit into `bounds`, sorted by position. Marks at the two ends of the
    /// axis have priority. The other marks are added from the highest position to the lowest. Labels are at
    /// least `minGap` pixels apart. The result contains pointers to the marks of this renderer.
    VoVector<VoVisibleAxisMark> Layout(VoDrawer& drawer, const VoRect& bounds, VoAxis axis, int minGap) const;

protected:
    void AddMark(double position, const VoString& label);

private:
    VoVector<VoAxisMark> marks_;
};

/// An axis in decibels, from silence to a maximum. The positions are proportional to the square root of the
/// gain.
class VoAxisRendererVolumedB final : public VoAxisRenderer {
public:
    explicit VoAxisRendererVolumedB(int maxDecibels);
};

/// An axis in decibels, from silence to a maximum. The positions are proportional to the gain.
class VoAxisRendererVolumedBLinear final : public VoAxisRenderer {
public:
    explicit VoAxisRendererVolumedBLinear(int maxDecibels);
};

/// An axis on which equal distances are equal differences in decibels.
class VoAxisRendererVolumedBValues final : public VoAxisRenderer {
public:
    VoAxisRendererVolumedBValues(int minDecibels, int maxDecibels, int step);
};

/// A logarithmic frequency axis from 20 Hz to 20 kHz.
class VoAxisRendererFrequencyLog final : public VoAxisRenderer {
public:
    VoAxisRendererFrequencyLog();
};

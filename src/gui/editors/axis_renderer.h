#pragma once

#include "data/content/content.h"
#include "graphics/drawer.h"
#include "gui/layout/axis.h"

/// A labelled place on an axis.
struct VoAxisMark {
    double position; ///< 0 at the left or the bottom, 1 at the other end
    VoContentDataRef label;
};

/// A mark that is shown.
struct VoPlacedAxisMark {
    const VoAxisMark* mark;
    int pixel; ///< along the axis
    VoRect label;
};

/// The labels of an axis: as many as fit beside it without touching.
class VoAxisRenderer : public VoObject {
public:
    /// In the order of the marks, which belong to the renderer. Both ends are shown first, then what fits from
    /// the last mark downwards. `gap` pixels lie between two labels at the least.
    VoVector<VoPlacedAxisMark> Layout(VoDrawer& drawer, const VoRect& band, VoAxis axis, int gap) const;

protected:
    void AddMark(double position, const VoString& label);

private:
    VoVector<VoAxisMark> marks_;
};

/// Decibels up to a maximum, where gains lie by their square roots.
class VoAxisRendererVolumedB final : public VoAxisRenderer {
public:
    explicit VoAxisRendererVolumedB(int maximum);
};

/// Decibels up to a maximum, where gains lie as they are.
class VoAxisRendererVolumedBLinear final : public VoAxisRenderer {
public:
    explicit VoAxisRendererVolumedBLinear(int maximum);
};

/// Decibels at equal distances.
class VoAxisRendererVolumedBValues final : public VoAxisRenderer {
public:
    VoAxisRendererVolumedBValues(int minimum, int maximum, int step);
};

/// 20 Hz to 20 kHz, with an octave as long as any other.
class VoAxisRendererFrequencyLog final : public VoAxisRenderer {
public:
    VoAxisRendererFrequencyLog();
};

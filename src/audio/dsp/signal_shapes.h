#pragma once

#include "data/values/names.h"

#include <array>

/// The sixteen waves that a `VoSignalGenerator` blends, each one period long.
class VoSignalShapes {
public:
    static constexpr int kLength = 8192;
    static constexpr int kCount = 16;
    static constexpr int kSine = 5;
    using Shape = std::array<float, kLength>;
    /// A place between two neighbouring shapes.
    struct Blend {
        int index;       ///< of the first
        double fraction; ///< of the second
    };

    static const Shape& Get(int index);
    static VoNameTable GetNames();
    /// Positions run from 0 to 15; the last one is wholly the last shape.
    static Blend SplitPosition(double position);
};

/// "Sine", or "70% Sine power 8, 30% Sine power 4" between two shapes.
VoString VoSignalShapePositionText(double position);

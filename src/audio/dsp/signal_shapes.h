#pragma once

#include "data/values/names.h"

#include <array>

/// The sixteen waveforms that a `VoSignalGenerator` can blend. Each shape is a table with one period.
class VoSignalShapes {
public:
    static constexpr int kLength = 8192;
    static constexpr int kCount = 16;
    static constexpr int kSine = 5;
    using Shape = std::array<float, kLength>;
    /// A mix of two neighboring shapes.
    struct Blend {
        int index;       ///< index of the first shape
        double fraction; ///< mix ratio of the second shape, from 0 to 1
    };

    static const Shape& GetShape(int index);
    static VoNameTable GetShapeNames();
    /// Returns the two shapes to blend at a position from 0 to 15. A whole number stands for a single shape.
    static Blend SplitPosition(double position);
};

/// Returns the name of the shape at a position, such as "Sine". Between two shapes, returns a text such as
/// "70% Sine power 8, 30% Sine power 4".
VoString VoSignalShapePositionText(double position);

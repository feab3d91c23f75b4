#pragma once

#include "graphics/drawer.h"

#include <span>

// Functions that draw a curve. `rows` contains the y coordinate of the curve for each column of pixels,
// beginning at the column `left`.

/// Fills the area between the curve and the y coordinate `baseline`. The color gets darker downwards.
void VoFillCurve(VoDrawer& drawer, int left, std::span<const double> rows, double baseline, VoColor color);
/// Draws the curve as a line. The line also passes through `corners`, which are points of the curve between
/// the columns, sorted from left to right.
void VoDrawCurve(VoDrawer& drawer, int left, std::span<const double> rows,
                 std::span<const VoPointPrecise> corners, VoColor color);

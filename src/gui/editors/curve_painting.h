#pragma once

#include "graphics/drawer.h"

#include <span>

// A curve with one row for each column of pixels, from `left` on.

/// Fills what lies between the curve and a base row. The colour fades to a darker one downwards.
void VoFillCurve(VoDrawer& drawer, int left, std::span<const double> rows, double base, VoColor color);
/// Draws the curve as a line. `corners` are places on it that lie between the columns, from left to right: the
/// line passes through each of them.
void VoDrawCurve(VoDrawer& drawer, int left, std::span<const double> rows,
                 std::span<const VoPointPrecise> corners, VoColor color);

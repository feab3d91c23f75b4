#pragma once

#include "graphics/drawer.h"

/// Draws within another clip rectangle for the length of a scope.
class VoScopedClipRect {
public:
    /// `intersects`: only the part of the rectangle that could be drawn into before.
    VoScopedClipRect(VoDrawer& drawer, const VoRect& rectangle, bool intersects)
        : drawer_(drawer), saved_(drawer.GetClipRect()) {
        drawer_.SetClipRect(intersects ? rectangle.Intersect(saved_) : rectangle);
    }
    ~VoScopedClipRect() { drawer_.SetClipRect(saved_); }
    VoScopedClipRect(const VoScopedClipRect&) = delete;
    VoScopedClipRect& operator=(const VoScopedClipRect&) = delete;

private:
    VoDrawer& drawer_;
    const VoRect saved_;
};

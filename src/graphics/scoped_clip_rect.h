#pragma once

#include "graphics/drawer.h"

/// Replaces the clip rectangle of a drawer until the end of the scope.
class VoScopedClipRect {
public:
    /// If `intersects` is true, the new clip rectangle is the part of `rectangle` inside the old one.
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

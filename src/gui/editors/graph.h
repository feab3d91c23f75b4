#pragma once

#include "core/memory/link.h"
#include "core/rounding.h"
#include "data/content/appearance.h"
#include "data/xml/item.h"
#include "graphics/drawer.h"
#include "gui/control/enumerations.h"
#include "gui/control/input_event.h"

#include <cmath>
#include <optional>

class VoGraphEditor;

/// A range on an axis, in values or in fractions of the whole axis.
struct VoValueRange {
    double first = 0;
    double last = 1;

    double GetExtent() const { return last - first; }
    /// Returns the value at a fraction of the range: `first` at 0 and `last` at 1. `GetFraction` is the
    /// inverse function.
    double Interpolate(double fraction) const { return std::lerp(first, last, fraction); }
    double GetFraction(double value) const { return (value - first) / GetExtent(); }
    /// Converts two fractions of this range to a range of values. The fractions 0 and 1 give the whole range.
    VoValueRange GetSubrange(const VoValueRange& fractions) const {
        return {Interpolate(fractions.first), Interpolate(fractions.last)};
    }
};

/// Inverts red, green and blue, but not the alpha.
constexpr VoColor VoInvertColor(VoColor color) {
    return VoColor(color.ToARGB() ^ 0x00ffffff);
}

/// The base class of everything that a graph editor displays and edits: curves, points, bars, recordings. The
/// editor doesn't own its graphs. They may be destroyed at any time.
class VoGraph : public VoObject, public VoLinkTarget {
public:
    bool isVisible = true;
    bool acceptsInput = true; ///< has no effect while the graph is invisible
    VoStdColor color = VoStdColor::kShape;

    virtual VoColor GetColor(const VoDrawer& drawer) const { return drawer.GetStyleValue(color); }
    // These functions return the ranges of the values. The first graph of an editor determines the ranges of
    // its axes.
    virtual VoValueRange GetRangeX() const { return {}; }
    virtual VoValueRange GetRangeY() const { return {}; }

    virtual void Draw(const VoGraphEditor&, VoDrawer&) const {}
    /// Handles mouse and keyboard events. Mouse positions are relative to the editor. Returns whether the
    /// graph has used the event.
    virtual bool HandleMouse(VoGraphEditor&, const VoInputEvent&) { return false; }
    /// Returns the cursor for a point of the editor, or nothing if the graph needs no special cursor there.
    virtual std::optional<VoStdCursor> GetCursor(const VoGraphEditor&, VoPoint) const { return std::nullopt; }
    /// Adds the help for this graph to the help text of the editor.
    virtual void GetHelpText(VoXMLItem&) const {}
    /// Called when the graph is added to an editor, when the editor is resized, and when the user zooms or
    /// scrolls.
    virtual void SetViewTransform(const VoGraphEditor&) {}

    virtual bool SaveState(VoXMLItem&) const { return false; }
    virtual void LoadState(const VoXMLItem&) {}
};

inline VoPoint VoGetNearestPixel(VoPointPrecise position) {
    return {VoRound<int>(position.x), VoRound<int>(position.y)};
}

/// Converts between the values of one axis and pixels of the graph area.
class VoGraphAxis {
public:
    /// The two pixels are the positions of the first and the last visible value.
    VoGraphAxis(const VoValueRange& visibleRange, int firstPixel, int lastPixel)
        : visibleRange_(visibleRange), firstPixel_(firstPixel), lastPixel_(lastPixel) {}

    const VoValueRange& GetVisibleRange() const { return visibleRange_; }
    bool IsVisible(double value) const { return visibleRange_.first <= value && value <= visibleRange_.last; }
    /// Returns the pixel position of a value. Positions far outside the graph area are clamped so that they
    /// fit into an integer. NaN gives the first pixel.
    double ToPixel(double value) const;
    int ToIntegerPixel(double value) const { return static_cast<int>(ToPixel(value)); }
    double ToValue(double pixel) const {
        return visibleRange_.Interpolate((pixel - firstPixel_) /
                                         (lastPixel_ != firstPixel_ ? lastPixel_ - firstPixel_ : 1));
    }

private:
    VoValueRange visibleRange_;
    int firstPixel_;
    int lastPixel_;
};

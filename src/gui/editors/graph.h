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

/// From a first to a last value.
struct VoSpan {
    double first = 0;
    double last = 1;

    double GetExtent() const { return last - first; }
    /// The value at a share of the span, and the share at which a value lies.
    double At(double share) const { return std::lerp(first, last, share); }
    double ShareOf(double value) const { return (value - first) / GetExtent(); }
    /// The part between two shares.
    VoSpan GetPart(const VoSpan& shares) const { return {At(shares.first), At(shares.last)}; }
};

/// The colour that stands out most against another one.
constexpr VoColor VoGetContrast(VoColor color) {
    return VoColor(color.ToARGB() ^ 0x00ffffff);
}

/// Something that a graph editor shows and edits: a curve, points, bars, a recording. Whoever makes it owns it;
/// the editor forgets it when it ends.
class VoGraph : public VoObject, public VoLinkTarget {
public:
    bool isShown = true;
    bool takesInput = true; ///< while it is shown
    VoStdColor color = VoStdColor::kShape;

    virtual VoColor GetColor(const VoDrawer& drawer) const { return drawer.GetStyleValue(color); }
    /// Values that the axes show, if the editor's first graph is this one.
    virtual VoSpan GetRangeX() const { return {}; }
    virtual VoSpan GetRangeY() const { return {}; }

    virtual void Draw(const VoGraphEditor&, VoDrawer&) const {}
    /// Mouse and keys, with the mouse's place in the editor. True when the graph used the event.
    virtual bool HandleMouse(VoGraphEditor&, const VoInputEvent&) { return false; }
    /// The point lies in the editor. Nothing when the graph has no wish.
    virtual std::optional<VoStdCursor> GetCursor(const VoGraphEditor&, VoPoint) const { return std::nullopt; }
    /// Adds to the editor's hint.
    virtual void GetHelpText(VoXMLItem&) const {}
    /// The editor shows another part, or has another size.
    virtual void SetViewTransform(const VoGraphEditor&) {}

    virtual bool SaveState(VoXMLItem&) const { return false; }
    virtual void LoadState(const VoXMLItem&) {}
};

/// The pixel that a place is nearest to.
inline VoPoint VoGetNearestPixel(VoPointPrecise place) {
    return {VoRound<int>(place.x), VoRound<int>(place.y)};
}

/// Where the values of one axis lie among the pixels of the graph area.
class VoGraphAxis {
public:
    /// The pixels of the first and of the last value in view.
    VoGraphAxis(const VoSpan& visible, int firstPixel, int lastPixel)
        : visible_(visible), firstPixel_(firstPixel), lastPixel_(lastPixel) {}

    const VoSpan& GetVisible() const { return visible_; }
    bool Shows(double value) const { return visible_.first <= value && value <= visible_.last; }
    /// Far outside the area, a value keeps a distance that an integer holds. What is no number lies at the first
    /// pixel.
    double ToPixel(double value) const;
    int ToWholePixel(double value) const { return static_cast<int>(ToPixel(value)); }
    double ToValue(double pixel) const {
        return visible_.At((pixel - firstPixel_) /
                           (lastPixel_ != firstPixel_ ? lastPixel_ - firstPixel_ : 1));
    }

private:
    VoSpan visible_;
    int firstPixel_;
    int lastPixel_;
};

#pragma once

#include "data/content/content.h"
#include "graphics/drawer.h"

/// An object that measures and draws itself as the content of a control. It may use the font, color and flags
/// of the content. By default, all its sizes are 0.
class VoContentObject : public VoObject {
public:
    virtual void Draw(const VoContentData& content, VoDrawer& drawer, const VoRect& rectangle) const = 0;

    // These functions return sizes without the borders of the content.
    virtual VoPoint Measure(const VoContentData&, VoDrawer&) const { return {}; }
    virtual int MeasureMinimalWidth(const VoContentData&, VoDrawer&) const { return 0; }
    virtual int MeasureHeight(const VoContentData&, VoDrawer&) const { return 0; }
    virtual int MeasureWidthForHeight(const VoContentData&, VoDrawer&, int /*height*/) const { return 0; }
    virtual VoPoint MeasureSizeForWidth(const VoContentData&, VoDrawer&, int /*width*/) const { return {}; }
};

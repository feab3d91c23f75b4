#pragma once

#include "data/content/content.h"
#include "graphics/drawer.h"

/// Something that measures and draws itself as a content, whose font, colour and flags it may follow. One that
/// only draws takes no room of its own.
class VoContentObject : public VoObject {
public:
    virtual void Draw(const VoContentData& content, VoDrawer& drawer, const VoRect& rectangle) const = 0;

    // Without borders.
    virtual VoPoint Measure(const VoContentData&, VoDrawer&) const { return {}; }
    virtual int MeasureMinimalWidth(const VoContentData&, VoDrawer&) const { return 0; }
    virtual int MeasureHeight(const VoContentData&, VoDrawer&) const { return 0; }
    virtual int FitWidth(const VoContentData&, VoDrawer&, int /*height*/) const { return 0; }
    virtual VoPoint FitHeight(const VoContentData&, VoDrawer&, int /*width*/) const { return {}; }
};

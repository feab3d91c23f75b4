/*
 * Derives the size, the painting and the display text of a control from its content. The measuring
 * functions need a drawer, so each size calculation creates one for this control.
 */
#include "gui/control/content_control.h"

#include "gui/content/content_layout.h"

void VoControlContent::SetContent(const VoContentDataRef& content) {
    const VoGuiLock lock;
    content_ = content;
    // Derived classes are notified under the lock, when the new content is already set but the
    // control isn't invalidated yet.
    OnContentChanged();
    Invalidate();
}

VoString VoControlContent::GetDisplayText() const {
    return VoGetDisplayText(*GetContent());
}

void VoControlContent::PaintContent(VoDrawer& drawer) const {
    VoDrawContent(*GetContent(), drawer, GetClientRect());
}

VoPoint VoControlContent::ComputeMinimalSize() {
    const VoScopedDrawer drawer(*this);
    if (GetOptions().wrapsContent)
        return {VoMeasureContentMinimalWidth(*content_, *drawer), VoMeasureContentHeight(*content_, *drawer)};
    return VoMeasureContent(*content_, *drawer);
}

int VoControlContent::ComputePlasticSize(VoAxis axis, int clientExtent) {
    const VoScopedDrawer drawer(*this);
    // For the vertical axis `clientExtent` is a height and the result a width; otherwise it is the
    // other way round.
    return axis == VoAxis::kVertical ? VoMeasureContentWidthForHeight(*content_, *drawer, clientExtent)
                                     : VoMeasureContentSizeForWidth(*content_, *drawer, clientExtent).y;
}

void VoControlContent::LoadXmlAttributes(const VoXMLItem& element) {
    VoControl::LoadXmlAttributes(element);
    VoLoadContent(content_, element);
}

/*
 * Tests the sides of the anchor in order of preference: after and before it along `axis`, then the
 * same on the other axis.
 */
#include "gui/layout/popup_rect.h"

VoRect VoComputePopupRect(const VoRect& anchor, VoPoint size, VoAxis axis, const VoRect& screen) {
    const auto getRect = [&](VoAxis direction, int start) {
        const int across = VoGetComponent(anchor, VoGetOtherAxis(direction)).first;
        return VoMoveInto(VoMakeRectAt(VoMakePoint(direction, start, across), size), screen);
    };
    for (const VoAxis direction : {axis, VoGetOtherAxis(axis)}) {
        const VoRange along = VoGetComponent(anchor, direction);
        // Ranges include their last pixel: for an anchor at 100 to 199 and size 50, the starts are
        // 200 and 50.
        for (const int start : {along.last + 1, along.first - VoGetComponent(size, direction)})
            if (const VoRect free = getRect(direction, start); free.Intersect(anchor).IsEmpty())
                return free;
    }
    return getRect(axis, VoGetComponent(anchor, axis).last + 1);
}

/*
 * Tries up to four positions beside the part and takes the first that, once moved into the screen,
 * doesn't overlap it.
 */
#include "gui/layout/place_beside.h"

VoRect VoPlaceBeside(const VoRect& part, VoPoint size, VoAxis axis, const VoRect& screen) {
    const auto place = [&](VoAxis way, int first) {
        const int across = VoAlong(part, VoAcross(way)).first;
        return VoMoveInto(VoRectAt(VoMakePoint(way, first, across), size), screen);
    };
    for (const VoAxis way : {axis, VoAcross(axis)}) {
        const VoRange along = VoAlong(part, way);
        for (const int first : {along.last + 1, along.first - VoAlong(size, way)})
            if (const VoRect free = place(way, first); free.Intersect(part).IsEmpty())
                return free;
    }
    // Every position overlaps the part, so the first one is used after all.
    return place(axis, VoAlong(part, axis).last + 1);
}

/*
 * Picks a position for a new top window by scoring how much caption stays reachable across all
 * windows. `GetReach` scores one window against those above it. `VoFindFreePlace` sums these
 * scores for places in growing rings around the wanted one and keeps the best.
 */
#include "host/window/free_place.h"

#include <algorithm>
#include <span>

namespace {

/// How much of a window's caption a hand can get hold of, up to all that it needs.
int GetReach(const VoRect& window, std::span<const VoRect> above, const VoRect& screen, VoPoint handle) {
    // Leaves at least `handle.x` columns: with a width of 100 and a `handle.x` of 40, it cuts off
    // 60 columns, not 80.
    const int buttons = std::min(2 * handle.x, window.GetWidth() - handle.x); // at its right end
    const VoRect top = {window.left, window.top, window.right - buttons, window.top + handle.y - 1};
    const VoRect caption = top.Intersect(screen);
    std::vector<VoRange> hidden;
    for (const VoRect& other : above)
        if (const VoRect part = other.Intersect(caption); !part.IsEmpty())
            hidden.push_back(part.GetColumns());
    std::ranges::sort(hidden, {}, &VoRange::first);
    // Closes the last gap: if 20 to 59 of the columns 0 to 99 are hidden, the gaps are 20 and 40
    // wide.
    hidden.push_back({caption.right + 1, caption.right + 1});
    int free = caption.left, widest = 0;
    for (const VoRange& part : hidden) {
        widest = std::max(widest, part.first - free);
        free = std::max(free, part.last + 1);
    }
    return std::min(widest, handle.x);
}

} // namespace

VoPoint VoFindFreePlace(const VoRect& wanted, std::vector<VoRect> others, const VoRect& screen,
                        VoPoint handle) {
    const auto measure = [&] {
        int reach = 0;
        for (std::size_t i = 0; i < others.size(); ++i)
            reach += GetReach(others[i], std::span(others).subspan(i + 1), screen, handle);
        return reach;
    };
    // The upper bound, which ends the search: the new window reduces no other's reach and has its
    // own in full.
    const int all = measure() + handle.x;
    others.push_back(wanted);
    int most = measure();
    VoRect best = wanted;
    const auto tryPlace = [&](int x, int y) {
        if (most >= all)
            return;
        others.back() = VoMoveInto(wanted + VoPoint{x * handle.y, y * handle.y}, screen);
        // A tie keeps the earlier place, which is in the same ring or a nearer one.
        if (const int reach = measure(); reach > most) {
            most = reach;
            best = others.back();
        }
    };
    // Ever farther around the wanted place, rather down to the right than elsewhere.
    const int farthest = std::max(screen.GetWidth(), screen.GetHeight()) / handle.y;
    for (int way = 1; way <= farthest; ++way) {
        tryPlace(way, way);
        tryPlace(-way, -way);
        for (int i = way; i >= -way; --i) {
            tryPlace(way, i);
            tryPlace(i, way);
            tryPlace(-way, i);
            tryPlace(i, -way);
        }
    }
    return {best.left, best.top};
}

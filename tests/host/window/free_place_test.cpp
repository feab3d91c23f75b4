/*
 * Checks that a window is moved diagonally, in steps of 30 pixels, until it no longer covers the
 * top left handle of a window that is still in sight.
 */
#include "host/window/free_place.h"

#include "gui/layout/axis.h"

#include <gtest/gtest.h>

TEST(FreePlace, LeavesAHandleOfEveryCaptionInReach) {
    constexpr VoRect kScreen = {0, 0, 1919, 1079};
    constexpr VoPoint kHandle = {80, 30};
    // In the middle of the screen, as new windows are.
    constexpr VoRect kSmall = VoRectAt({775, 488}, {368, 102}), kLarge = VoRectAt({639, 299}, {640, 480});
    constexpr VoRect kNext = kLarge + VoPoint{30, 30};
    const struct {
        const char* what;
        // The order is from back to front: a kLarge after kSmall already hides the handle of
        // kSmall, which then no longer counts.
        std::vector<VoRect> others;
        VoRect wanted;
        VoPoint place;
    } cases[] = {
        {"nothing to hide", {}, kLarge, {639, 299}},
        {"a smaller one", {kLarge}, kSmall, {775, 488}},
        {"the same place again", {kLarge}, kLarge, {669, 329}},
        {"and once more", {kLarge, kNext}, kLarge, {699, 359}},
        {"a larger one", {kSmall}, kLarge, {879, 539}},
        {"one that was hidden before", {kSmall, kLarge}, kSmall, {775, 488}},
        {"no room beside it", {kLarge}, kScreen, {0, 0}},
    };
    // In "a larger one", the handle of kSmall spans 775 to 854 and 488 to 517. Seven steps lead to
    // {849, 509}, which still covers it, the eighth to {879, 539}.
    for (const auto& [what, others, wanted, place] : cases)
        EXPECT_EQ(VoFindFreePlace(wanted, others, kScreen, kHandle), place) << what;
}

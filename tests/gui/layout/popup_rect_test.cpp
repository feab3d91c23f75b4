/*
 * Compares the rectangles from VoComputePopupRect with expected positions, for anchors with and
 * without room beside them.
 */
#include "gui/layout/popup_rect.h"

#include <gtest/gtest.h>

TEST(PlaceBeside, NeverCoversTheGivenPartIfPossible) {
    constexpr VoRect kScreen = {100, 0, 299, 99};
    // A side needs room for the whole size: in the second case rows 90 to 109 would pass 99, so
    // the popup goes above, to 70 - 20 = 50. Across the axis it is shifted instead, as from 270 to
    // 250.
    constexpr struct {
        VoRect anchor;
        VoPoint size;
        VoAxis axis;
        VoPoint position;
    } kCases[] = {
        {{110, 10, 149, 29}, {50, 20}, VoAxis::kVertical, {110, 30}},
        {{110, 70, 149, 89}, {50, 20}, VoAxis::kVertical, {110, 50}},
        {{270, 10, 289, 29}, {50, 20}, VoAxis::kVertical, {250, 30}},
        {{110, 10, 149, 29}, {50, 20}, VoAxis::kHorizontal, {150, 10}},
        {{200, 10, 289, 29}, {50, 95}, VoAxis::kHorizontal, {150, 5}},
        {{120, 10, 279, 29}, {50, 20}, VoAxis::kHorizontal, {120, 30}}, // no space on either side
        {{120, 10, 279, 89}, {50, 20}, VoAxis::kVertical, {120, 80}},   // fits nowhere
    };
    for (const auto& [anchor, size, axis, position] : kCases)
        EXPECT_EQ(VoComputePopupRect(anchor, size, axis, kScreen), VoMakeRectAt(position, size))
            << anchor.left << " " << anchor.top;
}

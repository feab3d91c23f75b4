/*
 * Runs VoPlaceBeside over a table of cases and compares each result with a rectangle of the wanted
 * size at the expected place.
 */
#include "gui/layout/place_beside.h"

#include <gtest/gtest.h>

TEST(PlaceBeside, KeepsAPartOfTheScreenFree) {
    // Right and bottom edges are inclusive: below a part that ends at 29 the next free row is 30,
    // and a width of 50 starting at 250 ends exactly on 299.
    constexpr VoRect kScreen = {100, 0, 299, 99};
    constexpr struct {
        VoRect part;
        VoPoint size;
        VoAxis axis;
        VoPoint place;
    } kCases[] = {
        {{110, 10, 149, 29}, {50, 20}, VoAxis::kVertical, {110, 30}},
        {{110, 70, 149, 89}, {50, 20}, VoAxis::kVertical, {110, 50}},
        {{270, 10, 289, 29}, {50, 20}, VoAxis::kVertical, {250, 30}},
        {{110, 10, 149, 29}, {50, 20}, VoAxis::kHorizontal, {150, 10}},
        {{200, 10, 289, 29}, {50, 95}, VoAxis::kHorizontal, {150, 5}},
        {{120, 10, 279, 29}, {50, 20}, VoAxis::kHorizontal, {120, 30}}, // neither side has room
        {{120, 10, 279, 89}, {50, 20}, VoAxis::kVertical, {120, 80}},   // nowhere
    };
    for (const auto& [part, size, axis, place] : kCases)
        EXPECT_EQ(VoPlaceBeside(part, size, axis, kScreen), VoRectAt(place, size))
            << part.left << " " << part.top;
}

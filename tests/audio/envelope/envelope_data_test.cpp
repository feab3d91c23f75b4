/*
 * Checks how curve points are put in order, saved as XML attributes, restored and measured. `Save`
 * and `Load` work on a parent item with one "Point" element for each point, and tests either make
 * a round trip through both or write the attributes by hand. Loading has to cope with missing,
 * outdated and damaged attributes by choosing usable values instead of failing. The spans and
 * smoothing areas are derived from the distances to neighboring points, so they need points in
 * ascending order.
 */
#include "audio/envelope/envelope_data.h"
#include "data/xml/item.h"

#include <gtest/gtest.h>

namespace {

VoEnvelopeData MakeCurve(std::initializer_list<VoEnvelopePoint> points) {
    return {.points = points};
}

/// Loads a point from a "Point" element with these attributes.
VoEnvelopePoint LoadPoint(std::initializer_list<std::pair<VoString, VoString>> attributes) {
    // The point is a child of `item`, and `Load` gets the parent. If loading drops the point, `at`
    // throws and the test fails.
    VoXMLItem item;
    VoXMLItem& point = item.AppendSubItem("Point");
    for (const auto& [name, text] : attributes)
        point.SetAttribute(name, text);
    VoEnvelopeData data;
    data.Load(item);
    return data.points.at(0);
}

} // namespace

TEST(EnvelopeData, NormalizeClampsSeparatesAndSortsPoints) {
    VoEnvelopeData data = MakeCurve({{0.5, 3.0}, {0.2, 0.0}, {1.8, -2.0}});
    data.Normalize();
    // The point with x = 0.5 comes first in the list but lies behind its successor. It keeps its
    // place in the list and gives way to the later point, and its y of 3 is clamped to 1.
    EXPECT_DOUBLE_EQ(data.points[0].x, 0.2 - 1e-10); // moved back to just before its neighbor
    EXPECT_EQ(data.points[0].y, 1.0);
    EXPECT_EQ(data.points[1].x, 0.2);
    EXPECT_EQ(data.points[2].x, 1.0);
    EXPECT_EQ(data.points[2].y, 0.0);
}

TEST(EnvelopeData, FixedPointsSortAfterOthersWithTheSameX) {
    // The y values only serve to recognize the points. The fixed point is listed before the other
    // point at x = 1 and must end up after it.
    VoEnvelopeData data =
        MakeCurve({{.x = 1.0, .y = 0.1, .flags = kVoPointFixedX | kVoPointFixedY}, {1.0, 0.2}, {0.0, 0.3}});
    data.SortPoints();
    EXPECT_EQ(data.points[0].y, 0.3);
    EXPECT_EQ(data.points[1].y, 0.2);
    EXPECT_EQ(data.points[2].y, 0.1);
}

TEST(EnvelopeData, OmitsZerosInSettings) {
    const VoEnvelopeData data = MakeCurve({{0.0, 0.5}});
    VoXMLItem item;
    data.Save(item);
    const VoXMLItem& point = *item.FindSubItem("Point");
    // Only y, the two types and the flags are written. The flags appear because their default is
    // 12 and not 0.
    EXPECT_EQ(point.GetAttributes().size(), 4U);
    EXPECT_EQ(point.GetAttribute("y"), "0.5000");
    EXPECT_EQ(point.GetAttribute("Type"), "Mode 2");
    EXPECT_EQ(point.GetAttribute("Flags"), "12");
    EXPECT_EQ(point.GetAttribute("SmoothingType"), "Mode 1");
}

TEST(EnvelopeData, RestoresACurveThatWasSavedTwice) {
    VoEnvelopeData data = MakeCurve({{0.0, 0.25}, {1.0, 1.0}});
    // The numbers are exact both in binary and with four decimals, so they can be compared without
    // a tolerance. The flags don't include symmetry, which keeps `smoothX2` independent of
    // `smoothX1`.
    data.points[1] = {.x = 1.0,
                      .y = 1.0,
                      .flags = kVoPointFixedY,
                      .cx = -0.5,
                      .c = 0.75,
                      .smoothX1 = 0.5,
                      .smoothX2 = 0.25,
                      .type = VoEnvelopeType::kFree1,
                      .smoothingType = VoEnvelopeSmoothingType::kMode2};
    VoXMLItem item;
    data.Save(item);
    // The second call has to replace the elements of the first one. Otherwise four points would be
    // loaded.
    data.Save(item);
    VoEnvelopeData loaded;
    loaded.Load(item);
    ASSERT_EQ(loaded.points.size(), 2U);
    const VoEnvelopePoint& point = loaded.points[1];
    EXPECT_EQ(point.flags, kVoPointFixedY);
    EXPECT_EQ(point.cx, -0.5);
    EXPECT_EQ(point.c, 0.75);
    EXPECT_EQ(point.smoothX1, 0.5);
    EXPECT_EQ(point.smoothX2, 0.25);
    EXPECT_EQ(point.type, VoEnvelopeType::kFree1);
    EXPECT_EQ(point.smoothingType, VoEnvelopeSmoothingType::kMode2);
}

// If the step became a steep slope, the smooth curve after it would continue this slope up to the highest
// value.
TEST(EnvelopeData, SavesAStepBeforeASmoothCurve) {
    VoEnvelopeData data = MakeCurve(
        {{0.0, 0.0}, {.x = 1e-10, .y = 0.1, .type = VoEnvelopeType::kSmooth1}, {0.1, 0.15}, {1.0, 1.0}});
    VoXMLItem item;
    data.Save(item);
    VoEnvelopeData loaded;
    loaded.Load(item);
    // The last two positions lie in the smooth curve after the step, where a wrong start slope
    // would be visible.
    for (const double x : {0.0, 0.001, 0.05})
        EXPECT_NEAR(loaded.ValueAt(x), data.ValueAt(x), 1e-3) << x;
}

TEST(EnvelopeData, LoadsOldAndInvalidPoints) {
    // Without a type, a point with a curvature becomes `kMode3` and one without becomes `kMode2`.
    // An unknown type name gives `kMode1`.
    EXPECT_EQ(LoadPoint({}).type, VoEnvelopeType::kMode2);
    EXPECT_EQ(LoadPoint({{"c", "0.3"}}).type, VoEnvelopeType::kMode3);
    EXPECT_EQ(LoadPoint({{"Type", "Mode 9"}}).type, VoEnvelopeType::kMode1);
    EXPECT_EQ(LoadPoint({}).flags, 12);
    // The old attribute "fixed" adds 1 to the default flags, 12 + 1 = 13. If "Flags" exists, it
    // takes precedence, and of 258 = 256 + 2 only the known bit 2 remains.
    EXPECT_EQ(LoadPoint({{"fixed", "1"}}).flags, 13);
    EXPECT_EQ(LoadPoint({{"fixed", "1"}, {"Flags", "258"}}).flags, 2);
    EXPECT_EQ(LoadPoint({{"c", "2.5"}, {"cx", "-7"}}).c, 1.0);
    EXPECT_EQ(LoadPoint({{"c", "2.5"}, {"cx", "-7"}}).cx, -1.0);
    // With the default flags, `smoothX1` applies to both sides.
    EXPECT_EQ(LoadPoint({{"SmoothX1", "0.5"}, {"SmoothX2", "0.1"}}).smoothX2, 0.5);
    // An infinite number counts as 0 and isn't clamped to the upper limit.
    EXPECT_EQ(LoadPoint({{"x", "nan"}, {"y", "inf"}}).y, 0.0);
}

TEST(EnvelopeData, FindsPointsAndSmoothingAreas) {
    VoEnvelopeData data = MakeCurve({{0.0, 0.0}, {0.2, 1.0}, {1.0, 0.0}});
    // The result is -1 before the first point. A point at exactly x counts as before it, but at
    // the last point the result is the number of points.
    EXPECT_EQ(data.FindPointBefore(-0.1), -1);
    EXPECT_EQ(data.FindPointBefore(0.2), 1);
    EXPECT_EQ(data.FindPointBefore(1.0), 3);
    EXPECT_DOUBLE_EQ(data.GetPointSpan(1).right, 0.3); // by default, the span is symmetric around its point
    data.points[1].flags = 0;
    // A span reaches halfway to each neighbor, from 0.2 - 0.2 / 2 to 0.2 + 0.8 / 2. In the
    // symmetric case above, the smaller half of 0.1 applies to both sides.
    EXPECT_DOUBLE_EQ(data.GetPointSpan(1).left, 0.1);
    EXPECT_DOUBLE_EQ(data.GetPointSpan(1).right, 0.6);
    // The first point has no left neighbor, so the right half is mirrored and the span begins
    // outside the x range.
    EXPECT_DOUBLE_EQ(data.GetPointSpan(0).left, -0.1); // the span is symmetric
    data.points[1].smoothX1 = 0.5;
    data.points[1].smoothX2 = 7.0; // as in a damaged file
    // The left side uses half of its span, 0.2 - 0.5 * 0.1. On the right, 7 is limited to 1, so
    // the area ends with the span.
    EXPECT_DOUBLE_EQ(data.GetSmoothingArea(1).left, 0.15);
    EXPECT_DOUBLE_EQ(data.GetSmoothingArea(1).right, 0.6);
}

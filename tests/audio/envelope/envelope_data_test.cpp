#include "audio/envelope/envelope_data.h"
#include "data/xml/item.h"

#include <gtest/gtest.h>

namespace {

VoEnvelopeData Curve(std::initializer_list<VoEnvelopePoint> points) {
    return {.points = points};
}

/// One "Point" element with these attributes, loaded.
VoEnvelopePoint Loaded(std::initializer_list<std::pair<VoString, VoString>> attributes) {
    VoXMLItem item;
    VoXMLItem& point = item.AppendSubItem("Point");
    for (const auto& [name, text] : attributes)
        point.SetAttribute(name, text);
    VoEnvelopeData data;
    data.Load(item);
    return data.points.at(0);
}

} // namespace

TEST(EnvelopeData, NormalizeLimitsSeparatesAndSorts) {
    VoEnvelopeData data = Curve({{0.5, 3.0}, {0.2, 0.0}, {1.8, -2.0}});
    data.Normalize();
    EXPECT_DOUBLE_EQ(data.points[0].x, 0.2 - 1e-10); // stops before the neighbour that it was dragged past
    EXPECT_EQ(data.points[0].y, 1.0);
    EXPECT_EQ(data.points[1].x, 0.2);
    EXPECT_EQ(data.points[2].x, 1.0);
    EXPECT_EQ(data.points[2].y, 0.0);
}

TEST(EnvelopeData, FixedPointsSortBehindOthersAtTheSamePlace) {
    VoEnvelopeData data =
        Curve({{.x = 1.0, .y = 0.1, .flags = kVoPointFixedX | kVoPointFixedY}, {1.0, 0.2}, {0.0, 0.3}});
    data.SortPoints();
    EXPECT_EQ(data.points[0].y, 0.3);
    EXPECT_EQ(data.points[1].y, 0.2);
    EXPECT_EQ(data.points[2].y, 0.1);
}

TEST(EnvelopeData, SavesWhatDiffersFromNothing) {
    const VoEnvelopeData data = Curve({{0.0, 0.5}});
    VoXMLItem item;
    data.Save(item);
    const VoXMLItem& point = *item.FindSubItem("Point");
    EXPECT_EQ(point.GetAttributes().size(), 4U);
    EXPECT_EQ(point.GetAttribute("y"), "0.5000");
    EXPECT_EQ(point.GetAttribute("Type"), "Mode 2");
    EXPECT_EQ(point.GetAttribute("Flags"), "12");
    EXPECT_EQ(point.GetAttribute("SmoothingType"), "Mode 1");
}

TEST(EnvelopeData, SavingTwiceGivesTheSameCurveBack) {
    VoEnvelopeData data = Curve({{0.0, 0.25}, {1.0, 1.0}});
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

TEST(EnvelopeData, LoadsOlderAndDamagedPoints) {
    EXPECT_EQ(Loaded({}).type, VoEnvelopeType::kMode2);
    EXPECT_EQ(Loaded({{"c", "0.3"}}).type, VoEnvelopeType::kMode3);
    EXPECT_EQ(Loaded({{"Type", "Mode 9"}}).type, VoEnvelopeType::kMode1);
    EXPECT_EQ(Loaded({}).flags, 12);
    EXPECT_EQ(Loaded({{"fixed", "1"}}).flags, 13);
    EXPECT_EQ(Loaded({{"fixed", "1"}, {"Flags", "258"}}).flags, 2);
    EXPECT_EQ(Loaded({{"c", "2.5"}, {"cx", "-7"}}).c, 1.0);
    EXPECT_EQ(Loaded({{"c", "2.5"}, {"cx", "-7"}}).cx, -1.0);
    EXPECT_EQ(Loaded({{"SmoothX1", "0.5"}, {"SmoothX2", "0.1"}}).smoothX2, 0.5); // both sides are locked
    EXPECT_EQ(Loaded({{"x", "nan"}, {"y", "inf"}}).y, 0.0);
}

TEST(EnvelopeData, FindsPointsAndTheirSurroundings) {
    VoEnvelopeData data = Curve({{0.0, 0.0}, {0.2, 1.0}, {1.0, 0.0}});
    EXPECT_EQ(data.FindPointBefore(-0.1), -1);
    EXPECT_EQ(data.FindPointBefore(0.2), 1);
    EXPECT_EQ(data.FindPointBefore(1.0), 3);
    EXPECT_DOUBLE_EQ(data.GetPointSpan(1).right, 0.3); // as near as on the other side
    data.points[1].flags = 0;
    EXPECT_DOUBLE_EQ(data.GetPointSpan(1).left, 0.1);
    EXPECT_DOUBLE_EQ(data.GetPointSpan(1).right, 0.6);
    EXPECT_DOUBLE_EQ(data.GetPointSpan(0).left, -0.1); // mirrored
    data.points[1].smoothX1 = 0.5;
    data.points[1].smoothX2 = 7.0; // as a damaged file says
    EXPECT_DOUBLE_EQ(data.GetSmoothingArea(1).left, 0.15);
    EXPECT_DOUBLE_EQ(data.GetSmoothingArea(1).right, 0.6);
}

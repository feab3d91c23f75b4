/*
 * Checks how a drawn curve is stored in settings and read back. Points are compared as text, so
 * position, flags and order must all match. A curve built from y values alone spreads them evenly
 * from x = 0 to 1.
 */
#include "data/xml/item.h"
#include "plugins/common/drawn_curve.h"

#include <gtest/gtest.h>

namespace {

/// Returns a text with x, y and flags of every point.
std::string Describe(const VoDrawnCurve& curve) {
    std::string text;
    for (const VoEnvelopePoint& point : curve.GetData().points)
        text += (VoString::FromDouble(point.x, 2) + " " + VoString::FromDouble(point.y, 2) + " " +
                 VoString::FromInt64(point.flags) + ", ")
                    .ToUTF8();
    return text;
}

TEST(DrawnCurve, ReplacesTheCurveInSettings) {
    const VoDrawnCurve rising({}, {0.0, 0.5, 1.0});
    VoDrawnCurve curve({.yMin = -1.0}, {1.0, -1.0});
    EXPECT_EQ(Describe(curve), "0.00 1.00 13, 1.00 -1.00 13, ");
    VoXMLItem settings("settings");
    curve.Save(settings);
    // The second save replaces the graph of the first, and loading replaces the points but keeps
    // the curve's own yMin.
    rising.Save(settings);
    curve.Load(settings);
    EXPECT_EQ(Describe(curve), "0.00 0.00 13, 0.50 0.50 12, 1.00 1.00 13, ");
    EXPECT_EQ(curve.GetData().yMin, -1.0);
}

TEST(DrawnCurve, NeedsTwoPoints) {
    VoXMLItem none("settings"), one("settings"), other("settings");
    one.AppendSubItem("graph").AppendSubItem("Point").SetNumber("x", 0.3);
    VoDrawnCurve({}, {0.2, 0.3}).Save(other);
    VoDrawnCurve curve({}, {1.0, 1.0});
    for (const VoXMLItem* settings : {&none, &one}) {
        // Loads other points first, which shows that too few points bring back those of the
        // constructor, not the last ones.
        curve.Load(other);
        curve.Load(*settings);
        EXPECT_EQ(Describe(curve), "0.00 1.00 13, 1.00 1.00 13, ");
    }
}

} // namespace

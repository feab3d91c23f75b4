/*
 * Checks the tables that connect enumerators with the names used in stored documents. One typed
 * test runs the same round trip for every listed enumeration, and the plain tests fix single
 * names, the fallbacks for unknown ones and the strict parsing of alignments.
 */
#include "audio/dsp/filter_type.h"
#include "audio/dsp/signal_window.h"
#include "audio/envelope/envelope_types.h"
#include "core/error/exception.h"
#include "data/content/appearance.h"
#include "data/values/enumerations.h"
#include "graphics/blend_mode.h"
#include "graphics/icons.h"
#include "graphics/style_metric.h"
#include "gui/control/enumerations.h"

#include <gtest/gtest.h>

namespace {

// The fixture is empty; it only carries the type parameter.
template <class Enumeration>
class EnumerationNames : public testing::Test {};

using All =
    testing::Types<VoStdIcon, VoStdBitmap, VoStdCursor, VoStdFont, VoStdColor, VoHorizontalObjectLayout,
                   VoVerticalObjectLayout, VoControlType, VoCaptionType, VoModalValue, VoCheckBoxState,
                   VoStyleMetric, VoEnvelopeType, VoEnvelopeSmoothingType, VoFilterType, VoSignalWindowType,
                   VoBlendMode, VoLocale::Language, VoLocale::Country, VoThread::Priority>;

} // namespace

TYPED_TEST_SUITE(EnumerationNames, All);

TYPED_TEST(EnumerationNames, EveryNameIsFoundAtItsOwnIndex) {
    // The argument only selects the overload for the enumeration.
    const VoNameTable names = VoGetNameTable(TypeParam{});
    // A lookup returns a single index, so two equal names in one table would fail here.
    for (std::size_t i = 0; i < names.size(); ++i)
        EXPECT_EQ(VoFindNameIndex(names, VoString::FromNarrow(names[i])), static_cast<int>(i)) << names[i];
}

TEST(Enumerations, AreStoredByName) {
    EXPECT_EQ(VoParseEnum<VoStdColor>("Blue"), VoStdColor::kBlue);
    // Unknown and empty names give kText instead of an exception.
    EXPECT_EQ(VoParseEnum<VoStdColor>("purple"), VoStdColor::kText);
    EXPECT_EQ(VoParseEnum<VoStdColor>(""), VoStdColor::kText);
    EXPECT_EQ(VoGetName(VoStdIcon::kEye), "eye");
    EXPECT_EQ(VoGetName(VoStyleMetric::kMaxStdIconSizeX), "maxstdiconsizex");
    EXPECT_EQ(VoGetName(VoFilterType::kBandPass), "BandPass");
    // Numbers outside the table must not be used as an index; they give an empty name.
    EXPECT_EQ(VoGetName(static_cast<VoFilterType>(7)), "");
    EXPECT_EQ(VoGetName(static_cast<VoFilterType>(-1)), "");
    EXPECT_EQ(VoGetNameTable(VoLocale::Language{}).size(), 142U);
    EXPECT_EQ(VoGetNameTable(VoLocale::Country{}).size(), 241U);
}

TEST(Enumerations, AlignmentsMustBeKnown) {
    EXPECT_EQ(VoParseAlignment("left,top"), VoAlignment::kLeftTop);
    EXPECT_EQ(VoParseAlignment("Right,Bottom"), VoAlignment::kRightBottom);
    EXPECT_EQ(VoParseAlignment(""), VoAlignment::kCenter);
    // EXPECT_THROW couldn't check the message. ADD_FAILURE is reached only if nothing was thrown.
    try {
        VoParseAlignment("top,left");
        ADD_FAILURE();
    } catch (const VoException& failure) {
        EXPECT_EQ(failure.GetMessage(), "Invalid VoAlignment identifier to parse (top,left).");
    }
}

#include "support/expect_error.h"

#include <stdexcept>

TEST(Exception, ABoundaryAnswersItsFallbackForAnyFailure) {
    EXPECT_EQ(VoGuarded("here", -1, [] { return 5; }), 5);
    EXPECT_EQ(VoGuarded("here", -1, []() -> int { VoThrow("No."); }), -1);
    EXPECT_EQ(VoGuarded("here", -1, []() -> int { throw 5; }), -1);
}

TEST(Exception, AReportTellsWhereAndWhat) {
    const auto describe = [](auto fail) {
        try {
            fail();
            return std::string();
        } catch (...) {
            return VoDescribeCurrentFailure("VoThreadProc").ToUTF8();
        }
    };
    EXPECT_EQ(describe([] { VoThrow("Out of paper."); }),
              "Structured exception from '' catched at 'VoThreadProc' ('Out of paper.')");
    EXPECT_EQ(describe([] { throw 5; }), "SYSTEM EXCEPTION! VoThreadProc");
}

TEST(Exception, HostsSeeOneTypeOnly) {
    const auto callThrough = [](auto fail) { return [fail] { VoOnlyVoExceptions(fail); }; };
    ExpectError(callThrough([] { VoThrow("No.", kVoBadData); }), "No.", kVoBadData);
    ExpectError(callThrough([] { throw std::bad_alloc(); }), "Out of memory.");
    ExpectError(callThrough([] { throw std::runtime_error("größer"); }), "größer");
}

TEST(Exception, SaysWhatHappenedToThoseWhoKnowOnlyTheStandardOnes) {
    try {
        VoThrow(VoString::FromUTF8("Größer."));
    } catch (const std::exception& failure) {
        EXPECT_STREQ(failure.what(), "Größer.");
    }
}

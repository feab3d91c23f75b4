/*
 * Checks the two ways of handling exceptions at a boundary. VoCatchAll swallows any exception,
 * returns a fallback value and reports to the installed listener, while VoConvertExceptions lets
 * the failure continue with a message that ExpectError can compare.
 */
#include "support/expect_error.h"

#include <stdexcept>

TEST(Exception, CatchAllReturnsTheFallbackAfterAnyException) {
    EXPECT_EQ(VoCatchAll("here", -1, [] { return 5; }), 5);
    EXPECT_EQ(VoCatchAll("here", -1, []() -> int { VoThrow("No."); }), -1);
    EXPECT_EQ(VoCatchAll("here", -1, []() -> int { throw 5; }), -1);
}

TEST(Exception, FailureListenerReceivesCaughtExceptions) {
    // Static, because the listener below captures nothing and couldn't use a local variable.
    static std::vector<std::string> reports;
    const auto fail = [](const VoString& message) {
        VoCatchAll("VoThreadProc", 0, [&]() -> int { VoThrow(message); });
    };
    // No listener is installed yet, so this message must be missing from the reports.
    fail("Out of paper.");
    VoInstallFailureListener([](const char* report) { reports.emplace_back(report); });
    fail("Out of patience.");
    VoCatchAll("VoThreadProc", 0, []() -> int { throw 5; });
    // The listener is global and would otherwise also receive the failures of later tests.
    VoInstallFailureListener(nullptr);
    EXPECT_EQ(reports, (std::vector<std::string>{
                           "Structured exception from '' catched at 'VoThreadProc' ('Out of patience.')",
                           "SYSTEM EXCEPTION! VoThreadProc"}));
}

TEST(Exception, OtherExceptionsAreConverted) {
    const auto callThrough = [](auto fail) { return [fail] { VoConvertExceptions(fail); }; };
    ExpectError(callThrough([] { VoThrow("No.", kVoBadData); }), "No.", kVoBadData);
    ExpectError(callThrough([] { throw std::bad_alloc(); }), "Out of memory.");
    ExpectError(callThrough([] { throw std::runtime_error("größer"); }), "größer");
}

TEST(Exception, StandardWhatReturnsTheMessage) {
    try {
        VoThrow(VoString::FromUTF8("Größer."));
    } catch (const std::exception& failure) {
        EXPECT_STREQ(failure.what(), "Größer.");
    }
}

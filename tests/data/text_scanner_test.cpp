/*
 * Checks how a scanner compares a text with a pattern and passes the numbers it finds to
 * successive calls of Read. A table covers plain patterns through one helper; the other tests
 * cover conversion to the requested type and patterns that are rejected.
 */
#include "core/error/exception.h"
#include "data/text_scanner.h"

#include <gtest/gtest.h>

namespace {

/// Returns the first two numbers that a scanner finds in a text. Missing numbers are -1.
std::pair<double, double> Scan(const char* pattern, const char* text) {
    double first = -1.0, second = -1.0;
    // Read goes by the number of a placeholder, not by its place in the pattern: with "{1} {0}"
    // and "1 2", the first call gets 2.
    VoTextScanner(VoString::FromNarrow(pattern), VoString::FromNarrow(text)).Read(first).Read(second);
    return {first, second};
}

} // namespace

TEST(TextScanner, FindsTheNumbersThatAPatternNames) {
    const struct {
        const char* pattern;
        const char* text;
        std::pair<double, double> numbers;
    } cases[] = {
        {"{0}", "440", {440, -1}},
        {"{0}", " 5", {0, -1}}, // the value ends at the first space
        {"{0} ms", "12 ms", {12, -1}},
        {"{0} ms", "12ms", {12, -1}},
        {"Q = {0;.2}", "Q   =  0.71", {0.71, -1}},
        {"Q = {0;.2}", "0.71", {-1, -1}},
        {"{0};{1}", "1;2", {1, 2}},
        {"{1} {0}", "1 2", {2, 1}},
        {"{0}x{1}", "3x", {3, -1}},
        {"{{{0}", "{7", {7, -1}},
        {"{0}", "", {-1, -1}},
        {"}}{0}}", "}4}", {4, -1}}, // a brace at the end stands for itself
        {"{0} ", "8  ", {8, -1}},
    };
    for (const auto& [pattern, text, numbers] : cases)
        EXPECT_EQ(Scan(pattern, text), numbers) << pattern << " with " << text;
}

TEST(TextScanner, ReadsTheTypeThatIsAskedFor) {
    int integer = 0;
    double real = -1.0;
    // The text ends before "{1}", so only one number is counted.
    EXPECT_EQ(VoTextScanner("{0x;02}{1}", "ff").Read(integer).GetCount(), 1);
    EXPECT_EQ(integer, 255);
    VoTextScanner("{0x;02}", "ff").Read(real);
    EXPECT_EQ(real, 0.0);
    // -70000 must become the nearest limit. Cutting it to 16 bits would give -4464.
    std::int16_t small = 0;
    VoTextScanner("{0}", "-70000").Read(small);
    EXPECT_EQ(small, -32768);
    float single = 0.0F;
    // The result is the lowest finite float, not minus infinity.
    VoTextScanner("{0}", "-1e300").Read(single);
    EXPECT_EQ(single, std::numeric_limits<float>::lowest());
}

TEST(TextScanner, RejectsInvalidPatterns) {
    EXPECT_THROW(VoTextScanner("{0", "1"), VoException);
    EXPECT_THROW(VoTextScanner("{32}", "1"), VoException);
    EXPECT_THROW(VoTextScanner("{-1}", "1"), VoException);
    // This pattern has more placeholders than the scanner can store.
    VoString pattern, text;
    for (int i = 0; i < 40; ++i) {
        pattern.Append("{0} ");
        text.Append("5 ");
    }
    VoTextScanner scanner(pattern, text);
    int value = 0;
    for (int i = 0; i < 40; ++i)
        scanner.Read(value);
    EXPECT_EQ(value, 0);
}

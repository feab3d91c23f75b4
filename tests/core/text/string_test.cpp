/*
 * Tests strings: copying and editing, searching, comparing names, splitting, and converting
 * numbers in both directions. Many cases are at the borders, such as negative positions, counts
 * beyond the end, and numbers too large for their type. Positions out of range don't throw; they
 * are limited or have no effect.
 */
#include "core/text/string.h"
#include "support/expect_error.h"

#include <cfloat>
#include <cmath>
#include <thread>

namespace {

// Reduces a comparison result to -1, 0 or 1, so that the tests depend on its sign and not on its
// size.
int Sign(int value) {
    return (value > 0) - (value < 0);
}

} // namespace

TEST(String, CopiesOfLiteralsHaveTheSameText) {
    const VoString literal("a\xE9");
    EXPECT_EQ(literal[1], 0xFFE9); // 8-bit text is sign-extended
    EXPECT_EQ(literal.ToOwned(), literal);
    EXPECT_EQ(VoString::FromNarrow("a\xE9"), literal);
    EXPECT_EQ(literal.ToNarrow(), "a\xE9");
    // "é" loses its accent, but "ß" keeps its own 8-bit code.
    EXPECT_EQ(VoString::FromWide(u"éß").ToNarrow(), "e\xDF");
    EXPECT_EQ(VoString::FromUTF8("é"), VoString::FromWide(u"é"));
    EXPECT_EQ(VoString::FromLiteral(nullptr), "");
}

TEST(String, CopiesDontChangeWithTheOriginal) {
    VoString original = VoString::FromWide(u"Kick");
    const VoString copy = original;
    original.Append("er");
    original.Remove(0, 1);
    EXPECT_EQ(original, "icker");
    EXPECT_EQ(copy, "Kick");
    // The argument is the string being changed, so its old text must survive until it is copied.
    // "ickericker" is then inserted into itself after "ic".
    original.Append(original);
    original.Insert(2, original);
    EXPECT_EQ(original, "icickerickerkericker");

    // Several threads copy the same string and change their copies.
    std::vector<std::jthread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([&] {
            for (int round = 0; round < 1000; ++round) {
                VoString mine = copy;
                mine.AppendNewLine();
            }
        });
    // Clearing the vector joins the threads, so the check below runs after their last change.
    threads.clear();
    EXPECT_EQ(copy, "Kick");
}

TEST(String, InsertsRemovesReplacesAndTrims) {
    VoString text = "abc";
    // A position beyond the end appends.
    text.Insert(99, "d");
    text.InsertChar(0, u'-');
    EXPECT_EQ(text, "-abcd");
    text.Remove(3, 99);
    // A negative start removes nothing, even if the count would reach into the text.
    text.Remove(-1, 2);
    text.Remove(0, 0);
    EXPECT_EQ(text, "-ab");
    // The inserted text isn't searched again; otherwise, replacing "a" by "aa" wouldn't end.
    EXPECT_EQ(text.ReplaceChar(u'a', "aa"), 1);
    EXPECT_EQ(text, "-aab");
    EXPECT_EQ(text.ReplaceChar(u'x', "y"), 0);

    VoString blanks = "\t a\nb \r\n";
    blanks.Trim();
    EXPECT_EQ(blanks, "a\nb");
    blanks.BlanksToSpaces();
    EXPECT_EQ(blanks, "a b");
    VoString nothing = " \n";
    nothing.Trim();
    EXPECT_TRUE(nothing.IsEmpty());
}

TEST(String, FindsCharactersAndSubstrings) {
    const VoString text = "abcabc";
    EXPECT_EQ(text.Find(u'a', 1), 3);
    EXPECT_EQ(text.Find(u'a', 6), -1);
    EXPECT_EQ(text.Find(u'a', -1), -1);
    // Searches backwards from index 4, so the "c" at 5 isn't found.
    EXPECT_EQ(text.FindLast(u'c', 4), 2);
    EXPECT_EQ(text.FindLast(u'c'), 5);
    EXPECT_EQ(text.FindCaseless("CA"), 2);
    EXPECT_EQ(text.FindCaseless("ca", 3), -1);
    // Empty text is never found, not even at the start.
    EXPECT_EQ(text.FindCaseless(""), -1);
    // A count that is too large is cut at the end of the text. A start outside the text gives an
    // empty part.
    const struct {
        int start;
        int count;
        const char* part;
    } parts[] = {{0, 99, "abcabc"}, {4, 99, "bc"}, {1, 2, "bc"}, {6, 1, ""},
                 {9, 1, ""},        {-1, 3, ""},   {0, 0, ""}};
    for (const auto& [start, count, part] : parts)
        EXPECT_EQ(text.Substring(start, count).ToUTF8(), part) << start << ", " << count;
}

TEST(String, ComparesNamesWithoutCaseAndAccents) {
    // Accents are ignored where a letter has a plain base letter, as in "É" or U+1E67. "ß", "Ø"
    // and "ё" count as letters of their own and come after "ss", "O" and "Е".
    const struct {
        std::u16string_view first;
        std::u16string_view second;
        int order;
    } names[] = {
        {u"Élan", u"elan", 0}, {u"a", u"ab", -1},          {u"ABC", u"abd", -1},
        {u"b", u"A", 1},       {u"Straße", u"STRASSE", 1}, {u"Ø", u"O", 1},
        {u"ё", u"Е", 1},       {u"\x1E67", u"S", 0},       {u"\xFB4E", u"פ", 0},
    };
    for (const auto& [first, second, order] : names) {
        const VoString a = VoString::FromWide(first);
        const VoString b = VoString::FromWide(second);
        EXPECT_EQ(Sign(VoCompareNames(a, b)), order) << a.ToUTF8() << " " << b.ToUTF8();
        // Swapping the names must reverse the sign, which sorting relies on.
        EXPECT_EQ(Sign(VoCompareNames(b, a)), -order) << b.ToUTF8() << " " << a.ToUTF8();
        EXPECT_NE(a, b); // `==` compares exactly
    }
    VoStringList list = {"b", "A", "a", "C"};
    VoSortNames(list);
    // "A" and "a" compare as equal here and keep the order they had in the list.
    EXPECT_EQ(VoJoinStrings(list, ",").ToUTF8(), "A,a,b,C");
}

TEST(String, SplitsAtASeparator) {
    // Parts are appended, so the "0" stays in the list. Separators at both ends add no empty
    // parts, but two in the middle do.
    const struct {
        VoString text;
        const char* parts;
    } texts[] = {{",a,,b,", "0|a||b"}, {",,,", "0"}, {"", "0"}, {"a", "0|a"}};
    for (const auto& [text, parts] : texts) {
        VoStringList list = {"0"};
        VoSplitString(text, u',', list);
        EXPECT_EQ(VoJoinStrings(list, "|").ToUTF8(), parts) << text.ToUTF8();
    }
}

TEST(String, WritesIntegers) {
    EXPECT_EQ(VoString::FromInt64(0), "0");
    // The minimum length counts digits without the sign.
    EXPECT_EQ(VoString::FromInt64(-42, 10, 5), "-00042");
    EXPECT_EQ(VoString::FromInt64(7, 10, 99).GetLength(), 99);
    // This value has no positive counterpart in 64 bits, so it can't simply be negated before
    // writing.
    EXPECT_EQ(VoString::FromInt64(INT64_MIN), "-9223372036854775808");
    EXPECT_EQ(VoString::FromUInt64(UINT64_MAX, 16), "FFFFFFFFFFFFFFFF");
}

TEST(String, ReadsIntegers) {
    // The last column is the number of characters used, including a minus sign: 3 for "-12ab".
    // Reading stops at the first character that isn't a digit of the radix. A plus sign or a
    // leading space already stops it.
    const struct {
        VoString text;
        int radix;
        std::int64_t value;
        int used;
    } numbers[] = {
        {"-12ab", 10, -12, 3},
        {"ff", 16, 255, 2},
        {"1g", 16, 1, 1},
        {"+5", 10, 0, 0},
        {" 5", 10, 0, 0},
        {"", 10, 0, 0},
        {"-9223372036854775808", 10, INT64_MIN, 20},
        {"18446744073709551617", 10, 1, 20}, // wraps around
    };
    for (const auto& [text, radix, value, used] : numbers) {
        // Starts at a value that isn't a valid count, so a call that leaves it unset is noticed.
        int count = -1;
        EXPECT_EQ(text.ToInteger64(radix, &count), value) << text.ToUTF8();
        EXPECT_EQ(count, used) << text.ToUTF8();
    }
    EXPECT_EQ(VoHexDigitValue(u'f'), 15);
    ExpectError([] { VoHexDigitValue(u'g'); }, "Invalid character to be converted to a number.");
}

TEST(String, WritesAndReadsRealNumbers) {
    EXPECT_EQ(VoString::FromDouble(0.4), "0.4000");
    EXPECT_EQ(VoString::FromDouble(1.5, 0), "2");
    // The sign, 309 digits before the point, the point and 99 decimals must fit.
    EXPECT_EQ(VoString::FromDouble(-DBL_MAX, 99).GetLength(), 1 + 309 + 1 + 99);
    // Reading stops at the first character that doesn't fit, so "0x10" gives 0 and "1e" gives 1.
    // Words for infinity or NaN aren't accepted, and values that are too large become the largest
    // finite number. Exponents beyond the range of an `int` must not wrap around.
    const struct {
        VoString text;
        double value;
    } numbers[] = {
        {" \t+0.25e1x", 2.5},
        {"-.5", -0.5},
        {"1.", 1.0},
        {"", 0.0},
        {"-", 0.0},
        {".", 0.0},
        {"+-1", 0.0},
        {"nan", 0.0},
        {"inf", 0.0},
        {"-inf", 0.0},
        {"0x10", 0.0},
        {"1,5", 1.0},
        {"e5", 0.0},
        {"1e", 1.0},
        {"1e999", DBL_MAX},
        {"-1e999", -DBL_MAX},
        {"1e-999", 0.0},
        {"0e999", 0.0},
        {"0.001e999999999999", DBL_MAX},
        {"1000e-999999999999", 0.0},
    };
    for (const auto& [text, value] : numbers)
        EXPECT_EQ(text.ToDouble(), value) << text.ToUTF8();
    // The digits alone are too small for a `double` and 1e401 is too large, but together they are
    // 1. The exponent must therefore be combined with the position of the digits before the
    // conversion.
    EXPECT_EQ(VoString::FromUTF8("0." + std::string(400, '0') + "1e401").ToDouble(), 1.0);
    EXPECT_EQ(VoString::FromUTF8("1" + std::string(400, '0')).ToDouble(), DBL_MAX);
}

TEST(String, FindsNamesInAnyLetterCase) {
    const VoStringList names = {"Kick", "Snare", "snare"};
    // The first match in any letter case counts, although the list also has a later "snare".
    EXPECT_EQ(VoFindNameIndex(names, "SNARE"), 1);
    EXPECT_EQ(VoFindNameIndex(names, "Tom"), -1);
    // The second letter is shifted by one bit, in lower case: for "aB", 0x61 ^ 0xC4 = 0xA5. Longer
    // texts contribute just some of their letters, so different names can share a hash, and equal
    // hashes don't prove equal names.
    const struct {
        const char* text;
        std::uint32_t hash;
    } hashes[] = {
        {"", 0}, {"aB", 'a' ^ 'b' << 1}, {"Sixteen letters.", 's'}, {"Twenty letters here.", 't' ^ 't' << 4}};
    for (const auto& [text, hash] : hashes)
        EXPECT_EQ(VoString::FromLiteral(text).HashCaseless(), hash) << text;
}

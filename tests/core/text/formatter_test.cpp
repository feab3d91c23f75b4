/*
 * Tests the filling of templates, including number formats, doubled braces and refused patterns,
 * and the lookup of translations. The translation table is shared by the whole program, so its
 * test removes it at the end.
 */
#include "core/text/formatter.h"
#include "core/text/translation.h"
#include "support/expect_error.h"

TEST(Formatter, FillsPlaceholdersByTheirNumbers) {
    EXPECT_EQ(VoFormat("{0;.1}{1}kHz", 1.5, " "), "1.5 kHz");
    EXPECT_EQ(VoFormat("{1}{0}", "A", "B"), "BA");
    EXPECT_EQ(VoFormat("{0} and {0}", "a"), " and a"); // only the last placeholder is replaced
    // Arguments are chosen by number, so "dropped" and "d" are ignored. A number without an
    // argument gives empty text, as in the next case.
    EXPECT_EQ(VoFormat("{0}-{2}", "a", "dropped", "c", "d"), "a-c");
    EXPECT_EQ(VoFormat("{0}-{1}", "a"), "a-");
    // A placeholder without digits stands for argument 0.
    EXPECT_EQ(VoFormat("{abc}", "a"), "a");
    const VoString filler = VoString::FromUTF8(std::string(1000, '.'));
    EXPECT_EQ(VoFormat(filler + "{0}" + filler, "a"), filler + "a" + filler);
}

TEST(Formatter, BracesStandForThemselvesWhenDoubled) {
    EXPECT_EQ(VoFormat("{{0}}"), "{0}");
    // A single closing brace disappears unless it is the last character.
    EXPECT_EQ(VoFormat("a}b"), "ab");
    EXPECT_EQ(VoFormat("a}"), "a}");
    EXPECT_EQ(VoFormat(""), "");
}

TEST(Formatter, WritesNumbersAsAsked) {
    // Without a precision, real numbers get four decimals.
    EXPECT_EQ(VoFormat("{0}", 0.5), "0.5000");
    EXPECT_EQ(VoFormat("{0;+.02} {1;+.02}", 0.5, -0.5), "+0.50 -0.50");
    // The width comes after the colon or semicolon: "02" fills with zeros, " 3" with spaces. "x"
    // selects hexadecimal, and "+" also puts a sign before zero.
    EXPECT_EQ(VoFormat("{0:02} {1: 3} {2x;02} {3+}", 7, 7, 10u, 0), "07   7 0A +0");
    EXPECT_EQ(VoFormat("{0:099}", 7).GetLength(), 99);
}

TEST(Formatter, RefusesBrokenTemplates) {
    ExpectError([] { VoFormat("{0", 1); }, "Formatting string ends in an argument specification.");
    for (const VoString& pattern : {VoString("{32}"), VoString("{999}"), VoString("{-1}")})
        ExpectError([&] { VoFormat(pattern, 1); }, "Formatting string holds an invalid argument number.");
}

TEST(Translation, FindsTextsByNameAndContext) {
    EXPECT_EQ(VoTranslate("Cancel"), "Cancel");
    auto table = std::make_unique<VoTranslationTable>();
    table->Add("Cancel", "", "Abbrechen");
    table->Add("Cancel", "playing", "Anhalten");
    VoInstallTranslationTable(std::move(table));
    EXPECT_EQ(VoTranslate("CANCEL"), "Abbrechen");
    EXPECT_EQ(VoTranslate("Cancel", "playing"), "Anhalten");
    // An unknown context gives back the name itself, not the translation stored without a context.
    EXPECT_EQ(VoTranslate("Cancel", "other"), "Cancel");
    VoInstallTranslationTable(nullptr);
    EXPECT_EQ(VoTranslate("Cancel"), "Cancel");
}

/*
 * Checks a few basic features of strings and formatting: literals equal owned text, names match
 * regardless of case and accents, and placeholders are filled by number.
 */
#include "core/error/exception.h"
#include "core/text/formatter.h"

#include <gtest/gtest.h>

TEST(String, LiteralsAndCopiesHoldTheSameText) {
    const VoString literal("Kick");
    const VoString owned = VoString::FromWide(u"Kick");
    EXPECT_EQ(literal, owned);
    EXPECT_EQ((literal + owned).ToUTF8(), "KickKick");
    EXPECT_TRUE(VoSameName(VoString::FromWide(u"Élan"), "elan"));
}

TEST(Formatter, FillsPlaceholders) {
    EXPECT_EQ(VoFormat("{0;.1}{1}kHz", 1.5, " ").ToUTF8(), "1.5 kHz");
    EXPECT_EQ(VoFormat("{1}{0}", "A", "B").ToUTF8(), "BA");
    EXPECT_EQ(VoFormat("{{0}}").ToUTF8(), "{0}");
    // The closing brace is missing, which is an error rather than plain text.
    EXPECT_THROW(VoFormat("{0"), VoException);
}

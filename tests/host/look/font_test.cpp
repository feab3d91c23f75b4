/*
 * Checks how a host font measures characters, draws them and finds a substitute for a glyph that
 * its own file lacks. The tests read glyph advances, offsets and image pointers. The image of
 * kMissingCharacter is the box, so a different pointer for another character shows that some font
 * really has it. One test replaces the fontconfig setup, and does so in a child process to leave
 * the fonts of the other tests alone.
 */
#include "host/look/font.h"

#include "support/environment.h"
#include "support/expect_error.h"
#include "support/temporary_folder.h"

#include <gtest/gtest.h>

#include <iostream>
#include <thread>
#include <vector>

namespace {

constexpr char16_t kMissingCharacter = u'\uFDD0'; ///< in no font
constexpr char16_t kCircledA = u'\u24B6';         ///< in Inter, but not in DejaVu Sans

/// The only fonts that fontconfig finds in this process. It prefers DejaVu Sans Mono.
class InstalledFonts {
public:
    InstalledFonts() {
        const std::string folder = folder_.GetPath().string();
        // The members are built before this body runs, so FONTCONFIG_FILE already names this file.
        // It must be complete before the first font search, because fontconfig reads its setup
        // then. The cache is also kept in the temporary folder.
        WriteWholeFile(folder_ / "fonts.conf",
                       "<fontconfig><dir>" + folder + "</dir><cachedir>" + folder +
                           "</cachedir><alias><family>sans-serif</family><prefer><family>DejaVu Sans "
                           "Mono</family></prefer></alias></fontconfig>");
    }
    std::filesystem::path Add(const std::string& name) const {
        // The name must occur only once below this folder, because copy_file throws if the target
        // exists. If the font isn't found, nothing is copied and the returned path names no file.
        for (const auto& entry : std::filesystem::recursive_directory_iterator("/usr/share/fonts"))
            if (entry.path().filename() == name)
                std::filesystem::copy_file(entry, folder_ / name);
        return folder_ / name;
    }

private:
    // Must be declared before configuration_, whose initial value uses it.
    const VoTemporaryFolder folder_;
    const VoEnvironmentVariable configuration_{"FONTCONFIG_FILE", folder_ / "fonts.conf"};
};

/// Removes the outlines of the first `count` glyphs from a TrueType font. Its table "loca" contains the
/// position of each outline.
void ClearGlyphOutlines(const std::filesystem::path& file, int count) {
    std::string font = ReadWholeFile(file);
    std::size_t table = 0;
    // A table record has a tag, a checksum, the position and the length, with 4 bytes each, so the
    // position is 8 bytes after the start of the tag. It is big-endian: the bytes 00 01 02 03 give
    // 0x00010203. The cast keeps a byte from 0x80 on from becoming negative and setting the higher
    // bits.
    for (const char byte : font.substr(font.find("loca") + 8, 4))
        table = table << 8 | static_cast<unsigned char>(byte);
    // An outline ends where the next one begins, so equal entries make a glyph empty. This needs
    // the long form of the table with 4 bytes per entry: a count of 2500 clears 10000 bytes.
    WriteWholeFile(file, font.replace(table, 4 * count, 4 * count, '\0'));
}

} // namespace

TEST(HostFont, DrawsTheGlyphsOfAFile) {
    const VoHostFont font("DejaVuSans.ttf", 20, 2);
    EXPECT_EQ(font.GetCharacterSpacing(), 2);
    EXPECT_GT(font.GetAscent(), 14);
    EXPECT_GT(font.GetLineHeight(), 20);
    EXPECT_GT(font.GetTextWidth("mmm"), font.GetTextWidth("iii") * 2);
    EXPECT_EQ(font.GetGlyph(u'\t').image, nullptr);
    EXPECT_EQ(font.GetGlyph(u'\t').advance, font.GetGlyph(u' ').advance);
    EXPECT_NE(font.GetGlyph(kMissingCharacter).image, nullptr)
        << "a missing character must be drawn as a box";

    // An "L" is on the baseline. Its vertical stroke is on the left, and its horizontal stroke at the bottom.
    const VoGlyph& glyph = font.GetGlyph(u'L');
    const VoAlphaMask& image = *glyph.image;
    EXPECT_EQ(glyph.yOffset + image.GetHeight(), font.GetAscent());
    EXPECT_GT(image.GetCoverage(1, 0), 100);
    EXPECT_GT(image.GetCoverage(image.GetWidth() - 2, image.GetHeight() - 1), 100);
    EXPECT_EQ(image.GetCoverage(image.GetWidth() - 2, 2), 0);
    for (int y = 0; y < image.GetHeight(); ++y) {
        for (int x = 0; x < image.GetWidth(); ++x) {
            const VoAlphaMask::Pixel pixel = image.GetRowPixelsFrom(x, y).front();
            EXPECT_EQ(pixel.isDrawn, pixel.coverage != 0);
        }
    }
}

TEST(HostFont, UsesDejaVuSansForMissingCharacters) {
    const VoHostFont font("Inter-Regular.otf", 13), dejaVu("DejaVuSans.ttf", 13);
    constexpr char16_t kHebrewAlef = u'\u05D0';
    EXPECT_EQ(font.GetGlyph(kHebrewAlef).advance, dejaVu.GetGlyph(kHebrewAlef).advance);
    // Without this check, the line above would also hold if both fonts only drew the same box.
    EXPECT_NE(font.GetGlyph(kHebrewAlef).advance, font.GetGlyph(kMissingCharacter).advance);
    // The baseline must be the same for characters from both fonts.
    const VoGlyph& glyph = font.GetGlyph(kHebrewAlef);
    EXPECT_EQ(glyph.yOffset + glyph.image->GetHeight(), font.GetAscent());
}

TEST(HostFont, UsesAnyInstalledFontForOtherMissingCharacters) {
    const VoHostFont font("DejaVuSans.ttf", 13);
    const VoAlphaMask* missingGlyphMask = font.GetGlyph(kMissingCharacter).image;
    constexpr char16_t kSmile[] = u"\U0001F600", kMissingPair[] = u"\U0010FFFF";
    // The first reference is still used after the second glyph was fetched, so a fetched glyph
    // must stay in its place.
    for (const VoGlyph* glyph :
         {&font.GetGlyph(kCircledA), &font.GetSurrogatePairGlyph(kSmile[0], kSmile[1])}) {
        ASSERT_NE(glyph->image, nullptr);
        EXPECT_NE(glyph->image, missingGlyphMask);
        EXPECT_GT(glyph->advance, 8);
    }
    EXPECT_EQ(font.GetSurrogatePairGlyph(kMissingPair[0], kMissingPair[1]).image, missingGlyphMask);
    for (const char16_t half : {kSmile[0], kSmile[1]})
        EXPECT_EQ(font.GetGlyph(half).image, missingGlyphMask);
}

// Runs in a separate process, in which fontconfig finds only a few fonts.
TEST(HostFontDeathTest, SkipsFontsWithEmptyGlyphs) {
    // Counts the faults itself, because a failed EXPECT in the child process wouldn't reach the
    // parent. Only the exit status does, and it is 0 if there was no fault.
    const auto countFaults = [] {
        const InstalledFonts fonts;
        fonts.Add("Inter-Regular.otf");
        const std::filesystem::path file = fonts.Add("DejaVuSansMono.ttf");
        ClearGlyphOutlines(file, 2500);
        const VoHostFont font("DejaVuSans.ttf", 13), fontWithEmptyGlyphs(file.string(), 13);
        const VoAlphaMask* const missingGlyphMask = font.GetGlyph(kMissingCharacter).image;
        const auto isDrawn = [&](char16_t character) {
            const VoAlphaMask* const image = font.GetGlyph(character).image;
            return image && image != missingGlyphMask;
        };
        int faultCount = 0;
        const auto expect = [&](bool condition, const char* description) {
            if (!condition)
                std::cerr << ++faultCount << ": " << description << "\n";
        };
        // DejaVu Sans lacks these characters.
        expect(isDrawn(u'\u2380'), "this character must come from Inter");
        expect(font.GetGlyph(u'\u2312').image == missingGlyphMask,
               "this character is in no font, so it must be a box");
        expect(isDrawn(u'\u2997'),
               "this character must come from DejaVu Sans Mono, where its glyph isn't empty");
        expect(fontWithEmptyGlyphs.GetTextWidth("Will") == font.GetTextWidth("Will"),
               "letters with empty glyphs must come from DejaVu Sans");
        // The loop also visits the null character at the end of the literal, which must stay
        // empty, too.
        for (const char16_t blank : u" \t\u00A0\u2009\u200B\u3000\uFEFF")
            expect(!font.GetGlyph(blank).image && !fontWithEmptyGlyphs.GetGlyph(blank).image,
                   "spaces must stay empty");
        return faultCount;
    };
    EXPECT_EXIT(std::_Exit(countFaults()), testing::ExitedWithCode(0), "");
}

TEST(HostFont, CanBeUsedByManyThreads) {
    const VoHostFont font("Inter-Regular.otf", 9), other("Inter-Regular.otf", 9);
    std::vector<std::jthread> threads;
    for (int i = 0; i < 4; ++i) {
        // The four threads ask for the same 1180 characters in the same order, so they can need a
        // new glyph at the same moment. They are joined before the fonts are destroyed, because
        // the vector is declared after them.
        threads.emplace_back([&font, &other] {
            for (char16_t character = u' '; character < 0x2500; character += 8)
                EXPECT_EQ(font.GetGlyph(character).advance, other.GetGlyph(character).advance);
        });
    }
}

TEST(HostFont, UsesDejaVuSansIfTheFontIsNotInstalled) {
    EXPECT_EQ(VoHostFont("none.ttf", 13).GetTextWidth("Text"),
              VoHostFont("DejaVuSans.ttf", 13).GetTextWidth("Text"));
    ExpectError([] { VoHostFont("/none.ttf", 10); }, "The font /none.ttf can't be used.");
}

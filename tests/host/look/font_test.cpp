#include "host/look/font.h"

#include "support/environment.h"
#include "support/expect_error.h"
#include "support/temporary_folder.h"

#include <gtest/gtest.h>

#include <iostream>
#include <thread>
#include <vector>

namespace {

constexpr char16_t kNoCharacter = u'\uFDD0'; ///< in no font
constexpr char16_t kCircledA = u'\u24B6';    ///< in Inter, but not in DejaVu Sans

/// All that fontconfig finds in this process, DejaVu Sans Mono first.
class InstalledFonts {
public:
    InstalledFonts() {
        const std::string folder = folder_.GetPath().string();
        WriteWholeFile(folder_ / "fonts.conf",
                       "<fontconfig><dir>" + folder + "</dir><cachedir>" + folder +
                           "</cachedir><alias><family>sans-serif</family><prefer><family>DejaVu Sans "
                           "Mono</family></prefer></alias></fontconfig>");
    }
    std::filesystem::path Add(const std::string& name) const {
        for (const auto& entry : std::filesystem::recursive_directory_iterator("/usr/share/fonts"))
            if (entry.path().filename() == name)
                std::filesystem::copy_file(entry, folder_ / name);
        return folder_ / name;
    }

private:
    const VoTemporaryFolder folder_;
    const VoEnvironmentVariable configuration_{"FONTCONFIG_FILE", folder_ / "fonts.conf"};
};

/// Takes the outlines from the first letters of a TrueType font. Its table "loca" tells where each of them begins.
void EmptyLetters(const std::filesystem::path& file, int count) {
    std::string font = ReadWholeFile(file);
    std::size_t table = 0;
    for (const char byte : font.substr(font.find("loca") + 8, 4))
        table = table << 8 | static_cast<unsigned char>(byte);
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
    EXPECT_NE(font.GetGlyph(kNoCharacter).image, nullptr) << "the box for what is missing";

    // An "L" stands on the base of its line: upright on the left, foot below.
    const VoGlyph& glyph = font.GetGlyph(u'L');
    const VoAlphaMask& image = *glyph.image;
    EXPECT_EQ(glyph.yOffset + image.GetHeight(), font.GetAscent());
    EXPECT_GT(image.GetValue(1, 0), 100);
    EXPECT_GT(image.GetValue(image.GetWidth() - 2, image.GetHeight() - 1), 100);
    EXPECT_EQ(image.GetValue(image.GetWidth() - 2, 2), 0);
    for (int y = 0; y < image.GetHeight(); ++y) {
        for (int x = 0; x < image.GetWidth(); ++x) {
            const VoAlphaMask::Pixel pixel = image.GetPixelsFrom(x, y).front();
            EXPECT_EQ(pixel.isDrawn, pixel.coverage != 0);
        }
    }
}

TEST(HostFont, TakesWhatIsMissingFromAnotherFont) {
    const VoHostFont font("Inter-Regular.otf", 13), dejaVu("DejaVuSans.ttf", 13);
    constexpr char16_t kHebrewAlef = u'\u05D0';
    EXPECT_EQ(font.GetGlyph(kHebrewAlef).advance, dejaVu.GetGlyph(kHebrewAlef).advance);
    EXPECT_NE(font.GetGlyph(kHebrewAlef).advance, font.GetGlyph(kNoCharacter).advance);
    // On the same base, whichever font a letter is from.
    const VoGlyph& glyph = font.GetGlyph(kHebrewAlef);
    EXPECT_EQ(glyph.yOffset + glyph.image->GetHeight(), font.GetAscent());
}

TEST(HostFont, TakesWhatItsOwnFontsLackFromAnyThatIsInstalled) {
    const VoHostFont font("DejaVuSans.ttf", 13);
    const VoAlphaMask* box = font.GetGlyph(kNoCharacter).image;
    constexpr char16_t kSmile[] = u"\U0001F600", kNoPair[] = u"\U0010FFFF";
    for (const VoGlyph* glyph : {&font.GetGlyph(kCircledA), &font.GetPairGlyph(kSmile[0], kSmile[1])}) {
        ASSERT_NE(glyph->image, nullptr);
        EXPECT_NE(glyph->image, box);
        EXPECT_GT(glyph->advance, 8);
    }
    EXPECT_EQ(font.GetPairGlyph(kNoPair[0], kNoPair[1]).image, box);
    for (const char16_t half : {kSmile[0], kSmile[1]})
        EXPECT_EQ(font.GetGlyph(half).image, box);
}

// In a process of its own, which knows few fonts beside those of the host.
TEST(HostFontDeathTest, TakesLettersThatAFontLeavesEmptyFromTheNextOne) {
    const auto lookAtThem = [] {
        const InstalledFonts fonts;
        fonts.Add("Inter-Regular.otf");
        const std::filesystem::path file = fonts.Add("DejaVuSansMono.ttf");
        EmptyLetters(file, 2500);
        const VoHostFont font("DejaVuSans.ttf", 13), empty(file.string(), 13);
        const VoAlphaMask* const box = font.GetGlyph(kNoCharacter).image;
        const auto isDrawn = [&](char16_t character) {
            const VoAlphaMask* const image = font.GetGlyph(character).image;
            return image && image != box;
        };
        int faults = 0;
        const auto expect = [&](bool holds, const char* what) {
            if (!holds)
                std::cerr << ++faults << ": " << what << "\n";
        };
        // Not in DejaVu Sans.
        expect(isDrawn(u'\u2380'), "Inter has it");
        expect(font.GetGlyph(u'\u2312').image == box, "no other font has it");
        expect(isDrawn(u'\u2997'), "the same font has it");
        expect(empty.GetTextWidth("Will") == font.GetTextWidth("Will"), "DejaVu Sans stands in");
        for (const char16_t blank : u" \t\u00A0\u2009\u200B\u3000\uFEFF")
            expect(!font.GetGlyph(blank).image && !empty.GetGlyph(blank).image, "blanks stay blank");
        return faults;
    };
    EXPECT_EXIT(std::_Exit(lookAtThem()), testing::ExitedWithCode(0), "");
}

TEST(HostFont, ServesManyThreads) {
    const VoHostFont font("Inter-Regular.otf", 9), other("Inter-Regular.otf", 9);
    std::vector<std::jthread> threads;
    for (int i = 0; i < 4; ++i) {
        threads.emplace_back([&font, &other] {
            for (char16_t character = u' '; character < 0x2500; character += 8)
                EXPECT_EQ(font.GetGlyph(character).advance, other.GetGlyph(character).advance);
        });
    }
}

TEST(HostFont, TakesDejaVuSansForOneThatIsNotInstalled) {
    EXPECT_EQ(VoHostFont("none.ttf", 13).GetTextWidth("Text"),
              VoHostFont("DejaVuSans.ttf", 13).GetTextWidth("Text"));
    ExpectError([] { VoHostFont("/none.ttf", 10); }, "The font /none.ttf can't be used.");
}

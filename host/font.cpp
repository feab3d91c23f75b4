/*
 * Draws the glyphs of a font with FreeType, in pages of 256 characters that are made when one of
 * them is first needed. `GetGlyph` picks the page by the high byte of the character and the glyph
 * by the low byte. Threads can draw different pages at once, so `DrawPage` locks the face that
 * they share.
 */
#include "host/font.h"

#include "core/error/exception.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include <filesystem>
#include <vector>

namespace {

VoAlphaMask MakeMask(const FT_Bitmap& picture) {
    const int width = static_cast<int>(picture.width), height = static_cast<int>(picture.rows);
    VoAlphaMask mask(width, height);
    std::vector<VoAlphaMaskRun> runs;
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            // Rows are `pitch` bytes apart, which can be more than the width.
            const std::uint8_t value = picture.buffer[y * picture.pitch + x];
            mask.SetValue(x, y, value);
            if (value == 0)
                continue;
            // A gap or a new row starts a new run. A row with the values 0, 9, 9, 0, 5 gives the
            // runs 1 to 2 and 4 to 4.
            if (runs.empty() || runs.back().row != y || runs.back().last != x - 1)
                runs.push_back({y, x, x});
            runs.back().last = x;
        }
    }
    mask.SetRuns(runs);
    return mask;
}

} // namespace

/// A font file in FreeType's hands, which take one thread at a time.
class VoHostFont::Face {
public:
    Face(const std::string& file, int pixelSize) {
        const auto path = std::filesystem::path("/usr/share/fonts/truetype/dejavu") / file;
        if (FT_Init_FreeType(&library_) != 0)
            VoThrow("FreeType did not start.");
        if (FT_New_Face(library_, path.c_str(), 0, &face_) != 0 ||
            FT_Set_Pixel_Sizes(face_, 0, static_cast<FT_UInt>(pixelSize)) != 0) {
            // The destructor doesn't run if the constructor throws. This call also frees a face
            // that was opened.
            FT_Done_FreeType(library_);
            VoThrow(VoString::FromUTF8("The font " + path.string() + " can't be used."));
        }
    }
    ~Face() { FT_Done_FreeType(library_); }
    Face(const Face&) = delete;
    Face& operator=(const Face&) = delete;

    // FreeType measures in 1/64 pixel: 832 are 13 pixels. The descender is negative below the
    // baseline, hence the minus sign in the next method.
    int GetAscent() const { return static_cast<int>(face_->size->metrics.ascender >> 6); }
    int GetDescent() const { return static_cast<int>(-face_->size->metrics.descender >> 6); }

    std::unique_ptr<const Page> DrawPage(std::size_t highByte) {
        const std::scoped_lock lock(mutex_);
        auto page = std::make_unique<Page>();
        for (std::size_t i = 0; i < page->glyphs.size(); ++i) {
            // Control characters are drawn as spaces.
            const std::size_t character = std::max<std::size_t>(highByte << 8 | i, u' ');
            if (FT_Load_Char(face_, character, FT_LOAD_RENDER) != 0)
                continue;
            VoGlyph& glyph = page->glyphs[i];
            // Adding 32 rounds to the nearest pixel: 480 / 64 = 7.5 becomes 8.
            glyph.advance = static_cast<int>((face_->glyph->advance.x + 32) >> 6);
            glyph.xOffset = face_->glyph->bitmap_left;
            // Converts a height above the baseline to a distance from the top of the line: 13 - 10
            // = 3.
            glyph.yOffset = GetAscent() - face_->glyph->bitmap_top;
            if (face_->glyph->bitmap.width != 0) {
                page->images[i] = MakeMask(face_->glyph->bitmap);
                glyph.image = &page->images[i];
            }
        }
        return page;
    }

private:
    FT_Library library_ = nullptr;
    FT_Face face_ = nullptr;
    std::mutex mutex_;
};

VoHostFont::VoHostFont(const std::string& file, int pixelSize, int characterSpacing)
    : VoHostFont(std::make_unique<Face>(file, pixelSize), characterSpacing) {}

// The base class is initialized first, while `face` still owns the object.
VoHostFont::VoHostFont(std::unique_ptr<Face> face, int characterSpacing)
    : VoFont(face->GetAscent(), face->GetAscent() + face->GetDescent(), characterSpacing),
      face_(std::move(face)) {}

VoHostFont::~VoHostFont() = default;

const VoGlyph& VoHostFont::GetGlyph(char16_t character) const {
    const std::size_t highByte = character >> 8;
    // If drawing throws, the flag stays unset and the next call tries again.
    std::call_once(areDrawn_[highByte], [&] { pages_[highByte] = face_->DrawPage(highByte); });
    return pages_[highByte]->glyphs[character & 0xff];
}

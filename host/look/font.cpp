#include "host/look/font.h"

#include "core/error/exception.h"
#include "host/look/installed_fonts.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include <algorithm>
#include <filesystem>
#include <unordered_map>
#include <vector>

namespace {

VoAlphaMask MakeMask(const FT_Bitmap& picture) {
    const int width = static_cast<int>(picture.width), height = static_cast<int>(picture.rows);
    VoAlphaMask mask(width, height);
    std::vector<VoAlphaMaskRun> runs;
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            const std::uint8_t value = picture.buffer[y * picture.pitch + x];
            mask.SetValue(x, y, value);
            if (value == 0)
                continue;
            if (runs.empty() || runs.back().row != y || runs.back().last != x - 1)
                runs.push_back({y, x, x});
            runs.back().last = x;
        }
    }
    mask.SetRuns(runs);
    return mask;
}

/// Whether fonts leave a character empty by right: a space of any width, or a mark that only steers the text beside it.
bool IsBlank(char32_t character) {
    static constexpr std::pair<char32_t, char32_t> kBlanks[] = {
        {0x0, 0x20},        {0xA0, 0xA0},       {0xAD, 0xAD},       {0x34F, 0x34F},    {0x61C, 0x61C},
        {0x115F, 0x1160},   {0x1680, 0x1680},   {0x17B4, 0x17B5},   {0x180B, 0x180F},  {0x2000, 0x200F},
        {0x2028, 0x202F},   {0x205F, 0x206F},   {0x2800, 0x2800},   {0x3000, 0x3000},  {0x3164, 0x3164},
        {0xFE00, 0xFE0F},   {0xFEFF, 0xFEFF},   {0xFFA0, 0xFFA0},   {0xFFF9, 0xFFFC},  {0x13430, 0x13442},
        {0x1BCA0, 0x1BCA3}, {0x1D159, 0x1D159}, {0x1D173, 0x1D17A}, {0xE0000, 0xE0FFF}};
    return std::ranges::any_of(kBlanks, [character](const auto& range) {
        return range.first <= character && character <= range.second;
    });
}

/// Debian's packages are looked at first, because a list of all fonts takes its time.
std::string FindFont(const std::string& name) {
    if (name.find('/') != name.npos)
        return name;
    for (const char* folder : {"/usr/share/fonts/opentype/inter/", "/usr/share/fonts/truetype/dejavu/"}) {
        std::error_code error;
        if (std::filesystem::exists(folder + name, error))
            return folder + name;
    }
    return VoFindInstalledFont(name);
}

} // namespace

/// A font file in FreeType's hands, which take one thread at a time.
class VoHostFont::Face {
public:
    Face(const std::string& file, int pixelSize) {
        if (FT_Init_FreeType(&library_) != 0)
            VoThrow("FreeType did not start.");
        try {
            const std::string fallback = FindFont("DejaVuSans.ttf"), path = FindFont(file);
            fallback_ = Open(fallback, pixelSize);
            face_ = path.empty() ? fallback_ : Open(path, pixelSize);
        } catch (...) {
            FT_Done_FreeType(library_);
            throw;
        }
    }
    ~Face() { FT_Done_FreeType(library_); }
    Face(const Face&) = delete;
    Face& operator=(const Face&) = delete;

    int GetAscent() const { return ToPixels(face_->ascender); }
    int GetDescent() const { return ToPixels(-face_->descender); }

    std::unique_ptr<const Page> DrawPage(std::size_t highByte) {
        const std::scoped_lock lock(mutex_);
        auto page = std::make_unique<Page>();
        for (std::size_t i = 0; i < page->glyphs.size(); ++i) {
            const std::size_t character = std::max<std::size_t>(highByte << 8 | i, u' ');
            if (!DrawByOwnFonts(character, page->glyphs[i], page->images[i]))
                page->glyphs[i].reserved = kElsewhere;
        }
        return page;
    }

    /// A character that stands on no page. What was drawn once is kept.
    const VoGlyph& GetLetter(char32_t character) {
        const std::scoped_lock lock(mutex_);
        return FindLetter(character);
    }

    static constexpr std::int32_t kElsewhere = 1; ///< in `VoGlyph::reserved`: ask `GetLetter`

private:
    struct Letter {
        VoGlyph glyph;
        VoAlphaMask image;
    };

    static constexpr FT_Pos kRoundUp = 26;  ///< 64ths of a pixel
    static constexpr int kLeastAdvance = 3; ///< keeps "ll" apart

    static constexpr char32_t kBox = 0;

    const VoGlyph& FindLetter(char32_t character) {
        if (const auto found = letters_.find(character); found != letters_.end())
            return found->second->glyph;
        auto letter = std::make_unique<Letter>();
        const auto draw = [&](FT_Face face, FT_UInt index) {
            return Draw(face, index, character, letter->glyph, letter->image);
        };
        if (character == kBox) {
            draw(fallback_, 0);
        } else if (!DrawByOwnFonts(character, letter->glyph, letter->image) &&
                   !VoDrawByInstalledFonts(character, face_->size->metrics.y_ppem, draw)) {
            letter->glyph = FindLetter(kBox);
            if (IsBlank(character))
                letter->glyph.image = nullptr;
        }
        return letters_.emplace(character, std::move(letter)).first->second->glyph;
    }

    /// False when they lack the character.
    bool DrawByOwnFonts(char32_t character, VoGlyph& glyph, VoAlphaMask& image) const {
        for (FT_Face face : {face_, fallback_}) {
            const FT_UInt index = FT_Get_Char_Index(face, character);
            if (index != 0 && Draw(face, index, character, glyph, image))
                return true;
        }
        return false;
    }

    /// False when the font has no outline for it. Some list letters that they leave empty.
    bool Draw(FT_Face face, FT_UInt index, char32_t character, VoGlyph& glyph, VoAlphaMask& image) const {
        if (FT_Load_Glyph(face, index, FT_LOAD_TARGET_LIGHT | FT_LOAD_NO_BITMAP) != 0 ||
            face->glyph->format != FT_GLYPH_FORMAT_OUTLINE ||
            (face->glyph->outline.n_contours == 0 && !IsBlank(character)))
            return false;
        // Whole pixels between the letters, of which small text would get too many by plain rounding. What
        // a letter gains or loses is shared by both of its sides.
        const FT_Pos advance = face->glyph->linearHoriAdvance >> 10;
        if (advance != 0)
            glyph.advance = std::max(static_cast<int>((advance + kRoundUp) >> 6), kLeastAdvance);
        FT_Outline_Translate(&face->glyph->outline, (glyph.advance * 64 - advance) / 2, 0);
        if (FT_Render_Glyph(face->glyph, FT_RENDER_MODE_NORMAL) != 0)
            return false;
        glyph.xOffset = face->glyph->bitmap_left;
        glyph.yOffset = GetAscent() - face->glyph->bitmap_top;
        if (face->glyph->bitmap.width != 0) {
            image = MakeMask(face->glyph->bitmap);
            glyph.image = &image;
        }
        return true;
    }

    FT_Face Open(const std::string& path, int pixelSize) {
        if (path.empty())
            VoThrow("The font DejaVu Sans isn't installed.");
        FT_Face face = nullptr;
        if (FT_New_Face(library_, path.c_str(), 0, &face) != 0 ||
            FT_Set_Pixel_Sizes(face, 0, static_cast<FT_UInt>(pixelSize)) != 0)
            VoThrow(VoString::FromUTF8("The font " + path + " can't be used."));
        return face;
    }
    int ToPixels(int fontUnits) const {
        return static_cast<int>((FT_MulFix(fontUnits, face_->size->metrics.y_scale) + 32) >> 6);
    }

    FT_Library library_ = nullptr;
    FT_Face face_ = nullptr;
    FT_Face fallback_ = nullptr;
    std::unordered_map<char32_t, std::unique_ptr<const Letter>> letters_;
    std::mutex mutex_;
};

VoHostFont::VoHostFont(const std::string& file, int pixelSize, int characterSpacing)
    : VoHostFont(std::make_unique<Face>(file, pixelSize), characterSpacing) {}

VoHostFont::VoHostFont(std::unique_ptr<Face> face, int characterSpacing)
    : VoFont(face->GetAscent(), face->GetAscent() + face->GetDescent(), characterSpacing),
      face_(std::move(face)) {}

VoHostFont::~VoHostFont() = default;

const VoGlyph& VoHostFont::GetGlyph(char16_t character) const {
    const std::size_t highByte = character >> 8;
    std::call_once(areDrawn_[highByte], [&] { pages_[highByte] = face_->DrawPage(highByte); });
    const VoGlyph& glyph = pages_[highByte]->glyphs[character & 0xff];
    return glyph.reserved == Face::kElsewhere ? face_->GetLetter(character) : glyph;
}

const VoGlyph& VoHostFont::GetPairGlyph(char16_t high, char16_t low) const {
    return face_->GetLetter(0x10000u + ((high - 0xD800u) << 10) + (low - 0xDC00u));
}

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

VoAlphaMask CreateMask(const FT_Bitmap& bitmap) {
    const int width = static_cast<int>(bitmap.width), height = static_cast<int>(bitmap.rows);
    VoAlphaMask mask(width, height);
    std::vector<VoAlphaMaskRun> runs;
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            const std::uint8_t value = bitmap.buffer[y * bitmap.pitch + x];
            mask.SetCoverage(x, y, value);
            if (value == 0)
                continue;
            if (runs.empty() || runs.back().row != y || runs.back().lastColumn != x - 1)
                runs.push_back({y, x, x});
            runs.back().lastColumn = x;
        }
    }
    mask.LimitDrawingToRuns(runs);
    return mask;
}

/// Returns whether a character has no visible glyph in any font, because it is a space or only controls the
/// text next to it.
bool IsInvisible(char32_t character) {
    static constexpr std::pair<char32_t, char32_t> kInvisibleRanges[] = {
        {0x0, 0x20},        {0xA0, 0xA0},       {0xAD, 0xAD},       {0x34F, 0x34F},    {0x61C, 0x61C},
        {0x115F, 0x1160},   {0x1680, 0x1680},   {0x17B4, 0x17B5},   {0x180B, 0x180F},  {0x2000, 0x200F},
        {0x2028, 0x202F},   {0x205F, 0x206F},   {0x2800, 0x2800},   {0x3000, 0x3000},  {0x3164, 0x3164},
        {0xFE00, 0xFE0F},   {0xFEFF, 0xFEFF},   {0xFFA0, 0xFFA0},   {0xFFF9, 0xFFFC},  {0x13430, 0x13442},
        {0x1BCA0, 0x1BCA3}, {0x1D159, 0x1D159}, {0x1D173, 0x1D17A}, {0xE0000, 0xE0FFF}};
    return std::ranges::any_of(kInvisibleRanges, [character](const auto& range) {
        return range.first <= character && character <= range.second;
    });
}

/// Returns the path of an installed font file, or an empty string if no font file has this name. If `file` is
/// already a path, returns it unchanged. Searches the folders of Debian's packages first, because listing all
/// installed fonts takes time.
std::string FindFontFile(const std::string& file) {
    if (file.find('/') != file.npos)
        return file;
    for (const char* folder : {"/usr/share/fonts/opentype/inter/", "/usr/share/fonts/truetype/dejavu/"}) {
        std::error_code error;
        if (std::filesystem::exists(folder + file, error))
            return folder + file;
    }
    return VoFindInstalledFont(file);
}

} // namespace

/// A renderer for the glyphs of a font file. It uses FreeType. A mutex protects the FreeType objects, because
/// only one thread may use them at a time.
class VoHostFont::GlyphRenderer {
public:
    GlyphRenderer(const std::string& file, int pixelSize) {
        if (FT_Init_FreeType(&library_) != 0)
            VoThrow("FreeType did not start.");
        try {
            const std::string fallbackPath = FindFontFile("DejaVuSans.ttf"), path = FindFontFile(file);
            fallbackFace_ = OpenFace(fallbackPath, pixelSize);
            face_ = path.empty() ? fallbackFace_ : OpenFace(path, pixelSize);
        } catch (...) {
            FT_Done_FreeType(library_);
            throw;
        }
    }
    ~GlyphRenderer() { FT_Done_FreeType(library_); }
    GlyphRenderer(const GlyphRenderer&) = delete;
    GlyphRenderer& operator=(const GlyphRenderer&) = delete;

    int GetAscent() const { return ToPixels(face_->ascender); }
    int GetDescent() const { return ToPixels(-face_->descender); }

    std::unique_ptr<const GlyphPage> RenderPage(std::size_t highByte) {
        const std::scoped_lock lock(mutex_);
        auto page = std::make_unique<GlyphPage>();
        for (std::size_t i = 0; i < page->glyphs.size(); ++i) {
            const std::size_t character = std::max<std::size_t>(highByte << 8 | i, u' ');
            if (!RenderWithHostFonts(character, page->glyphs[i], page->masks[i]))
                page->glyphs[i].reserved = kNotOnPage;
        }
        return page;
    }

    /// Returns the glyph of a character that no `GlyphPage` contains. Renders it at the first call and caches
    /// it.
    const VoGlyph& GetCachedGlyph(char32_t character) {
        const std::scoped_lock lock(mutex_);
        return GetOrRenderGlyph(character);
    }

    /// The value of `VoGlyph::reserved` for characters that both this font and DejaVu Sans lack.
    /// `GetCachedGlyph` returns the glyphs of these characters.
    static constexpr std::int32_t kNotOnPage = 1;

private:
    struct CachedGlyph {
        VoGlyph glyph;
        VoAlphaMask mask;
    };

    static constexpr FT_Pos kAdvanceRounding = 26; ///< 64ths of a pixel; 32 would be normal rounding
    static constexpr int kMinAdvance = 3;          ///< pixels; the letters in "ll" would touch otherwise

    static constexpr char32_t kMissingGlyph = 0;

    const VoGlyph& GetOrRenderGlyph(char32_t character) {
        if (const auto found = cachedGlyphs_.find(character); found != cachedGlyphs_.end())
            return found->second->glyph;
        auto cached = std::make_unique<CachedGlyph>();
        const auto renderGlyph = [&](FT_Face face, FT_UInt index) {
            return RenderGlyph(face, index, character, cached->glyph, cached->mask);
        };
        if (character == kMissingGlyph) {
            renderGlyph(fallbackFace_, 0);
        } else if (!RenderWithHostFonts(character, cached->glyph, cached->mask) &&
                   !VoDrawWithInstalledFonts(character, face_->size->metrics.y_ppem, renderGlyph)) {
            cached->glyph = GetOrRenderGlyph(kMissingGlyph);
            if (IsInvisible(character))
                cached->glyph.image = nullptr;
        }
        return cachedGlyphs_.emplace(character, std::move(cached)).first->second->glyph;
    }

    /// Renders a character with this font or with DejaVu Sans. Returns false if both lack it.
    bool RenderWithHostFonts(char32_t character, VoGlyph& glyph, VoAlphaMask& mask) const {
        for (FT_Face face : {face_, fallbackFace_}) {
            const FT_UInt index = FT_Get_Char_Index(face, character);
            if (index != 0 && RenderGlyph(face, index, character, glyph, mask))
                return true;
        }
        return false;
    }

    /// Renders a glyph. Returns false if the font has no outline for it. Some fonts list characters whose
    /// glyphs are empty.
    bool RenderGlyph(FT_Face face, FT_UInt index, char32_t character, VoGlyph& glyph,
                     VoAlphaMask& mask) const {
        if (FT_Load_Glyph(face, index, FT_LOAD_TARGET_LIGHT | FT_LOAD_NO_BITMAP) != 0 ||
            face->glyph->format != FT_GLYPH_FORMAT_OUTLINE ||
            (face->glyph->outline.n_contours == 0 && !IsInvisible(character)))
            return false;
        // Rounds the distance to the next character to whole pixels. Normal rounding would make small text
        // too wide, so fractions below 38/64 are rounded down. The difference is divided between both sides
        // of the character.
        const FT_Pos advance = face->glyph->linearHoriAdvance >> 10;
        if (advance != 0)
            glyph.advance = std::max(static_cast<int>((advance + kAdvanceRounding) >> 6), kMinAdvance);
        FT_Outline_Translate(&face->glyph->outline, (glyph.advance * 64 - advance) / 2, 0);
        if (FT_Render_Glyph(face->glyph, FT_RENDER_MODE_NORMAL) != 0)
            return false;
        glyph.xOffset = face->glyph->bitmap_left;
        glyph.yOffset = GetAscent() - face->glyph->bitmap_top;
        if (face->glyph->bitmap.width != 0) {
            mask = CreateMask(face->glyph->bitmap);
            glyph.image = &mask;
        }
        return true;
    }

    FT_Face OpenFace(const std::string& path, int pixelSize) {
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
    FT_Face fallbackFace_ = nullptr;
    std::unordered_map<char32_t, std::unique_ptr<const CachedGlyph>> cachedGlyphs_;
    std::mutex mutex_;
};

VoHostFont::VoHostFont(const std::string& file, int pixelSize, int characterSpacing)
    : VoHostFont(std::make_unique<GlyphRenderer>(file, pixelSize), characterSpacing) {}

VoHostFont::VoHostFont(std::unique_ptr<GlyphRenderer> renderer, int characterSpacing)
    : VoFont(renderer->GetAscent(), renderer->GetAscent() + renderer->GetDescent(), characterSpacing),
      renderer_(std::move(renderer)) {}

VoHostFont::~VoHostFont() = default;

const VoGlyph& VoHostFont::GetGlyph(char16_t character) const {
    const std::size_t highByte = character >> 8;
    std::call_once(pageFlags_[highByte], [&] { pages_[highByte] = renderer_->RenderPage(highByte); });
    const VoGlyph& glyph = pages_[highByte]->glyphs[character & 0xff];
    return glyph.reserved == GlyphRenderer::kNotOnPage ? renderer_->GetCachedGlyph(character) : glyph;
}

const VoGlyph& VoHostFont::GetSurrogatePairGlyph(char16_t high, char16_t low) const {
    return renderer_->GetCachedGlyph(0x10000u + ((high - 0xD800u) << 10) + (low - 0xDC00u));
}

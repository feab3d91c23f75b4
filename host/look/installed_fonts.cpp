/*
 * Asks Fontconfig once for the system's fonts, sorted by how well they suit sans-serif text for
 * the user, and draws characters with FreeType. Both public functions share one object, which is
 * created at the first call. Finding a file reads only the Fontconfig patterns. Drawing walks the
 * sorted list, opens faces on demand and keeps them for later calls, under a mutex because a face
 * carries its current size and glyph.
 */
#include "host/look/installed_fonts.h"

#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include FT_FREETYPE_H

#include <memory>
#include <mutex>
#include <vector>

namespace {

class InstalledFonts {
public:
    InstalledFonts() {
        const std::unique_ptr<FcPattern, decltype(&FcPatternDestroy)> pattern(FcPatternCreate(),
                                                                              FcPatternDestroy);
        FcPatternAddString(pattern.get(), FC_FAMILY, reinterpret_cast<const FcChar8*>("sans-serif"));
        FcConfigSubstitute(config_.get(), pattern.get(), FcMatchPattern);
        FcDefaultSubstitute(pattern.get()); // adds the user's language, for example
        FcResult result;
        // FcFalse keeps fonts that add no characters to those before them; with trimming, Find
        // would miss their files. If the result is null, fonts_ stays empty, so Find returns an
        // empty string and DrawCharacter false.
        fontSet_.reset(FcFontSort(config_.get(), pattern.get(), FcFalse, nullptr, &result));
        for (int i = 0; fontSet_ && i < fontSet_->nfont; ++i)
            fonts_.push_back({fontSet_->fonts[i]});
        FT_Init_FreeType(&library_);
    }
    // FT_Done_FreeType also closes the faces that were opened with the library, so they need no
    // cleanup of their own.
    ~InstalledFonts() { FT_Done_FreeType(library_); }
    InstalledFonts(const InstalledFonts&) = delete;
    InstalledFonts& operator=(const InstalledFonts&) = delete;

    // The slash makes the whole name match: Bold.ttf doesn't find /fonts/SemiBold.ttf. No lock is
    // taken, because the patterns stay unchanged after construction.
    std::string Find(const std::string& fileName) const {
        for (const Font& font : fonts_)
            if (std::string path = GetPath(*font.pattern); path.ends_with("/" + fileName))
                return path;
        return {};
    }

    bool DrawCharacter(char32_t character, int pixelSize,
                       const std::function<bool(FT_Face font, unsigned glyph)>& drawGlyph) {
        // Held while drawGlyph runs, because the callback uses the size and glyph slot of the
        // shared face. The mutex isn't recursive, so the callback must not draw with installed
        // fonts itself.
        const std::scoped_lock lock(mutex_);
        for (Font& font : fonts_) {
            // The patterns are checked first, so that files are opened only for fonts that list
            // the character.
            if (!HasPlainOutlines(*font.pattern) || !HasCharacter(*font.pattern, character) ||
                !OpenFace(font))
                continue;
            // Index 0 stands for a missing character, so the search goes on with the next font.
            const FT_UInt glyph = FT_Get_Char_Index(font.face, character);
            if (glyph != 0 && FT_Set_Pixel_Sizes(font.face, 0, static_cast<FT_UInt>(pixelSize)) == 0 &&
                drawGlyph(font.face, glyph))
                return true;
        }
        return false;
    }

private:
    struct Font {
        // Belongs to fontSet_, which must exist as long as this pointer is used.
        const FcPattern* pattern;
        FT_Face face = nullptr; ///< null until the font is used
    };

    static bool HasProperty(const FcPattern& font, const char* property) {
        FcBool value = FcFalse;
        return FcPatternGetBool(&font, property, 0, &value) == FcResultMatch && value == FcTrue;
    }
    /// Returns whether the font has outlines in one color. Excludes variable fonts, because each of their
    /// styles is also listed as a separate font.
    static bool HasPlainOutlines(const FcPattern& font) {
        return HasProperty(font, FC_OUTLINE) && !HasProperty(font, FC_COLOR) &&
               !HasProperty(font, FC_VARIABLE);
    }
    static bool HasCharacter(const FcPattern& font, char32_t character) {
        FcCharSet* characters = nullptr;
        return FcPatternGetCharSet(&font, FC_CHARSET, 0, &characters) == FcResultMatch &&
               FcCharSetHasChar(characters, character) == FcTrue;
    }
    static std::string GetPath(const FcPattern& font) {
        FcChar8* file = nullptr;
        return FcPatternGetString(&font, FC_FILE, 0, &file) == FcResultMatch
                   ? reinterpret_cast<const char*>(file)
                   : "";
    }
    /// Loads the font if necessary. Returns false if its file is damaged or was deleted.
    bool OpenFace(Font& font) {
        // Selects a font within a collection file, and stays 0 if the pattern names no index.
        int index = 0;
        FcPatternGetInteger(font.pattern, FC_INDEX, 0, &index);
        return font.face || FT_New_Face(library_, GetPath(*font.pattern).c_str(), index, &font.face) == 0;
    }

    std::mutex mutex_;
    const std::unique_ptr<FcConfig, decltype(&FcConfigDestroy)> config_{FcInitLoadConfigAndFonts(),
                                                                        FcConfigDestroy};
    std::unique_ptr<FcFontSet, decltype(&FcFontSetDestroy)> fontSet_{nullptr, FcFontSetDestroy};
    std::vector<Font> fonts_; ///< fonts for the user's language come first
    FT_Library library_ = nullptr;
};

InstalledFonts& GetInstalledFonts() {
    static InstalledFonts fonts;
    return fonts;
}

} // namespace

std::string VoFindInstalledFont(const std::string& fileName) {
    return GetInstalledFonts().Find(fileName);
}

bool VoDrawWithInstalledFonts(char32_t character, int pixelSize,
                              const std::function<bool(FT_FaceRec_* font, unsigned glyph)>& drawGlyph) {
    return GetInstalledFonts().DrawCharacter(character, pixelSize, drawGlyph);
}

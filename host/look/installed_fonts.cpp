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
        const std::unique_ptr<FcPattern, decltype(&FcPatternDestroy)> wish(FcPatternCreate(),
                                                                           FcPatternDestroy);
        FcPatternAddString(wish.get(), FC_FAMILY, reinterpret_cast<const FcChar8*>("sans-serif"));
        FcConfigSubstitute(system_.get(), wish.get(), FcMatchPattern);
        FcDefaultSubstitute(wish.get()); // among others the language
        FcResult result;
        all_.reset(FcFontSort(system_.get(), wish.get(), FcFalse, nullptr, &result));
        for (int i = 0; all_ && i < all_->nfont; ++i)
            fonts_.push_back({all_->fonts[i]});
        FT_Init_FreeType(&library_);
    }
    ~InstalledFonts() { FT_Done_FreeType(library_); }
    InstalledFonts(const InstalledFonts&) = delete;
    InstalledFonts& operator=(const InstalledFonts&) = delete;

    std::string Find(const std::string& name) const {
        for (const Font& font : fonts_)
            if (std::string path = GetPath(*font.listing); path.ends_with("/" + name))
                return path;
        return {};
    }

    bool Draw(char32_t character, int pixelSize,
              const std::function<bool(FT_Face font, unsigned glyph)>& draw) {
        const std::scoped_lock lock(mutex_);
        for (Font& font : fonts_) {
            if (!IsDrawn(*font.listing) || !Has(*font.listing, character) || !Open(font))
                continue;
            const FT_UInt glyph = FT_Get_Char_Index(font.face, character);
            if (glyph != 0 && FT_Set_Pixel_Sizes(font.face, 0, static_cast<FT_UInt>(pixelSize)) == 0 &&
                draw(font.face, glyph))
                return true;
        }
        return false;
    }

private:
    struct Font {
        const FcPattern* listing;
        FT_Face face = nullptr; ///< once it was needed
    };

    static bool Is(const FcPattern& font, const char* property) {
        FcBool value = FcFalse;
        return FcPatternGetBool(&font, property, 0, &value) == FcResultMatch && value == FcTrue;
    }
    /// By outlines in one colour. The styles of a variable font are listed on their own.
    static bool IsDrawn(const FcPattern& font) {
        return Is(font, FC_OUTLINE) && !Is(font, FC_COLOR) && !Is(font, FC_VARIABLE);
    }
    static bool Has(const FcPattern& font, char32_t character) {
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
    /// False when its file is damaged, or gone.
    bool Open(Font& font) {
        int index = 0;
        FcPatternGetInteger(font.listing, FC_INDEX, 0, &index);
        return font.face || FT_New_Face(library_, GetPath(*font.listing).c_str(), index, &font.face) == 0;
    }

    std::mutex mutex_;
    const std::unique_ptr<FcConfig, decltype(&FcConfigDestroy)> system_{FcInitLoadConfigAndFonts(),
                                                                        FcConfigDestroy};
    std::unique_ptr<FcFontSet, decltype(&FcFontSetDestroy)> all_{nullptr, FcFontSetDestroy};
    std::vector<Font> fonts_; ///< those first that the user's language prefers
    FT_Library library_ = nullptr;
};

InstalledFonts& GetFonts() {
    static InstalledFonts fonts;
    return fonts;
}

} // namespace

std::string VoFindInstalledFont(const std::string& name) {
    return GetFonts().Find(name);
}

bool VoDrawByInstalledFonts(char32_t character, int pixelSize,
                            const std::function<bool(FT_FaceRec_* font, unsigned glyph)>& draw) {
    return GetFonts().Draw(character, pixelSize, draw);
}

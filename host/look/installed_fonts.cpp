#include "host/look/installed_fonts.h"

#include "platform/file.h"

#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include FT_FREETYPE_H

#include <algorithm>
#include <list>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

namespace {

/// A font file that is read piece by piece. FreeType would map it, and the program would end when somebody
/// shortens the file.
class Font {
public:
    Font(FT_Library library, const std::string& path, int index) : path_(path), index_(index) {
        if (!file_.OpenRegular(path))
            return;
        stream_.size = static_cast<unsigned long>(std::max<std::int64_t>(file_.GetSize(), 0));
        stream_.descriptor.pointer = &file_;
        stream_.read = Read;
        FT_Open_Args arguments{};
        arguments.flags = FT_OPEN_STREAM;
        arguments.stream = &stream_;
        if (FT_Open_Face(library, &arguments, index, &face_) != 0)
            face_ = nullptr;
    }
    ~Font() { FT_Done_Face(face_); }
    Font(const Font&) = delete;
    Font& operator=(const Font&) = delete;

    bool IsFrom(const std::string& path, int index) const { return path_ == path && index_ == index; }
    /// Null for a file that can't be used.
    FT_Face GetFace() const { return face_; }

private:
    /// Answers how many bytes came, and for none whether the place can't be reached.
    static unsigned long Read(FT_Stream stream, unsigned long offset, unsigned char* buffer,
                              unsigned long count) {
        auto& file = *static_cast<VoSystemFile*>(stream->descriptor.pointer);
        const auto place = static_cast<std::int64_t>(offset);
        std::size_t read = 0;
        const bool isRead = file.Seek(place, SEEK_SET) == place &&
                            file.Read(std::as_writable_bytes(std::span(buffer, count)), read);
        return count == 0 ? !isRead : read;
    }

    std::string path_;
    int index_;
    VoSystemFile file_;
    FT_StreamRec stream_{};
    FT_Face face_ = nullptr;
};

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
            if (IsDrawn(all_->fonts[i]))
                fonts_.push_back(all_->fonts[i]);
        if (FT_Init_FreeType(&library_) != 0)
            library_ = nullptr;
    }
    ~InstalledFonts() {
        open_.clear();
        FT_Done_FreeType(library_);
    }
    InstalledFonts(const InstalledFonts&) = delete;
    InstalledFonts& operator=(const InstalledFonts&) = delete;

    bool Draw(char32_t character, int pixelSize,
              const std::function<bool(FT_Face font, unsigned glyph)>& draw) {
        const std::scoped_lock lock(mutex_);
        for (auto font = fonts_.begin(); library_ && font != fonts_.end();) {
            if (!Has(*font, character)) {
                ++font;
                continue;
            }
            FT_Face face = Open(*font);
            const FT_UInt glyph = face ? FT_Get_Char_Index(face, character) : 0;
            const bool isUsable =
                glyph != 0 && FT_Set_Pixel_Sizes(face, 0, static_cast<FT_UInt>(pixelSize)) == 0;
            if (isUsable && draw(face, glyph))
                return true;
            font = isUsable ? font + 1 : fonts_.erase(font); // its file is damaged, or gone
        }
        return false;
    }

private:
    static constexpr std::size_t kMostOpen = 4;

    static bool Is(const FcPattern* font, const char* property) {
        FcBool value = FcFalse;
        return FcPatternGetBool(font, property, 0, &value) == FcResultMatch && value == FcTrue;
    }
    /// By outlines in one colour. The styles of a variable font are listed on their own.
    static bool IsDrawn(const FcPattern* font) {
        return Is(font, FC_OUTLINE) && !Is(font, FC_COLOR) && !Is(font, FC_VARIABLE);
    }

    static bool Has(const FcPattern* font, char32_t character) {
        FcCharSet* characters = nullptr;
        return FcPatternGetCharSet(font, FC_CHARSET, 0, &characters) == FcResultMatch &&
               FcCharSetHasChar(characters, character) == FcTrue;
    }

    /// The fonts that were used last stay open, because opening a large one takes milliseconds.
    FT_Face Open(const FcPattern* font) {
        FcChar8* file = nullptr;
        int index = 0;
        if (FcPatternGetString(font, FC_FILE, 0, &file) != FcResultMatch)
            return nullptr;
        FcPatternGetInteger(font, FC_INDEX, 0, &index);
        const std::string path = reinterpret_cast<const char*>(file);
        const auto found = std::ranges::find_if(open_, [&](const Font& f) { return f.IsFrom(path, index); });
        if (found != open_.end()) {
            open_.splice(open_.begin(), open_, found);
        } else {
            open_.emplace_front(library_, path, index);
            if (open_.size() > kMostOpen)
                open_.pop_back();
        }
        return open_.front().GetFace();
    }

    std::mutex mutex_;
    const std::unique_ptr<FcConfig, decltype(&FcConfigDestroy)> system_{FcInitLoadConfigAndFonts(),
                                                                        FcConfigDestroy};
    std::unique_ptr<FcFontSet, decltype(&FcFontSetDestroy)> all_{nullptr, FcFontSetDestroy};
    std::vector<const FcPattern*> fonts_; ///< of these, what can be used
    FT_Library library_ = nullptr;
    std::list<Font> open_;
};

} // namespace

bool VoDrawByInstalledFonts(char32_t character, int pixelSize,
                            const std::function<bool(FT_FaceRec_* font, unsigned glyph)>& draw) {
    static InstalledFonts fonts;
    return fonts.Draw(character, pixelSize, draw);
}

#pragma once

#include "graphics/alpha_mask.h"
#include "graphics/font.h"

#include <array>
#include <memory>
#include <mutex>
#include <string>

/// A font file of the system, drawn in one size.
class VoHostFont final : public VoFont {
public:
    /// A file without a folder, such as "Inter-Regular.otf", is looked for among the system's fonts; without it,
    /// DejaVu Sans stands in. Raises when a font can't be used.
    explicit VoHostFont(const std::string& file, int pixelSize, int characterSpacing = 0);
    ~VoHostFont() override;

    /// Any thread may ask. Controls look like spaces. What the font lacks or leaves empty comes from DejaVu Sans, what
    /// that lacks from any font that is installed, and what no font has is a box.
    const VoGlyph& GetGlyph(char16_t character) const override;
    const VoGlyph& GetPairGlyph(char16_t high, char16_t low) const override;

private:
    class Face;
    /// The characters that share a high byte. They are drawn when the first of them is needed.
    struct Page {
        std::array<VoGlyph, 256> glyphs;
        std::array<VoAlphaMask, 256> images;
    };

    VoHostFont(std::unique_ptr<Face> face, int characterSpacing);

    std::unique_ptr<Face> face_;
    mutable std::array<std::once_flag, 256> areDrawn_;
    mutable std::array<std::unique_ptr<const Page>, 256> pages_;
};

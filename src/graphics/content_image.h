#pragma once

#include "data/content/content.h"
#include "graphics/drawer.h"

#include <memory>

/// The image of a `VoContentData`, ready to be measured and drawn. Standard icons and bitmaps come from the
/// style.
class VoContentImage {
public:
    /// Keeps a reference to `content`. The bitmaps of the style must not change while this object exists.
    VoContentImage(const VoContentData& content, const VoDrawer& drawer);

    /// Returns (0, 0) if the content has no image.
    VoPoint GetSize() const;
    /// Draws the image in a box, at the position that the flags of the content define. A mask is drawn in the
    /// `maskColor` of the content.
    void Draw(VoDrawer& drawer, const VoRect& box, std::uint8_t opacity, VoBlendMode mode) const;

private:
    const VoContentData& content_;
    std::shared_ptr<const VoBitmap> bitmap_; ///< null if the image is a mask or missing
    std::shared_ptr<const VoAlphaMask> mask_;
};

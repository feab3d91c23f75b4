#pragma once

#include "data/content/content.h"
#include "graphics/drawer.h"

#include <memory>

/// The image that a content shows, looked up in the style when it is one of the style's.
class VoContentImage {
public:
    /// Refers to the content. A picture of the style's must not change meanwhile.
    VoContentImage(const VoContentData& content, const VoDrawer& drawer);

    /// No size when the content has no image.
    VoPoint GetSize() const;
    /// Places the image in a box as the content says. A mask takes the content's colour.
    void Draw(VoDrawer& drawer, const VoRect& box, std::uint8_t opacity, VoBlendMode mode) const;

private:
    const VoContentData& content_;
    std::shared_ptr<const VoBitmap> bitmap_; ///< null when the image is a mask or missing
    std::shared_ptr<const VoAlphaMask> mask_;
};

/*
 * Turns the image variant of a content into one of two pointers, then measures or draws what it
 * points to. The constructor sets `mask_` or `bitmap_` but not both, and leaves both null without
 * an image. Then the size is (0, 0) and drawing does nothing. The mask color and the flags are
 * read from `content_` at each drawing, so the content must outlive this object.
 */
#include "graphics/content_image.h"

#include "graphics/alpha_mask.h"
#include "graphics/bitmap.h"

VoContentImage::VoContentImage(const VoContentData& content, const VoDrawer& drawer) : content_(content) {
    // The aliasing constructor with an empty owner gives a pointer that never deletes its bitmap,
    // which belongs to the style.
    const auto createNonOwningPointer = [](const VoBitmap& bitmap) {
        return std::shared_ptr<const VoBitmap>(std::shared_ptr<const VoBitmap>(), &bitmap);
    };
    const auto& image = content.image;
    if (const auto* bitmap = std::get_if<std::shared_ptr<const VoBitmap>>(&image))
        bitmap_ = *bitmap;
    else if (const auto* mask = std::get_if<std::shared_ptr<const VoAlphaMask>>(&image))
        mask_ = *mask;
    else if (const auto* icon = std::get_if<VoStdIcon>(&image))
        bitmap_ = createNonOwningPointer(drawer.GetStdIcon(*icon));
    else if (const auto* standard = std::get_if<VoStdBitmap>(&image))
        bitmap_ = createNonOwningPointer(drawer.GetStdBitmap(*standard));
    else if (const auto* function = std::get_if<VoContentData::ImageFunction>(&image))
        bitmap_ = (*function)(content);
}

VoPoint VoContentImage::GetSize() const {
    if (mask_)
        return {mask_->GetWidth(), mask_->GetHeight()};
    return bitmap_ ? VoPoint{bitmap_->GetWidth(), bitmap_->GetHeight()} : VoPoint();
}

void VoContentImage::Draw(VoDrawer& drawer, const VoRect& box, std::uint8_t opacity, VoBlendMode mode) const {
    if (mask_) {
        const VoColor color = drawer.GetStyleValue(content_.maskColor);
        VoBitmap colored;
        mask_->RenderToBitmap(colored, color.WithScaledAlpha(opacity));
        // The opacity is already part of the alpha of `colored`. Passing it again instead of 255
        // would apply it twice.
        drawer.DrawImage(box, colored, colored.GetBounds(), content_.imageFlags, 255, mode);
    } else if (bitmap_) {
        drawer.DrawImage(box, *bitmap_, bitmap_->GetBounds(), content_.imageFlags, opacity, mode);
    }
}

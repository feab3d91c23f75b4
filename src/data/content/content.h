#pragma once

#include "core/memory/memory_hooks.h"
#include "data/content/appearance.h"

#include <functional>
#include <memory>
#include <optional>
#include <variant>

enum class VoStdBitmap;
enum class VoStdIcon;
class VoAlphaMask;
class VoBitmap;
/// A rich-text document.
class VoSTML;
/// An object that draws itself as the content of a control.
class VoContentObject;

enum class VoImagePosition { kRightOfText, kLeftOfText, kBelowText, kAboveText };

/// The content of a control, a list item or a menu item. `object` is displayed if it is set, otherwise `stml`
/// if it is set, otherwise `text` and `image`. The text and the image may be missing.
///
/// Copies of a content share its images and its rich text, which are deleted with the last copy. The classes
/// of images and rich text are only declared here, because they belong to modules that use this module.
struct VoContentData {
    using TextFunction = std::function<VoString(const VoContentData&)>;
    using ImageFunction = std::function<std::shared_ptr<const VoBitmap>(const VoContentData&)>;
    struct Borders {
        std::int16_t x = 0;
        std::int16_t y = 0;
    };

    /// No text, a text, or a function that is called each time the text is needed. If the content isn't
    /// wrapped, an empty text still has the height of a line, unlike a missing text.
    std::variant<std::monostate, VoString, TextFunction> text = {};
    std::uint8_t textFlags = 8; ///< `VoTextFlags`; 8 centers the text vertically
    std::uint8_t textOpacity = 255;
    /// A color of the style, or any color as 0xAARRGGBB.
    std::variant<VoStdColor, std::uint32_t> textColor = VoStdColor::kText;
    std::optional<VoStdFont> font = {}; ///< if not set, the font of the control

    std::variant<std::monostate, std::shared_ptr<const VoBitmap>, std::shared_ptr<const VoAlphaMask>,
                 VoStdIcon, VoStdBitmap, ImageFunction>
        image = {};
    std::uint8_t imageFlags = 0; ///< `VoImagePlacement` flags
    std::uint8_t imageOpacity = 255;
    VoStdColor maskColor = VoStdColor::kShape; ///< the color for drawing an alpha mask
    VoImagePosition imagePosition = VoImagePosition::kLeftOfText;
    std::int32_t spacing = 0; ///< pixels between text and image; the style may require more

    std::shared_ptr<const VoSTML> stml = {};
    std::shared_ptr<const VoContentObject> object = {};

    std::optional<Borders> borders = {}; ///< if not set, the borders of the style
    VoAlignment alignment = VoAlignment::kLeftTop;
    /// An object that other code attaches to the content. Copies of the content share it.
    std::shared_ptr<VoObject> userObject = {};

    /// Returns the text, or an empty string if the content has no text.
    VoString GetText() const;
    /// Removes everything except the alignment and the borders.
    void Reset();
};

/// A reference to a shared content. Copies refer to the same content until one of them is edited.
class VoContentDataRef {
public:
    /// Example: `VoContentDataRef({.text = caption, .image = VoStdIcon::kEye})`
    explicit VoContentDataRef(const VoContentData& data = {});
    // These conversions are implicit, because most contents are only a text or an icon.
    VoContentDataRef(const VoString& text) : VoContentDataRef({.text = text}) {}
    VoContentDataRef(VoStdIcon icon) : VoContentDataRef({.image = icon}) {}

    const VoContentData& operator*() const { return *data_; }
    const VoContentData* operator->() const { return data_.get(); }

    /// Replaces the shared content by a copy that belongs only to this reference, and returns the copy for
    /// changes. Finish the changes before you copy this reference; otherwise they affect its copies, too.
    VoContentData& Edit();

private:
    std::shared_ptr<VoContentData> data_;
};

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
/// Something that measures and draws itself as a content.
class VoContentObject;

enum class VoImagePosition { kRightOfText, kLeftOfText, kBelowText, kAboveText };

/// What a control, a list item or a menu item shows: an object that draws itself, else a rich-text document,
/// else a text and an image, either of which may be missing.
///
/// This room knows the types of pictures and documents by name only. Whoever makes one hands it over as
/// shared and unchanging, so that all copies of a content can use it; it dies with the last of them.
struct VoContentData {
    using TextFunction = std::function<VoString(const VoContentData&)>;
    using ImageFunction = std::function<std::shared_ptr<const VoBitmap>(const VoContentData&)>;
    struct Borders {
        std::int16_t x = 0;
        std::int16_t y = 0;
    };

    /// An empty text still takes the height of a line. A function is asked each time.
    std::variant<std::monostate, VoString, TextFunction> text = {};
    std::uint8_t textFlags = 8; ///< for the drawer; 8 centres the lines vertically
    std::uint8_t textOpacity = 255;
    /// One of the style's colours, or one of its own as 0xAARRGGBB.
    std::variant<VoStdColor, std::uint32_t> textColor = VoStdColor::kText;
    std::optional<VoStdFont> font = {}; ///< the control's own when not set

    std::variant<std::monostate, std::shared_ptr<const VoBitmap>, std::shared_ptr<const VoAlphaMask>,
                 VoStdIcon, VoStdBitmap, ImageFunction>
        image = {};
    std::uint8_t imageFlags = 0; ///< for the drawer
    std::uint8_t imageOpacity = 255;
    VoStdColor maskColor = VoStdColor::kShape; ///< in which an alpha mask is drawn
    VoImagePosition imagePosition = VoImagePosition::kLeftOfText;
    std::int32_t spacing = 0; ///< between text and image, when the style doesn't want more

    std::shared_ptr<const VoSTML> stml = {};
    std::shared_ptr<const VoContentObject> object = {};

    std::optional<Borders> borders = {}; ///< the style's when not set
    VoAlignment alignment = VoAlignment::kLeftTop;
    /// Whatever its owner wants to keep with it and its copies.
    std::shared_ptr<VoObject> userObject = {};

    /// Empty for a content without text.
    VoString GetText() const;
    /// Shows nothing any more; alignment and borders stay.
    void Reset();
};

/// A shared content. Copies refer to the same content until one of them edits it.
class VoContentDataRef {
public:
    /// `VoContentDataRef({.text = caption, .image = VoStdIcon::kEye})`
    explicit VoContentDataRef(const VoContentData& data = {});
    // Most contents are only a text or an icon.
    VoContentDataRef(const VoString& text) : VoContentDataRef({.text = text}) {}
    VoContentDataRef(VoStdIcon icon) : VoContentDataRef({.image = icon}) {}

    const VoContentData& operator*() const { return *data_; }
    const VoContentData* operator->() const { return data_.get(); }

    /// This reference's own copy, to be changed at once: other references keep what they show.
    VoContentData& Edit();

private:
    std::shared_ptr<VoContentData> data_;
};

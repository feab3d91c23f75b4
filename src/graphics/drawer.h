#pragma once

#include "core/memory/memory_hooks.h"
#include "core/text/string.h"
#include "graphics/color.h"
#include "graphics/geometry.h"

#include <cstdint>
#include <optional>
#include <span>

enum class VoBlendMode;
enum class VoStdBitmap;
enum class VoStdColor;
enum class VoStdFont;
enum class VoStdIcon;
enum class VoStyleMetric;
class VoAlphaMask;
class VoBitmap;
class VoFont;

/// Flags for `VoDrawer::DrawImage`: the position of an image that is smaller than its box. Without flags, the
/// image is centered.
enum VoImagePlacement : unsigned {
    kVoImageLeft = 1,
    kVoImageRight = 2,
    kVoImageFillWidth = 4, ///< overrides `kVoImageLeft` and `kVoImageRight`
    kVoImageTop = 8,
    kVoImageBottom = 16,
    kVoImageFillHeight = 32, ///< overrides `kVoImageTop` and `kVoImageBottom`
};

/// Flags for `VoDrawer::DrawText`: a horizontal alignment, a vertical alignment, and optionally
/// `kVoTextSingleLine`. `VoContentData` stores the flags in one byte, so no flag may be above 128.
enum VoTextFlags : unsigned {
    kVoTextLeft = 0,
    kVoTextCentered = 1,
    kVoTextRight = 2,
    kVoTextJustified = 3,
    kVoTextTop = 0,
    kVoTextBottom = 4,
    kVoTextMiddle = 8,
    kVoTextSingleLine = 16, ///< doesn't wrap the text, and ends it at the first line feed
};

enum class VoGradientDirection { kHorizontal = 1, kVertical = 2 };

/// The interface that controls use to draw themselves. It draws shapes, images and text, and provides the
/// style of the control that is being painted.
///
/// Rectangles include their right column and bottom row. Opacities are 0 to 255. Nothing is drawn outside the
/// clip rectangle. Drawing never fails: what can't be drawn is left out.
class VoDrawer : public VoObject {
public:
    virtual int GetWidth() const = 0;
    virtual int GetHeight() const = 0;

    // The style of the control. It can depend on the visual state, for example on whether the control is
    // pressed.
    virtual const VoBitmap& GetStdIcon(VoStdIcon icon) const = 0;
    virtual const VoBitmap& GetStdBitmap(VoStdBitmap bitmap) const = 0;
    /// Returns the control's own font if `font` isn't set.
    virtual const VoFont& GetFont(std::optional<VoStdFont> font) const = 0;
    virtual VoColor GetStyleValue(VoStdColor color) const = 0;
    virtual int GetStyleMetric(VoStyleMetric metric) const = 0;
    /// Returns the opacity for images, which depends on whether the control is enabled.
    virtual int GetImageAlpha() const = 0;
    virtual std::uint8_t GetVisualState() const = 0;
    virtual void SetVisualState(std::uint8_t visualState) = 0;

    virtual VoRect GetClipRect() const = 0;
    virtual void SetClipRect(const VoRect& rectangle) = 0;

    /// Fills the destination with copies of the source rectangle.
    virtual void DrawTiledBitmap(const VoRect& destination, const VoBitmap& source,
                                 const VoRect& sourceRectangle, std::uint8_t opacity, VoBlendMode mode) = 0;
    /// Draws a bitmap without scaling. `origin` is the source pixel that belongs in the top left corner of
    /// the destination.
    virtual void DrawBitmap(const VoRect& destination, const VoBitmap& source, VoPoint origin,
                            std::uint8_t opacity, VoBlendMode mode) = 0;
    /// Draws a color through a mask. `origin` is the pixel of the mask that belongs in the top left corner of
    /// the destination.
    virtual void DrawAlphaMask(const VoRect& destination, const VoAlphaMask& mask, VoPoint origin,
                               VoColor color, VoBlendMode mode) = 0;
    virtual void DrawStretchedBitmap(const VoRect& destination, const VoBitmap& source,
                                     const VoRect& sourceRectangle, std::uint8_t opacity,
                                     VoBlendMode mode) = 0;
    /// Stretches the source to the width of the destination, and repeats it vertically from the top.
    virtual void DrawBitmapTiledVertically(const VoRect& destination, const VoBitmap& source,
                                           const VoRect& sourceRectangle, std::uint8_t opacity,
                                           VoBlendMode mode) = 0;
    /// Stretches the source to the height of the destination, and repeats it horizontally from the left.
    virtual void DrawBitmapTiledHorizontally(const VoRect& destination, const VoBitmap& source,
                                             const VoRect& sourceRectangle, std::uint8_t opacity,
                                             VoBlendMode mode) = 0;
    /// Draws an image in a box. `placement` consists of `VoImagePlacement` flags. An image that is larger
    /// than the box is scaled down.
    virtual void DrawImage(const VoRect& box, const VoBitmap& source, const VoRect& sourceRectangle,
                           unsigned placement, std::uint8_t opacity, VoBlendMode mode) = 0;
    /// Draws text in a rectangle, laid out by `VoTextFlags`.
    virtual void DrawText(const VoFont& font, const VoRect& rectangle, const VoString& text, unsigned flags,
                          VoColor color, VoBlendMode mode) = 0;

    // Lines begin at the pen position and move the pen to their end. A line without length draws nothing.
    virtual void MoveTo(VoPoint point) = 0;
    virtual void LineTo(VoPoint point, VoColor color, VoBlendMode mode) = 0;
    // Lines with subpixel precision have a pen position of their own.
    virtual void MoveToPrecise(VoPointPrecise point) = 0;
    void LineToPrecise(VoPointPrecise point, VoColor color, VoBlendMode mode) {
        PolylineToPrecise({&point, 1}, color, mode);
    }
    /// Draws a line from the pen position through all points. Curves are drawn in this way.
    virtual void PolylineToPrecise(std::span<const VoPointPrecise> points, VoColor color,
                                   VoBlendMode mode) = 0;

    virtual void DrawRectangle(const VoRect& rectangle, VoColor color, VoBlendMode mode) = 0;
    virtual void FillRectangle(const VoRect& rectangle, VoColor color, VoBlendMode mode) = 0;
    /// Fills a rectangle with a gradient from `firstColor` at the top or left to `secondColor` at the bottom
    /// or right. Works with the blend mode `kAlphablend`. Also works with `kCopy` if the target is a bitmap
    /// for the screen (`VoBitmap::IsForScreen`) and `secondColor` is nearly opaque (alpha 240 or more).
    /// Otherwise draws nothing.
    virtual void FillGradient(const VoRect& rectangle, VoColor firstColor, VoColor secondColor,
                              VoGradientDirection direction, VoBlendMode mode) = 0;
    /// Fills an area that consists of columns one pixel wide, such as the area below a curve. The first
    /// column is at `left`. Each column has a gradient of its own, from `firstColor` at its top to
    /// `secondColor` at its bottom. Both colors must have the same alpha.
    virtual void FillGradientColumns(int left, std::span<const VoRange> columns, VoColor firstColor,
                                     VoColor secondColor, VoBlendMode mode) = 0;
    virtual void DrawRoundRect(const VoRect& rectangle, int radius, VoColor color, VoBlendMode mode) = 0;
    virtual void FillRoundRect(const VoRect& rectangle, int radius, VoColor color, VoBlendMode mode) = 0;
    /// Draws the outline of a circle.
    virtual void DrawEllipse(VoPoint center, int radius, VoColor color, VoBlendMode mode) = 0;
    virtual void FillEllipse(VoPoint center, int radius, VoColor color, VoBlendMode mode) = 0;
    /// Draws a closed polygon: the last point is connected to the first one.
    virtual void DrawPolygon(std::span<const VoPoint> points, VoColor color, VoBlendMode mode) = 0;
    virtual void FillPolygon(std::span<const VoPoint> points, VoColor color, VoBlendMode mode) = 0;

    /// Returns the color of a pixel, or opaque black outside the clip rectangle.
    virtual VoColor GetPixel(VoPoint point) const = 0;
    /// Replaces a pixel, including its alpha.
    virtual void SetPixel(VoPoint point, VoColor color) = 0;
};

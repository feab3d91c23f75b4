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

/// Where `VoDrawer::DrawImage` places a picture that is smaller than its box: in the middle, unless flags say
/// otherwise.
enum VoImagePlacement : unsigned {
    kVoImageLeft = 1,
    kVoImageRight = 2,
    kVoImageFillWidth = 4, ///< wins over the two before it
    kVoImageTop = 8,
    kVoImageBottom = 16,
    kVoImageFillHeight = 32, ///< wins over the two before it
};

/// How `VoDrawer::DrawText` lays out: one of the first four, one of the next three, and perhaps the last.
/// Controls store them.
enum VoTextFlags : unsigned {
    kVoTextLeft = 0,
    kVoTextCentred = 1,
    kVoTextRight = 2,
    kVoTextJustified = 3,
    kVoTextTop = 0,
    kVoTextBottom = 4,
    kVoTextMiddle = 8,
    kVoTextSingleLine = 16, ///< never wrapped, and ended by the first line feed
};

enum class VoGradientDirection { kHorizontal = 1, kVertical = 2 };

/// What paint code gets to draw with: the look of the control that is being painted, and the shapes, pictures
/// and texts that make it up.
///
/// Rectangles include their right column and bottom row. Opacities run from 0 to 255. Nothing is drawn
/// outside the clip rectangle, and drawing never fails: what can't be drawn is left out.
class VoDrawer : public VoObject {
public:
    virtual int GetWidth() const = 0;
    virtual int GetHeight() const = 0;

    // The look of the control in its visual state.
    virtual const VoBitmap& GetStdIcon(VoStdIcon icon) const = 0;
    virtual const VoBitmap& GetStdBitmap(VoStdBitmap bitmap) const = 0;
    /// The control's own font when none is named.
    virtual const VoFont& GetFont(std::optional<VoStdFont> font) const = 0;
    virtual VoColor GetStyleValue(VoStdColor color) const = 0;
    virtual int GetStyleMetric(VoStyleMetric metric) const = 0;
    /// The opacity of pictures: that of enabled or that of disabled controls.
    virtual int GetImageAlpha() const = 0;
    virtual std::uint8_t GetVisualState() const = 0;
    virtual void SetVisualState(std::uint8_t visualState) = 0;

    virtual VoRect GetClipRect() const = 0;
    virtual void SetClipRect(const VoRect& rectangle) = 0;

    /// Repeats the source rectangle over the destination.
    virtual void DrawTiledBitmap(const VoRect& destination, const VoBitmap& source,
                                 const VoRect& sourceRectangle, std::uint8_t opacity, VoBlendMode mode) = 0;
    /// Draws at the source's own size; `origin` is the source pixel in the destination's top left corner.
    virtual void DrawBitmap(const VoRect& destination, const VoBitmap& source, VoPoint origin,
                            std::uint8_t opacity, VoBlendMode mode) = 0;
    /// Draws a colour through a mask; `origin` is the mask's pixel in the destination's top left corner.
    virtual void DrawAlphaMask(const VoRect& destination, const VoAlphaMask& mask, VoPoint origin,
                               VoColor color, VoBlendMode mode) = 0;
    virtual void DrawStretchedBitmap(const VoRect& destination, const VoBitmap& source,
                                     const VoRect& sourceRectangle, std::uint8_t opacity,
                                     VoBlendMode mode) = 0;
    /// Stretched across, repeated downwards from the destination's top.
    virtual void DrawBitmapTiledVertically(const VoRect& destination, const VoBitmap& source,
                                           const VoRect& sourceRectangle, std::uint8_t opacity,
                                           VoBlendMode mode) = 0;
    /// Stretched downwards, repeated across from the destination's left.
    virtual void DrawBitmapTiledHorizontally(const VoRect& destination, const VoBitmap& source,
                                             const VoRect& sourceRectangle, std::uint8_t opacity,
                                             VoBlendMode mode) = 0;
    /// Places a picture in a box by `VoImagePlacement` flags. One that is too large is made to fit.
    virtual void DrawImage(const VoRect& box, const VoBitmap& source, const VoRect& sourceRectangle,
                           unsigned placement, std::uint8_t opacity, VoBlendMode mode) = 0;
    /// Lays text out in a rectangle by `VoTextFlags`.
    virtual void DrawText(const VoFont& font, const VoRect& rectangle, const VoString& text, unsigned flags,
                          VoColor color, VoBlendMode mode) = 0;

    // Lines start at the pen and move it to their end. One to the pen's own place draws nothing.
    virtual void MoveTo(VoPoint point) = 0;
    virtual void LineTo(VoPoint point, VoColor color, VoBlendMode mode) = 0;
    // So do lines between places within pixels, which have a pen of their own.
    virtual void MoveToPrecise(VoPointPrecise point) = 0;
    void LineToPrecise(VoPointPrecise point, VoColor color, VoBlendMode mode) {
        LinesToPrecise({&point, 1}, color, mode);
    }
    /// From point to point: a curve.
    virtual void LinesToPrecise(std::span<const VoPointPrecise> points, VoColor color, VoBlendMode mode) = 0;

    virtual void DrawRectangle(const VoRect& rectangle, VoColor color, VoBlendMode mode) = 0;
    virtual void FillRectangle(const VoRect& rectangle, VoColor color, VoBlendMode mode) = 0;
    /// From the first colour at the top or left to the second one at the bottom or right.
    virtual void FillGradient(const VoRect& rectangle, VoColor first, VoColor second,
                              VoGradientDirection direction, VoBlendMode mode) = 0;
    /// Columns one pixel wide, side by side from `left` on, each from the first colour at its own top to the second one
    /// at its own bottom: what lies below a curve. Both have the same alpha.
    virtual void FillColumns(int left, std::span<const VoRange> columns, VoColor first, VoColor second,
                             VoBlendMode mode) = 0;
    virtual void DrawRoundRect(const VoRect& rectangle, int radius, VoColor color, VoBlendMode mode) = 0;
    virtual void FillRoundRect(const VoRect& rectangle, int radius, VoColor color, VoBlendMode mode) = 0;
    /// These draw circles.
    virtual void DrawEllipse(VoPoint centre, int radius, VoColor color, VoBlendMode mode) = 0;
    virtual void FillEllipse(VoPoint centre, int radius, VoColor color, VoBlendMode mode) = 0;
    /// The last point joins the first.
    virtual void DrawPolygon(std::span<const VoPoint> points, VoColor color, VoBlendMode mode) = 0;
    virtual void FillPolygon(std::span<const VoPoint> points, VoColor color, VoBlendMode mode) = 0;

    /// Opaque black outside the clip rectangle.
    virtual VoColor GetPixel(VoPoint point) const = 0;
    /// Replaces the pixel, alpha included.
    virtual void SetPixel(VoPoint point, VoColor color) = 0;
};

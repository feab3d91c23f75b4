#pragma once

#include "data/content/appearance.h"
#include "graphics/drawer.h"
#include "graphics/drawing_style.h"

/// A drawer that draws on a bitmap. The clip rectangle and the pen positions are those of the bitmap. Each
/// time a control is painted, a new drawer is created.
class VoDrawerToVoBitmap : public VoDrawer {
public:
    /// `control` and `visualState` select the style, and `font` is the control's own font. A bitmap that
    /// shows no control needs none of these arguments.
    VoDrawerToVoBitmap(VoBitmap& target, VoDrawingStyle& style, const VoControl* control = nullptr,
                       std::uint8_t visualState = kVoStateEnabled, VoStdFont font = VoStdFont::kNormal);
    /// Creates a drawer for an area of the bitmap, such as a control in its window. Coordinates are relative
    /// to the area. Nothing is drawn outside the current clip rectangle of the bitmap, even if `SetClipRect`
    /// sets a larger one.
    VoDrawerToVoBitmap(VoBitmap& target, const VoRect& area, VoDrawingStyle& style, const VoControl* control,
                       std::uint8_t visualState, VoStdFont font);

    int GetWidth() const override;
    int GetHeight() const override;

    const VoBitmap& GetStdIcon(VoStdIcon icon) const override;
    const VoBitmap& GetStdBitmap(VoStdBitmap bitmap) const override;
    const VoFont& GetFont(std::optional<VoStdFont> font) const override;
    VoColor GetStyleValue(VoStdColor color) const override;
    int GetStyleMetric(VoStyleMetric metric) const override;
    int GetImageAlpha() const override;
    std::uint8_t GetVisualState() const override { return visualState_; }
    void SetVisualState(std::uint8_t visualState) override { visualState_ = visualState; }

    VoRect GetClipRect() const override;
    void SetClipRect(const VoRect& rectangle) override;

    void DrawTiledBitmap(const VoRect& destination, const VoBitmap& source, const VoRect& sourceRectangle,
                         std::uint8_t opacity, VoBlendMode mode) override;
    void DrawBitmap(const VoRect& destination, const VoBitmap& source, VoPoint origin, std::uint8_t opacity,
                    VoBlendMode mode) override;
    void DrawAlphaMask(const VoRect& destination, const VoAlphaMask& mask, VoPoint origin, VoColor color,
                       VoBlendMode mode) override;
    void DrawStretchedBitmap(const VoRect& destination, const VoBitmap& source, const VoRect& sourceRectangle,
                             std::uint8_t opacity, VoBlendMode mode) override;
    void DrawBitmapTiledVertically(const VoRect& destination, const VoBitmap& source,
                                   const VoRect& sourceRectangle, std::uint8_t opacity,
                                   VoBlendMode mode) override;
    void DrawBitmapTiledHorizontally(const VoRect& destination, const VoBitmap& source,
                                     const VoRect& sourceRectangle, std::uint8_t opacity,
                                     VoBlendMode mode) override;
    void DrawImage(const VoRect& box, const VoBitmap& source, const VoRect& sourceRectangle,
                   unsigned placement, std::uint8_t opacity, VoBlendMode mode) override;
    void DrawText(const VoFont& font, const VoRect& rectangle, const VoString& text, unsigned flags,
                  VoColor color, VoBlendMode mode) override;

    void MoveTo(VoPoint point) override;
    void LineTo(VoPoint point, VoColor color, VoBlendMode mode) override;
    void MoveToPrecise(VoPointPrecise point) override;
    void PolylineToPrecise(std::span<const VoPointPrecise> points, VoColor color, VoBlendMode mode) override;

    void DrawRectangle(const VoRect& rectangle, VoColor color, VoBlendMode mode) override;
    void FillRectangle(const VoRect& rectangle, VoColor color, VoBlendMode mode) override;
    void FillGradient(const VoRect& rectangle, VoColor firstColor, VoColor secondColor,
                      VoGradientDirection direction, VoBlendMode mode) override;
    void FillGradientColumns(int left, std::span<const VoRange> columns, VoColor firstColor,
                             VoColor secondColor, VoBlendMode mode) override;
    void DrawRoundRect(const VoRect& rectangle, int radius, VoColor color, VoBlendMode mode) override;
    void FillRoundRect(const VoRect& rectangle, int radius, VoColor color, VoBlendMode mode) override;
    void DrawEllipse(VoPoint center, int radius, VoColor color, VoBlendMode mode) override;
    void FillEllipse(VoPoint center, int radius, VoColor color, VoBlendMode mode) override;
    void DrawPolygon(std::span<const VoPoint> points, VoColor color, VoBlendMode mode) override;
    void FillPolygon(std::span<const VoPoint> points, VoColor color, VoBlendMode mode) override;

    VoColor GetPixel(VoPoint point) const override;
    void SetPixel(VoPoint point, VoColor color) override;

private:
    VoPoint ToTargetCoordinates(VoPoint point) const;
    VoRect ToTargetCoordinates(const VoRect& rectangle) const;
    VoPointPrecise ToTargetCoordinates(VoPointPrecise point) const {
        return {point.x + origin_.x, point.y + origin_.y};
    }
    /// Converts the points to coordinates of the bitmap and calls `draw` with them.
    template <class Draw>
    void DrawWithTargetCoordinates(std::span<const VoPoint> points, Draw draw) const;

    VoBitmap& target_;
    VoPoint origin_; ///< top left corner of the drawing area in the bitmap
    VoPoint size_;
    VoRect maxClipRect_; ///< limits all clip rectangles, in coordinates of the bitmap
    VoDrawingStyle& style_;
    const VoControl* control_;
    VoStdFont controlFont_;
    std::uint8_t visualState_;
    std::uint8_t textShadowAlpha_;
};

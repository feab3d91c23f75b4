#pragma once

#include "data/content/appearance.h"
#include "graphics/drawer.h"
#include "graphics/look.h"

/// The drawer that draws into a bitmap, whose clip rectangle and pens it uses. Paint code gets one for each
/// paint. It owns nothing.
class VoDrawerToVoBitmap : public VoDrawer {
public:
    /// `control` and its visual state decide about the look, and `font` is the control's own. A picture that
    /// shows no control needs none of them.
    VoDrawerToVoBitmap(VoBitmap& target, VoLook& look, const VoControl* control = nullptr,
                       std::uint8_t visualState = kVoStateEnabled, VoStdFont font = VoStdFont::kNormal);
    /// Draws into an area of the bitmap as if that were all of it, and never beyond the bitmap's present clip
    /// rectangle: a control in its window.
    VoDrawerToVoBitmap(VoBitmap& target, const VoRect& area, VoLook& look, const VoControl* control,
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
    void LinesToPrecise(std::span<const VoPointPrecise> points, VoColor color, VoBlendMode mode) override;

    void DrawRectangle(const VoRect& rectangle, VoColor color, VoBlendMode mode) override;
    void FillRectangle(const VoRect& rectangle, VoColor color, VoBlendMode mode) override;
    void FillGradient(const VoRect& rectangle, VoColor first, VoColor second, VoGradientDirection direction,
                      VoBlendMode mode) override;
    void FillColumns(int left, std::span<const VoRange> columns, VoColor first, VoColor second,
                     VoBlendMode mode) override;
    void DrawRoundRect(const VoRect& rectangle, int radius, VoColor color, VoBlendMode mode) override;
    void FillRoundRect(const VoRect& rectangle, int radius, VoColor color, VoBlendMode mode) override;
    void DrawEllipse(VoPoint centre, int radius, VoColor color, VoBlendMode mode) override;
    void FillEllipse(VoPoint centre, int radius, VoColor color, VoBlendMode mode) override;
    void DrawPolygon(std::span<const VoPoint> points, VoColor color, VoBlendMode mode) override;
    void FillPolygon(std::span<const VoPoint> points, VoColor color, VoBlendMode mode) override;

    VoColor GetPixel(VoPoint point) const override;
    void SetPixel(VoPoint point, VoColor color) override;

private:
    VoPoint ToTarget(VoPoint point) const;
    VoRect ToTarget(const VoRect& rectangle) const;
    VoPointPrecise ToTarget(VoPointPrecise point) const { return {point.x + origin_.x, point.y + origin_.y}; }
    /// Calls `draw` with a polygon's points as they lie in the bitmap.
    template <class Draw>
    void WithTargetPoints(std::span<const VoPoint> points, Draw draw) const;

    VoBitmap& target_;
    VoPoint origin_; ///< of what is drawn, in the bitmap
    VoPoint size_;
    VoRect limit_; ///< in the bitmap, of every clip rectangle
    VoLook& look_;
    const VoControl* control_;
    VoStdFont controlFont_;
    std::uint8_t visualState_;
    std::uint8_t textShadow_;
};

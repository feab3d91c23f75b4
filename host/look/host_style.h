#pragma once

#include "gui/control/enumerations.h"
#include "host/look/font.h"
#include "host/look/palette.h"
#include "host/look/style_base.h"
#include "host/look/style_painter.h"

/// The style of the host's windows. The palette defines the colors, and host_style.cpp the sizes. The drawing
/// functions are in control_painter.cpp.
class VoHostStyle final : public VoHostStyleBase {
public:
    /// Creates the style for a screen. Scale 1 is for about 96 pixels per inch. At other scales, icons and
    /// fonts are rendered again instead of being stretched.
    explicit VoHostStyle(double scale = 1, const VoPalette& palette = {});

    const VoBitmap& GetStdIcon(VoStdIcon icon, const VoControl* control, std::uint8_t visualState) override;
    const VoBitmap& GetStdBitmap(VoStdBitmap bitmap, const VoControl*, std::uint8_t) override;
    const VoFont& GetFont(VoStdFont font, const VoControl*, std::uint8_t) override {
        return *VoGetTableRow(fonts_, font);
    }
    VoColor GetValue(VoStdColor color, const VoControl* control, std::uint8_t visualState) override;
    int GetMetric(VoStyleMetric metric) override;
    std::uint8_t GetTextShadowAlpha(const VoControl* control) override;

    int ClientToOuterExtent(const VoControl& control, VoAxis axis, int extent) override;
    int OuterToClientExtent(const VoControl& control, VoAxis axis, int extent) override;
    VoPoint ComputeOuterSize(const VoControl& control, VoPoint clientSize) override;
    VoPoint GetMinimalClientSize(const VoControl& control) override;
    VoPoint GetDefaultSize(const VoControl& control) override;
    VoPoint GetCollapsedSize(const VoControl& control) override;
    int ScaleWidth(int width) override { return painter_.Scale(width); }
    int ScaleHeight(int height) override { return painter_.Scale(height); }

    VoRect ComputeClientArea(const VoControl& control, const VoRect& rectangle) override;
    VoRect GetClientRect(const VoControl& control, const VoRect& rectangle) override;
    bool IsPointOnControl(const VoControl& control, VoPoint point) override {
        return control.GetVisibleRect().Contains(point);
    }
    bool IsPointOnCaption(const VoControl& control, VoPoint point) override;
    std::vector<VoCaptionPart> GetCaptionParts(const VoControl& control) override;
    bool FilterEvent(VoControl& control, const VoInputEvent& event) override;

    void DrawControl(const VoControl& control, VoDrawer& drawer) override;
    void GetWindowShape(const VoControl& window, VoAlphaMask& shape) override;
    void DrawListItemBackground(const VoControl& control, VoDrawer& drawer, const VoRect& row,
                                const VoRowState& state) override;
    void DrawListItemCheckBox(const VoControl& control, VoDrawer& drawer, const VoRect& box,
                              const VoRowState& state) override;
    void DrawTreeExpander(const VoControl& control, VoDrawer& drawer, const VoRect& box,
                          bool isOpen) override;
    void DrawTreeLine(const VoControl& control, VoDrawer& drawer, VoPoint from, VoPoint to) override;
    void DrawTab(const VoControl& control, VoDrawer& drawer, const VoRect& tab, bool isSelected) override;
    void DrawMenuBarItem(const VoControl& control, VoDrawer& drawer, const VoRect& entry, bool isSelected,
                         bool isEnabled) override;
    void DrawSplitterBar(const VoControl& control, VoDrawer& drawer, const VoRect& bar, VoAxis axis,
                         bool isDragged) override;

    double GetTrackerPosition(const VoControl& tracker, int x) override;
    VoRect GetTrackerRect(const VoControl& tracker) override;
    int GetScrollBarPosition(const VoControl& scrollBar, const VoScrollRange& range,
                             const VoInputEvent& event) override;

private:
    // Radii of rounded corners, in pixels at scale 1
    static constexpr int kWindowRadius = 7, kPanelRadius = 6, kControlRadius = 4, kMenuRadius = 4,
                         kCheckBoxRadius = 3, kFieldRadius = 2;

    /// The distances between the edges of a control and its client area, in pixels.
    struct Insets {
        int left, top, right, bottom;
    };
    Insets GetInsets(const VoControl& control) const;
    /// Returns the height of the control's caption, or 0 if it has none.
    int GetCaptionHeight(const VoControl& control) const;
    /// Returns the part of a caption that contains its text and its buttons.
    VoRect GetCaptionContentRect(const VoControl& control) const;
    const VoFont& GetCaptionFont(const VoControl& control) const;
    /// Returns the part of a slider in which a bar shows the value.
    VoRect GetValueArea(const VoControl& control) const;
    /// Returns the first and the last pixel of the thumb along the scroll bar, relative to the start of the
    /// scroll bar.
    VoRange GetThumbRange(const VoControl& scrollBar) const;

    // Drawing of the individual types of controls
    struct DrawContext;
    void DrawBackground(const DrawContext& context);
    void DrawWindow(const DrawContext& context);
    void DrawButton(const DrawContext& context);
    void DrawAccentLine(const DrawContext& context, const VoRect& area);
    void DrawCheckBox(const DrawContext& context);
    void DrawCheckBoxWithIcon(const DrawContext& context);
    void DrawSlider(const DrawContext& context);
    void DrawSunkenField(const DrawContext& context, int radius);
    void DrawScrollBar(const DrawContext& context);
    void DrawCaption(const DrawContext& context);
    void DrawCaptionPart(const DrawContext& context, const VoCaptionPart& part, bool isHighlighted);
    void DrawFocusFrame(const DrawContext& context, int radius);
    void DrawCheckIndicator(VoDrawer& drawer, const VoRect& box, VoCheckBoxState checkState,
                            std::uint8_t visualState);

    /// Returns the color of lines that mark a value or an active switch. It is less bright for disabled
    /// controls.
    VoColor GetAccentColor(bool isEnabled) const { return isEnabled ? palette_.accent : palette_.frame; }

    enum class IconTone { kNormal, kDimmed, kAccent };

    const VoPalette palette_;
    VoStylePainter painter_;
    std::unique_ptr<const VoHostFont> fonts_[static_cast<std::size_t>(VoStdFont::kCount)];
    std::unique_ptr<const VoHostFont> smallBoldFont_; ///< for small captions
    std::map<std::pair<VoStdIcon, IconTone>, VoBitmap> icons_;
    std::map<VoStdBitmap, VoBitmap> bitmaps_;
    int thumbGrabOffset_ = 0; ///< distance from the start of the dragged thumb to the mouse
};

#pragma once

#include "gui/control/enumerations.h"
#include "host/look/brush.h"
#include "host/look/font.h"
#include "host/look/palette.h"
#include "host/look/style_base.h"

/// The look of the host's windows, for long evenings in dim rooms. Other colours are another palette; the measures
/// stand in host_style.cpp, and control_painter.cpp draws.
class VoHostStyle final : public VoHostStyleBase {
public:
    /// Scale 1 is for screens of about 96 pixels an inch. Everything is drawn anew for others, nothing
    /// stretched.
    explicit VoHostStyle(double scale = 1, const VoPalette& palette = {});

    const VoBitmap& GetStdIcon(VoStdIcon icon, const VoControl* control, std::uint8_t visualState) override;
    const VoBitmap& GetStdBitmap(VoStdBitmap bitmap, const VoControl*, std::uint8_t) override;
    const VoFont& GetFont(VoStdFont font, const VoControl*, std::uint8_t) override {
        return *VoRowOf(fonts_, font);
    }
    VoColor GetValue(VoStdColor color, const VoControl* control, std::uint8_t visualState) override;
    int GetMetric(VoStyleMetric metric) override;
    std::uint8_t GetTextShadow(const VoControl* control) override;

    int ClientToOuterExtent(const VoControl& control, VoAxis axis, int extent) override;
    int OuterToClientExtent(const VoControl& control, VoAxis axis, int extent) override;
    VoPoint ComputeOuterSize(const VoControl& control, VoPoint clientSize) override;
    VoPoint GetMinimalClientSize(const VoControl& control) override;
    VoPoint GetDefaultSize(const VoControl& control) override;
    VoPoint GetCollapsedSize(const VoControl& control) override;
    int ScaleWidth(int width) override { return brush_.Scale(width); }
    int ScaleHeight(int height) override { return brush_.Scale(height); }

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
    // Radii of the design.
    static constexpr int kWindowRadius = 7, kPanelRadius = 6, kRadius = 4, kMenuRadius = 4, kBoxRadius = 3,
                         kFieldRadius = 2;

    /// Pixels that the decorations take on each side of the client area.
    struct Frame {
        int left, top, right, bottom;
    };
    Frame GetFrame(const VoControl& control) const;
    /// 0 without a caption.
    int GetCaptionHeight(const VoControl& control) const;
    /// The row in which text and buttons of a caption stand.
    VoRect GetCaptionRow(const VoControl& control) const;
    const VoFont& GetCaptionFont(const VoControl& control) const;
    /// The part of a tracker in which its value is marked.
    VoRect GetValueArea(const VoControl& control) const;
    /// Along the bar, in its own coordinates.
    VoRange GetThumb(const VoControl& scrollBar) const;

    // How each kind of control looks.
    struct Face;
    void DrawGround(const Face& face);
    void DrawWindow(const Face& face);
    void DrawButton(const Face& face);
    void DrawSwitchedLine(const Face& face, const VoRect& area);
    void DrawCheckBox(const Face& face);
    void DrawCheckIcon(const Face& face);
    void DrawTracker(const Face& face);
    void DrawWell(const Face& face, int radius);
    void DrawScrollBar(const Face& face);
    void DrawCaption(const Face& face);
    void DrawCaptionPart(const Face& face, const VoCaptionPart& part, bool isBright);
    void DrawFocus(const Face& face, int radius);
    void DrawBox(VoDrawer& drawer, const VoRect& box, VoCheckBoxState check, std::uint8_t visualState);

    /// A line of light under what is set; where nothing can be set, only a trace of it.
    VoColor GetLight(bool isEnabled) const { return isEnabled ? palette_.light : palette_.frame; }

    enum class IconTone { kNormal, kQuiet, kLight };

    const VoPalette palette_;
    VoBrush brush_;
    std::unique_ptr<const VoHostFont> fonts_[static_cast<std::size_t>(VoStdFont::kCount)];
    std::unique_ptr<const VoHostFont> smallBold_; ///< of small captions
    std::map<std::pair<VoStdIcon, IconTone>, VoBitmap> icons_;
    std::map<VoStdBitmap, VoBitmap> bitmaps_;
    int thumbGrab_ = 0; ///< from the thumb's start to the mouse that drags it
};

/*
 * Declares a style whose answers are mostly constants, so that layouts can be calculated by hand.
 * Outer and client sizes are equal, scaling changes nothing, and many drawing methods are empty.
 * Fonts and the icon are members, created with the style and handed out by reference, so these
 * references are valid only as long as the style exists. State and control type matter only to the
 * few methods that draw a background.
 */
#pragma once

#include "data/content/appearance.h"
#include "graphics/alpha_mask.h"
#include "graphics/font.h"
#include "host/look/style_base.h"

/// A simple style for tests, in which all sizes are known. Characters are blocks, icons are black squares,
/// and controls have no frames. It only draws the background of windows, menus and selected rows.
class VoHostPlainStyle final : public VoHostStyleBase {
public:
    // Icons and bitmaps share one picture, so which one is requested makes no difference to the
    // result.
    const VoBitmap& GetStdIcon(VoStdIcon, const VoControl*, std::uint8_t) override { return icon_; }
    const VoBitmap& GetStdBitmap(VoStdBitmap, const VoControl*, std::uint8_t) override { return icon_; }
    // Every font other than the bold one falls back to the normal font.
    const VoFont& GetFont(VoStdFont font, const VoControl*, std::uint8_t) override {
        return font == VoStdFont::kBold ? boldFont_ : normalFont_;
    }
    VoColor GetValue(VoStdColor color, const VoControl*, std::uint8_t) override;
    int GetMetric(VoStyleMetric metric) override;
    std::uint8_t GetTextShadowAlpha(const VoControl*) override { return 0; }

    // This conversion and the next one must stay inverse to each other, and must agree with
    // ComputeOuterSize and the client rectangles below. A frame added to just one of them would
    // make sizes and positions disagree.
    int ClientToOuterExtent(const VoControl&, VoAxis, int extent) override { return extent; }
    int OuterToClientExtent(const VoControl&, VoAxis, int extent) override { return extent; }
    VoPoint ComputeOuterSize(const VoControl&, VoPoint clientSize) override { return clientSize; }
    VoPoint GetMinimalClientSize(const VoControl&) override { return {}; }
    VoPoint GetDefaultSize(const VoControl&) override { return {}; }
    VoPoint GetCollapsedSize(const VoControl&) override { return {}; }
    int ScaleWidth(int width) override { return width; }
    int ScaleHeight(int height) override { return height; }

    VoRect ComputeClientArea(const VoControl&, const VoRect& rectangle) override { return rectangle; }
    VoRect GetClientRect(const VoControl&, const VoRect& rectangle) override { return rectangle; }
    // Tests the visible rectangle, so parts of the control outside it don't count as hit.
    bool IsPointOnControl(const VoControl& control, VoPoint point) override {
        return control.GetVisibleRect().Contains(point);
    }
    bool IsPointOnCaption(const VoControl&, VoPoint) override { return false; }
    /// Returns a row of squares in the upper right corner of the control, one for each caption button.
    std::vector<VoCaptionPart> GetCaptionParts(const VoControl& control) override;

    void DrawControl(const VoControl& control, VoDrawer& drawer) override;
    void DrawListItemBackground(const VoControl& control, VoDrawer& drawer, const VoRect& row,
                                const VoRowState& state) override;
    void DrawListItemCheckBox(const VoControl&, VoDrawer&, const VoRect&, const VoRowState&) override {}
    void DrawTreeExpander(const VoControl&, VoDrawer&, const VoRect&, bool) override {}
    void DrawTreeLine(const VoControl&, VoDrawer&, VoPoint, VoPoint) override {}
    void DrawTab(const VoControl&, VoDrawer&, const VoRect&, bool) override {}
    void DrawMenuBarItem(const VoControl&, VoDrawer&, const VoRect&, bool, bool) override {}
    void DrawSplitterBar(const VoControl&, VoDrawer&, const VoRect&, VoAxis, bool) override {}

    double GetTrackerPosition(const VoControl& tracker, int x) override;
    // The empty rectangle means that no place is reported for the tracker, although
    // GetTrackerPosition still converts positions over its whole width.
    VoRect GetTrackerRect(const VoControl&) override { return {}; }
    int GetScrollBarPosition(const VoControl& scrollBar, const VoScrollRange& range,
                             const VoInputEvent& event) override;

private:
    /// A font in which all visible characters look like the same block.
    class BlockFont final : public VoFont {
    public:
        explicit BlockFont(int blockWidth);
        // Spaces and control characters get the glyph without an image, which has the same advance
        // as a block. Three characters therefore advance by 21 pixels, whatever they are.
        const VoGlyph& GetGlyph(char16_t character) const override {
            return character > u' ' ? blockGlyph_ : emptyGlyph_;
        }

    private:
        // blockGlyph_ stores the address of this mask, so both must stay in the same object.
        VoAlphaMask blockMask_;
        VoGlyph blockGlyph_;
        VoGlyph emptyGlyph_;
    };

    // Also the side length of the caption buttons, so changing it moves the rectangles that
    // GetCaptionParts returns.
    static constexpr int kIconSize = 16;

    BlockFont normalFont_{6};
    // One pixel wider than the normal blocks, which makes bold text recognizable in a picture
    // while its advance stays the same.
    BlockFont boldFont_{7};
    // CreateIcon is static, so it can run here without relying on other members.
    VoBitmap icon_ = CreateIcon();

    static VoBitmap CreateIcon();
};

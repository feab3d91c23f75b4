#pragma once

#include "data/content/appearance.h"
#include "graphics/alpha_mask.h"
#include "graphics/font.h"
#include "host/look/style_base.h"

/// A look without frames, of which every measure is known, for tests: blocks as letters, black squares as
/// icons, and nothing drawn but the ground of windows and menus and the chosen rows.
class VoHostPlainStyle final : public VoHostStyleBase {
public:
    const VoBitmap& GetStdIcon(VoStdIcon, const VoControl*, std::uint8_t) override { return icon_; }
    const VoBitmap& GetStdBitmap(VoStdBitmap, const VoControl*, std::uint8_t) override { return icon_; }
    const VoFont& GetFont(VoStdFont font, const VoControl*, std::uint8_t) override {
        return font == VoStdFont::kBold ? bold_ : normal_;
    }
    VoColor GetValue(VoStdColor color, const VoControl*, std::uint8_t) override;
    int GetMetric(VoStyleMetric metric) override;
    std::uint8_t GetTextShadow(const VoControl*) override { return 0; }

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
    bool IsPointOnControl(const VoControl& control, VoPoint point) override {
        return control.GetVisibleRect().Contains(point);
    }
    bool IsPointOnCaption(const VoControl&, VoPoint) override { return false; }
    /// Squares over the upper right corner of the control, the last button outermost.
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
    VoRect GetTrackerRect(const VoControl&) override { return {}; }
    int GetScrollBarPosition(const VoControl& scrollBar, const VoScrollRange& range,
                             const VoInputEvent& event) override;

private:
    /// Every character but the blanks is a block.
    class BlockFont final : public VoFont {
    public:
        explicit BlockFont(int blockWidth);
        const VoGlyph& GetGlyph(char16_t character) const override {
            return character > u' ' ? block_ : blank_;
        }

    private:
        VoAlphaMask image_;
        VoGlyph block_;
        VoGlyph blank_;
    };

    static constexpr int kIconSize = 16;

    BlockFont normal_{6};
    BlockFont bold_{7};
    VoBitmap icon_ = MakeIcon();

    static VoBitmap MakeIcon();
};

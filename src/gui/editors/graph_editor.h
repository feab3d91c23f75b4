#pragma once

#include "data/values/unit_text.h"
#include "gui/control/control.h"
#include "gui/control/kept_wheel.h"
#include "gui/editors/graph.h"

class VoAxisRenderer;
class VoZoomer;

/// Shows graphs over a common grid, zooms into them, and passes input on to them.
class VoGraphEditor : public VoControl {
public:
    explicit VoGraphEditor(VoControl* parent, const VoString& name = {});

    /// The axes take the ranges of the first graph.
    void AddGraph(VoGraph& graph);
    void SetRanges(const VoSpan& x, const VoSpan& y);
    const VoSpan& GetRange(VoAxis axis) const { return GetScale(axis).range; }
    /// The part of the range that is in view, in shares of it. That of the heights begins at the bottom.
    const VoSpan& GetVisible(VoAxis axis) const { return GetScale(axis).visible; }

    /// Gives more decimals than usual where numbers lie near each other.
    using Formatter = VoString (*)(double value, int moreDecimals);
    /// Null gives whole percents back.
    void SetFormatter(VoAxis axis, Formatter formatter);
    VoString Format(VoAxis axis, double value, int moreDecimals = 0) const;
    /// Two lines.
    VoString FormatPoint(double x, double y) const;
    /// Labels for the whole range, in place of numbers at regular distances. Shared with whoever made them.
    void SetAxisRenderer(VoAxis axis, std::shared_ptr<const VoAxisRenderer> renderer);
    void SetLabels(VoAxis axis, bool areShown);
    void SetZoomer(VoAxis axis, bool isShown);
    /// The values under the mouse stand beside it.
    void SetReadOut(bool isShown) { showsReadOut_ = isShown; }

    /// Where graphs draw, in the editor.
    const VoRect& GetGraphArea() const { return area_; }
    /// Around it, for the labels of the axes.
    VoRect GetMargins() const;
    /// One pixel more on each side, for lines on the edge.
    VoRect GetFrameRect() const;
    /// Room for the handles of points on the edge.
    VoRect GetPointRect() const;
    /// The pixels of values from that range, or of shares of the axis.
    VoGraphAxis GetAxis(VoAxis axis, const VoSpan& range = {}) const;
    /// Where a rectangle ends that the mouse draws beyond the graph area.
    VoPoint LimitToArea(VoPoint point) const;

    /// Writes beside the mouse, on the side where there is room.
    void DrawPointLabel(VoDrawer& drawer, const VoString& text, VoColor color) const;

    VoPoint ComputeMinimalSize() override;
    VoPoint ComputePreferredSize() override;
    std::uint8_t GetPlasticity() const override { return kVoPlasticBoth; }
    void Layout() override;
    void PaintContent(VoDrawer& drawer) const override;
    bool HasOwnHelp() const override { return true; }
    void GetHelpText(VoXMLItem& hint) const override;
    bool PreviewEvent(VoControl* child, const VoInputEvent& event) override;
    bool OnInputEvent(const VoInputEvent& event) override;
    VoCursor GetCursor(VoPoint point) const override;
    bool SaveState(VoXMLItem& state) const override;
    void LoadState(const VoXMLItem& state) override;

private:
    struct Scale {
        VoSpan range;
        VoSpan visible;
        Formatter formatter = VoDefaultGraphValueText;
        std::shared_ptr<const VoAxisRenderer> renderer;
        VoZoomer* zoomer = nullptr;
        bool hasLabels = true;
        bool hasZoomer = true;
    };
    enum class Drag { kNone, kZoom, kPan };
    struct Colors;
    static constexpr VoAxis kX = VoAxis::kHorizontal, kY = VoAxis::kVertical, kAxes[] = {kX, kY};

    Scale& GetScale(VoAxis axis) { return scales_[static_cast<std::size_t>(axis)]; }
    const Scale& GetScale(VoAxis axis) const { return scales_[static_cast<std::size_t>(axis)]; }
    /// Pixels that labels at the left need.
    int GetLabelWidth() const;
    /// The editors of the same parent, whose axes are in line with this one's.
    VoVector<VoGraphEditor*> GetColumn() const;
    /// Pixels from number to number on each axis.
    VoPoint GetLabelDistance() const;
    VoZoomer& AddZoomer(VoAxis axis, const VoString& name);
    VoZoomer& GetZoomer(VoAxis axis) const { return *GetScale(axis).zoomer; }

    /// Takes over what the zoomers show.
    void SyncView();
    void SetView(VoAxis axis, const VoSpan& visible);
    void Enlarge(VoAxis axis, double from, double to);
    VoPointPrecise ToView(VoPoint point) const;
    void TrackGesture(const VoInputEvent& event);
    bool HandleDrag(const VoInputEvent& event);
    bool OfferToGraphs(const VoInputEvent& event);
    bool HandleView(const VoInputEvent& event);

    void PaintGrid(VoDrawer& drawer, const Colors& colors, VoAxis axis) const;
    void PaintMarks(VoDrawer& drawer, const Colors& colors, VoAxis axis) const;
    VoVector<VoString> FormatApart(VoAxis axis, const VoSpan& values, int count) const;
    void PaintNumbers(VoDrawer& drawer, const Colors& colors, VoAxis axis) const;
    void PaintGridLine(VoDrawer& drawer, VoColor color, VoAxis axis, int place) const;
    void PaintReadOut(VoDrawer& drawer) const;

    VoVector<VoLink<VoGraph>> graphs_;
    Scale scales_[2];
    VoRect area_;
    bool showsReadOut_ = false;
    bool isForGraphs_ = true; ///< what the mouse does
    VoKeptWheel wheel_;
    Drag drag_ = Drag::kNone;
    VoPointPrecise anchor_; ///< where a drag began, in shares of the axes
    VoPointPrecise corner_; ///< where it is now
};

/// A translucent rectangle with a frame, between two corners in any order.
void VoDrawSelectionRectangle(VoDrawer& drawer, const VoRect& corners, VoStdColor color);

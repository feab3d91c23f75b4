#pragma once

#include "data/values/unit_text.h"
#include "gui/control/control.h"
#include "gui/control/wheel_latch.h"
#include "gui/editors/graph.h"

class VoAxisRenderer;
class VoZoomer;

/// Displays graphs with common axes and a common grid. The user can zoom and scroll the view, and edit the
/// graphs.
class VoGraphEditor : public VoControl {
public:
    explicit VoGraphEditor(VoControl* parent, const VoString& name = {});

    /// Adds a graph, which the editor doesn't own. The first graph determines the ranges of the axes.
    void AddGraph(VoGraph& graph);
    void SetRanges(const VoValueRange& x, const VoValueRange& y);
    const VoValueRange& GetRange(VoAxis axis) const { return GetAxisState(axis).range; }
    /// Returns the visible part of an axis as fractions of its range. The vertical axis starts at the bottom.
    const VoValueRange& GetViewRange(VoAxis axis) const { return GetAxisState(axis).viewRange; }

    /// Formats a value of an axis, with `extraDecimals` more decimals than usual. The additional decimals
    /// distinguish labels with almost equal values.
    using Formatter = VoString (*)(double value, int extraDecimals);
    /// Sets how the values of an axis are formatted. Null restores the default, which displays whole
    /// percentages.
    void SetFormatter(VoAxis axis, Formatter formatter);
    VoString FormatValue(VoAxis axis, double value, int extraDecimals = 0) const;
    /// Returns the formatted x and y values in two lines of text.
    VoString FormatPoint(double x, double y) const;
    /// Sets special labels for an axis. They replace the equally spaced numbers while the whole range is
    /// visible.
    void SetAxisRenderer(VoAxis axis, std::shared_ptr<const VoAxisRenderer> renderer);
    void SetLabelsVisible(VoAxis axis, bool areVisible);
    void SetZoomerVisible(VoAxis axis, bool isVisible);
    /// Sets whether a label beside the mouse shows the x and y values at the position of the mouse.
    void SetReadOutVisible(bool isVisible) { showsReadOut_ = isVisible; }

    /// Returns the area in which graphs are drawn, relative to the editor.
    const VoRect& GetGraphArea() const { return graphArea_; }
    /// Returns the widths of the margins around the graph area, which contain the labels of the axes.
    VoRect GetMargins() const;
    /// Returns the graph area enlarged by one pixel on each side, for lines on its edges.
    VoRect GetFrameRect() const;
    /// Returns the area in which graphs draw points and receive input. It is larger than the graph area, so
    /// that points on the edges of the graph area are fully visible and easy to drag.
    VoRect GetInteractiveRect() const;
    /// Returns an object that converts between pixels and values of an axis. `range` contains the values at
    /// the ends of the whole axis. By default, the values are fractions of the axis, from 0 to 1.
    VoGraphAxis GetAxis(VoAxis axis, const VoValueRange& range = {}) const;
    /// Returns the point of the graph area that is nearest to `point`.
    VoPoint ClampToGraphArea(VoPoint point) const;

    /// Draws a text beside the mouse, on the side with more space.
    void DrawPointLabel(VoDrawer& drawer, const VoString& text, VoColor color) const;

    VoPoint ComputeMinimalSize() override;
    VoPoint ComputePreferredSize() override;
    std::uint8_t GetPlasticity() const override { return kVoStretchBoth; }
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
    struct AxisState {
        VoValueRange range;
        VoValueRange viewRange;
        Formatter formatter = VoDefaultGraphValueText;
        std::shared_ptr<const VoAxisRenderer> renderer;
        VoZoomer* zoomer = nullptr;
        bool hasLabels = true;
        bool hasZoomer = true;
    };
    enum class DragMode { kNone, kZoom, kPan };
    struct GridColors;
    static constexpr VoAxis kX = VoAxis::kHorizontal, kY = VoAxis::kVertical, kAxes[] = {kX, kY};

    AxisState& GetAxisState(VoAxis axis) { return axisStates_[static_cast<std::size_t>(axis)]; }
    const AxisState& GetAxisState(VoAxis axis) const { return axisStates_[static_cast<std::size_t>(axis)]; }
    /// Returns the width in pixels that the labels of the vertical axis need.
    int GetLabelWidth() const;
    /// Returns all visible editors that have the same parent as this editor, and labels on the vertical axis.
    /// They all use the same left margin, so that their graph areas are aligned.
    VoVector<VoGraphEditor*> GetAlignedEditors() const;
    /// Returns the minimal distance in pixels between two labels, for each axis.
    VoPoint GetLabelSpacing() const;
    VoZoomer& AddZoomer(VoAxis axis, const VoString& name);
    VoZoomer& GetZoomer(VoAxis axis) const { return *GetAxisState(axis).zoomer; }

    /// Copies the visible ranges from the zoomers, and repaints the graphs.
    void SyncView();
    void SetViewRange(VoAxis axis, const VoValueRange& viewRange);
    void ZoomTo(VoAxis axis, double from, double to);
    VoPointPrecise PixelToFractions(VoPoint pixel) const;
    void UpdateGestureTarget(const VoInputEvent& event);
    bool HandleViewDrag(const VoInputEvent& event);
    bool DispatchToGraphs(const VoInputEvent& event);
    bool HandleWheelAndKeys(const VoInputEvent& event);

    void PaintGrid(VoDrawer& drawer, const GridColors& colors, VoAxis axis) const;
    void PaintGridWithMarks(VoDrawer& drawer, const GridColors& colors, VoAxis axis) const;
    VoVector<VoString> FormatDistinctLabels(VoAxis axis, const VoValueRange& values, int intervalCount) const;
    void PaintGridWithNumbers(VoDrawer& drawer, const GridColors& colors, VoAxis axis) const;
    void PaintGridLine(VoDrawer& drawer, VoColor color, VoAxis axis, int pixel) const;
    void PaintReadOut(VoDrawer& drawer) const;

    VoVector<VoLink<VoGraph>> graphs_;
    AxisState axisStates_[2];
    VoRect graphArea_;
    bool showsReadOut_ = false;
    /// True if the current mouse gesture began on the graphs, false if it began on the axis labels.
    bool isGestureForGraphs_ = true;
    VoWheelLatch wheelLatch_;
    DragMode dragMode_ = DragMode::kNone;
    VoPointPrecise dragStart_; ///< the start of a drag, in fractions of the axes
    VoPointPrecise dragEnd_;   ///< the current position of the drag, in fractions of the axes
};

/// Draws a translucent rectangle with a frame. `corners` may contain the two corners in any order.
void VoDrawSelectionRectangle(VoDrawer& drawer, const VoRect& corners, VoStdColor color);

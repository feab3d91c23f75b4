/*
 * Holds an envelope together with the curve computed from it, and draws both. `SetData` is the way
 * to replace the envelope as a whole, because it also rebuilds the curve and ends a drag. Copying
 * and loading go through it too. `Draw` evaluates the curve for each visible column of pixels,
 * then draws the points and handles if the graph accepts input, and finally the feedback of a
 * drag. The preview at the end needs no graph, because it computes a curve of its own.
 */
#include "gui/editors/envelope_graph.h"

#include "graphics/blend_mode.h"
#include "graphics/scoped_clip_rect.h"
#include "gui/description/attribute_bindings.h"
#include "gui/editors/curve_painting.h"
#include "gui/editors/graph_editor.h"

#include <algorithm>
#include <cmath>

// The members first get their default values, and the assignment then copies the envelope and the
// options. So the new graph starts without event handlers and without a pending change.
VoEnvelopeGraph::VoEnvelopeGraph(const VoEnvelopeGraph& other) {
    *this = other;
}

// A new option must be added to this list, or copies of the graph lose it.
VoEnvelopeGraph& VoEnvelopeGraph::operator=(const VoEnvelopeGraph& other) {
    VoGraph::operator=(other);
    notifiesWhileDragging = other.notifiesWhileDragging;
    baseline = other.baseline;
    fillOpacity = other.fillOpacity;
    minPointCount = other.minPointCount;
    maxPointCount = other.maxPointCount;
    formatPoint = other.formatPoint;
    // Rebuilds the curve from the copied envelope instead of copying `curve_`. The temporary copy
    // keeps the argument separate from `data_` if a graph is assigned to itself.
    SetData(VoEnvelopeData(other.data_));
    return *this;
}

void VoEnvelopeGraph::SetData(const VoEnvelopeData& data) {
    // The drag refers to points by their index, which may not exist in the new envelope.
    dragTarget_ = DragTarget::kNone;
    ++dataVersion_;
    data_ = data;
    // Must follow the assignment, because the curve is computed from the new `data_`. Neither a
    // repaint nor a change event follows, so the caller is responsible for both.
    curve_.Build(data_);
}

VoEnvelopeView VoEnvelopeGraph::CreateView(const VoGraphEditor& editor) const {
    // The last value is the screen scale as a fraction. For example, if 100 pixels are scaled to
    // 125, it is 1.25.
    return {data_, curve_, editor.GetAxis(VoAxis::kHorizontal, GetRangeX()),
            editor.GetAxis(VoAxis::kVertical, GetRangeY()), editor.ScaleWidth(100) / 100.0};
}

void VoEnvelopeGraph::NotifyChanged() {
    // The flag is cleared before the event is sent, so that a change made by a handler can set it
    // again. It is also cleared if there is no windows configuration and thus no event.
    hasPendingChange_ = false;
    if (VoWindowsConfiguration* const windows = VoGetWindowsConfiguration())
        changeEvent_.Fire(*windows, {nullptr, this});
}

bool VoEnvelopeGraph::SaveState(VoXMLItem& state) const {
    data_.Save(state);
    return true;
}

void VoEnvelopeGraph::LoadState(const VoXMLItem& state) {
    // Loads into a copy, so that the envelope changes only through `SetData`.
    VoEnvelopeData data = data_;
    data.Load(state);
    SetData(data);
}

void VoEnvelopeGraph::GetHelpText(VoXMLItem& help) const {
    VoAddUsageHints(
        help,
        {"<control>Left mouse button</control> can be used to select points. If there is a <i>point</i>, you "
         "can move it (or the entire selection) by dragging it. If there is a <i>curvature circle</i>, you "
         "can set tension by dragging it. If there is a <i>line</i>, you can drag both edge points of it. If "
         "there is a <i>smoothing controller</i>, you can drag its size. Hold <control>Shift</control> to "
         "drag points and lines more accurately. Hold <control>Ctrl</control> to draw new points, which "
         "replace any points above or below.",
         "<control>Left mouse button double click</control> can be used to create a new point. If there is a "
         "<i>point</i>, it will be removed instead. If there is a <i>curvature circle</i>, zero tension will "
         "be set. If there is a <i>smoothing controller</i>, zero size will be set.",
         "Click using <control>right mouse button</control> to show a context menu for the object under the "
         "cursor or the entire selection. Hold <control>Ctrl</control> to remove any points above or below.",
         "Use <control>mouse wheel</control> over a point to modify its smoothing controller. If the "
         "point is selected, the entire selection is modified.",
         "Press <control>Ctrl + A</control> to select all points. Press <control>Delete</control> to "
         "delete all selected points."});
}

// Painting

namespace {

/// Fills a horizontal bar that extends `halfHeight` pixels above and below `row`.
void FillBar(VoDrawer& drawer, int left, int right, int row, int halfHeight, VoColor color) {
    drawer.FillRectangle({left, row - halfHeight, right, row + halfHeight}, color, VoBlendMode::kAlphablend);
}

} // namespace

void VoEnvelopeGraph::Draw(const VoGraphEditor& editor, VoDrawer& drawer) const {
    const VoRect oldClipRect = drawer.GetClipRect();
    // Only columns that are inside the graph and also need repainting are computed.
    const VoRect area = editor.GetGraphArea().Intersect(oldClipRect);
    // The code below reads the first and the last corner, so it needs at least one point.
    if (data_.points.empty())
        return;
    const VoEnvelopeView view = CreateView(editor);
    const VoColor graphColor = GetColor(drawer);
    const VoColor lineColor = graphColor.WithScaledAlpha(200);
    if (!area.IsEmpty()) {
        // Computes one more column on each side. Otherwise, the line would have gaps when only a part of the
        // graph is repainted.
        const VoGraphAxis y = editor.GetAxis(VoAxis::kVertical, GetRangeY());
        // If the area covers the columns 10 to 19, its width is 10. The samples then run from
        // column 9 to column 20, which makes 12 samples with 11 steps between them.
        const double start = view.ToValue({area.left - 1, 0}).x;
        const double step = (view.ToValue({area.right + 1, 0}).x - start) / (area.GetWidth() + 1);
        VoVector<double> rows(static_cast<std::size_t>(area.GetWidth()) + 2);
        // The lower limit keeps the step positive even if the range of x values has no width.
        curve_.Fill(rows.data(), static_cast<int>(rows.size()), start,
                    std::max(step, std::numeric_limits<double>::min()));
        if (fillOpacity > 0) {
            const VoScopedClipRect clip(drawer, area, true);
            // Drops the two additional columns and limits the fill to the value range. This needs
            // a copy, because the line below is drawn from the unlimited values.
            VoVector<double> clampedRows(rows.begin() + 1, rows.end() - 1);
            for (double& row : clampedRows)
                row = y.ToPixel(std::clamp(row, data_.yMin, data_.yMax));
            VoFillCurve(drawer, area.left, clampedRows, y.ToPixel(baseline),
                        graphColor.WithScaledAlpha(fillOpacity));
        }
        // The line must pass exactly through the corners of the curve. A corner has the x value of a point,
        // but the y value of the curve, because a smoothed curve doesn't pass through its points.
        VoVector<VoPointPrecise> corners;
        for (const VoEnvelopePoint& point : data_.points)
            corners.push_back(view.ToPixel(point.x, curve_.ValueAt(point.x)));
        // The line ends at the first and the last point. If these are at the pixels 40 and 200,
        // nothing of the line is drawn to the left of 40 or to the right of 200.
        VoRect frame = editor.GetFrameRect();
        frame.left = std::max(frame.left, VoGetNearestPixel(corners.front()).x);
        frame.right = std::min(frame.right, VoGetNearestPixel(corners.back()).x);
        const VoScopedClipRect clip(drawer, frame, true);
        for (double& row : rows)
            row = y.ToPixel(row);
        // The first element of `rows` belongs to the additional column on the left, so the line
        // starts one pixel before the area.
        VoDrawCurve(drawer, area.left - 1, rows, corners, lineColor);
    }
    if (!acceptsInput)
        return;
    {
        // The blocks end the lifetime of each clip object before the next one is created, so
        // points and curvature handles each have their own clip rectangle.
        const VoScopedClipRect clip(drawer, editor.GetInteractiveRect(), true);
        DrawPoints(view, drawer);
    }
    {
        const VoScopedClipRect clip(drawer, editor.GetFrameRect(), true);
        DrawCurvatureHandles(view, drawer);
    }
    if (dragTarget_ == DragTarget::kNone)
        return;
    if (dragTarget_ == DragTarget::kSelection)
        VoDrawSelectionRectangle(drawer, GetSelectionRect(view), VoStdColor::kGreen);
    // An empty text means that this drag has no label.
    if (const VoString text = DescribeDrag(editor); !text.IsEmpty())
        editor.DrawPointLabel(drawer, text, VoInvertColor(lineColor));
}

void VoEnvelopeGraph::DrawPoints(const VoEnvelopeView& view, VoDrawer& drawer) const {
    const VoColor graphColor = GetColor(drawer);
    const VoColor lineColor = graphColor.WithScaledAlpha(200);
    const VoColor selectedColor = drawer.GetStyleValue(VoStdColor::kRed);
    for (int i = 0; i < GetPointCount(); ++i) {
        const VoPoint position = VoGetNearestPixel(view.GetPointPixel(i));
        // A single point has no neighbor, so there is no corner to smooth and no bar to draw.
        if (GetPointCount() > 1) {
            const VoEnvelopeView::SmoothingBar bar = view.GetSmoothingBar(i);
            const int left = VoGetNearestPixel({bar.left, 0}).x, right = VoGetNearestPixel({bar.right, 0}).x;
            const int halfThickness = view.ScalePixels(1), halfEndHeight = view.ScalePixels(5);
            FillBar(drawer, left, right, position.y, halfThickness, lineColor);
            FillBar(drawer, left - halfThickness, left + halfThickness, position.y, halfEndHeight, lineColor);
            FillBar(drawer, right - halfThickness, right + halfThickness, position.y, halfEndHeight,
                    lineColor);
        }
        // While the user drags a selection rectangle, the points inside it already look selected,
        // even if their flag isn't set.
        const bool isSelected = (GetPoint(i).flags & kVoPointSelected) ||
                                (dragTarget_ == DragTarget::kSelection && SelectionContains(GetPoint(i)));
        drawer.FillEllipse(position, view.ScalePixels(isSelected ? 3 : 2),
                           isSelected ? selectedColor : lineColor, VoBlendMode::kAlphablend);
    }
}

void VoEnvelopeGraph::DrawCurvatureHandles(const VoEnvelopeView& view, VoDrawer& drawer) const {
    const int radius = view.ScalePixels(3);
    const VoColor graphColor = GetColor(drawer);
    const VoColor lineColor = graphColor.WithScaledAlpha(200);
    // The handle `i` belongs to the segment from point `i` to point `i + 1`. So 5 points have at
    // most 4 handles, and an envelope with fewer than 2 points has none.
    for (int i = 0; i + 1 < GetPointCount(); ++i) {
        if (!view.HasCurvatureHandle(i))
            continue;
        const VoPointPrecise position = view.GetCurvatureHandlePixel(i);
        const VoPoint pixel = {static_cast<int>(position.x), static_cast<int>(position.y)};
        drawer.FillEllipse(pixel, radius, VoInvertColor(lineColor), VoBlendMode::kAlphablend);
        drawer.DrawEllipse(pixel, radius, lineColor, VoBlendMode::kAlphablend);
    }
}

VoRect VoEnvelopeGraph::GetSelectionRect(const VoEnvelopeView& view) const {
    // The corners are stored as envelope values and converted for each painting, so the rectangle
    // follows the graph if the scale of the axes changes.
    const VoPointPrecise a = view.ToPixel(selectionStart_.x, selectionStart_.y),
                         b = view.ToPixel(selectionEnd_.x, selectionEnd_.y);
    return {static_cast<int>(a.x), static_cast<int>(a.y), static_cast<int>(b.x), static_cast<int>(b.y)};
}

void VoDrawEnvelopePreview(const VoEnvelopeData& data, VoDrawer& drawer, VoBlendMode mode) {
    const int width = drawer.GetWidth(), height = drawer.GetHeight();
    // The negated comparisons also reject NaN. Without these checks, the code below could divide
    // by zero or read from an empty `rows`.
    if (width < 1 || height < 1 || !(data.xMax > data.xMin) || !(data.yMax > data.yMin))
        return;
    VoVector<double> rows(static_cast<std::size_t>(width));
    VoEnvelopeComputer(data).Fill(rows.data(), width, data.xMin, (data.xMax - data.xMin) / width);
    const VoColor color = drawer.GetStyleValue(VoStdColor::kShape);
    const auto getPosition = [&](int column) {
        // Converts the value to a fraction of the range and turns it upside down, because y
        // coordinates grow downwards. With a height of 48, the fraction 0.25 gives 47 * 0.75 =
        // 35.25.
        const double fraction = (rows[column] - data.yMin) / (data.yMax - data.yMin);
        return VoPointPrecise{static_cast<double>(column), (height - 1) * (1 - fraction)};
    };
    drawer.MoveToPrecise(getPosition(0));
    for (int column = 1; column < width; ++column)
        drawer.LineToPrecise(getPosition(column), color, mode);
}

#include "gui/editors/envelope_graph.h"

#include "graphics/blend_mode.h"
#include "graphics/scoped_clip_rect.h"
#include "gui/description/members.h"
#include "gui/editors/curve_painting.h"
#include "gui/editors/graph_editor.h"

#include <algorithm>
#include <cmath>

VoEnvelopeGraph::VoEnvelopeGraph(const VoEnvelopeGraph& other) {
    *this = other;
}

VoEnvelopeGraph& VoEnvelopeGraph::operator=(const VoEnvelopeGraph& other) {
    VoGraph::operator=(other);
    notifiesAtOnce = other.notifiesAtOnce;
    baseline = other.baseline;
    fillOpacity = other.fillOpacity;
    leastPoints = other.leastPoints;
    mostPoints = other.mostPoints;
    getPointText = other.getPointText;
    SetData(VoEnvelopeData(other.data_));
    return *this;
}

void VoEnvelopeGraph::SetData(const VoEnvelopeData& data) {
    drag_ = Drag::kNone;
    ++version_;
    data_ = data;
    curve_.Build(data_);
}

VoEnvelopeView VoEnvelopeGraph::GetView(const VoGraphEditor& editor) const {
    return {data_, curve_, editor.GetAxis(VoAxis::kHorizontal, GetRangeX()),
            editor.GetAxis(VoAxis::kVertical, GetRangeY()), editor.ScaleWidth(100) / 100.0};
}

void VoEnvelopeGraph::Notify() {
    hasChanged_ = false;
    if (VoWindowsConfiguration* const windows = VoGetWindowsConfiguration())
        changed_.Fire(*windows, {nullptr, this});
}

bool VoEnvelopeGraph::SaveState(VoXMLItem& state) const {
    data_.Save(state);
    return true;
}

void VoEnvelopeGraph::LoadState(const VoXMLItem& state) {
    VoEnvelopeData data = data_;
    data.Load(state);
    SetData(data);
}

void VoEnvelopeGraph::GetHelpText(VoXMLItem& help) const {
    VoAddHints(help,
               {"<control>Left mouse button</control> can be used to select points. If there is a "
                "<i>point</i>, you can move it (or the entire selection) by dragging it. If there is a "
                "<i>curvature circle</i>, you can setup tension by dragging it. If there is a <i>line</i>, "
                "you can drag both edge points of it. If there is a <i>smoothing controller</i>, you can "
                "drag its size. Hold <control>Shift</control> to drag more accurately. Hold "
                "<control>Ctrl</control> to create new point and remove any points above or below.",
                "<control>Left mouse button double click</control> can be used to create new point. If there "
                "is a <i>point</i>, it will be removed instead. If there is a <i>curvature circle</i>, zero "
                "tension will be set. If there is a <i>smoothing controller</i>, zero size will be set.",
                "Click using <control>right mouse button</control> to show a context menu relevant to object "
                "under the cursor or the entire selection. Hold <control>Ctrl</control> to create remove any "
                "points above or below.",
                "Use <control>mouse wheel</control> over a point to modify its smoothing controller. If the "
                "point is selected, the entire selection is modified.",
                "Press <control>Ctrl + A</control> to select all points. Press <control>Delete</control> to "
                "delete all selected points."});
}

// Painting

namespace {

/// A few pixels wide on each side of a place.
void FillAround(VoDrawer& drawer, int left, int right, int row, int height, VoColor color) {
    drawer.FillRectangle({left, row - height, right, row + height}, color, VoBlendMode::kAlphablend);
}

} // namespace

void VoEnvelopeGraph::Draw(const VoGraphEditor& editor, VoDrawer& drawer) const {
    const VoRect kept = drawer.GetClipRect();
    const VoRect area = editor.GetGraphArea().Intersect(kept);
    if (data_.points.empty())
        return;
    const VoEnvelopeView view = GetView(editor);
    const VoColor full = GetColor(drawer);
    const VoColor line = full.Faded(200);
    if (!area.IsEmpty()) {
        // One column more on each side, so that a part that is painted alone joins the rest.
        const VoGraphAxis y = editor.GetAxis(VoAxis::kVertical, GetRangeY());
        const double start = view.ToValue({area.left - 1, 0}).x;
        const double step = (view.ToValue({area.right + 1, 0}).x - start) / (area.GetWidth() + 1);
        VoVector<double> rows(static_cast<std::size_t>(area.GetWidth()) + 2);
        curve_.Fill(rows.data(), static_cast<int>(rows.size()), start,
                    std::max(step, std::numeric_limits<double>::min()));
        if (fillOpacity > 0) {
            const VoScopedClipRect clip(drawer, area, true);
            VoVector<double> limited(rows.begin() + 1, rows.end() - 1);
            for (double& row : limited)
                row = y.ToPixel(std::clamp(row, data_.yMin, data_.yMax));
            VoFillCurve(drawer, area.left, limited, y.ToPixel(baseline), full.Faded(fillOpacity));
        }
        // Where it is rounded, the curve doesn't reach the point itself.
        VoVector<VoPointPrecise> corners;
        for (const VoEnvelopePoint& point : data_.points)
            corners.push_back(view.ToPixel(point.x, curve_.ValueAt(point.x)));
        VoRect frame = editor.GetFrameRect();
        frame.left = std::max(frame.left, VoGetNearestPixel(corners.front()).x);
        frame.right = std::min(frame.right, VoGetNearestPixel(corners.back()).x);
        const VoScopedClipRect clip(drawer, frame, true);
        for (double& row : rows)
            row = y.ToPixel(row);
        VoDrawCurve(drawer, area.left - 1, rows, corners, line);
    }
    if (!takesInput)
        return;
    {
        const VoScopedClipRect clip(drawer, editor.GetPointRect(), true);
        DrawPoints(view, drawer);
    }
    {
        const VoScopedClipRect clip(drawer, editor.GetFrameRect(), true);
        DrawHandles(view, drawer);
    }
    if (drag_ == Drag::kNone)
        return;
    if (drag_ == Drag::kSelection)
        VoDrawSelectionRectangle(drawer, GetSelectionRect(view), VoStdColor::kGreen);
    if (const VoString text = Describe(editor); !text.IsEmpty())
        editor.DrawPointLabel(drawer, text, VoGetContrast(line));
}

void VoEnvelopeGraph::DrawPoints(const VoEnvelopeView& view, VoDrawer& drawer) const {
    const VoColor full = GetColor(drawer);
    const VoColor line = full.Faded(200);
    const VoColor selected = drawer.GetStyleValue(VoStdColor::kRed);
    for (int i = 0; i < GetCount(); ++i) {
        const VoPoint place = VoGetNearestPixel(view.GetPoint(i));
        if (GetCount() > 1) {
            const VoEnvelopeView::Bar bar = view.GetSmoothingBar(i);
            const int left = VoGetNearestPixel({bar.left, 0}).x, right = VoGetNearestPixel({bar.right, 0}).x;
            const int half = view.Scale(1), end = view.Scale(5);
            FillAround(drawer, left, right, place.y, half, line);
            FillAround(drawer, left - half, left + half, place.y, end, line);
            FillAround(drawer, right - half, right + half, place.y, end, line);
        }
        const bool isSelected =
            (At(i).flags & kVoPointSelected) || (drag_ == Drag::kSelection && IsInSelection(At(i)));
        drawer.FillEllipse(place, view.Scale(isSelected ? 3 : 2), isSelected ? selected : line,
                           VoBlendMode::kAlphablend);
    }
}

void VoEnvelopeGraph::DrawHandles(const VoEnvelopeView& view, VoDrawer& drawer) const {
    const int radius = view.Scale(3);
    const VoColor full = GetColor(drawer);
    const VoColor line = full.Faded(200);
    for (int i = 0; i + 1 < GetCount(); ++i) {
        if (!view.HasHandle(i))
            continue;
        const VoPointPrecise place = view.GetHandle(i);
        const VoPoint pixel = {static_cast<int>(place.x), static_cast<int>(place.y)};
        drawer.FillEllipse(pixel, radius, VoGetContrast(line), VoBlendMode::kAlphablend);
        drawer.DrawEllipse(pixel, radius, line, VoBlendMode::kAlphablend);
    }
}

VoRect VoEnvelopeGraph::GetSelectionRect(const VoEnvelopeView& view) const {
    const VoPointPrecise a = view.ToPixel(anchor_.x, anchor_.y), b = view.ToPixel(corner_.x, corner_.y);
    return {static_cast<int>(a.x), static_cast<int>(a.y), static_cast<int>(b.x), static_cast<int>(b.y)};
}

void VoDrawEnvelopePreview(const VoEnvelopeData& data, VoDrawer& drawer, VoBlendMode mode) {
    const int width = drawer.GetWidth(), height = drawer.GetHeight();
    if (width < 1 || height < 1 || !(data.xMax > data.xMin) || !(data.yMax > data.yMin))
        return;
    VoVector<double> rows(static_cast<std::size_t>(width));
    VoEnvelopeComputer(data).Fill(rows.data(), width, data.xMin, (data.xMax - data.xMin) / width);
    const VoColor color = drawer.GetStyleValue(VoStdColor::kShape);
    const auto placeOf = [&](int column) {
        const double share = (rows[column] - data.yMin) / (data.yMax - data.yMin);
        return VoPointPrecise{static_cast<double>(column), (height - 1) * (1 - share)};
    };
    drawer.MoveToPrecise(placeOf(0));
    for (int column = 1; column < width; ++column)
        drawer.LineToPrecise(placeOf(column), color, mode);
}

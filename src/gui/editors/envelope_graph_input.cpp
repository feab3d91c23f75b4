#include "core/text/formatter.h"
#include "gui/control/window_manager.h"
#include "gui/editors/envelope_graph.h"
#include "gui/editors/graph_editor.h"

#include <algorithm>
#include <cmath>

struct VoEnvelopeGraph::DragBehavior {
    void (VoEnvelopeGraph::*move)(const MouseMove&);
    VoString (VoEnvelopeGraph::*describe)(const VoGraphEditor&) const;
    VoStdCursor cursor;
};

/// Rows in the order of `DragTarget`.
const VoEnvelopeGraph::DragBehavior VoEnvelopeGraph::kDragBehaviors[] = {
    {},
    {nullptr, &VoEnvelopeGraph::DescribeSelection, VoStdCursor::kArrow},
    {&VoEnvelopeGraph::DragPoints, &VoEnvelopeGraph::DescribePoint, VoStdCursor::kMove},
    {&VoEnvelopeGraph::DragPoints, &VoEnvelopeGraph::DescribePoint, VoStdCursor::kMove},
    {&VoEnvelopeGraph::DragCurvatureHandle, &VoEnvelopeGraph::DescribeCurvature, VoStdCursor::kLink},
    {&VoEnvelopeGraph::DragSegment, &VoEnvelopeGraph::DescribeSegment, VoStdCursor::kArrowUpDown},
    {&VoEnvelopeGraph::DragSmoothingBar, &VoEnvelopeGraph::DescribeSmoothing, VoStdCursor::kArrowLeftRight},
    {&VoEnvelopeGraph::DragSmoothingBar, &VoEnvelopeGraph::DescribeSmoothing, VoStdCursor::kArrowLeftRight},
};

namespace {

constexpr std::uint8_t kFixedFlags = kVoPointFixedX | kVoPointFixedY;
/// A drag with Shift moves points by this fraction of the range for each pixel.
constexpr double kFineStep = 0.0001;
/// The minimal distance between the x values of two points. If two points had the same x,
/// `VoEnvelopeData::Normalize` would move one of them.
constexpr double kMinDistance = 1e-10;
/// A click with Ctrl removes the points up to this distance, in pixels at scale 1.
constexpr int kPenRadius = 3;

bool IsFixed(const VoEnvelopePoint& point) {
    return (point.flags & kFixedFlags) == kFixedFlags;
}
bool IsRemovable(const VoEnvelopePoint& point) {
    return (point.flags & kFixedFlags) == 0;
}

/// Maps `value` from the range between `first` and `last` to a curvature from -1 to 1. If the range is empty,
/// the curvature stays the same.
void SetCurvature(double& curvature, double value, double first, double last) {
    if (const double newCurvature = 2 * (value - first) / (last - first) - 1; std::isfinite(newCurvature))
        curvature = std::clamp(newCurvature, -1.0, 1.0);
}

void SetSmoothing(VoEnvelopePoint& point, bool isLeft, double smoothing) {
    const bool isLocked = point.flags & kVoPointLockSides;
    if (isLeft || isLocked)
        point.smoothX1 = std::clamp(smoothing, 0.0, 1.0);
    if (!isLeft || isLocked)
        point.smoothX2 = std::clamp(smoothing, 0.0, 1.0);
}

VoString FormatPercent(double fraction) {
    return VoString::FromInt64(static_cast<std::int64_t>(std::floor(fraction * 100 + 0.5))) + "%";
}

} // namespace

// Editing

void VoEnvelopeGraph::ApplyEdit(VoGraphEditor& editor, const std::function<void()>& edit) {
    const VoEnvelopeData oldData = data_;
    edit();
    data_.Normalize();
    // If many points are close together, `Normalize` may move a point to the left of the previous one. This
    // loop moves it back.
    for (int i = 1; i < GetPointCount(); ++i)
        GetPoint(i).x = std::max(GetPoint(i).x, GetPoint(i - 1).x);
    curve_.Build(data_);
    editor.Repaint();
    hasPendingChange_ |= data_ != oldData;
    if (hasPendingChange_ && (notifiesWhileDragging || !isButtonHeld_))
        NotifyChanged();
}

void VoEnvelopeGraph::InsertPointAt(VoPointPrecise position) {
    if (GetPointCount() >= maxPointCount)
        return;
    // No point may be inserted before a first point, or after a last point, whose x value is fixed.
    const auto isFixedX = [](const VoEnvelopePoint& end) { return (end.flags & kVoPointFixedX) != 0; };
    double minX = data_.xMin, maxX = data_.xMax;
    if (GetPointCount() > 0 && isFixedX(data_.points.front()))
        minX = data_.points.front().x + kMinDistance;
    if (GetPointCount() > 1 && isFixedX(data_.points.back()))
        maxX = data_.points.back().x - kMinDistance;
    VoEnvelopePoint point{.x = std::max(minX, std::min(position.x, maxX)), .y = position.y};
    const auto nextPoint = std::ranges::upper_bound(data_.points, point.x, {}, &VoEnvelopePoint::x);
    if (!data_.points.empty()) {
        const VoEnvelopePoint& neighbor = nextPoint == data_.points.begin() ? *nextPoint : *(nextPoint - 1);
        constexpr std::uint8_t kSmoothingFlags = kVoPointLockSides | kVoPointProportional;
        point.flags = neighbor.flags & kSmoothingFlags;
        point.type = neighbor.type;
        point.smoothingType = neighbor.smoothingType;
    }
    activeIndex_ = static_cast<int>(nextPoint - data_.points.begin());
    data_.points.insert(nextPoint, point);
}

void VoEnvelopeGraph::RemovePointsIf(const std::function<bool(int index)>& condition) {
    dragTarget_ = DragTarget::kNone; // the dragged point may be removed
    for (int i = GetPointCount() - 1; i >= 0 && GetPointCount() > minPointCount; --i)
        if (IsRemovable(GetPoint(i)) && condition(i))
            data_.points.erase(data_.points.begin() + i);
}

void VoEnvelopeGraph::SetAllSelected(bool isSelected) {
    for (VoEnvelopePoint& point : data_.points)
        point.flags = static_cast<std::uint8_t>(isSelected ? point.flags | kVoPointSelected
                                                           : point.flags & ~kVoPointSelected);
}

int VoEnvelopeGraph::CountSelected() const {
    return static_cast<int>(std::ranges::count_if(
        data_.points, [](const VoEnvelopePoint& point) { return (point.flags & kVoPointSelected) != 0; }));
}

VoVector<VoPointPrecise> VoEnvelopeGraph::GetPointPositions() const {
    VoVector<VoPointPrecise> positions;
    for (const VoEnvelopePoint& point : data_.points)
        positions.push_back({point.x, point.y});
    return positions;
}

bool VoEnvelopeGraph::SelectionContains(const VoEnvelopePoint& point) const {
    const auto isBetween = [](double value, double a, double b) {
        return std::min(a, b) <= value && value <= std::max(a, b);
    };
    return isBetween(point.x, selectionStart_.x, selectionEnd_.x) &&
           isBetween(point.y, selectionStart_.y, selectionEnd_.y);
}

// Input

bool VoEnvelopeGraph::HandleMouse(VoGraphEditor& editor, const VoInputEvent& event) {
    const VoPoint point = event.point;
    const bool isInside = editor.GetOwnRect().Contains(point);
    isButtonHeld_ = event.IsHeld(kVoLeftButtonHeld | kVoRightButtonHeld);
    switch (event.kind) {
    case VoInputKind::kLeftPress:
        return isInside && OnLeftPress(editor, point, event);
    case VoInputKind::kLeftDoubleClick:
        // With Ctrl, this is no double click: the user quickly draws a second line from the same position.
        return isInside && (event.IsHeld(kVoControlHeld) ? OnLeftPress(editor, point, event)
                                                         : OnDoubleClick(editor, point));
    case VoInputKind::kMouseMove:
        return OnMouseMove(editor, point, event);
    case VoInputKind::kLeftRelease:
        return OnLeftRelease(editor, event.IsHeld(kVoShiftHeld));
    case VoInputKind::kRightPress:
    case VoInputKind::kRightDoubleClick: // the second of two quick presses arrives as a double click
        isErasing_ = event.IsHeld(kVoControlHeld);
        if (!isErasing_)
            return false;
        lastMousePosition_ = point;
        ErasePointsAt(editor, point.x, point.x);
        return true;
    case VoInputKind::kRightRelease:
        if (hasPendingChange_)
            NotifyChanged();
        if (std::exchange(isErasing_, false) || event.IsHeld(kVoControlHeld | kVoShiftHeld))
            return false;
        ShowContextMenu(editor, point);
        return true;
    case VoInputKind::kWheel:
        return OnWheel(editor, point, event.GetWheelNotches());
    case VoInputKind::kKeyDown:
        isSelectAllPressed_ = event.key == 'A' && event.IsHeld(kVoControlHeld);
        return false;
    case VoInputKind::kKeyUp:
        return OnKeyRelease(editor, event);
    default:
        return false;
    }
}

bool VoEnvelopeGraph::OnLeftPress(VoGraphEditor& editor, VoPoint point, const VoInputEvent& event) {
    dragTarget_ = DragTarget::kNone;
    lastMousePosition_ = point;
    if (notifiesWhileDragging)
        NotifyChanged();
    if (event.IsHeld(kVoControlHeld)) {
        point = lastMousePosition_ = editor.ClampToGraphArea(point);
        // If a line starts at an edge of the graph, its first section (see `DrawPointsAt`) contains only this
        // edge. Otherwise the next point would replace the point at the edge.
        const VoRect& area = editor.GetGraphArea();
        const int radius = CreateView(editor).ScalePixels(kPenRadius);
        drawingStart_ = point.x == area.left    ? area.left - radius
                        : point.x == area.right ? area.right + radius
                                                : point.x;
        DrawPointsAt(editor, point, point.x);
        return true;
    }
    StartDrag(editor, point, event.IsHeld(kVoShiftHeld));
    return true;
}

void VoEnvelopeGraph::DrawPointsAt(VoGraphEditor& editor, VoPoint point, int previousColumn) {
    const VoEnvelopeView view = CreateView(editor);
    // Divides the columns of pixels into sections, and keeps only the latest point in each section. So the
    // drawn points aren't too close together, even if a slow mouse reports every pixel. The section around
    // `drawingStart_` extends to both sides of it, because the quotient is rounded toward zero. So a click
    // with a trembling hand draws a single point, except at the edges of the graph.
    const auto getSection = [&](int column) {
        return (column - drawingStart_) / (view.ScalePixels(kPenRadius) + 1);
    };
    const int section = getSection(point.x), previousSection = getSection(previousColumn);
    const VoRange passedSections = {std::min(section, previousSection) + 1,
                                    std::max(section, previousSection) - 1};
    ApplyEdit(editor, [&] {
        RemovePointsIf([&](int i) {
            const int pointSection = getSection(VoGetNearestPixel(view.GetPointPixel(i)).x);
            return pointSection == section || passedSections.Contains(pointSection);
        });
        InsertPointAt(view.ToValue(point));
    });
}

void VoEnvelopeGraph::ErasePointsAt(VoGraphEditor& editor, int fromColumn, int toColumn) {
    isErasing_ = true;
    const VoEnvelopeView view = CreateView(editor);
    const int radius = view.ScalePixels(kPenRadius);
    const VoRange columns = {std::min(fromColumn, toColumn) - radius,
                             std::max(fromColumn, toColumn) + radius};
    ApplyEdit(editor, [&] {
        RemovePointsIf([&](int i) { return columns.Contains(VoGetNearestPixel(view.GetPointPixel(i)).x); });
    });
}

void VoEnvelopeGraph::StartDrag(VoGraphEditor& editor, VoPoint point, bool keepsSelection) {
    const VoEnvelopeView view = CreateView(editor);
    unclampedPositions_ = GetPointPositions();
    if (activeIndex_ = view.HitTestPoint(point); activeIndex_ >= 0 && !IsFixed(GetPoint(activeIndex_))) {
        dragTarget_ = (GetPoint(activeIndex_).flags & kVoPointSelected) && CountSelected() > 1
                          ? DragTarget::kPoints
                          : DragTarget::kPoint;
    } else if (activeIndex_ = view.HitTestCurvatureHandle(point); activeIndex_ >= 0) {
        dragTarget_ = DragTarget::kCurvatureHandle;
    } else if (activeIndex_ = view.HitTestSmoothingBar(point); activeIndex_ >= 0) {
        dragTarget_ = point.x < std::trunc(view.GetPointPixel(activeIndex_).x) ? DragTarget::kLeftSmoothing
                                                                               : DragTarget::kRightSmoothing;
    } else if (activeIndex_ = view.HitTestLine(point); activeIndex_ >= 0) {
        dragTarget_ = DragTarget::kSegment;
    } else {
        dragTarget_ = DragTarget::kSelection;
        selectionStart_ = selectionEnd_ = view.ToValue(editor.ClampToGraphArea(point));
        if (!keepsSelection)
            SetAllSelected(false);
    }
    editor.Repaint(); // shows the values of the dragged part
}

bool VoEnvelopeGraph::OnMouseMove(VoGraphEditor& editor, VoPoint point, const VoInputEvent& event) {
    const VoPoint previousPosition = std::exchange(lastMousePosition_, point);
    if (dragTarget_ != DragTarget::kNone && !event.IsHeld(kVoLeftButtonHeld))
        OnLeftRelease(editor, event.IsHeld(kVoShiftHeld)); // the graph was invisible during the release
    if (dragTarget_ == DragTarget::kNone) {
        // Keeps the mouse position within the graph, so that only visible points are drawn or erased.
        point = lastMousePosition_ = editor.ClampToGraphArea(point);
        if (event.IsHeld(kVoControlHeld) && event.IsHeld(kVoLeftButtonHeld))
            DrawPointsAt(editor, point, previousPosition.x);
        else if (event.IsHeld(kVoControlHeld) && event.IsHeld(kVoRightButtonHeld))
            ErasePointsAt(editor, previousPosition.x, point.x);
        return true;
    }
    const VoEnvelopeView view = CreateView(editor);
    if (dragTarget_ == DragTarget::kSelection) {
        selectionEnd_ = view.ToValue(editor.ClampToGraphArea(point));
        editor.Repaint();
        return true;
    }
    const MouseMove move = {view.ToValue(point), point - previousPosition, event.IsHeld(kVoShiftHeld),
                            event.IsHeld(kVoControlHeld)};
    const DragBehavior& behavior = VoGetTableRow(kDragBehaviors, dragTarget_);
    ApplyEdit(editor, [&] {
        for (int i = 0; i < GetPointCount(); ++i) {
            const VoPointPrecise& position = unclampedPositions_[i];
            GetPoint(i).x = position.x;
            GetPoint(i).y = position.y;
        }
        (this->*behavior.move)(move);
        unclampedPositions_ = GetPointPositions();
    });
    return true;
}

bool VoEnvelopeGraph::OnLeftRelease(VoGraphEditor& editor, bool keepsSelection) {
    if (std::exchange(dragTarget_, DragTarget::kNone) == DragTarget::kSelection) {
        if (!keepsSelection)
            SetAllSelected(false);
        for (VoEnvelopePoint& point : data_.points)
            if (SelectionContains(point))
                point.flags |= kVoPointSelected;
    }
    editor.Repaint();
    if (hasPendingChange_)
        NotifyChanged();
    return true;
}

bool VoEnvelopeGraph::OnDoubleClick(VoGraphEditor& editor, VoPoint point) {
    dragTarget_ = DragTarget::kNone;
    const VoEnvelopeView view = CreateView(editor);
    if (const int index = view.HitTestPoint(point);
        index >= 0 && IsRemovable(GetPoint(index)) && GetPointCount() > minPointCount) {
        ApplyEdit(editor, [&] { RemovePointsIf([&](int i) { return i == index; }); });
    } else if (const int segment = view.HitTestCurvatureHandle(point); segment >= 0) {
        ApplyEdit(editor, [&] { GetPoint(segment).cx = GetPoint(segment).c = 0; });
    } else if (const int bar = view.HitTestSmoothingBar(point); bar >= 0) {
        ApplyEdit(editor, [&] { GetPoint(bar).smoothX1 = GetPoint(bar).smoothX2 = 0; });
    } else if (GetPointCount() < maxPointCount) {
        const VoPointPrecise position = view.ToValue(point);
        SetAllSelected(false);
        lastMousePosition_ = point;
        dragTarget_ = DragTarget::kPoint;
        ApplyEdit(editor, [&] { InsertPointAt(position); });
        unclampedPositions_ = GetPointPositions();
    }
    return true;
}

bool VoEnvelopeGraph::OnWheel(VoGraphEditor& editor, VoPoint point, int notches) {
    constexpr double kStep = 0.05;
    const int index = CreateView(editor).HitTestSmoothingBar(point);
    if (index < 0)
        return false;
    const bool isSelection = GetPoint(index).flags & kVoPointSelected;
    ApplyEdit(editor, [&] {
        for (VoEnvelopePoint& target : data_.points) {
            if (isSelection ? (target.flags & kVoPointSelected) == 0 : &target != &GetPoint(index))
                continue;
            SetSmoothing(target, true, target.smoothX1 + notches * kStep);
            if (!(target.flags & kVoPointLockSides))
                SetSmoothing(target, false, target.smoothX2 + notches * kStep);
        }
    });
    return true;
}

bool VoEnvelopeGraph::OnKeyRelease(VoGraphEditor& editor, const VoInputEvent& event) {
    if (event.key == kVoKeyDelete && CountSelected() > 0) {
        ApplyEdit(editor, [&] {
            RemovePointsIf([&](int i) { return (GetPoint(i).flags & kVoPointSelected) != 0; });
        });
        return true;
    }
    // Also selects all points if the user releases Ctrl before A.
    if (event.key == 'A' && (std::exchange(isSelectAllPressed_, false) || event.IsHeld(kVoControlHeld))) {
        SetAllSelected(true);
        editor.Repaint();
        return true;
    }
    return false;
}

std::optional<VoStdCursor> VoEnvelopeGraph::GetCursor(const VoGraphEditor& editor, VoPoint point) const {
    if (dragTarget_ != DragTarget::kNone)
        return VoGetTableRow(kDragBehaviors, dragTarget_).cursor;
    const std::uint8_t modifierKeys = VoGetWindowManager().GetModifierKeys();
    if (modifierKeys & kVoAltHeld) // with Alt, the mouse zooms or scrolls the view
        return std::nullopt;
    const VoEnvelopeView view = CreateView(editor);
    if (const int index = view.HitTestPoint(point); index >= 0 && !IsFixed(GetPoint(index)))
        return VoStdCursor::kMove;
    if (view.HitTestCurvatureHandle(point) >= 0)
        return VoStdCursor::kLink;
    if (view.HitTestSmoothingBar(point) >= 0)
        return VoStdCursor::kArrowLeftRight;
    if (view.HitTestLine(point) >= 0)
        return VoStdCursor::kArrowUpDown;
    return modifierKeys & kVoControlHeld ? std::optional(VoStdCursor::kPen) : std::nullopt;
}

// Drags

void VoEnvelopeGraph::DragPoints(const MouseMove& move) {
    const VoEnvelopePoint& active = GetPoint(activeIndex_);
    const auto isTarget = [&, isSelection = dragTarget_ == DragTarget::kPoints](int i) {
        return isSelection ? (GetPoint(i).flags & kVoPointSelected) != 0 : i == activeIndex_;
    };
    const auto getDistance = [&](double value, double current, double pixels, double minimum,
                                 double maximum) {
        const double distance = move.isFine ? pixels * (maximum - minimum) * kFineStep : value - current;
        return std::clamp(distance, minimum - current, maximum - current);
    };
    if (!(active.flags & kVoPointFixedX)) {
        double distance = getDistance(move.position.x, active.x, move.pixelDelta.x, data_.xMin, data_.xMax);
        const auto canMove = [&](int i) { return isTarget(i) && !(GetPoint(i).flags & kVoPointFixedX); };
        // Limits the distance so that the moved points don't pass the points that stay in place.
        for (int i = 0; i + 1 < GetPointCount(); ++i)
            if (canMove(i) != canMove(i + 1)) {
                const double space = std::max(0.0, GetPoint(i + 1).x - GetPoint(i).x - kMinDistance);
                distance = canMove(i) ? std::min(distance, space) : std::max(distance, -space);
            }
        for (int i = 0; i < GetPointCount(); ++i)
            if (canMove(i))
                GetPoint(i).x += distance;
    }
    if (!(active.flags & kVoPointFixedY)) {
        const double distance =
            getDistance(move.position.y, active.y, -move.pixelDelta.y, data_.yMin, data_.yMax);
        for (int i = 0; i < GetPointCount(); ++i)
            if (isTarget(i) && !(GetPoint(i).flags & kVoPointFixedY))
                GetPoint(i).y += distance;
    }
}

void VoEnvelopeGraph::DragCurvatureHandle(const MouseMove& move) {
    constexpr double kStep = 0.005; // change of the curvature for each pixel
    VoEnvelopePoint& point = GetPoint(activeIndex_);
    const VoEnvelopePoint& next = GetPoint(activeIndex_ + 1);
    const VoCurvatureTraits& traits = VoGetCurvatureTraits(point.type);
    if (traits.isHandleOnCurve) {
        const double pixels = next.y > point.y ? move.pixelDelta.y : -move.pixelDelta.y;
        point.c = std::clamp(point.c + pixels * kStep, -1.0, 1.0);
        return;
    }
    SetCurvature(point.cx, move.position.x, point.x, next.x);
    SetCurvature(point.c, move.position.y, point.y, next.y);
}

void VoEnvelopeGraph::DragSegment(const MouseMove& move) {
    // Moves the curve to the height of the mouse. If the mouse is to the left or right of the segment, moves
    // the nearest end of the segment to this height. The curve outside the segment doesn't follow the mouse.
    // If its distance from the mouse were used, every mouse event would move the segment further.
    const double x = std::clamp(move.position.x, GetPoint(activeIndex_).x, GetPoint(activeIndex_ + 1).x);
    const double distance = move.isFine || move.isControlHeld
                                ? -move.pixelDelta.y * (data_.yMax - data_.yMin) * kFineStep
                                : move.position.y - curve_.ValueAt(x);
    // The segment can move until both of its ends have reached the limit of the y values.
    double minDistance = 0, maxDistance = 0;
    const auto forEachEnd = [&](auto action) {
        for (const int i : {activeIndex_, activeIndex_ + 1})
            if (!(GetPoint(i).flags & kVoPointFixedY))
                action(GetPoint(i).y);
    };
    forEachEnd([&](double y) {
        minDistance = std::min(minDistance, data_.yMin - y);
        maxDistance = std::max(maxDistance, data_.yMax - y);
    });
    forEachEnd([&](double& y) { y += std::clamp(distance, minDistance, maxDistance); });
}

void VoEnvelopeGraph::DragSmoothingBar(const MouseMove& move) {
    const bool isLeft = dragTarget_ == DragTarget::kLeftSmoothing;
    const VoEnvelopeData::Span span = data_.GetPointSpan(activeIndex_);
    VoEnvelopePoint& point = GetPoint(activeIndex_);
    const double smoothing = (move.position.x - point.x) / ((isLeft ? span.left : span.right) - point.x);
    if (std::isfinite(smoothing))
        SetSmoothing(point, isLeft, smoothing);
}

VoString VoEnvelopeGraph::DescribeDrag(const VoGraphEditor& editor) const {
    return (this->*VoGetTableRow(kDragBehaviors, dragTarget_).describe)(editor);
}

/// Formats the corners of the selection in the units of the axes, for example in seconds.
VoString VoEnvelopeGraph::DescribeSelection(const VoGraphEditor& editor) const {
    const auto describe = [&](const VoPointPrecise& corner) {
        const double x = editor.GetRange(VoAxis::kHorizontal).Interpolate(GetRangeX().GetFraction(corner.x));
        const double y = editor.GetRange(VoAxis::kVertical).Interpolate(GetRangeY().GetFraction(corner.y));
        return editor.FormatValue(VoAxis::kHorizontal, x) + ", " + editor.FormatValue(VoAxis::kVertical, y);
    };
    return describe(selectionStart_) + "\n" + describe(selectionEnd_);
}

VoString VoEnvelopeGraph::DescribePoint(const VoGraphEditor& editor) const {
    return GetPointLabel(editor, GetPoint(activeIndex_));
}

VoString VoEnvelopeGraph::GetPointLabel(const VoGraphEditor& editor, const VoEnvelopePoint& point) const {
    return formatPoint ? formatPoint(point) : editor.FormatPoint(point.x, point.y);
}

VoString VoEnvelopeGraph::DescribeCurvature(const VoGraphEditor&) const {
    const VoEnvelopePoint& point = GetPoint(activeIndex_);
    const VoCurvatureTraits& traits = VoGetCurvatureTraits(point.type);
    if (traits.isAdjustableX && traits.isAdjustableY)
        return VoFormat("Tension = {0} x {1}", FormatPercent(point.cx), FormatPercent(point.c));
    return VoFormat("Tension = {0}", FormatPercent(traits.isAdjustableX ? point.cx : point.c));
}

VoString VoEnvelopeGraph::DescribeSegment(const VoGraphEditor& editor) const {
    return VoFormat("A = {0}\nB = {1}", GetPointLabel(editor, GetPoint(activeIndex_)),
                    GetPointLabel(editor, GetPoint(activeIndex_ + 1)));
}

VoString VoEnvelopeGraph::DescribeSmoothing(const VoGraphEditor&) const {
    const VoEnvelopePoint& point = GetPoint(activeIndex_);
    return FormatPercent(dragTarget_ == DragTarget::kLeftSmoothing ? point.smoothX1 : point.smoothX2);
}

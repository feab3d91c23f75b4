#include "core/text/formatter.h"
#include "gui/control/window_manager.h"
#include "gui/editors/envelope_graph.h"
#include "gui/editors/graph_editor.h"

#include <algorithm>
#include <cmath>

struct VoEnvelopeGraph::DragKind {
    void (VoEnvelopeGraph::*move)(const Move&);
    VoString (VoEnvelopeGraph::*describe)(const VoGraphEditor&) const;
    VoStdCursor cursor;
};

/// In the order of `Drag`.
const VoEnvelopeGraph::DragKind VoEnvelopeGraph::kDragKinds[] = {
    {},
    {nullptr, &VoEnvelopeGraph::DescribeSelection, VoStdCursor::kArrow},
    {&VoEnvelopeGraph::DragPoints, &VoEnvelopeGraph::DescribePoint, VoStdCursor::kMove},
    {&VoEnvelopeGraph::DragPoints, &VoEnvelopeGraph::DescribePoint, VoStdCursor::kMove},
    {&VoEnvelopeGraph::DragHandle, &VoEnvelopeGraph::DescribeHandle, VoStdCursor::kLink},
    {&VoEnvelopeGraph::DragSegment, &VoEnvelopeGraph::DescribeSegment, VoStdCursor::kArrowUpDown},
    {&VoEnvelopeGraph::DragSmoothing, &VoEnvelopeGraph::DescribeSmoothing, VoStdCursor::kArrowLeftRight},
    {&VoEnvelopeGraph::DragSmoothing, &VoEnvelopeGraph::DescribeSmoothing, VoStdCursor::kArrowLeftRight},
};

namespace {

constexpr std::uint8_t kFixed = kVoPointFixedX | kVoPointFixedY;
/// Of the range, for each pixel of a fine drag.
constexpr double kFineStep = 0.0001;
/// As near as points may come to one another. Those that share an x would push each other away.
constexpr double kNearest = 1e-10;

bool IsFixed(const VoEnvelopePoint& point) {
    return (point.flags & kFixed) == kFixed;
}
bool IsRemovable(const VoEnvelopePoint& point) {
    return (point.flags & kFixed) == 0;
}

/// Where a value lies between two others, from -1 to 1. Without a distance between them nothing changes.
void SetCurvature(double& curvature, double value, double first, double last) {
    if (const double next = 2 * (value - first) / (last - first) - 1; std::isfinite(next))
        curvature = std::clamp(next, -1.0, 1.0);
}

void SetSmoothing(VoEnvelopePoint& point, bool isLeft, double smoothing) {
    const bool isLocked = point.flags & kVoPointLockSides;
    if (isLeft || isLocked)
        point.smoothX1 = std::clamp(smoothing, 0.0, 1.0);
    if (!isLeft || isLocked)
        point.smoothX2 = std::clamp(smoothing, 0.0, 1.0);
}

VoString FormatPercent(double share) {
    return VoString::FromInt64(static_cast<std::int64_t>(std::floor(share * 100 + 0.5))) + "%";
}

} // namespace

// Changes

void VoEnvelopeGraph::Edit(VoGraphEditor& editor, const std::function<void()>& change) {
    const VoEnvelopeData before = data_;
    change();
    data_.Normalize();
    // Where many crowd, two that were kept apart may have passed a third.
    for (int i = 1; i < GetCount(); ++i)
        At(i).x = std::max(At(i).x, At(i - 1).x);
    curve_.Build(data_);
    editor.Repaint();
    hasChanged_ |= data_ != before;
    if (hasChanged_ && (notifiesAtOnce || !isButtonHeld_))
        Notify();
}

void VoEnvelopeGraph::Insert(VoPointPrecise place) {
    if (GetCount() >= mostPoints)
        return;
    // Fixed ends stay the ends.
    const auto isFixedX = [](const VoEnvelopePoint& end) { return (end.flags & kVoPointFixedX) != 0; };
    double first = data_.xMin, last = data_.xMax;
    if (GetCount() > 0 && isFixedX(data_.points.front()))
        first = data_.points.front().x + kNearest;
    if (GetCount() > 1 && isFixedX(data_.points.back()))
        last = data_.points.back().x - kNearest;
    VoEnvelopePoint point{.x = std::max(first, std::min(place.x, last)), .y = place.y};
    const auto after = std::ranges::upper_bound(data_.points, point.x, {}, &VoEnvelopePoint::x);
    if (!data_.points.empty()) {
        const VoEnvelopePoint& neighbour = after == data_.points.begin() ? *after : *(after - 1);
        constexpr std::uint8_t kSmoothing = kVoPointLockSides | kVoPointProportional;
        point.flags = neighbour.flags & kSmoothing;
        point.type = neighbour.type;
        point.smoothingType = neighbour.smoothingType;
    }
    active_ = static_cast<int>(after - data_.points.begin());
    data_.points.insert(after, point);
}

void VoEnvelopeGraph::RemoveIf(const std::function<bool(int index)>& condition) {
    drag_ = Drag::kNone; // its point may be gone
    for (int i = GetCount() - 1; i >= 0 && GetCount() > leastPoints; --i)
        if (IsRemovable(At(i)) && condition(i))
            data_.points.erase(data_.points.begin() + i);
}

void VoEnvelopeGraph::RemoveColumns(const VoEnvelopeView& view, int from, int to) {
    const int reach = view.Scale(3);
    RemoveIf([&](int i) {
        const double column = std::trunc(view.GetPoint(i).x);
        const bool isPassed = std::min(from, to) < column && column < std::max(from, to);
        return std::abs(column - to) <= reach || (isPassed && std::abs(column - from) > reach);
    });
}

void VoEnvelopeGraph::SelectAll(bool isSelected) {
    for (VoEnvelopePoint& point : data_.points)
        point.flags = static_cast<std::uint8_t>(isSelected ? point.flags | kVoPointSelected
                                                           : point.flags & ~kVoPointSelected);
}

int VoEnvelopeGraph::CountSelected() const {
    return static_cast<int>(std::ranges::count_if(
        data_.points, [](const VoEnvelopePoint& point) { return (point.flags & kVoPointSelected) != 0; }));
}

VoVector<VoPointPrecise> VoEnvelopeGraph::GetPlaces() const {
    VoVector<VoPointPrecise> places;
    for (const VoEnvelopePoint& point : data_.points)
        places.push_back({point.x, point.y});
    return places;
}

bool VoEnvelopeGraph::IsInSelection(const VoEnvelopePoint& point) const {
    const auto isBetween = [](double value, double a, double b) {
        return std::min(a, b) <= value && value <= std::max(a, b);
    };
    return isBetween(point.x, anchor_.x, corner_.x) && isBetween(point.y, anchor_.y, corner_.y);
}

// Input

bool VoEnvelopeGraph::HandleMouse(VoGraphEditor& editor, const VoInputEvent& event) {
    const VoPoint point = event.point;
    const bool isInside = editor.GetOwnRect().Contains(point);
    isButtonHeld_ = event.IsHeld(kVoLeftButtonHeld | kVoRightButtonHeld);
    switch (event.kind) {
    case VoInputKind::kPress:
        return isInside && Press(editor, point, event);
    case VoInputKind::kDoubleClick:
        return isInside && DoubleClick(editor, point);
    case VoInputKind::kMove:
        return MoveMouse(editor, point, event);
    case VoInputKind::kRelease:
        return Release(editor, event.IsHeld(kVoShiftHeld));
    case VoInputKind::kRightPress:
    case VoInputKind::kRightDoubleClick: // the second of two quick strokes
        isWiping_ = event.IsHeld(kVoControlHeld);
        if (!isWiping_)
            return false;
        last_ = point;
        Wipe(editor, point.x, point.x);
        return true;
    case VoInputKind::kRightRelease:
        if (hasChanged_)
            Notify();
        if (std::exchange(isWiping_, false) || event.IsHeld(kVoControlHeld | kVoShiftHeld))
            return false;
        ShowMenu(editor, point);
        return true;
    case VoInputKind::kWheel:
        return TurnWheel(editor, point, event.GetNotches());
    case VoInputKind::kKeyDown:
        selectsAll_ = event.key == 'A' && event.IsHeld(kVoControlHeld);
        return false;
    case VoInputKind::kKeyUp:
        return PressKey(editor, event);
    default:
        return false;
    }
}

bool VoEnvelopeGraph::Press(VoGraphEditor& editor, VoPoint point, const VoInputEvent& event) {
    drag_ = Drag::kNone;
    last_ = point;
    if (notifiesAtOnce)
        Notify();
    if (event.IsHeld(kVoControlHeld)) {
        Paint(editor, point, point.x);
        return true;
    }
    StartDrag(editor, point, event.IsHeld(kVoShiftHeld));
    return true;
}

void VoEnvelopeGraph::Paint(VoGraphEditor& editor, VoPoint point, int formerColumn) {
    const VoEnvelopeView view = GetView(editor);
    const VoPointPrecise place = view.ToValue(point);
    Edit(editor, [&] {
        RemoveColumns(view, formerColumn, point.x);
        Insert(place);
    });
}

void VoEnvelopeGraph::Wipe(VoGraphEditor& editor, int from, int to) {
    isWiping_ = true;
    Edit(editor, [&] { RemoveColumns(GetView(editor), from, to); });
}

void VoEnvelopeGraph::StartDrag(VoGraphEditor& editor, VoPoint point, bool keepsSelection) {
    const VoEnvelopeView view = GetView(editor);
    wanted_ = GetPlaces();
    if (active_ = view.FindPoint(point); active_ >= 0 && !IsFixed(At(active_))) {
        drag_ = (At(active_).flags & kVoPointSelected) && CountSelected() > 1 ? Drag::kPoints : Drag::kPoint;
    } else if (active_ = view.FindHandle(point); active_ >= 0) {
        drag_ = Drag::kHandle;
    } else if (active_ = view.FindSmoothingBar(point); active_ >= 0) {
        drag_ = point.x < std::trunc(view.GetPoint(active_).x) ? Drag::kLeftSmoothing : Drag::kRightSmoothing;
    } else if (active_ = view.FindSegment(point); active_ >= 0) {
        drag_ = Drag::kSegment;
    } else {
        drag_ = Drag::kSelection;
        anchor_ = corner_ = view.ToValue(editor.LimitToArea(point));
        if (!keepsSelection)
            SelectAll(false);
        editor.Repaint();
    }
}

bool VoEnvelopeGraph::MoveMouse(VoGraphEditor& editor, VoPoint point, const VoInputEvent& event) {
    const VoPoint former = std::exchange(last_, point);
    if (drag_ == Drag::kNone) {
        if (event.IsHeld(kVoControlHeld) && event.IsHeld(kVoLeftButtonHeld))
            Paint(editor, point, former.x);
        else if (event.IsHeld(kVoControlHeld) && event.IsHeld(kVoRightButtonHeld))
            Wipe(editor, former.x, point.x);
        return true;
    }
    const VoEnvelopeView view = GetView(editor);
    if (drag_ == Drag::kSelection) {
        corner_ = view.ToValue(editor.LimitToArea(point));
        editor.Repaint();
        return true;
    }
    const Move move = {view.ToValue(point), point - former, event.IsHeld(kVoShiftHeld),
                       event.IsHeld(kVoControlHeld)};
    const DragKind& kind = VoRowOf(kDragKinds, drag_);
    Edit(editor, [&] {
        for (int i = 0; i < GetCount(); ++i) {
            const VoPointPrecise& place = wanted_[i];
            At(i).x = place.x;
            At(i).y = place.y;
        }
        (this->*kind.move)(move);
        wanted_ = GetPlaces();
    });
    return true;
}

bool VoEnvelopeGraph::Release(VoGraphEditor& editor, bool keepsSelection) {
    if (std::exchange(drag_, Drag::kNone) == Drag::kSelection) {
        if (!keepsSelection)
            SelectAll(false);
        for (VoEnvelopePoint& point : data_.points)
            if (IsInSelection(point))
                point.flags |= kVoPointSelected;
    }
    editor.Repaint();
    if (hasChanged_)
        Notify();
    return true;
}

bool VoEnvelopeGraph::DoubleClick(VoGraphEditor& editor, VoPoint point) {
    drag_ = Drag::kNone;
    const VoEnvelopeView view = GetView(editor);
    if (const int index = view.FindPoint(point);
        index >= 0 && IsRemovable(At(index)) && GetCount() > leastPoints) {
        Edit(editor, [&] { RemoveIf([&](int i) { return i == index; }); });
    } else if (const int segment = view.FindHandle(point); segment >= 0) {
        Edit(editor, [&] { At(segment).cx = At(segment).c = 0; });
    } else if (const int bar = view.FindSmoothingBar(point); bar >= 0) {
        Edit(editor, [&] { At(bar).smoothX1 = At(bar).smoothX2 = 0; });
    } else if (GetCount() < mostPoints) {
        const VoPointPrecise place = view.ToValue(point);
        SelectAll(false);
        last_ = point;
        drag_ = Drag::kPoint;
        Edit(editor, [&] { Insert(place); });
        wanted_ = GetPlaces();
    }
    return true;
}

bool VoEnvelopeGraph::TurnWheel(VoGraphEditor& editor, VoPoint point, int notches) {
    constexpr double kStep = 0.05;
    const int index = GetView(editor).FindSmoothingBar(point);
    if (index < 0)
        return false;
    const bool isSelection = At(index).flags & kVoPointSelected;
    Edit(editor, [&] {
        for (VoEnvelopePoint& target : data_.points) {
            if (isSelection ? (target.flags & kVoPointSelected) == 0 : &target != &At(index))
                continue;
            SetSmoothing(target, true, target.smoothX1 + notches * kStep);
            if (!(target.flags & kVoPointLockSides))
                SetSmoothing(target, false, target.smoothX2 + notches * kStep);
        }
    });
    return true;
}

bool VoEnvelopeGraph::PressKey(VoGraphEditor& editor, const VoInputEvent& event) {
    if (event.key == kVoKeyDelete && CountSelected() > 0) {
        Edit(editor, [&] { RemoveIf([&](int i) { return (At(i).flags & kVoPointSelected) != 0; }); });
        return true;
    }
    // Whichever of the two keys is let go first.
    if (event.key == 'A' && (std::exchange(selectsAll_, false) || event.IsHeld(kVoControlHeld))) {
        SelectAll(true);
        editor.Repaint();
        return true;
    }
    return false;
}

std::optional<VoStdCursor> VoEnvelopeGraph::GetCursor(const VoGraphEditor& editor, VoPoint point) const {
    if (drag_ != Drag::kNone)
        return VoRowOf(kDragKinds, drag_).cursor;
    const std::uint8_t keys = VoGetWindowManager().GetModifierKeys();
    if (keys & kVoAltHeld) // the editor enlarges its view
        return std::nullopt;
    const VoEnvelopeView view = GetView(editor);
    if (const int index = view.FindPoint(point); index >= 0 && !IsFixed(At(index)))
        return VoStdCursor::kMove;
    if (view.FindHandle(point) >= 0)
        return VoStdCursor::kLink;
    if (view.FindSmoothingBar(point) >= 0)
        return VoStdCursor::kArrowLeftRight;
    if (view.FindSegment(point) >= 0)
        return VoStdCursor::kArrowUpDown;
    return keys & kVoControlHeld ? std::optional(VoStdCursor::kPen) : std::nullopt;
}

// Drags

void VoEnvelopeGraph::DragPoints(const Move& move) {
    const VoEnvelopePoint& active = At(active_);
    const auto isTarget = [&, isSelection = drag_ == Drag::kPoints](int i) {
        return isSelection ? (At(i).flags & kVoPointSelected) != 0 : i == active_;
    };
    const auto getDistance = [&](double value, double present, double fine, double first, double last) {
        const double distance = move.isFine ? fine * (last - first) * kFineStep : value - present;
        return std::clamp(distance, first - present, last - present);
    };
    if (!(active.flags & kVoPointFixedX)) {
        double distance = getDistance(move.value.x, active.x, move.pixels.x, data_.xMin, data_.xMax);
        const auto moves = [&](int i) { return isTarget(i) && !(At(i).flags & kVoPointFixedX); };
        // Points stop at those that stay.
        for (int i = 0; i + 1 < GetCount(); ++i)
            if (moves(i) != moves(i + 1)) {
                const double room = std::max(0.0, At(i + 1).x - At(i).x - kNearest);
                distance = moves(i) ? std::min(distance, room) : std::max(distance, -room);
            }
        for (int i = 0; i < GetCount(); ++i)
            if (moves(i))
                At(i).x += distance;
    }
    if (!(active.flags & kVoPointFixedY)) {
        const double distance = getDistance(move.value.y, active.y, -move.pixels.y, data_.yMin, data_.yMax);
        for (int i = 0; i < GetCount(); ++i)
            if (isTarget(i) && !(At(i).flags & kVoPointFixedY))
                At(i).y += distance;
    }
}

void VoEnvelopeGraph::DragHandle(const Move& move) {
    constexpr double kStep = 0.005; // for a pixel
    VoEnvelopePoint& point = At(active_);
    const VoEnvelopePoint& next = At(active_ + 1);
    const VoCurvatureKind& kind = VoGetCurvatureKind(point.type);
    if (kind.isOnCurve) {
        const double up = next.y > point.y ? move.pixels.y : -move.pixels.y;
        point.c = std::clamp(point.c + up * kStep, -1.0, 1.0);
        return;
    }
    SetCurvature(point.cx, move.value.x, point.x, next.x);
    SetCurvature(point.c, move.value.y, point.y, next.y);
}

void VoEnvelopeGraph::DragSegment(const Move& move) {
    // Beside the segment the curve doesn't follow the mouse.
    const double x = std::clamp(move.value.x, At(active_).x, At(active_ + 1).x);
    const double distance = move.isFine || move.isWithControl
                                ? -move.pixels.y * (data_.yMax - data_.yMin) * kFineStep
                                : move.value.y - curve_.ValueAt(x);
    // Until the last end reaches the edge.
    double lowest = 0, highest = 0;
    const auto forEachEnd = [&](auto act) {
        for (const int i : {active_, active_ + 1})
            if (!(At(i).flags & kVoPointFixedY))
                act(At(i).y);
    };
    forEachEnd([&](double y) {
        lowest = std::min(lowest, data_.yMin - y);
        highest = std::max(highest, data_.yMax - y);
    });
    forEachEnd([&](double& y) { y += std::clamp(distance, lowest, highest); });
}

void VoEnvelopeGraph::DragSmoothing(const Move& move) {
    const bool isLeft = drag_ == Drag::kLeftSmoothing;
    const VoEnvelopeData::Span span = data_.GetPointSpan(active_);
    VoEnvelopePoint& point = At(active_);
    const double smoothing = (move.value.x - point.x) / ((isLeft ? span.left : span.right) - point.x);
    if (std::isfinite(smoothing))
        SetSmoothing(point, isLeft, smoothing);
}

VoString VoEnvelopeGraph::Describe(const VoGraphEditor& editor) const {
    return (this->*VoRowOf(kDragKinds, drag_).describe)(editor);
}

/// As the axes count, which may be the seconds of a sound.
VoString VoEnvelopeGraph::DescribeSelection(const VoGraphEditor& editor) const {
    const auto describe = [&](const VoPointPrecise& corner) {
        const double x = editor.GetRange(VoAxis::kHorizontal).At(GetRangeX().ShareOf(corner.x));
        const double y = editor.GetRange(VoAxis::kVertical).At(GetRangeY().ShareOf(corner.y));
        return editor.Format(VoAxis::kHorizontal, x) + ", " + editor.Format(VoAxis::kVertical, y);
    };
    return describe(anchor_) + "\n" + describe(corner_);
}

VoString VoEnvelopeGraph::DescribePoint(const VoGraphEditor& editor) const {
    return GetPointText(editor, At(active_));
}

VoString VoEnvelopeGraph::GetPointText(const VoGraphEditor& editor, const VoEnvelopePoint& point) const {
    return getPointText ? getPointText(point) : editor.FormatPoint(point.x, point.y);
}

VoString VoEnvelopeGraph::DescribeHandle(const VoGraphEditor&) const {
    const VoEnvelopePoint& point = At(active_);
    const VoCurvatureKind& kind = VoGetCurvatureKind(point.type);
    if (kind.movesX && kind.movesY)
        return VoFormat("Tension = {0} x {1}", FormatPercent(point.cx), FormatPercent(point.c));
    return VoFormat("Tension = {0}", FormatPercent(kind.movesX ? point.cx : point.c));
}

VoString VoEnvelopeGraph::DescribeSegment(const VoGraphEditor& editor) const {
    return VoFormat("A = {0}\nB = {1}", GetPointText(editor, At(active_)),
                    GetPointText(editor, At(active_ + 1)));
}

VoString VoEnvelopeGraph::DescribeSmoothing(const VoGraphEditor&) const {
    const VoEnvelopePoint& point = At(active_);
    return FormatPercent(drag_ == Drag::kLeftSmoothing ? point.smoothX1 : point.smoothX2);
}

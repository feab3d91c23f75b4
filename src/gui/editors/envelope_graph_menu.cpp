/*
 * Shows the context menu of the envelope graph and applies the chosen command to the points.
 * `ShowContextMenu` turns the mouse position into a list of point indices, fills a menu for them
 * and blocks until it closes. The command number carries the choice from the menu item to the code
 * that executes it, including the curvature or smoothing type. The change then runs inside
 * `ApplyEdit`, which normalizes the data, rebuilds the curve and reports the change. Only indices
 * are kept while the menu is open; pointers to the points are fetched again afterwards.
 */
#include "core/text/translation.h"
#include "graphics/icons.h"
#include "gui/controls/menu.h"
#include "gui/editors/envelope_graph.h"
#include "gui/editors/graph_editor.h"

#include <algorithm>
#include <cmath>

namespace {

// The values from 100 and from 200 are ranges: the number of a type is added to the start of its
// range, so curvature type 2 has the command 102. Smoothing types must stay below 210, where
// `kLockSides` begins, which leaves room for ten of them.
enum Command {
    kInsert,
    kDelete,
    kClearSmoothing,
    kClearCurvature,
    kDistribute,
    kFirstCurvatureType = 100,
    kFirstSmoothingType = 200,
    kLockSides = 210,
    kProportional = 211,
};

/// Descriptions in the order of `VoEnvelopeSmoothingType`.
constexpr const char* kSmoothingDescriptions[] = {"Slower, but usually gives less unnecessary curving.",
                                                  "Faster, but can give unnecessary curving."};

// Translates both texts here, so callers pass them untranslated.
void AddItem(VoMenu& menu, const char* text, const char* description, std::optional<VoStdIcon> icon,
             int command, bool isEnabled = true) {
    menu.AddItem(VoTranslate(VoString::FromLiteral(text)), VoTranslate(VoString::FromLiteral(description)),
                 icon, command)
        .isEnabled = isEnabled;
}

/// Returns the value that all points have in common, or nothing if their values differ.
template <class Get>
auto GetCommonValue(std::span<const VoEnvelopePoint* const> points, Get getValue) {
    // `points` must not be empty, because the first point supplies the value that the others are
    // compared with.
    std::optional value = getValue(*points.front());
    if (std::ranges::any_of(points, [&](const VoEnvelopePoint* point) { return getValue(*point) != *value; }))
        value.reset();
    return value;
}

std::optional<VoStdIcon> GetCheckMark(bool isChecked) {
    return isChecked ? std::optional(VoStdIcon::kCheckBoxOn) : std::nullopt;
}

void AddCurvatureTypeItems(VoMenu& menu, const char* heading,
                           std::span<const VoEnvelopePoint* const> points) {
    // If the types differ, this is empty and equals no type, so no item gets a check mark.
    const auto commonType = GetCommonValue(points, [](const VoEnvelopePoint& point) { return point.type; });
    menu.AddSeparator();
    menu.AddHeading(VoTranslate(VoString::FromLiteral(heading)));
    const VoNameTable names = VoGetNameTable(VoEnvelopeType{});
    for (int i = 0; i < std::ssize(names); ++i) {
        const auto type = static_cast<VoEnvelopeType>(i);
        AddItem(menu, names[i], VoGetCurvatureTraits(type).description, GetCheckMark(commonType == type),
                kFirstCurvatureType + i);
    }
}

void AddSmoothingItems(VoMenu& menu, const char* heading, std::span<const VoEnvelopePoint* const> points) {
    const auto commonType =
        GetCommonValue(points, [](const VoEnvelopePoint& point) { return point.smoothingType; });
    // True only if every point has the flag. For a mixed selection the common value is empty,
    // which doesn't equal `true`, so the item stays unchecked.
    const auto hasFlag = [&](std::uint8_t flag) {
        return GetCommonValue(
                   points, [&](const VoEnvelopePoint& point) { return (point.flags & flag) != 0; }) == true;
    };
    menu.AddSeparator();
    menu.AddHeading(VoTranslate(VoString::FromLiteral(heading)));
    const VoNameTable names = VoGetNameTable(VoEnvelopeSmoothingType{});
    for (int i = 0; i < std::ssize(names); ++i) {
        const auto type = static_cast<VoEnvelopeSmoothingType>(i);
        AddItem(menu, names[i], VoGetTableRow(kSmoothingDescriptions, type), GetCheckMark(commonType == type),
                kFirstSmoothingType + i);
    }
    AddItem(menu, "Lock sides", "If enabled smoothing factor will be equal on both sides.",
            GetCheckMark(hasFlag(kVoPointLockSides)), kLockSides);
    AddItem(menu, "Proportional", "If enabled the smoothing area size will be defined by the smaller side.",
            GetCheckMark(hasFlag(kVoPointProportional)), kProportional);
}

// The first point decides the new state for all points, so a mixed selection becomes uniform. If
// the first point has the flag and the second doesn't, both end up without it.
void ToggleFlag(std::span<VoEnvelopePoint* const> points, std::uint8_t flag) {
    const bool isOn = (points.front()->flags & flag) == 0;
    for (VoEnvelopePoint* point : points)
        point->flags = static_cast<std::uint8_t>(isOn ? point->flags | flag : point->flags & ~flag);
}

/// Moves the points so that they are equally spaced between the first and the last one.
void DistributeEvenly(std::span<VoEnvelopePoint* const> points) {
    // Needs at least one point, otherwise the subtraction wraps around. The two ends keep their x
    // values, so each step is measured from unchanged positions: with x values of 0, 0.2 and 1,
    // the middle point moves to lerp(0, 1, 1 / 2) = 0.5.
    const std::size_t last = points.size() - 1;
    for (std::size_t i = 1; i < last; ++i)
        points[i]->x =
            std::lerp(points[0]->x, points[last]->x, static_cast<double>(i) / static_cast<double>(last));
}

/// Executes a menu command that changes existing points.
void ApplyCommand(int command, std::span<VoEnvelopePoint* const> points) {
    const auto forEach = [&](auto change) {
        for (VoEnvelopePoint* point : points)
            change(*point);
    };
    // The order of the tests matters. `kLockSides` and `kProportional` are also above
    // `kFirstSmoothingType`, and the smoothing commands are also above `kFirstCurvatureType`. If
    // the ranges were tested first, 210 would be taken for smoothing type 10.
    if (command == kClearSmoothing)
        forEach([](VoEnvelopePoint& point) { point.smoothX1 = point.smoothX2 = 0; });
    else if (command == kClearCurvature)
        forEach([](VoEnvelopePoint& point) { point.cx = point.c = 0; });
    else if (command == kLockSides)
        ToggleFlag(points, kVoPointLockSides);
    else if (command == kProportional)
        ToggleFlag(points, kVoPointProportional);
    else if (command >= kFirstSmoothingType)
        forEach([&](VoEnvelopePoint& point) {
            point.smoothingType = static_cast<VoEnvelopeSmoothingType>(command - kFirstSmoothingType);
        });
    else if (command >= kFirstCurvatureType)
        forEach([&](VoEnvelopePoint& point) {
            point.type = static_cast<VoEnvelopeType>(command - kFirstCurvatureType);
        });
    else if (command == kDistribute)
        DistributeEvenly(points);
}

} // namespace

void VoEnvelopeGraph::ShowContextMenu(VoGraphEditor& editor, VoPoint point) {
    dragTarget_ = DragTarget::kNone; // ends the drag, because the menu receives the next mouse events
    const VoEnvelopeView view = CreateView(editor);
    VoMenu menu;
    VoVector<int> targets;
    int index = view.HitTestPoint(point);
    // Determined before the smoothing bars are tested, so a click on the bar of a selected point
    // affects only this point.
    const bool isSelection = index >= 0 && (GetPoint(index).flags & kVoPointSelected) && CountSelected() > 1;
    // Tries the parts in the same order as `StartDrag`: point, curvature handle, smoothing bar,
    // line. Each test runs only if the earlier ones found nothing, so at most one of `index` and
    // `segment` isn't negative.
    int segment = index >= 0 ? -1 : view.HitTestCurvatureHandle(point);
    if (index < 0 && segment < 0)
        index = view.HitTestSmoothingBar(point);
    if (index < 0 && segment < 0)
        segment = view.HitTestLine(point);

    if (!isSelection && (index >= 0 || segment >= 0)) {
        // The maximum picks the one that was hit: with `index` -1 and `segment` 2, the target is
        // point 2, where the segment starts.
        targets.push_back(std::max(index, segment));
        FillPointOrSegmentMenu(menu, targets[0], index >= 0);
    } else {
        // Without any selected point, the commands apply to the whole envelope. The indices are
        // collected in ascending order, which `DistributeEvenly` relies on to find the two ends.
        for (int i = 0; i < GetPointCount(); ++i)
            if (CountSelected() == 0 || (GetPoint(i).flags & kVoPointSelected))
                targets.push_back(i);
        FillBackgroundMenu(menu, GetPoints(targets), !isSelection);
    }

    // While the menu is open, the host may replace the envelope or destroy the graph or the editor.
    const VoLink<VoGraphEditor> openEditor(&editor);
    const VoLink<VoGraph> self(this);
    // If the version changes, `targets` may refer to different points or to none.
    const int version = dataVersion_;
    const VoPointPrecise position = view.ToValue(point);
    // `self` must be tested before `dataVersion_` is read, because that is a member of the graph,
    // which may no longer exist.
    if (menu.ShowModal(&editor) != 1 || !self || !openEditor || version != dataVersion_)
        return;
    isButtonHeld_ = false; // the menu has received the release of the mouse button
    // `ApplyEdit` holds back the notification while a button counts as held, unless
    // `notifiesWhileDragging` is set, so the flag must be cleared first. Deleting by index works
    // because `RemovePointsIf` goes from the last point to the first, so the indices still to be
    // tested don't shift.
    ApplyEdit(editor, [&] {
        if (menu.GetChosenCommand() == kInsert)
            InsertPointAt(position);
        else if (menu.GetChosenCommand() == kDelete)
            RemovePointsIf([&](int i) { return std::ranges::find(targets, i) != targets.end(); });
        else
            ApplyCommand(menu.GetChosenCommand(), GetPoints(targets));
        // For example, if the points at 0, 1 and 10 are selected and another one is at 2, the
        // point at 1 moves to 5, past its neighbor.
        data_.SortPoints(); // "Distribute points" may have changed the order
    });
}

// The pointers lead into `data_.points`, so they are valid only until a point is inserted or
// removed.
VoVector<VoEnvelopePoint*> VoEnvelopeGraph::GetPoints(const VoVector<int>& indices) {
    VoVector<VoEnvelopePoint*> points;
    for (const int index : indices)
        points.push_back(&GetPoint(index));
    return points;
}

void VoEnvelopeGraph::FillPointOrSegmentMenu(VoMenu& menu, int index, bool isPoint) const {
    constexpr double kMinSmoothing = 0.00001;
    const VoEnvelopePoint& point = GetPoint(index);
    const VoEnvelopePoint* const points[] = {&point};
    if (isPoint) {
        // Uses the same conditions as `RemovePointsIf`, so the item is enabled only if the point
        // can be removed.
        AddItem(menu, "Delete", "Deletes the point.", VoStdIcon::kDelete, kDelete,
                (point.flags & (kVoPointFixedX | kVoPointFixedY)) == 0 && GetPointCount() > minPointCount);
        AddItem(menu, "Clear smoothing", "Resets smoothing size to 0%.", VoStdIcon::kPause, kClearSmoothing,
                std::abs(point.smoothX1) >= kMinSmoothing && std::abs(point.smoothX2) >= kMinSmoothing);
    }
    AddItem(menu, "Clear curvature", "Makes the curvature default value, thus straight line.",
            VoStdIcon::kProcess, kClearCurvature, VoGetCurvatureTraits(point.type).HasCurvature(point));
    // A point stores the curvature of the segment to its right, so the last point offers no
    // curvature types.
    if (index + 1 < GetPointCount())
        AddCurvatureTypeItems(menu, "Curvature type", points);
    AddSmoothingItems(menu, "Smoothing type", points);
}

void VoEnvelopeGraph::FillBackgroundMenu(VoMenu& menu, std::span<const VoEnvelopePoint* const> targets,
                                         bool canInsert) const {
    if (canInsert)
        AddItem(menu, "Insert point",
                "Inserts a point at the position with the same type as the previous point.",
                VoStdIcon::kPencil, kInsert, GetPointCount() < maxPointCount);
    AddItem(menu, "Clear smoothing", "Resets smoothing size to 0%.", VoStdIcon::kProcess, kClearSmoothing,
            !targets.empty());
    AddItem(menu, "Clear curvature", "Makes the curvature default value, thus straight line.",
            VoStdIcon::kProcess, kClearCurvature, !targets.empty());
    // With fewer than three targets, there is no point between the ends to move.
    AddItem(menu, "Distribute points", "Makes all points equally spaced.", VoStdIcon::kProcess, kDistribute,
            targets.size() > 2);
    AddItem(menu, "Clear points", "Deletes all points.", VoStdIcon::kDelete, kDelete,
            GetPointCount() > minPointCount);
    // This happens only if the envelope has no points. `GetCommonValue` would then read a first
    // point that doesn't exist.
    if (targets.empty())
        return;
    AddCurvatureTypeItems(menu, "Curvature type of all items", targets);
    AddSmoothingItems(menu, "Smoothing type of all items", targets);
}

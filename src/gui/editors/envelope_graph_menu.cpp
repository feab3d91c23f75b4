#include "core/text/translation.h"
#include "graphics/icons.h"
#include "gui/controls/menu.h"
#include "gui/editors/envelope_graph.h"
#include "gui/editors/graph_editor.h"

#include <algorithm>
#include <cmath>

namespace {

enum Command {
    kInsert,
    kDelete,
    kClearSmoothing,
    kClearCurvature,
    kDistribute,
    kCurvatureType = 100,
    kSmoothingType = 200,
    kLockSides = 210,
    kProportional = 211,
};

/// In the order of `VoEnvelopeSmoothingType`.
constexpr const char* kSmoothingTypes[] = {"Slower, but usually gives less unnecessary curving.",
                                           "Faster, but can give unnecessary curving."};

void AddItem(VoMenu& menu, const char* text, const char* description, std::optional<VoStdIcon> icon,
             int command, bool isEnabled = true) {
    menu.AddItem(VoTranslate(VoString::FromLiteral(text)), VoTranslate(VoString::FromLiteral(description)),
                 icon, command)
        .isEnabled = isEnabled;
}

/// What all points have in common; nothing when they differ.
template <class Get>
auto GetCommon(std::span<const VoEnvelopePoint* const> points, Get get) {
    std::optional value = get(*points.front());
    if (std::ranges::any_of(points, [&](const VoEnvelopePoint* point) { return get(*point) != *value; }))
        value.reset();
    return value;
}

std::optional<VoStdIcon> Mark(bool isOn) {
    return isOn ? std::optional(VoStdIcon::kCheckBoxOn) : std::nullopt;
}

void AddCurvatureTypes(VoMenu& menu, const char* heading, std::span<const VoEnvelopePoint* const> points) {
    const auto present = GetCommon(points, [](const VoEnvelopePoint& point) { return point.type; });
    menu.AddSeparator();
    menu.AddHeading(VoTranslate(VoString::FromLiteral(heading)));
    const VoNameTable names = VoNamesOf(VoEnvelopeType{});
    for (int i = 0; i < std::ssize(names); ++i) {
        const auto type = static_cast<VoEnvelopeType>(i);
        AddItem(menu, names[i], VoGetCurvatureKind(type).description, Mark(present == type),
                kCurvatureType + i);
    }
}

void AddSmoothingTypes(VoMenu& menu, const char* heading, std::span<const VoEnvelopePoint* const> points) {
    const auto present = GetCommon(points, [](const VoEnvelopePoint& point) { return point.smoothingType; });
    const auto hasFlag = [&](std::uint8_t flag) {
        return GetCommon(points, [&](const VoEnvelopePoint& point) { return (point.flags & flag) != 0; }) ==
               true;
    };
    menu.AddSeparator();
    menu.AddHeading(VoTranslate(VoString::FromLiteral(heading)));
    const VoNameTable names = VoNamesOf(VoEnvelopeSmoothingType{});
    for (int i = 0; i < std::ssize(names); ++i) {
        const auto type = static_cast<VoEnvelopeSmoothingType>(i);
        AddItem(menu, names[i], VoRowOf(kSmoothingTypes, type), Mark(present == type), kSmoothingType + i);
    }
    AddItem(menu, "Lock sides", "If enabled smoothing factor will be equal on both sides.",
            Mark(hasFlag(kVoPointLockSides)), kLockSides);
    AddItem(menu, "Proportional", "If enabled the smoothing area size will be defined by the smaller side.",
            Mark(hasFlag(kVoPointProportional)), kProportional);
}

void ToggleFlag(std::span<VoEnvelopePoint* const> points, std::uint8_t flag) {
    const bool isOn = (points.front()->flags & flag) == 0;
    for (VoEnvelopePoint* point : points)
        point->flags = static_cast<std::uint8_t>(isOn ? point->flags | flag : point->flags & ~flag);
}

/// At equal distances between the first and the last.
void Distribute(std::span<VoEnvelopePoint* const> points) {
    const std::size_t last = points.size() - 1;
    for (std::size_t i = 1; i < last; ++i)
        points[i]->x =
            std::lerp(points[0]->x, points[last]->x, static_cast<double>(i) / static_cast<double>(last));
}

/// What a command does to the points that it is for.
void Apply(int command, std::span<VoEnvelopePoint* const> points) {
    const auto forEach = [&](auto change) {
        for (VoEnvelopePoint* point : points)
            change(*point);
    };
    if (command == kClearSmoothing)
        forEach([](VoEnvelopePoint& point) { point.smoothX1 = point.smoothX2 = 0; });
    else if (command == kClearCurvature)
        forEach([](VoEnvelopePoint& point) { point.cx = point.c = 0; });
    else if (command == kLockSides)
        ToggleFlag(points, kVoPointLockSides);
    else if (command == kProportional)
        ToggleFlag(points, kVoPointProportional);
    else if (command >= kSmoothingType)
        forEach([&](VoEnvelopePoint& point) {
            point.smoothingType = static_cast<VoEnvelopeSmoothingType>(command - kSmoothingType);
        });
    else if (command >= kCurvatureType)
        forEach([&](VoEnvelopePoint& point) {
            point.type = static_cast<VoEnvelopeType>(command - kCurvatureType);
        });
    else if (command == kDistribute)
        Distribute(points);
}

} // namespace

void VoEnvelopeGraph::ShowMenu(VoGraphEditor& editor, VoPoint point) {
    drag_ = Drag::kNone; // the menu gets what follows
    const VoEnvelopeView view = GetView(editor);
    VoMenu menu;
    VoVector<int> targets;
    int index = view.FindPoint(point);
    const bool isSelection = index >= 0 && (At(index).flags & kVoPointSelected) && CountSelected() > 1;
    int segment = index >= 0 ? -1 : view.FindHandle(point);
    if (index < 0 && segment < 0)
        index = view.FindSmoothingBar(point);
    if (index < 0 && segment < 0)
        segment = view.FindSegment(point);

    if (!isSelection && (index >= 0 || segment >= 0)) {
        targets.push_back(std::max(index, segment));
        FillPointMenu(menu, targets[0], index >= 0);
    } else {
        for (int i = 0; i < GetCount(); ++i)
            if (CountSelected() == 0 || (At(i).flags & kVoPointSelected))
                targets.push_back(i);
        FillBackgroundMenu(menu, GetPoints(targets), !isSelection);
    }

    // Meanwhile the host may show another envelope, or end all of this.
    const VoLink<VoGraphEditor> openEditor(&editor);
    const VoLink<VoGraph> self(this);
    const int version = version_;
    const VoPointPrecise place = view.ToValue(point);
    if (menu.ShowModal(&editor) != 1 || !self || !openEditor || version != version_)
        return;
    isButtonHeld_ = false; // its release went to the menu
    Edit(editor, [&] {
        if (menu.GetChosenCommand() == kInsert)
            Insert(place);
        else if (menu.GetChosenCommand() == kDelete)
            RemoveIf([&](int i) { return std::ranges::find(targets, i) != targets.end(); });
        else
            Apply(menu.GetChosenCommand(), GetPoints(targets));
        data_.SortPoints(); // some may have been distributed past others
    });
}

VoVector<VoEnvelopePoint*> VoEnvelopeGraph::GetPoints(const VoVector<int>& indices) {
    VoVector<VoEnvelopePoint*> points;
    for (const int index : indices)
        points.push_back(&At(index));
    return points;
}

void VoEnvelopeGraph::FillPointMenu(VoMenu& menu, int index, bool isForPoint) const {
    constexpr double kNoSmoothing = 0.00001;
    const VoEnvelopePoint& point = At(index);
    const VoEnvelopePoint* const points[] = {&point};
    if (isForPoint) {
        AddItem(menu, "Delete", "Deletes the point.", VoStdIcon::kDelete, kDelete,
                (point.flags & (kVoPointFixedX | kVoPointFixedY)) == 0 && GetCount() > leastPoints);
        AddItem(menu, "Clear smoothing", "Resets smoothing size to 0%.", VoStdIcon::kPause, kClearSmoothing,
                std::abs(point.smoothX1) >= kNoSmoothing && std::abs(point.smoothX2) >= kNoSmoothing);
    }
    AddItem(menu, "Clear curvature", "Makes the curvature default value, thus straight line.",
            VoStdIcon::kProcess, kClearCurvature, VoGetCurvatureKind(point.type).IsBent(point));
    if (index + 1 < GetCount())
        AddCurvatureTypes(menu, "Curvature type", points);
    AddSmoothingTypes(menu, "Smoothing type", points);
}

void VoEnvelopeGraph::FillBackgroundMenu(VoMenu& menu, std::span<const VoEnvelopePoint* const> targets,
                                         bool canInsert) const {
    if (canInsert)
        AddItem(menu, "Insert point",
                "Inserts a point at the position with the same type as the previous point.",
                VoStdIcon::kPencil, kInsert, GetCount() < mostPoints);
    AddItem(menu, "Clear smoothing", "Resets smoothing size to 0%.", VoStdIcon::kProcess, kClearSmoothing,
            !targets.empty());
    AddItem(menu, "Clear curvature", "Makes the curvature default value, thus straight line.",
            VoStdIcon::kProcess, kClearCurvature, !targets.empty());
    AddItem(menu, "Distribute points", "Makes all points equally spaced.", VoStdIcon::kProcess, kDistribute,
            targets.size() > 2);
    AddItem(menu, "Clear points", "Deletes all points.", VoStdIcon::kDelete, kDelete,
            GetCount() > leastPoints);
    if (targets.empty())
        return;
    AddCurvatureTypes(menu, "Curvature type of all items", targets);
    AddSmoothingTypes(menu, "Smoothing type of all items", targets);
}

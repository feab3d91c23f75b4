#include "gui/layout/corner.h"

#include "gui/control/control.h"

void VoLayoutCorner::SetCornerControl(Corner corner, VoControl& control) {
    if (VoControl* occupant = corners_[corner])
        RemoveControl(*occupant);
    AddControl(control);
    control.GetLayoutHints().alignment = VoAlignment::kCenter;
    corners_[corner] = &control;
}

void VoLayoutCorner::RemoveControl(VoControl& control) {
    VoLayout::RemoveControl(control);
    std::replace(corners_.begin(), corners_.end(), &control, static_cast<VoControl*>(nullptr));
}

VoLayoutCorner::BorderExtents VoLayoutCorner::ComputeBorderExtents(VoControl& owner) {
    BorderExtents borders;
    for (const VoSide side : {VoSide::kLeft, VoSide::kTop, VoSide::kRight, VoSide::kBottom}) {
        VoLayoutRequirement requirement;
        GetEdgeLayout(side).ComputeSize(owner, requirement, VoSizeKind::kMinimal);
        const bool isFirst = side == VoSide::kLeft || side == VoSide::kTop;
        const bool isColumn = side == VoSide::kLeft || side == VoSide::kRight;
        const VoAxis across = isColumn ? VoAxis::kHorizontal : VoAxis::kVertical;
        VoGetComponent(isFirst ? borders.topLeft : borders.bottomRight, across) =
            VoGetComponent(requirement.stripSize, across);
        int& edgeLength = VoGetComponent(borders.edgeLength, VoGetOtherAxis(across));
        edgeLength = std::max(edgeLength, VoGetComponent(requirement.innerSize, VoGetOtherAxis(across)));
    }
    for (std::size_t i = 0; i < corners_.size(); ++i)
        if (corners_[i]) {
            const VoPoint margin = corners_[i]->GetLayoutHints().margin;
            const VoPoint size = corners_[i]->GetMinimalSize() + margin + margin;
            int& width = i == kTopLeft || i == kBottomLeft ? borders.topLeft.x : borders.bottomRight.x;
            int& height = i == kTopLeft || i == kTopRight ? borders.topLeft.y : borders.bottomRight.y;
            width = std::max(width, size.x);
            height = std::max(height, size.y);
        }
    return borders;
}

VoRect VoLayoutCorner::Arrange(VoControl& owner, VoRect area) {
    // If all corners are empty, `GetSpacing()` would return 0, but the edges still need spacing.
    const int spacing = GetSpacing(owner);
    const auto [topLeft, bottomRight, edgeLength] = ComputeBorderExtents(owner);
    const VoRect inner = {area.left + topLeft.x, area.top + topLeft.y, area.right - bottomRight.x,
                          area.bottom - bottomRight.y};

    const std::array<VoRect, 4> cells = {VoRect{area.left, area.top, inner.left - 1, inner.top - 1},
                                         VoRect{inner.right + 1, area.top, area.right, inner.top - 1},
                                         VoRect{area.left, inner.bottom + 1, inner.left - 1, area.bottom},
                                         VoRect{inner.right + 1, inner.bottom + 1, area.right, area.bottom}};
    for (std::size_t i = 0; i < cells.size(); ++i)
        if (corners_[i])
            corners_[i]->PlaceInCell(cells[i]);

    // Stacks along the edges keep a distance to controls in the corners.
    const auto gap = [&](Corner corner) { return corners_[corner] ? spacing : 0; };
    GetEdgeLayout(VoSide::kLeft)
        .Arrange(owner,
                 {area.left, inner.top + gap(kTopLeft), inner.left - 1, inner.bottom - gap(kBottomLeft)});
    GetEdgeLayout(VoSide::kTop)
        .Arrange(owner, {inner.left + gap(kTopLeft), area.top, inner.right - gap(kTopRight), inner.top - 1});
    GetEdgeLayout(VoSide::kRight)
        .Arrange(owner,
                 {inner.right + 1, inner.top + gap(kTopRight), area.right, inner.bottom - gap(kBottomRight)});
    GetEdgeLayout(VoSide::kBottom)
        .Arrange(owner, {inner.left + gap(kBottomLeft), inner.bottom + 1, inner.right - gap(kBottomRight),
                         area.bottom});

    const auto withGap = [spacing](int thickness) { return thickness > 0 ? thickness + spacing : 0; };
    return {area.left + withGap(topLeft.x), area.top + withGap(topLeft.y),
            area.right - withGap(bottomRight.x), area.bottom - withGap(bottomRight.y)};
}

void VoLayoutCorner::ComputeSize(VoControl& owner, VoLayoutRequirement& requirement, VoSizeKind) {
    const int spacing = GetSpacing(owner);
    const auto [topLeft, bottomRight, edgeLength] = ComputeBorderExtents(owner);
    const auto countCorners = [&](Corner a, Corner b, Corner c, Corner d) {
        const auto count = [this](Corner one, Corner other) {
            return (corners_[one] != nullptr) + (corners_[other] != nullptr);
        };
        return std::max(count(a, b), count(c, d));
    };
    const VoPoint cornerGaps = {spacing * countCorners(kTopLeft, kTopRight, kBottomLeft, kBottomRight),
                                spacing * countCorners(kTopLeft, kBottomLeft, kTopRight, kBottomRight)};
    for (const VoAxis axis : {VoAxis::kHorizontal, VoAxis::kVertical}) {
        const int before = VoGetComponent(topLeft, axis), after = VoGetComponent(bottomRight, axis);
        const int gaps = spacing * ((before > 0) + (after > 0)); // between the edges and the center
        requirement.AddStrip(axis, before + after + gaps);
        requirement.RequireInnerExtent(axis, VoGetComponent(edgeLength, axis) +
                                                 VoGetComponent(cornerGaps, axis) - gaps);
    }
    requirement.ClearTrailingSpacing();
}

std::uint8_t VoLayoutCorner::GetPlasticity() const {
    std::uint8_t plasticity = 0;
    for (const VoLayoutClient& edgeLayout : edgeLayouts_)
        plasticity |= edgeLayout.GetPlasticity();
    return plasticity;
}

void VoLayoutCorner::LoadControlXmlAttributes(VoControl& control, const VoXMLItem& element) {
    const VoString target = element.GetRequiredAttribute("target");
    constexpr const char* kCorners[] = {"corner0", "corner1", "corner2", "corner3"};
    constexpr const char* kEdges[] = {"left", "top", "right", "bottom"};
    if (const auto corner = VoFindNameIndex(kCorners, target)) {
        SetCornerControl(static_cast<Corner>(*corner), control);
    } else if (const auto side = VoFindNameIndex(kEdges, target)) {
        VoLayout& edgeLayout = GetEdgeLayout(static_cast<VoSide>(*side));
        edgeLayout.Place(control);
        edgeLayout.LoadControlXmlAttributes(control, element);
    } else {
        VoThrow(VoTranslate("Invalid target for corner layout."));
    }
}

#include "gui/layout/corner.h"

#include "gui/control/control.h"

void VoLayoutCorner::SetCorner(Corner corner, VoControl& control) {
    if (VoControl* occupant = corners_[corner])
        RemoveControl(*occupant);
    AddControl(control);
    control.Hints().alignment = VoAlignment::kCenter;
    corners_[corner] = &control;
}

void VoLayoutCorner::RemoveControl(VoControl& control) {
    VoLayout::RemoveControl(control);
    std::replace(corners_.begin(), corners_.end(), &control, static_cast<VoControl*>(nullptr));
}

VoLayoutCorner::Borders VoLayoutCorner::ComputeBorderExtents(VoControl& owner) {
    Borders borders;
    for (const VoSide side : {VoSide::kLeft, VoSide::kTop, VoSide::kRight, VoSide::kBottom}) {
        VoLayoutNeed need;
        GetBand(side).ComputeSize(owner, need, VoSizeKind::kMinimal);
        const bool isFirst = side == VoSide::kLeft || side == VoSide::kTop;
        const bool isColumn = side == VoSide::kLeft || side == VoSide::kRight;
        const VoAxis across = isColumn ? VoAxis::kHorizontal : VoAxis::kVertical;
        VoAlong(isFirst ? borders.first : borders.last, across) = VoAlong(need.taken, across);
        int& length = VoAlong(borders.length, VoAcross(across));
        length = std::max(length, VoAlong(need.required, VoAcross(across)));
    }
    for (std::size_t i = 0; i < corners_.size(); ++i)
        if (corners_[i]) {
            const VoPoint border = corners_[i]->Hints().border;
            const VoPoint size = corners_[i]->GetMinimalSize() + border + border;
            int& width = i == kTopLeft || i == kBottomLeft ? borders.first.x : borders.last.x;
            int& height = i == kTopLeft || i == kTopRight ? borders.first.y : borders.last.y;
            width = std::max(width, size.x);
            height = std::max(height, size.y);
        }
    return borders;
}

VoRect VoLayoutCorner::Arrange(VoControl& owner, VoRect area) {
    // Even without corner controls there is a distance to what lies in the middle.
    const int spacing = GetSpacing(owner);
    const auto [first, last, length] = ComputeBorderExtents(owner);
    const VoRect inner = {area.left + first.x, area.top + first.y, area.right - last.x, area.bottom - last.y};

    const std::array<VoRect, 4> cells = {VoRect{area.left, area.top, inner.left - 1, inner.top - 1},
                                         VoRect{inner.right + 1, area.top, area.right, inner.top - 1},
                                         VoRect{area.left, inner.bottom + 1, inner.left - 1, area.bottom},
                                         VoRect{inner.right + 1, inner.bottom + 1, area.right, area.bottom}};
    for (std::size_t i = 0; i < cells.size(); ++i)
        if (corners_[i])
            corners_[i]->PlaceInCell(cells[i]);

    // A band keeps its distance from occupied corners.
    const auto gap = [&](Corner corner) { return corners_[corner] ? spacing : 0; };
    GetBand(VoSide::kLeft)
        .Arrange(owner,
                 {area.left, inner.top + gap(kTopLeft), inner.left - 1, inner.bottom - gap(kBottomLeft)});
    GetBand(VoSide::kTop)
        .Arrange(owner, {inner.left + gap(kTopLeft), area.top, inner.right - gap(kTopRight), inner.top - 1});
    GetBand(VoSide::kRight)
        .Arrange(owner,
                 {inner.right + 1, inner.top + gap(kTopRight), area.right, inner.bottom - gap(kBottomRight)});
    GetBand(VoSide::kBottom)
        .Arrange(owner, {inner.left + gap(kBottomLeft), inner.bottom + 1, inner.right - gap(kBottomRight),
                         area.bottom});

    const auto withGap = [spacing](int thickness) { return thickness > 0 ? thickness + spacing : 0; };
    return {area.left + withGap(first.x), area.top + withGap(first.y), area.right - withGap(last.x),
            area.bottom - withGap(last.y)};
}

void VoLayoutCorner::ComputeSize(VoControl& owner, VoLayoutNeed& need, VoSizeKind) {
    const int spacing = GetSpacing(owner);
    const auto [first, last, length] = ComputeBorderExtents(owner);
    const auto countPairs = [&](Corner a, Corner b, Corner c, Corner d) {
        const auto count = [this](Corner one, Corner other) {
            return (corners_[one] != nullptr) + (corners_[other] != nullptr);
        };
        return std::max(count(a, b), count(c, d));
    };
    const VoPoint cornerGaps = {spacing * countPairs(kTopLeft, kTopRight, kBottomLeft, kBottomRight),
                                spacing * countPairs(kTopLeft, kBottomLeft, kTopRight, kBottomRight)};
    for (const VoAxis axis : {VoAxis::kHorizontal, VoAxis::kVertical}) {
        const int before = VoAlong(first, axis), after = VoAlong(last, axis);
        const int gaps = spacing * ((before > 0) + (after > 0)); // to what lies in the middle
        need.TakeStrip(axis, before + after + gaps);
        need.Require(axis, VoAlong(length, axis) + VoAlong(cornerGaps, axis) - gaps);
    }
    need.ClearTrailing();
}

std::uint8_t VoLayoutCorner::GetPlasticity() const {
    std::uint8_t plasticity = 0;
    for (const VoLayoutClient& band : bands_)
        plasticity |= band.GetPlasticity();
    return plasticity;
}

void VoLayoutCorner::LoadControlXmlAttributes(VoControl& control, const VoXMLItem& element) {
    const VoString target = element.GetRequiredAttribute("target");
    constexpr const char* kCorners[] = {"corner0", "corner1", "corner2", "corner3"};
    constexpr const char* kBands[] = {"left", "top", "right", "bottom"};
    if (const auto corner = VoFindName(kCorners, target)) {
        SetCorner(static_cast<Corner>(*corner), control);
    } else if (const auto side = VoFindName(kBands, target)) {
        VoLayout& band = GetBand(static_cast<VoSide>(*side));
        band.Place(control);
        band.LoadControlXmlAttributes(control, element);
    } else {
        VoThrow(VoTranslate("Invalid target for corner layout."));
    }
}

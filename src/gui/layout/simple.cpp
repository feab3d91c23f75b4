#include "gui/layout/simple.h"

#include "gui/control/control.h"

VoRect VoLayoutOverlay::Arrange(VoControl&, VoRect area) {
    const auto& controls = GetControls();
    const auto first = std::find_if(controls.begin(), controls.end(),
                                    [](const VoControl* control) { return control->IsVisible(); });
    if (first == controls.end())
        return area;
    VoControl& control = **first;
    VoRect cell = area, rest = area;
    const VoPoint ratio = control.Hints().ratio;
    const VoPoint border = control.Hints().border, size = control.GetShownSize() + border + border;
    if (ratio.x <= 0) {
        cell.right = std::min(area.right, area.left + size.x - 1);
        rest.left = std::min(area.right, area.left + size.x - 1 + GetSpacing());
    }
    if (ratio.y <= 0) {
        cell.bottom = std::min(area.bottom, area.top + size.y - 1);
        rest.top = std::min(area.bottom, area.top + size.y - 1 + GetSpacing());
    }
    control.PlaceInCell(cell);
    return ratio.x > 0 && ratio.y > 0 ? VoRect() : rest;
}

void VoLayoutOverlay::ComputeSize(VoControl&, VoLayoutNeed& need, VoSizeKind kind) {
    int width = 0, height = 0;
    for (const VoControl* control : GetControls())
        height = std::max(height, VoMeasureExtent(*control, VoAxis::kVertical, kind));
    for (VoControl* control : GetControls())
        width = std::max(width, control->Options().isPlastic
                                    ? control->ComputeAutoSize(VoAxis::kVertical, height)
                                    : VoMeasureExtent(*control, VoAxis::kHorizontal, kind));
    need.TakeStrip(VoAxis::kHorizontal, width);
    need.TakeStrip(VoAxis::kVertical, height);
    need.ClearTrailing();
}

std::uint8_t VoLayoutOverlay::GetPlasticity() const {
    std::uint8_t plasticity = 0;
    for (const VoControl* control : GetControls())
        plasticity |= control->GetPlasticity();
    return plasticity;
}

void VoLayoutOccupyBorder::Place(VoControl&) {
    VoThrowNotImplemented("add control to occupy-space layout");
}

VoRect VoLayoutOccupyBorder::Arrange(VoControl&, VoRect area) {
    area.left += first_.x;
    area.top += first_.y;
    area.right = std::max(area.left, area.right - last_.x);
    area.bottom = std::max(area.top, area.bottom - last_.y);
    return area;
}

void VoLayoutOccupyBorder::ComputeSize(VoControl&, VoLayoutNeed& need, VoSizeKind) {
    const VoPoint margins = first_ + last_;
    need.TakeStrip(VoAxis::kVertical, margins.y);
    need.Require(VoAxis::kHorizontal, margins.x);
    need.TakeStrip(VoAxis::kHorizontal, margins.x);
    need.Require(VoAxis::kVertical, margins.y);
    need.ClearTrailing();
}

void VoLayoutOccupyBorder::LoadXmlAttributes(const VoXMLItem& element) {
    VoLayout::LoadXmlAttributes(element);
    const auto read = [&](const char* name, int old) {
        return std::max(VoLimitExtent(element.GetInteger(VoString::FromLiteral(name), old)), 0);
    };
    first_ = {read("x1", first_.x), read("y1", first_.y)};
    last_ = {read("x2", last_.x), first_.y};
}

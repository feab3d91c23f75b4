/*
 * Implements two layouts that don't stack controls: one gives a cell to a single control, the
 * other only cuts margins off the area. Both report their needs as one strip per axis and then
 * clear the trailing spacing, so spacing that earlier layouts recorded there is no longer marked
 * for subtraction. `Arrange` hands whatever area is left to the next layout.
 */
#include "gui/layout/simple.h"

#include "gui/control/control.h"

VoRect VoLayoutOverlay::Arrange(VoControl&, VoRect area) {
    const auto& controls = GetControls();
    const auto first = std::find_if(controls.begin(), controls.end(),
                                    [](const VoControl* control) { return control->IsVisible(); });
    if (first == controls.end())
        return area;
    VoControl& control = **first;
    VoRect cell = area, remainingArea = area;
    const VoPoint stretchFactor = control.GetLayoutHints().stretchFactor;
    // The cell has to hold the margins on both sides: a current width of 40 with margin 5 needs 50
    // pixels.
    const VoPoint margin = control.GetLayoutHints().margin, size = control.GetCurrentSize() + margin + margin;
    if (stretchFactor.x <= 0) {
        cell.right = std::min(area.right, area.left + size.x - 1);
        remainingArea.left = std::min(area.right, area.left + size.x - 1 + GetSpacing());
    }
    // The axes are handled independently. A control that stretches only horizontally takes the
    // full width, and the area below it remains at full width.
    if (stretchFactor.y <= 0) {
        cell.bottom = std::min(area.bottom, area.top + size.y - 1);
        remainingArea.top = std::min(area.bottom, area.top + size.y - 1 + GetSpacing());
    }
    control.PlaceInCell(cell);
    // Nothing remains if the control fills both axes, so the next layout gets an empty rectangle.
    return stretchFactor.x > 0 && stretchFactor.y > 0 ? VoRect() : remainingArea;
}

void VoLayoutOverlay::ComputeSize(VoControl&, VoLayoutRequirement& requirement, VoSizeKind kind) {
    int width = 0, height = 0;
    // The height must be known first, because the width of wrapping controls is computed from it.
    // Hidden controls count too, so the result doesn't depend on which control is visible.
    for (const VoControl* control : GetControls())
        height = std::max(height, VoMeasureExtent(*control, VoAxis::kVertical, kind));
    for (VoControl* control : GetControls())
        width = std::max(width, control->GetOptions().wrapsContent
                                    ? control->ComputeAutoSize(VoAxis::kVertical, height)
                                    : VoMeasureExtent(*control, VoAxis::kHorizontal, kind));
    requirement.AddStrip(VoAxis::kHorizontal, width);
    requirement.AddStrip(VoAxis::kVertical, height);
    requirement.ClearTrailingSpacing();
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
    area.left += topLeftMargin_.x;
    area.top += topLeftMargin_.y;
    // The right edge can't move past the left one. For an area from 0 to 9 with margins of 8 on
    // both sides, left becomes 8 and right stays at 8 instead of 1.
    area.right = std::max(area.left, area.right - bottomRightMargin_.x);
    area.bottom = std::max(area.top, area.bottom - bottomRightMargin_.y);
    return area;
}

void VoLayoutOccupyBorder::ComputeSize(VoControl&, VoLayoutRequirement& requirement, VoSizeKind) {
    const VoPoint margins = topLeftMargin_ + bottomRightMargin_;
    requirement.AddStrip(VoAxis::kVertical, margins.y);
    requirement.RequireInnerExtent(VoAxis::kHorizontal, margins.x);
    requirement.AddStrip(VoAxis::kHorizontal, margins.x);
    requirement.RequireInnerExtent(VoAxis::kVertical, margins.y);
    requirement.ClearTrailingSpacing();
}

void VoLayoutOccupyBorder::LoadXmlAttributes(const VoXMLItem& element) {
    VoLayout::LoadXmlAttributes(element);
    // A missing attribute keeps the old margin, and negative values become 0.
    const auto read = [&](const char* name, int old) {
        return std::max(VoClampExtent(element.GetInteger(VoString::FromLiteral(name), old)), 0);
    };
    topLeftMargin_ = {read("x1", topLeftMargin_.x), read("y1", topLeftMargin_.y)};
    // Must follow the assignment above, since the bottom margin is copied from the top margin that
    // was just read.
    bottomRightMargin_ = {read("x2", bottomRightMargin_.x), topLeftMargin_.y};
}

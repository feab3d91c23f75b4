#include "gui/layout/layout.h"

#include "graphics/style_metric.h"
#include "gui/control/control.h"

int VoMeasureExtent(const VoControl& control, VoAxis axis, VoSizeKind kind) {
    const int border = 2 * VoAlong(control.Hints().border, axis);
    const int minimal = VoAlong(control.GetMinimalSize(), axis);
    const bool isPlastic = control.Options().isPlastic;
    if (kind == VoSizeKind::kCurrent)
        return border + (isPlastic ? minimal : VoAlong(control.GetShownSize(), axis));
    if (axis == VoAxis::kVertical && control.IsCollapsed())
        return border + control.GetShownSize().y;
    // A control that doesn't stretch needs the extent that it has.
    const bool keepsExtent = VoAlong(control.Hints().ratio, axis) == 0 && !isPlastic;
    const VoPoint size = axis == VoAxis::kVertical ? control.GetSize() : control.GetShownSize();
    return border + (keepsExtent ? std::max(minimal, VoAlong(size, axis)) : minimal);
}

int VoGetRatio(const VoControl& control, VoAxis axis) {
    return std::max(VoLimitExtent(VoAlong(control.Hints().ratio, axis)), 0);
}

int VoLayoutNeed::TakeStrip(VoAxis axis, int thickness) {
    VoAlong(taken, axis) += thickness;
    int& inside = VoAlong(required, axis);
    inside -= thickness;
    const int excess = std::max(-inside, 0);
    inside = std::max(inside, 0);
    return excess;
}

void VoLayoutNeed::Require(VoAxis axis, int extent) {
    VoAlong(required, axis) = std::max(VoAlong(required, axis), extent);
}

VoLayout::~VoLayout() {
    for (VoControl* control : controls_)
        control->SetPlacingLayout(nullptr);
}

void VoLayout::AddControl(VoControl& control) {
    if (VoLayout* former = control.GetPlacingLayout())
        former->RemoveControl(control);
    controls_.push_back(&control);
    control.SetPlacingLayout(this);
    for (const VoAxis axis : {VoAxis::kHorizontal, VoAxis::kVertical})
        if (const int border = VoAlong(defaultBorder_, axis); border >= 0)
            VoAlong(control.Hints().border, axis) = border;
}

void VoLayout::Place(VoControl& control) {
    AddControl(control);
    control.Hints().space = 0;
}

void VoLayout::RemoveControl(VoControl& control) {
    const auto place = std::find(controls_.begin(), controls_.end(), &control);
    if (place == controls_.end())
        VoThrowIndexOutOfRange();
    controls_.erase(place);
    control.SetPlacingLayout(nullptr);
}

int VoLayout::GetSpacing() const {
    return controls_.empty() ? 0 : GetSpacing(*controls_.front());
}

int VoLayout::GetSpacing(const VoControl& owner) const {
    return spacing_ + owner.GetStyle().GetMetric(VoStyleMetric::kLayoutSpace);
}

void VoLayout::LoadXmlAttributes(const VoXMLItem& element) {
    spacing_ = VoLimitExtent(element.GetInteger("layoutspace", spacing_));
    defaultBorder_ = VoLimitSize({element.GetInteger("deflayoutborderx", defaultBorder_.x),
                                  element.GetInteger("deflayoutbordery", defaultBorder_.y)});
}

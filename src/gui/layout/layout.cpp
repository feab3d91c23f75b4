/*
 * Measures controls, keeps the links between layouts and controls, and adds up the space that a
 * chain of layouts needs. A layout holds plain pointers to its controls and each control points
 * back to its layout, so adding, removing and destruction update both sides. The sizes from
 * `VoMeasureExtent` are meant for `VoLayoutRequirement`, where each strip first uses up inner size
 * that is already required.
 */
#include "gui/layout/layout.h"

#include "graphics/style_metric.h"
#include "gui/control/control.h"

// For `kMinimal`, a control that neither stretches nor wraps keeps at least its present size.
// Horizontally, margin 3, minimal size 20 and current size 50 give 6 + 50 = 56, but with stretch
// factor 1 only 6 + 20 = 26.
int VoMeasureExtent(const VoControl& control, VoAxis axis, VoSizeKind kind) {
    const int margins = 2 * VoGetComponent(control.GetLayoutHints().margin, axis);
    const int minimal = VoGetComponent(control.GetMinimalSize(), axis);
    const bool isPlastic = control.GetOptions().wrapsContent;
    if (kind == VoSizeKind::kCurrent)
        return margins + (isPlastic ? minimal : VoGetComponent(control.GetCurrentSize(), axis));
    if (axis == VoAxis::kVertical && control.IsCollapsed())
        return margins + control.GetCurrentSize().y;
    // A control that doesn't stretch needs its current size.
    const bool keepsExtent = VoGetComponent(control.GetLayoutHints().stretchFactor, axis) == 0 && !isPlastic;
    const VoPoint size = axis == VoAxis::kVertical ? control.GetSize() : control.GetCurrentSize();
    return margins + (keepsExtent ? std::max(minimal, VoGetComponent(size, axis)) : minimal);
}

int VoGetStretchFactor(const VoControl& control, VoAxis axis) {
    return std::max(VoClampExtent(VoGetComponent(control.GetLayoutHints().stretchFactor, axis)), 0);
}

// The total grows only by the excess. Inner size 10 and thickness 30 leave inner size 0 and return
// 20, while inner size 100 drops to 70 and the result is 0.
int VoLayoutRequirement::AddStrip(VoAxis axis, int thickness) {
    VoGetComponent(stripSize, axis) += thickness;
    int& inside = VoGetComponent(innerSize, axis);
    inside -= thickness;
    const int excess = std::max(-inside, 0);
    inside = std::max(inside, 0);
    return excess;
}

void VoLayoutRequirement::RequireInnerExtent(VoAxis axis, int extent) {
    VoGetComponent(innerSize, axis) = std::max(VoGetComponent(innerSize, axis), extent);
}

VoLayout::~VoLayout() {
    for (VoControl* control : controls_)
        control->SetContainingLayout(nullptr);
}

void VoLayout::AddControl(VoControl& control) {
    // Must run before the new link is set, because `RemoveControl` clears it. A control that is
    // already in this layout moves to the end instead of being listed twice.
    if (VoLayout* previousLayout = control.GetContainingLayout())
        previousLayout->RemoveControl(control);
    controls_.push_back(&control);
    control.SetContainingLayout(this);
    // Default margins are applied only here, so loading new defaults later doesn't change controls
    // that were added before.
    for (const VoAxis axis : {VoAxis::kHorizontal, VoAxis::kVertical})
        if (const int margin = VoGetComponent(defaultMargin_, axis); margin >= 0)
            VoGetComponent(control.GetLayoutHints().margin, axis) = margin;
}

void VoLayout::Place(VoControl& control) {
    AddControl(control);
    control.GetLayoutHints().spacingAfter = 0;
}

void VoLayout::RemoveControl(VoControl& control) {
    const auto position = std::find(controls_.begin(), controls_.end(), &control);
    if (position == controls_.end())
        VoThrowIndexOutOfRange();
    controls_.erase(position);
    control.SetContainingLayout(nullptr);
}

int VoLayout::GetSpacing() const {
    return controls_.empty() ? 0 : GetSpacing(*controls_.front());
}

int VoLayout::GetSpacing(const VoControl& owner) const {
    return spacing_ + owner.GetStyle().GetMetric(VoStyleMetric::kLayoutSpace);
}

void VoLayout::LoadXmlAttributes(const VoXMLItem& element) {
    spacing_ = VoClampExtent(element.GetInteger("layoutspace", spacing_));
    defaultMargin_ = VoClampSize({element.GetInteger("deflayoutborderx", defaultMargin_.x),
                                  element.GetInteger("deflayoutbordery", defaultMargin_.y)});
}

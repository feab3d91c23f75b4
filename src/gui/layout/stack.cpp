/*
 * Arranges controls one after another along an axis, either in a strip at an edge or in the whole
 * remaining area. Both layouts work in the same order: they determine the thickness, let
 * `MeasureStack` add up lengths and stretch factors, and pass the result to `PlaceStack` for
 * positions or to `GetLength` for the required length. `MeasureStack` also changes the extent of
 * wrapping controls, so it has to run before `PlaceStack`. Hidden controls take no space in any of
 * these steps.
 */
#include "gui/layout/stack.h"

#include "gui/control/control.h"

namespace {

/// Returns whether the control stretches. Collapsed controls don't stretch vertically.
bool Stretches(const VoControl& control, VoAxis axis) {
    return VoGetStretchFactor(control, axis) != 0 && (axis == VoAxis::kHorizontal || !control.IsCollapsed());
}

/// Returns the sum of the margins on both sides.
int GetMargins(const VoControl& control, VoAxis axis) {
    return 2 * VoGetComponent(control.GetLayoutHints().margin, axis);
}

// The product is formed in 64 bits, so it may exceed the range of `int` before the division. A
// divisor of 0 counts as 1. The result is rounded down: three equal shares of 100 pixels are 33
// each, and 1 pixel stays empty.
int MultiplyAndDivide(std::int64_t value, std::int64_t factor, std::int64_t divisor) {
    return VoClampExtent(value * factor / std::max<std::int64_t>(divisor, 1));
}

constexpr std::uint8_t GetStretchFlag(VoAxis axis) {
    return axis == VoAxis::kHorizontal ? kVoStretchWidth : kVoStretchHeight;
}

} // namespace

// `Place` has set the spacing to 0 before, so a control without the attribute gets no additional
// spacing.
void VoStackLayout::LoadControlXmlAttributes(VoControl& control, const VoXMLItem& element) {
    control.GetLayoutHints().spacingAfter =
        VoClampExtent(element.GetInteger("space", control.GetLayoutHints().spacingAfter));
}

VoStackLayout::StackMeasure VoStackLayout::MeasureStack(VoAxis axis, int thickness, VoSizeKind kind) {
    const int spacing = GetSpacing();
    StackMeasure measure;
    for (VoControl* control : GetControls()) {
        if (!control->IsVisible())
            continue;
        ++measure.visibleCount;
        if (control->GetOptions().wrapsContent) {
            // The content only gets the thickness between the margins: with thickness 100 and
            // margin 5, the text is wrapped at 90.
            const int inner = thickness - GetMargins(*control, VoGetOtherAxis(axis));
            const int extent = control->ComputeAutoSize(VoGetOtherAxis(axis), inner);
            // The length is stored in the control because `PlaceStack` later takes it from there
            // rather than from the measure.
            control->SetExtentWithoutLayout(axis, extent);
            measure.wrappedExtent =
                VoClampExtent(measure.wrappedExtent + extent + GetMargins(*control, axis));
            // A wrapping control can count twice: with the length that its content needs, and with
            // its stretch factor for a share of the free space.
            measure.stretchSum += VoGetStretchFactor(*control, axis);
        } else if (Stretches(*control, axis)) {
            measure.stretchSum += VoGetStretchFactor(*control, axis);
        } else {
            measure.fixedExtent += VoMeasureExtent(*control, axis, kind);
        }
        // Spacing is added after the last visible control as well. `PlaceStack` and `GetLength`
        // each correct this by one spacing.
        measure.fixedExtent =
            VoClampExtent(measure.fixedExtent + control->GetLayoutHints().spacingAfter + spacing);
    }
    return measure;
}

void VoStackLayout::PlaceStack(VoAxis axis, const VoRect& area, const StackMeasure& measure) {
    const int spacing = GetSpacing();
    const VoRange along = VoGetComponent(area, axis), across = VoGetComponent(area, VoGetOtherAxis(axis));
    // For 100 pixels, spacing 4 and two stretching controls with factors 1 and 2, the fixed extent
    // is 8 and 100 - 8 + 4 = 96 pixels are free. The controls get 32 and 64 pixels, at 0 to 31 and
    // 36 to 99. If the controls need more than the area, the free space is 0 and they run past its
    // end.
    const int free =
        std::max(along.last - along.first + 1 - measure.fixedExtent - measure.wrappedExtent + spacing, 0);
    int position = along.first;
    for (VoControl* control : GetControls()) {
        if (!control->IsVisible())
            continue;
        int extent = VoGetComponent(control->GetCurrentSize(), axis) + GetMargins(*control, axis);
        if (Stretches(*control, axis)) {
            // Wrapped text gets the length that it needs and, in addition, its share of the free space. In a
            // `VoLayoutSide`, `wrappedExtent` is 0, and wrapped text only gets its share.
            const bool keepsExtent = control->GetOptions().wrapsContent && measure.wrappedExtent > 0;
            extent = MultiplyAndDivide(VoGetStretchFactor(*control, axis), free, measure.stretchSum) +
                     (keepsExtent ? extent : 0);
        }
        control->PlaceInCell(VoMakeRect(axis, {position, position + extent - 1}, across));
        position = VoClampExtent(position + extent + control->GetLayoutHints().spacingAfter + spacing);
    }
}

int VoStackLayout::GetLength(VoAxis axis, const StackMeasure& measure, VoSizeKind kind) const {
    // Finds the free space at which every share is large enough. With factors 1 and 3 and extents
    // 30 and 60, the controls need 30 * 4 / 1 = 120 and 60 * 4 / 3 = 80 pixels. The larger value
    // counts, and the shares are then 30 and 90. Wrapping controls are left out because
    // `wrappedExtent` already contains their length.
    int stretching = 0;
    for (const VoControl* control : GetControls())
        if (control->IsVisible() && !control->GetOptions().wrapsContent && Stretches(*control, axis))
            stretching = std::max(stretching,
                                  MultiplyAndDivide(VoMeasureExtent(*control, axis, kind), measure.stretchSum,
                                                    VoGetStretchFactor(*control, axis)));
    return std::max(measure.fixedExtent + measure.wrappedExtent + stretching - GetSpacing(), 0);
}

std::optional<int> VoStackLayout::GetThickness(VoAxis axis, VoSizeKind kind) const {
    // No value means that nothing is visible, which differs from visible controls with thickness
    // 0.
    std::optional<int> thickness;
    for (const VoControl* control : GetControls())
        if (control->IsVisible())
            thickness =
                std::max(thickness.value_or(0), VoMeasureExtent(*control, VoGetOtherAxis(axis), kind));
    return thickness;
}

void VoLayoutSide::FitSingleWrappingControl(int length) {
    if (GetControls().size() != 1)
        return;
    VoControl& control = *GetControls().front();
    if (!control.GetOptions().wrapsContent || !control.IsVisible())
        return;
    VoPoint minimal = control.GetMinimalSize();
    // The length of the stack is given, and the thickness that the content needs for it becomes
    // the minimal size. `VoMeasureExtent` uses this minimal size for wrapping controls, so this
    // must happen before `GetThickness`.
    VoGetComponent(minimal, VoGetOtherAxis(GetAxis())) = control.ComputeAutoSize(GetAxis(), length);
    control.SetMinimalSize(minimal);
}

VoRect VoLayoutSide::Arrange(VoControl&, VoRect area) {
    const VoAxis axis = GetAxis();
    const VoRange along = VoGetComponent(area, axis);
    FitSingleWrappingControl(along.last - along.first + 1);
    const std::optional<int> thickness = GetThickness(axis, VoSizeKind::kCurrent);
    if (!thickness)
        return area;
    StackMeasure measure = MeasureStack(axis, *thickness, VoSizeKind::kCurrent);
    if (*thickness <= 0)
        return area;
    measure.wrappedExtent = 0; // wrapped text gets a share of the length, not the length that it needs
    VoRange remainingRange = VoGetComponent(area, VoGetOtherAxis(axis));
    VoRange strip = remainingRange;
    // In a range from 0 to 99, thickness 20 and spacing 4 give a left strip from 0 to 19 and leave
    // 24 to 99. A right strip covers 80 to 99 and leaves 0 to 75.
    if (IsLeftOrTop()) {
        strip.last = remainingRange.first + *thickness - 1;
        remainingRange.first += *thickness + GetSpacing();
    } else {
        strip.first = remainingRange.last - *thickness + 1;
        remainingRange.last -= *thickness + GetSpacing();
    }
    PlaceStack(axis, VoMakeRect(axis, along, strip), measure);
    return VoMakeRect(axis, along, remainingRange);
}

void VoLayoutSide::ComputeSize(VoControl& owner, VoLayoutRequirement& requirement, VoSizeKind kind) {
    const VoAxis axis = GetAxis(), across = VoGetOtherAxis(axis);
    if (kind == VoSizeKind::kMinimal) {
        const VoPoint client = owner.GetMinimalClientSize();
        if (axis == VoAxis::kVertical)
            FitSingleWrappingControl(owner.ScaleHeight(client.y));
        else if (client.x != 0) // without a minimal width, the text is measured as a single line
            FitSingleWrappingControl(owner.ScaleWidth(client.x));
    }
    const std::optional<int> thickness = GetThickness(axis, kind);
    if (!thickness)
        return;
    const StackMeasure measure = MeasureStack(axis, *thickness, kind);
    if (*thickness <= 0)
        return;
    const int spacing = GetSpacing();
    const int excess = requirement.AddStrip(across, *thickness + spacing);
    // Only the part of the spacing that enlarges the total may be subtracted later. With thickness
    // 20 and spacing 4, an inner size of 0 gives excess 24 and trailing spacing 4, an inner size
    // of 22 gives 2 for both, and an inner size of 50 gives 0.
    VoGetComponent(
        IsLeftOrTop() ? requirement.trailingSpacingTopLeft : requirement.trailingSpacingBottomRight, across) =
        std::min(excess, spacing);
    VoGetComponent(requirement.trailingSpacingTopLeft, axis) =
        VoGetComponent(requirement.trailingSpacingBottomRight, axis) = 0;
    requirement.RequireInnerExtent(axis, GetLength(axis, measure, kind));
}

std::uint8_t VoLayoutSide::GetPlasticity() const {
    const std::uint8_t stretchFlag = GetStretchFlag(GetAxis());
    // One visible control that stretches along the stack and is itself plastic on this axis is
    // enough. The other axis is never reported, because the strip has a fixed thickness.
    for (const VoControl* control : GetControls())
        if (control->IsVisible() && VoGetStretchFactor(*control, GetAxis()) > 0 &&
            (control->GetPlasticity() & stretchFlag) != 0)
            return stretchFlag;
    return 0;
}

VoRect VoLayoutClient::Arrange(VoControl&, VoRect area) {
    const VoRange across = VoGetComponent(area, VoGetOtherAxis(axis_));
    const StackMeasure measure = MeasureStack(axis_, across.last - across.first + 1, VoSizeKind::kCurrent);
    if (measure.visibleCount > 0)
        PlaceStack(axis_, area, measure);
    // The area counts as used up even if no control is visible.
    return {};
}

void VoLayoutClient::ComputeSize(VoControl&, VoLayoutRequirement& requirement, VoSizeKind kind) {
    // A layout without controls leaves the requirement untouched. If all controls are hidden, no
    // strip is added, but the trailing spacing of earlier layouts is still cleared.
    if (GetControls().empty())
        return;
    if (const std::optional<int> thickness = GetThickness(axis_, kind)) {
        const StackMeasure measure = MeasureStack(axis_, *thickness, kind);
        requirement.AddStrip(VoGetOtherAxis(axis_), *thickness + GetSpacing());
        requirement.RequireInnerExtent(axis_, GetLength(axis_, measure, kind));
    }
    requirement.ClearTrailingSpacing();
}

std::uint8_t VoLayoutClient::GetPlasticity() const {
    std::uint8_t plasticity = 0;
    for (const VoControl* control : GetControls())
        if (control->IsVisible()) {
            // Call `GetPlasticity` only once for each control, because it visits all descendants.
            const std::uint8_t controlPlasticity = control->GetPlasticity();
            for (const VoAxis axis : {VoAxis::kHorizontal, VoAxis::kVertical})
                if (VoGetStretchFactor(*control, axis) > 0)
                    plasticity |= controlPlasticity & GetStretchFlag(axis);
        }
    return plasticity;
}

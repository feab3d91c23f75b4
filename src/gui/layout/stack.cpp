#include "gui/layout/stack.h"

#include "gui/control/control.h"

namespace {

/// In a column a collapsed control keeps its height.
bool Stretches(const VoControl& control, VoAxis axis) {
    return VoGetRatio(control, axis) != 0 && (axis == VoAxis::kHorizontal || !control.IsCollapsed());
}

/// On both sides together.
int GetMargins(const VoControl& control, VoAxis axis) {
    return 2 * VoAlong(control.Hints().border, axis);
}

int Share(std::int64_t ratio, std::int64_t free, std::int64_t weight) {
    return VoLimitExtent(ratio * free / std::max<std::int64_t>(weight, 1));
}

constexpr std::uint8_t PlasticityAlong(VoAxis axis) {
    return axis == VoAxis::kHorizontal ? kVoPlasticWidth : kVoPlasticHeight;
}

} // namespace

void VoStackLayout::LoadControlXmlAttributes(VoControl& control, const VoXMLItem& element) {
    control.Hints().space = VoLimitExtent(element.GetInteger("space", control.Hints().space));
}

VoStackLayout::Measure VoStackLayout::MeasureStack(VoAxis axis, int across, VoSizeKind kind) {
    const int spacing = GetSpacing();
    Measure measure;
    for (VoControl* control : GetControls()) {
        if (!control->IsVisible())
            continue;
        ++measure.count;
        if (control->Options().isPlastic) {
            const int inner = across - GetMargins(*control, VoAcross(axis));
            const int extent = control->ComputeAutoSize(VoAcross(axis), inner);
            control->StoreExtent(axis, extent);
            measure.plastic = VoLimitExtent(measure.plastic + extent + GetMargins(*control, axis));
            measure.weight += VoGetRatio(*control, axis);
        } else if (Stretches(*control, axis)) {
            measure.weight += VoGetRatio(*control, axis);
        } else {
            measure.fixed += VoMeasureExtent(*control, axis, kind);
        }
        measure.fixed = VoLimitExtent(measure.fixed + control->Hints().space + spacing);
    }
    return measure;
}

void VoStackLayout::PlaceStack(VoAxis axis, const VoRect& area, const Measure& measure) {
    const int spacing = GetSpacing();
    const VoRange along = VoAlong(area, axis), across = VoAlong(area, VoAcross(axis));
    const int free = std::max(along.last - along.first + 1 - measure.fixed - measure.plastic + spacing, 0);
    int place = along.first;
    for (VoControl* control : GetControls()) {
        if (!control->IsVisible())
            continue;
        int extent = VoAlong(control->GetShownSize(), axis) + GetMargins(*control, axis);
        if (Stretches(*control, axis)) {
            // Text that wraps gets its share beyond what it needs.
            const bool keepsExtent = control->Options().isPlastic && measure.plastic > 0;
            extent = Share(VoGetRatio(*control, axis), free, measure.weight) + (keepsExtent ? extent : 0);
        }
        control->PlaceInCell(VoMakeRect(axis, {place, place + extent - 1}, across));
        place = VoLimitExtent(place + extent + control->Hints().space + spacing);
    }
}

int VoStackLayout::GetLength(VoAxis axis, const Measure& measure, VoSizeKind kind) const {
    int stretching = 0;
    for (const VoControl* control : GetControls())
        if (control->IsVisible() && !control->Options().isPlastic && Stretches(*control, axis))
            stretching = std::max(stretching, Share(VoMeasureExtent(*control, axis, kind), measure.weight,
                                                    VoGetRatio(*control, axis)));
    return std::max(measure.fixed + measure.plastic + stretching - GetSpacing(), 0);
}

std::optional<int> VoStackLayout::GetThickness(VoAxis axis, VoSizeKind kind) const {
    std::optional<int> thickness;
    for (const VoControl* control : GetControls())
        if (control->IsVisible())
            thickness = std::max(thickness.value_or(0), VoMeasureExtent(*control, VoAcross(axis), kind));
    return thickness;
}

void VoLayoutSide::FitLonePlasticControl(int length) {
    if (GetControls().size() != 1)
        return;
    VoControl& control = *GetControls().front();
    if (!control.Options().isPlastic || !control.IsVisible())
        return;
    VoPoint minimal = control.GetMinimalSize();
    VoAlong(minimal, VoAcross(GetAxis())) = control.ComputeAutoSize(GetAxis(), length);
    control.SetMinimalSize(minimal);
}

VoRect VoLayoutSide::Arrange(VoControl&, VoRect area) {
    const VoAxis axis = GetAxis();
    const VoRange along = VoAlong(area, axis);
    FitLonePlasticControl(along.last - along.first + 1);
    const std::optional<int> thickness = GetThickness(axis, VoSizeKind::kCurrent);
    if (!thickness)
        return area;
    Measure measure = MeasureStack(axis, *thickness, VoSizeKind::kCurrent);
    if (*thickness <= 0)
        return area;
    measure.plastic = 0; // text that wraps shares the whole length
    VoRange rest = VoAlong(area, VoAcross(axis));
    VoRange strip = rest;
    if (IsFirst()) {
        strip.last = rest.first + *thickness - 1;
        rest.first += *thickness + GetSpacing();
    } else {
        strip.first = rest.last - *thickness + 1;
        rest.last -= *thickness + GetSpacing();
    }
    PlaceStack(axis, VoMakeRect(axis, along, strip), measure);
    return VoMakeRect(axis, along, rest);
}

void VoLayoutSide::ComputeSize(VoControl& owner, VoLayoutNeed& need, VoSizeKind kind) {
    const VoAxis axis = GetAxis(), across = VoAcross(axis);
    if (kind == VoSizeKind::kMinimal) {
        const VoPoint client = owner.GetMinimalClientSize();
        if (axis == VoAxis::kVertical)
            FitLonePlasticControl(owner.ScaleHeight(client.y));
        else if (client.x != 0) // else it needs one line
            FitLonePlasticControl(owner.ScaleWidth(client.x));
    }
    const std::optional<int> thickness = GetThickness(axis, kind);
    if (!thickness)
        return;
    const Measure measure = MeasureStack(axis, *thickness, kind);
    if (*thickness <= 0)
        return;
    const int spacing = GetSpacing();
    const int excess = need.TakeStrip(across, *thickness + spacing);
    VoAlong(IsFirst() ? need.trailingFirst : need.trailingLast, across) = std::min(excess, spacing);
    VoAlong(need.trailingFirst, axis) = VoAlong(need.trailingLast, axis) = 0;
    need.Require(axis, GetLength(axis, measure, kind));
}

std::uint8_t VoLayoutSide::GetPlasticity() const {
    const std::uint8_t wanted = PlasticityAlong(GetAxis());
    for (const VoControl* control : GetControls())
        if (control->IsVisible() && VoGetRatio(*control, GetAxis()) > 0 &&
            (control->GetPlasticity() & wanted) != 0)
            return wanted;
    return 0;
}

VoRect VoLayoutClient::Arrange(VoControl&, VoRect area) {
    const VoRange across = VoAlong(area, VoAcross(axis_));
    const Measure measure = MeasureStack(axis_, across.last - across.first + 1, VoSizeKind::kCurrent);
    if (measure.count > 0)
        PlaceStack(axis_, area, measure);
    return {};
}

void VoLayoutClient::ComputeSize(VoControl&, VoLayoutNeed& need, VoSizeKind kind) {
    if (GetControls().empty())
        return;
    if (const std::optional<int> thickness = GetThickness(axis_, kind)) {
        const Measure measure = MeasureStack(axis_, *thickness, kind);
        need.TakeStrip(VoAcross(axis_), *thickness + GetSpacing());
        need.Require(axis_, GetLength(axis_, measure, kind));
    }
    need.ClearTrailing();
}

std::uint8_t VoLayoutClient::GetPlasticity() const {
    std::uint8_t plasticity = 0;
    for (const VoControl* control : GetControls())
        if (control->IsVisible()) {
            const std::uint8_t own = control->GetPlasticity(); // of all that lies in it: asked once
            for (const VoAxis axis : {VoAxis::kHorizontal, VoAxis::kVertical})
                if (VoGetRatio(*control, axis) > 0)
                    plasticity |= own & PlasticityAlong(axis);
        }
    return plasticity;
}

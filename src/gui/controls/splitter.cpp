#include "gui/controls/splitter.h"

#include "core/text/formatter.h"
#include "graphics/style_metric.h"
#include "gui/description/attribute_bindings.h"

namespace {

constexpr int kMaxCellCount = 256;
constexpr const char* kStateKeys[] = {"columns{0}", "row{0}"};

} // namespace

void VoDistributeSplitterSizes(int totalSize, VoVector<int>& sizes, const VoVector<int>& minimalSizes) {
    std::int64_t remainingSize = std::max(totalSize, 0), remainingOldSize = 0;
    for (const int size : sizes)
        remainingOldSize += std::max(size, 1);
    if (remainingOldSize != remainingSize)
        for (int& size : sizes) {
            const int oldSize = std::max(size, 1);
            size = static_cast<int>(std::max<std::int64_t>(oldSize * remainingSize / remainingOldSize, 1));
            remainingSize = std::max<std::int64_t>(remainingSize - size, 0);
            remainingOldSize = std::max<std::int64_t>(remainingOldSize - oldSize, 1);
        }

    std::int64_t missing = 0, spare = 0;
    for (std::size_t i = 0; i < sizes.size(); ++i)
        (sizes[i] < minimalSizes[i] ? missing : spare) += std::abs(sizes[i] - minimalSizes[i]);
    if (missing > spare)
        return;
    for (std::size_t i = 0; i < sizes.size(); ++i) {
        const auto reduction =
            static_cast<int>(std::clamp<std::int64_t>(sizes[i] - minimalSizes[i], 0, missing));
        missing -= reduction;
        sizes[i] = std::max(sizes[i] - reduction, minimalSizes[i]);
    }
}

void VoMoveSplitterBar(std::size_t bar, int newSize, VoVector<int>& sizes,
                       const VoVector<int>& minimalSizes) {
    const int combinedSize = sizes[bar] + sizes[bar + 1];
    sizes[bar] = std::max(std::min(newSize, combinedSize - minimalSizes[bar + 1]), minimalSizes[bar]);
    sizes[bar + 1] = combinedSize - sizes[bar];
}

VoSplitter::VoSplitter(VoControl* parent, const VoString& name, bool hasBackground)
    : VoPanel(parent, name, hasBackground) {
    if (!hasBackground)
        SetControlType(VoControlType::kNoBackground);
    GetOptions().isPassive = false;
    GetOptions().showsHover = true;
    ApplyStyleSize();
}

int VoSplitter::GetBarThickness(VoAxis axis) const {
    return GetStyle().GetMetric(axis == VoAxis::kHorizontal ? VoStyleMetric::kVerticalSplitterSize
                                                            : VoStyleMetric::kHorizontalSplitterSize);
}

void VoSplitter::SetGridSize(int columns, int rows) {
    const VoGuiLock lock;
    const VoPoint size = {std::clamp(columns, 0, kMaxCellCount), std::clamp(rows, 0, kMaxCellCount)};
    VoVector<VoLink<VoControl>> cells(static_cast<std::size_t>(size.x * size.y));
    for (int row = 0; row < size.y; ++row)
        for (int column = 0; column < size.x; ++column)
            cells[row * size.x + column] = GetCellControl(column, row);
    cells_ = std::move(cells);
    for (const VoAxis axis : kAxes) {
        GetPreferredSizes(axis).resize(static_cast<std::size_t>(VoGetComponent(size, axis)), 100);
        GetCellSizes(axis) = GetPreferredSizes(axis);
    }
    draggedBars_ = {-1, -1};
    UpdateLayout();
}

VoControl* VoSplitter::GetCellControl(int column, int row) const {
    const int columns = GetCellCount(VoAxis::kHorizontal);
    return column < columns && row < GetCellCount(VoAxis::kVertical) ? cells_[row * columns + column].Get()
                                                                     : nullptr;
}

void VoSplitter::SetCellControl(int column, int row, VoControl* control) {
    if (column < 0 || column >= GetCellCount(VoAxis::kHorizontal) || row < 0 ||
        row >= GetCellCount(VoAxis::kVertical))
        VoThrowIndexOutOfRange();
    cells_[row * GetCellCount(VoAxis::kHorizontal) + column] = control;
    if (!control)
        return;
    control->UpdateMinimalSize();
    for (const VoAxis axis : kAxes) {
        const auto index = static_cast<std::size_t>(VoGetComponent(VoPoint{column, row}, axis));
        GetPreferredSizes(axis)[index] = GetCellSizes(axis)[index] =
            VoGetComponent(control->GetLayoutHints().stretchFactor, axis);
    }
}

// Sizes

VoVector<int> VoSplitter::GetMinimalCellSizes(VoAxis axis) const {
    VoVector<int> minimalSizes(static_cast<std::size_t>(GetCellCount(axis)), 1);
    for (int row = 0; row < GetCellCount(VoAxis::kVertical); ++row)
        for (int column = 0; column < GetCellCount(VoAxis::kHorizontal); ++column)
            if (const VoControl* control = GetCellControl(column, row)) {
                int& minimum = minimalSizes[VoGetComponent(VoPoint{column, row}, axis)];
                minimum = std::max(minimum, VoGetComponent(control->GetMinimalSize(), axis));
            }
    return minimalSizes;
}

VoPoint VoSplitter::ComputeMinimalSize() {
    VoPoint size;
    for (const VoAxis axis : kAxes) {
        std::int64_t extent = std::int64_t{GetBarThickness(axis)} * std::max(GetCellCount(axis) - 1, 0);
        for (const int minimum : GetMinimalCellSizes(axis))
            extent += minimum;
        VoGetComponent(size, axis) = VoClampExtent(extent);
    }
    return size;
}

std::uint8_t VoSplitter::GetPlasticity() const {
    std::uint8_t plasticity = 0;
    for (const VoLink<VoControl>& control : cells_)
        if (control && control->IsVisible())
            plasticity |= (control->GetLayoutHints().stretchFactor.x > 0 ? kVoStretchWidth : 0) |
                          (control->GetLayoutHints().stretchFactor.y > 0 ? kVoStretchHeight : 0);
    return plasticity;
}

void VoSplitter::Layout() {
    VoPanel::Layout();
    const VoRect area = GetFreeArea();
    for (const VoAxis axis : kAxes) {
        const VoRange along = VoGetComponent(area, axis);
        const int bars = GetBarThickness(axis) * std::max(GetCellCount(axis) - 1, 0);
        GetCellSizes(axis) = GetPreferredSizes(axis);
        VoDistributeSplitterSizes(along.last - along.first + 1 - bars, GetCellSizes(axis),
                                  GetMinimalCellSizes(axis));
    }
    VoPoint cellPosition;
    for (int row = 0; row < GetCellCount(VoAxis::kVertical); ++row) {
        const int height = GetCellSizes(VoAxis::kVertical)[row];
        cellPosition.x = 0;
        for (int column = 0; column < GetCellCount(VoAxis::kHorizontal); ++column) {
            const int width = GetCellSizes(VoAxis::kHorizontal)[column];
            if (VoControl* control = GetCellControl(column, row))
                control->PlaceInCell(VoMakeRectAt(cellPosition, {width, height}));
            cellPosition.x += width + GetBarThickness(VoAxis::kHorizontal);
        }
        cellPosition.y += height + GetBarThickness(VoAxis::kVertical);
    }
}

// Bars

VoRange VoSplitter::GetBarRange(VoAxis axis, int bar) const {
    int start = VoGetComponent(GetFreeArea(), axis).first + bar * GetBarThickness(axis);
    for (int i = 0; i <= bar; ++i)
        start += GetCellSizes(axis)[i];
    return {start, start + GetBarThickness(axis) - 1};
}

VoPoint VoSplitter::HitTestBar(VoPoint point, VoPoint* offsetInBar) const {
    VoPoint bars = {-1, -1};
    if (!GetFreeArea().Contains(point))
        return bars;
    for (const VoAxis axis : kAxes)
        for (int i = 0; i < GetCellCount(axis) - 1; ++i)
            if (const VoRange bar = GetBarRange(axis, i); bar.Contains(VoGetComponent(point, axis))) {
                VoGetComponent(bars, axis) = i;
                if (offsetInBar)
                    VoGetComponent(*offsetInBar, axis) = VoGetComponent(point, axis) - bar.first;
            }
    return bars;
}

bool VoSplitter::DragBars(VoPoint point) {
    if (draggedBars_ == VoPoint{-1, -1})
        return false;
    for (const VoAxis axis : kAxes) {
        const int bar = VoGetComponent(draggedBars_, axis);
        if (bar < 0)
            continue;
        const auto cell = static_cast<std::size_t>(bar);
        const int distance =
            VoGetComponent(point, axis) - VoGetComponent(dragOffset_, axis) - GetBarRange(axis, bar).first;
        VoMoveSplitterBar(cell, GetCellSizes(axis)[cell] + distance, GetCellSizes(axis),
                          GetMinimalCellSizes(axis));
        GetPreferredSizes(axis) = GetCellSizes(axis);
    }
    UpdateLayout();
    return true;
}

bool VoSplitter::OnInputEvent(const VoInputEvent& event) {
    switch (event.kind) {
    case VoInputKind::kLeftPress:
    case VoInputKind::kLeftDoubleClick:
        draggedBars_ = HitTestBar(event.point, &dragOffset_);
        Repaint();
        return true;
    case VoInputKind::kLeftRelease:
    case VoInputKind::kMouseLeave: // if a dialog has opened, it gets the release event
        draggedBars_ = {-1, -1};
        Repaint();
        return true;
    case VoInputKind::kMouseMove:
        return DragBars(event.point) || VoPanel::OnInputEvent(event);
    default:
        return VoPanel::OnInputEvent(event);
    }
}

VoCursor VoSplitter::GetCursor(VoPoint point) const {
    const VoPoint bars = draggedBars_ == VoPoint{-1, -1} ? HitTestBar(point) : draggedBars_;
    if (bars.x >= 0 && bars.y >= 0)
        return VoStdCursor::kSize;
    if (bars.x >= 0)
        return VoStdCursor::kArrowLeftRight;
    return bars.y >= 0 ? VoCursor(VoStdCursor::kArrowUpDown) : VoPanel::GetCursor(point);
}

void VoSplitter::PaintContent(VoDrawer& drawer) const {
    const VoRect area = GetFreeArea();
    for (const VoAxis axis : kAxes)
        for (int i = 0; i < GetCellCount(axis) - 1; ++i) {
            const VoRect bar =
                VoMakeRect(axis, GetBarRange(axis, i), VoGetComponent(area, VoGetOtherAxis(axis)));
            GetStyle().DrawSplitterBar(*this, drawer, bar, VoGetOtherAxis(axis),
                                       VoGetComponent(draggedBars_, axis) == i);
        }
}

// XML attributes and saved state

void VoSplitter::LoadXmlAttributes(const VoXMLItem& element) {
    VoPanel::LoadXmlAttributes(element);
    if (element.FindAttribute("background"))
        SetControlType(element.GetInteger("background", 0) != 0 ? VoControlType::kControl
                                                                : VoControlType::kNoBackground);
    SetGridSize(element.GetInteger("columns", 1), element.GetInteger("rows", 1));
    int index = 0;
    for (const auto& child : GetChildren()) {
        if (index == std::ssize(cells_))
            break;
        const int columns = GetCellCount(VoAxis::kHorizontal);
        SetCellControl(index % columns, index / columns, child.get());
        ++index;
    }
}

bool VoSplitter::SaveState(VoXMLItem& state) const {
    VoPanel::SaveState(state);
    for (const VoAxis axis : kAxes)
        for (int i = 0; i < GetCellCount(axis); ++i)
            state.SetInteger(VoFormat(VoString::FromLiteral(kStateKeys[static_cast<int>(axis)]), i),
                             GetCellSizes(axis)[i]);
    return true;
}

void VoSplitter::LoadState(const VoXMLItem& state) {
    VoPanel::LoadState(state);
    for (const VoAxis axis : kAxes)
        for (int i = 0; i < GetCellCount(axis); ++i) {
            int& size = GetPreferredSizes(axis)[i];
            const VoString key = VoFormat(VoString::FromLiteral(kStateKeys[static_cast<int>(axis)]), i);
            size = std::clamp(state.GetInteger(key, size), 1, kVoMaxExtent);
            GetCellSizes(axis)[i] = size;
        }
}

void VoSplitter::GetHelpText(VoXMLItem& hint) const {
    VoPanel::GetHelpText(hint);
    VoFillHelpText(
        hint, "Splitter is typically used to subdivide an area between multiple editors. ",
        {"<control>Drag a separator</control> to resize a row or column.",
         "<control>Drag a crossing of two separators</control> to resize all affected rows and columns."});
}

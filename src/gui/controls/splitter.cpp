#include "gui/controls/splitter.h"

#include "core/text/formatter.h"
#include "graphics/style_metric.h"
#include "gui/description/members.h"

namespace {

constexpr int kMostTracks = 256;
constexpr const char* kStateKeys[] = {"columns{0}", "row{0}"};

} // namespace

void VoDistributeSizes(int length, VoVector<int>& sizes, const VoVector<int>& minima) {
    std::int64_t rest = std::max(length, 0), total = 0;
    for (const int size : sizes)
        total += std::max(size, 1);
    if (total != rest)
        for (int& size : sizes) {
            const int old = std::max(size, 1);
            size = static_cast<int>(std::max<std::int64_t>(old * rest / total, 1));
            rest = std::max<std::int64_t>(rest - size, 0);
            total = std::max<std::int64_t>(total - old, 1);
        }

    std::int64_t missing = 0, spare = 0;
    for (std::size_t i = 0; i < sizes.size(); ++i)
        (sizes[i] < minima[i] ? missing : spare) += std::abs(sizes[i] - minima[i]);
    if (missing > spare)
        return;
    for (std::size_t i = 0; i < sizes.size(); ++i) {
        const auto given = static_cast<int>(std::clamp<std::int64_t>(sizes[i] - minima[i], 0, missing));
        missing -= given;
        sizes[i] = std::max(sizes[i] - given, minima[i]);
    }
}

void VoMoveTrackEnd(std::size_t track, int size, VoVector<int>& sizes, const VoVector<int>& minima) {
    const int both = sizes[track] + sizes[track + 1];
    sizes[track] = std::max(std::min(size, both - minima[track + 1]), minima[track]);
    sizes[track + 1] = both - sizes[track];
}

VoSplitter::VoSplitter(VoControl* parent, const VoString& name, bool hasBackground)
    : VoPanel(parent, name, hasBackground) {
    if (!hasBackground)
        SetControlType(VoControlType::kNoBackground);
    Options().isPassive = false;
    Options().showsHover = true;
    ApplyStyleSize();
}

int VoSplitter::GetBarSize(VoAxis axis) const {
    return GetStyle().GetMetric(axis == VoAxis::kHorizontal ? VoStyleMetric::kVerticalSplitterSize
                                                            : VoStyleMetric::kHorizontalSplitterSize);
}

void VoSplitter::SetGridSize(int columns, int rows) {
    const VoGuiLock lock;
    const VoPoint size = {std::clamp(columns, 0, kMostTracks), std::clamp(rows, 0, kMostTracks)};
    VoVector<VoLink<VoControl>> cells(static_cast<std::size_t>(size.x * size.y));
    for (int row = 0; row < size.y; ++row)
        for (int column = 0; column < size.x; ++column)
            cells[row * size.x + column] = GetCellControl(column, row);
    cells_ = std::move(cells);
    for (const VoAxis axis : kAxes) {
        GetShares(axis).resize(static_cast<std::size_t>(VoAlong(size, axis)), 100);
        GetSizes(axis) = GetShares(axis);
    }
    dragged_ = {-1, -1};
    UpdateLayout();
}

VoControl* VoSplitter::GetCellControl(int column, int row) const {
    const int columns = GetCount(VoAxis::kHorizontal);
    return column < columns && row < GetCount(VoAxis::kVertical) ? cells_[row * columns + column].Get()
                                                                 : nullptr;
}

void VoSplitter::SetCellControl(int column, int row, VoControl* control) {
    if (column < 0 || column >= GetCount(VoAxis::kHorizontal) || row < 0 ||
        row >= GetCount(VoAxis::kVertical))
        VoThrowIndexOutOfRange();
    cells_[row * GetCount(VoAxis::kHorizontal) + column] = control;
    if (!control)
        return;
    control->UpdateMinimalSize();
    for (const VoAxis axis : kAxes) {
        const auto track = static_cast<std::size_t>(VoAlong(VoPoint{column, row}, axis));
        GetShares(axis)[track] = GetSizes(axis)[track] = VoAlong(control->Hints().ratio, axis);
    }
}

// Sizes

VoVector<int> VoSplitter::GetMinima(VoAxis axis) const {
    VoVector<int> minima(static_cast<std::size_t>(GetCount(axis)), 1);
    for (int row = 0; row < GetCount(VoAxis::kVertical); ++row)
        for (int column = 0; column < GetCount(VoAxis::kHorizontal); ++column)
            if (const VoControl* control = GetCellControl(column, row)) {
                int& minimum = minima[VoAlong(VoPoint{column, row}, axis)];
                minimum = std::max(minimum, VoAlong(control->GetMinimalSize(), axis));
            }
    return minima;
}

VoPoint VoSplitter::ComputeMinimalSize() {
    VoPoint size;
    for (const VoAxis axis : kAxes) {
        std::int64_t extent = std::int64_t{GetBarSize(axis)} * std::max(GetCount(axis) - 1, 0);
        for (const int minimum : GetMinima(axis))
            extent += minimum;
        VoAlong(size, axis) = VoLimitExtent(extent);
    }
    return size;
}

std::uint8_t VoSplitter::GetPlasticity() const {
    std::uint8_t plasticity = 0;
    for (const VoLink<VoControl>& control : cells_)
        if (control && control->IsVisible())
            plasticity |= (control->Hints().ratio.x > 0 ? kVoPlasticWidth : 0) |
                          (control->Hints().ratio.y > 0 ? kVoPlasticHeight : 0);
    return plasticity;
}

void VoSplitter::Layout() {
    VoPanel::Layout();
    const VoRect area = GetFreeArea();
    for (const VoAxis axis : kAxes) {
        const VoRange along = VoAlong(area, axis);
        const int bars = GetBarSize(axis) * std::max(GetCount(axis) - 1, 0);
        GetSizes(axis) = GetShares(axis);
        VoDistributeSizes(along.last - along.first + 1 - bars, GetSizes(axis), GetMinima(axis));
    }
    VoPoint place;
    for (int row = 0; row < GetCount(VoAxis::kVertical); ++row) {
        const int height = GetSizes(VoAxis::kVertical)[row];
        place.x = 0;
        for (int column = 0; column < GetCount(VoAxis::kHorizontal); ++column) {
            const int width = GetSizes(VoAxis::kHorizontal)[column];
            if (VoControl* control = GetCellControl(column, row))
                control->PlaceInCell(VoRectAt(place, {width, height}));
            place.x += width + GetBarSize(VoAxis::kHorizontal);
        }
        place.y += height + GetBarSize(VoAxis::kVertical);
    }
}

// Bars

VoRange VoSplitter::GetBar(VoAxis axis, int track) const {
    int start = VoAlong(GetFreeArea(), axis).first + track * GetBarSize(axis);
    for (int i = 0; i <= track; ++i)
        start += GetSizes(axis)[i];
    return {start, start + GetBarSize(axis) - 1};
}

VoPoint VoSplitter::HitTestBar(VoPoint point, VoPoint* grab) const {
    VoPoint bars = {-1, -1};
    if (!GetFreeArea().Contains(point))
        return bars;
    for (const VoAxis axis : kAxes)
        for (int i = 0; i < GetCount(axis) - 1; ++i)
            if (const VoRange bar = GetBar(axis, i); bar.Contains(VoAlong(point, axis))) {
                VoAlong(bars, axis) = i;
                if (grab)
                    VoAlong(*grab, axis) = VoAlong(point, axis) - bar.first;
            }
    return bars;
}

bool VoSplitter::Drag(VoPoint point) {
    if (dragged_ == VoPoint{-1, -1})
        return false;
    for (const VoAxis axis : kAxes) {
        const int bar = VoAlong(dragged_, axis);
        if (bar < 0)
            continue;
        const auto track = static_cast<std::size_t>(bar);
        const int way = VoAlong(point, axis) - VoAlong(grab_, axis) - GetBar(axis, bar).first;
        VoMoveTrackEnd(track, GetSizes(axis)[track] + way, GetSizes(axis), GetMinima(axis));
        GetShares(axis) = GetSizes(axis);
    }
    UpdateLayout();
    return true;
}

bool VoSplitter::OnInputEvent(const VoInputEvent& event) {
    switch (event.kind) {
    case VoInputKind::kPress:
    case VoInputKind::kDoubleClick:
        dragged_ = HitTestBar(event.point, &grab_);
        Repaint();
        return true;
    case VoInputKind::kRelease:
    case VoInputKind::kLeave: // a dialog gets the release
        dragged_ = {-1, -1};
        Repaint();
        return true;
    case VoInputKind::kMove:
        return Drag(event.point) || VoPanel::OnInputEvent(event);
    default:
        return VoPanel::OnInputEvent(event);
    }
}

VoCursor VoSplitter::GetCursor(VoPoint point) const {
    const VoPoint bars = dragged_ == VoPoint{-1, -1} ? HitTestBar(point) : dragged_;
    if (bars.x >= 0 && bars.y >= 0)
        return VoStdCursor::kSize;
    if (bars.x >= 0)
        return VoStdCursor::kArrowLeftRight;
    return bars.y >= 0 ? VoCursor(VoStdCursor::kArrowUpDown) : VoPanel::GetCursor(point);
}

void VoSplitter::PaintContent(VoDrawer& drawer) const {
    const VoRect area = GetFreeArea();
    for (const VoAxis axis : kAxes)
        for (int i = 0; i < GetCount(axis) - 1; ++i) {
            const VoRect bar = VoMakeRect(axis, GetBar(axis, i), VoAlong(area, VoAcross(axis)));
            GetStyle().DrawSplitterBar(*this, drawer, bar, VoAcross(axis), VoAlong(dragged_, axis) == i);
        }
}

// Descriptions and state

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
        const int columns = GetCount(VoAxis::kHorizontal);
        SetCellControl(index % columns, index / columns, child.get());
        ++index;
    }
}

bool VoSplitter::SaveState(VoXMLItem& state) const {
    VoPanel::SaveState(state);
    for (const VoAxis axis : kAxes)
        for (int i = 0; i < GetCount(axis); ++i)
            state.SetInteger(VoFormat(VoString::FromLiteral(kStateKeys[static_cast<int>(axis)]), i),
                             GetSizes(axis)[i]);
    return true;
}

void VoSplitter::LoadState(const VoXMLItem& state) {
    VoPanel::LoadState(state);
    for (const VoAxis axis : kAxes)
        for (int i = 0; i < GetCount(axis); ++i) {
            int& share = GetShares(axis)[i];
            const VoString key = VoFormat(VoString::FromLiteral(kStateKeys[static_cast<int>(axis)]), i);
            share = std::clamp(state.GetInteger(key, share), 1, kVoLargestExtent);
            GetSizes(axis)[i] = share;
        }
}

void VoSplitter::GetHelpText(VoXMLItem& hint) const {
    VoPanel::GetHelpText(hint);
    VoFillHint(
        hint, "Splitter is typically used to subdivide an area between multiple editors. ",
        {"<control>Drag a separator</control> to resize a row or column.",
         "<control>Drag a crossing of two separators</control> to resize all affected rows and columns."});
}

#include "gui/layout/grid.h"

#include "gui/control/control.h"

#include <numeric>

namespace {

// Beyond these a number in a description is a slip.
constexpr int kMostColumns = 256;
constexpr int kMostRows = 10'000;

/// Each gets its share of what is still left, so that the last one takes the rounding, too.
class Sharing {
public:
    Sharing(std::int64_t amount, std::int64_t weight) : amount_(amount), weight_(weight) {}
    int Take(int weight) { return VoLimitExtent(weight * amount_ / std::max<std::int64_t>(weight_, 1)); }
    void Give(int share, int weight) {
        amount_ -= share;
        weight_ -= weight;
    }

private:
    std::int64_t amount_;
    std::int64_t weight_;
};

} // namespace

VoLayoutGrid::VoLayoutGrid(int columns, int rows) : columnCount_(std::clamp(columns, 1, kMostColumns)) {
    SetRowCount(rows);
}

void VoLayoutGrid::AddRow() {
    if (GetRowCount() >= kMostRows)
        VoThrowIndexOutOfRange();
    currentRow_ = GetRowCount();
    currentColumn_ = 0;
    rows_.push_back({.cells = VoVector<VoControl*>(static_cast<std::size_t>(columnCount_))});
}

void VoLayoutGrid::NextCell() {
    if (currentRow_ >= GetRowCount())
        AddRow();
    if (++currentColumn_ >= columnCount_) {
        ++currentRow_;
        currentColumn_ = 0;
    }
}

void VoLayoutGrid::EndRow() {
    while (currentColumn_ != 0)
        NextCell();
}

void VoLayoutGrid::PlaceRow(VoControl& control) {
    Place(control);
    control.Hints().span.x = columnCount_;
    EndRow();
}

void VoLayoutGrid::SetCell(int column, int row, VoControl& control) {
    if (column < 0 || column >= columnCount_ || row < 0 || row >= GetRowCount())
        VoThrowIndexOutOfRange();
    // Rows stay while their controls change places, even when one becomes empty.
    VoControl*& cell = rows_[row].cells[column];
    if (cell)
        EmptyCell(*cell);
    if (control.GetPlacingLayout() == this)
        EmptyCell(control);
    AddControl(control);
    cell = &control;
    control.Hints().span = {1, 1};
}

void VoLayoutGrid::SetColumnCount(int count) {
    columnCount_ = std::clamp(count, 1, kMostColumns);
    for (Row& row : rows_) {
        for (std::size_t i = static_cast<std::size_t>(columnCount_); i < row.cells.size(); ++i)
            if (row.cells[i])
                VoLayout::RemoveControl(*row.cells[i]);
        row.cells.resize(static_cast<std::size_t>(columnCount_));
    }
    // The next control takes nobody's place.
    if (currentColumn_ >= columnCount_) {
        currentColumn_ = 0;
        ++currentRow_;
    }
}

void VoLayoutGrid::SetRowCount(int count) {
    count = std::clamp(count, 0, kMostRows);
    const VoVector<VoControl*> emptyCells(static_cast<std::size_t>(columnCount_));
    rows_.resize(static_cast<std::size_t>(count), Row{.cells = emptyCells});
    if (currentRow_ >= count) {
        currentRow_ = count;
        currentColumn_ = 0;
    }
}

void VoLayoutGrid::Place(VoControl& control) {
    if (currentRow_ >= GetRowCount())
        AddRow();
    SetCell(currentColumn_, currentRow_, control);
    NextCell();
}

std::size_t VoLayoutGrid::EmptyCell(VoControl& control) {
    VoLayout::RemoveControl(control);
    for (std::size_t i = 0; i < rows_.size(); ++i) {
        auto& cells = rows_[i].cells;
        if (const auto cell = std::find(cells.begin(), cells.end(), &control); cell != cells.end()) {
            *cell = nullptr;
            return i;
        }
    }
    return rows_.size();
}

void VoLayoutGrid::RemoveControl(VoControl& control) {
    const std::size_t row = EmptyCell(control);
    if (row == rows_.size() ||
        std::ranges::any_of(rows_[row].cells, [](const VoControl* other) { return other != nullptr; }))
        return;
    rows_.erase(rows_.begin() + static_cast<std::ptrdiff_t>(row));
    // The next control begins a row when its own is gone.
    if (static_cast<std::size_t>(currentRow_) == row)
        currentColumn_ = 0;
    else if (static_cast<std::size_t>(currentRow_) > row)
        --currentRow_;
}

int VoLayoutGrid::GetColumnSpan(const VoControl& control, int column) const {
    return std::clamp(control.Hints().span.x, 1, columnCount_ - column);
}

int VoLayoutGrid::GetRowSpan(const VoControl& control, int row) const {
    return std::clamp(control.Hints().span.y, 1, GetRowCount() - row);
}

int VoLayoutGrid::GetCellWidth(const Columns& columns, const VoControl& control, int column) const {
    const int span = GetColumnSpan(control, column);
    int width = (span - 1) * GetSpacing();
    for (int i = column; i < column + span; ++i)
        width += columns[i].width;
    return width;
}

template <class Visit>
void VoLayoutGrid::ForEachCell(Visit visit) const {
    for (int column = 0; column < columnCount_; ++column)
        for (int row = 0; row < GetRowCount(); ++row)
            if (VoControl* control = rows_[row].cells[column])
                visit(*control, row, column);
}

template <class GetHeight>
void VoLayoutGrid::MeasureRows(GetHeight getHeight) {
    for (Row& row : rows_) {
        row.isPlastic = true;
        row.height = row.need = row.weight = 0;
    }
    ForEachCell([&](const VoControl& control, int index, int) {
        if (!control.IsVisible() || GetRowSpan(control, index) > 1)
            return;
        Row& row = rows_[index];
        row.isPlastic = row.isPlastic && control.Options().isPlastic;
        row.height = std::max(row.height, getHeight(control));
        row.need = std::max(row.need, VoMeasureExtent(control, VoAxis::kVertical, VoSizeKind::kMinimal));
        row.weight = std::max(row.weight, VoGetRatio(control, VoAxis::kVertical));
    });
}

void VoLayoutGrid::MeasurePlasticRows(const Columns& columns) {
    for (Row& row : rows_)
        if (row.isPlastic)
            row.height = row.weight = 0;
    ForEachCell([&](VoControl& control, int index, int column) {
        Row& row = rows_[index];
        if (row.isPlastic && control.IsVisible() && control.Options().isPlastic &&
            GetRowSpan(control, index) <= 1)
            row.height =
                std::max(row.height, control.ComputeAutoSize(VoAxis::kHorizontal,
                                                             GetCellWidth(columns, control, column)));
    });
}

void VoLayoutGrid::WidenColumns(Columns& all, const VoControl& control, int first, int width) const {
    const int span = GetColumnSpan(control, first);
    if (span <= 1)
        return;
    const auto columns =
        std::span(all).subspan(static_cast<std::size_t>(first), static_cast<std::size_t>(span));
    width -= (span - 1) * GetSpacing();
    int total = 0, weight = 0, fixed = 0;
    for (const Column& column : columns) {
        weight += column.weight;
        if (column.weight == 0)
            fixed += column.width;
        // Up to the first one that stretches, that one included.
        if (weight == 0 || weight == column.weight)
            total += column.width;
    }
    if (total >= width)
        return;
    if (weight == 0) {
        const int share = (width - total) / static_cast<int>(columns.size());
        for (Column& column : columns)
            column.width += share;
        columns.front().width += width - total - share * static_cast<int>(columns.size());
        return;
    }
    const auto share = [&](const Column& column) { // rounded up: together they are never too narrow
        return VoLimitExtent((std::int64_t{column.weight} * (width - fixed) + weight - 1) / weight);
    };
    for (Column& column : columns)
        if (column.weight > 0)
            column.width = std::max(column.width, share(column));
}

void VoLayoutGrid::ShareHeight(int height, int spacing) {
    VoVector<Row*> sharing;
    std::int64_t weight = 0, free = std::int64_t{height} + spacing;
    for (Row& row : rows_) {
        if (row.weight > 0)
            sharing.push_back(&row);
        else
            free -= row.height;
        weight += row.weight;
        free -= row.weight > 0 || row.height > 0 ? spacing : 0;
    }
    // Those that need more than their share get that first, which leaves less to the others.
    const auto needsMore = [&](Row* row) {
        if (row->weight * free >= row->need * weight)
            return false;
        row->height = row->need;
        free -= row->need;
        weight -= row->weight;
        return true;
    };
    while (std::erase_if(sharing, needsMore) > 0)
        ;
    Sharing rest(free, weight);
    for (Row* row : sharing) {
        row->height = rest.Take(row->weight);
        rest.Give(row->height, row->weight);
    }
}

void VoLayoutGrid::ShareWidth(Columns& columns, int width) {
    std::int64_t weight = 0, free = width;
    for (const Column& column : columns) {
        weight += column.weight;
        if (column.weight == 0)
            free -= column.width;
    }
    Sharing sharing(free, weight);
    for (Column& column : columns)
        if (column.weight > 0) {
            column.width = std::max(column.width, sharing.Take(column.weight));
            sharing.Give(column.width, column.weight);
        }
}

VoRect VoLayoutGrid::Arrange(VoControl&, VoRect area) {
    const int spacing = GetSpacing();
    MeasureRows(
        [](const VoControl& control) { return control.GetShownSize().y + 2 * control.Hints().border.y; });
    if (fillsVertically_)
        ShareHeight(area.GetHeight(), spacing);

    Columns columns(static_cast<std::size_t>(columnCount_));
    const auto measureWidth = [this](VoControl& control, int row) {
        return control.Options().isPlastic
                   ? control.ComputeAutoSize(VoAxis::kVertical, rows_[row].height)
                   : VoMeasureExtent(control, VoAxis::kHorizontal, VoSizeKind::kCurrent);
    };
    ForEachCell([&](VoControl& control, int row, int index) {
        if (rows_[row].isPlastic || GetColumnSpan(control, index) > 1)
            return;
        Column& column = columns[index];
        const int ratio = VoGetRatio(control, VoAxis::kHorizontal);
        if (control.Options().isPlastic || ratio == 0)
            column.width = std::max(column.width, measureWidth(control, row));
        else
            column.weight = std::max(column.weight, ratio);
    });
    for (Column& column : columns)
        if (column.width == 0 && column.weight == 0)
            column.weight = 1;
    ForEachCell([&](VoControl& control, int row, int column) {
        if (VoGetRatio(control, VoAxis::kHorizontal) == 0)
            WidenColumns(columns, control, column, measureWidth(control, row));
        else if (control.IsVisible())
            WidenColumns(columns, control, column,
                         VoMeasureExtent(control, VoAxis::kHorizontal, VoSizeKind::kMinimal));
    });
    ShareWidth(columns, area.GetWidth() - (columnCount_ - 1) * spacing);
    MeasurePlasticRows(columns);
    if (fillsVertically_) // now that wrapped text has its height
        ShareHeight(area.GetHeight(), spacing);

    int y = area.top;
    for (std::size_t r = 0; r < rows_.size(); ++r) {
        if (rows_[r].height <= 0)
            continue;
        int x = area.left;
        for (std::size_t c = 0; c < columns.size(); ++c) {
            // A hidden one keeps its size until it is shown again.
            if (VoControl* control = rows_[r].cells[c]; control && control->IsVisible()) {
                VoPoint size = {GetCellWidth(columns, *control, static_cast<int>(c)), -spacing};
                for (int i = 0; i < GetRowSpan(*control, static_cast<int>(r)); ++i)
                    size.y += rows_[r + static_cast<std::size_t>(i)].height + spacing;
                control->PlaceInCell(VoRectAt({x, y}, size));
            }
            x += columns[c].width + spacing;
        }
        y += rows_[r].height + spacing;
    }
    return {area.left, y, area.right, area.bottom};
}

void VoLayoutGrid::ComputeSize(VoControl& owner, VoLayoutNeed& need, VoSizeKind kind) {
    const int spacing = GetSpacing();
    MeasureRows(
        [kind](const VoControl& control) { return VoMeasureExtent(control, VoAxis::kVertical, kind); });

    Columns columns(static_cast<std::size_t>(columnCount_));
    const bool hasOnlyText = std::ranges::all_of(rows_, &Row::isPlastic);
    bool isEmpty = true;
    ForEachCell([&](VoControl& control, int index, int place) {
        const Row& row = rows_[index];
        if (!control.IsVisible() || (row.isPlastic && !hasOnlyText))
            return;
        isEmpty = false;
        if (GetColumnSpan(control, place) > 1)
            return;
        Column& column = columns[place];
        if (control.Options().isPlastic && !hasOnlyText) {
            column.width = std::max(column.width, control.ComputeAutoSize(VoAxis::kVertical, row.height));
        } else {
            column.width = std::max(column.width, VoMeasureExtent(control, VoAxis::kHorizontal, kind));
            column.weight = std::max(column.weight, VoGetRatio(control, VoAxis::kHorizontal));
        }
    });
    if (isEmpty)
        return;
    ForEachCell([&](const VoControl& control, int row, int column) {
        const bool keepsWidth = VoGetRatio(control, VoAxis::kHorizontal) == 0;
        if (control.IsVisible() && (hasOnlyText || !rows_[row].isPlastic))
            WidenColumns(
                columns, control, column,
                VoMeasureExtent(control, VoAxis::kHorizontal, keepsWidth ? kind : VoSizeKind::kMinimal));
    });

    // Columns that stretch become proportional to their weights, each at least as wide as it was.
    std::int64_t weight = 0, total = 0;
    for (const Column& column : columns)
        weight += column.weight;
    for (const Column& column : columns)
        if (column.weight > 0)
            total = std::max(total, column.width * weight / column.weight);
    std::int64_t width = std::int64_t{columnCount_ - 1} * spacing;
    for (Column& column : columns) {
        if (column.weight > 0)
            column.width = VoLimitExtent(column.weight * total / weight);
        width += column.width;
    }
    if (hasOnlyText) // as high as it is in the width that it gets at least
        ShareWidth(columns, owner.ScaleWidth(owner.GetMinimalClientSize().x) - (columnCount_ - 1) * spacing);
    MeasurePlasticRows(columns);

    std::int64_t height = -spacing;
    for (const Row& row : rows_)
        if (row.height > 0)
            height += row.height + spacing;
    height = std::max<std::int64_t>(height, 0);

    const int excess = need.TakeStrip(VoAxis::kVertical, VoLimitExtent(height) + spacing);
    need.trailingFirst = {0, std::min(excess, spacing)};
    need.trailingLast.x = 0;
    need.Require(VoAxis::kHorizontal, VoLimitExtent(width));
}

std::uint8_t VoLayoutGrid::GetPlasticity() const {
    std::uint8_t plasticity = 0;
    ForEachCell([&](const VoControl& control, int, int) {
        if (!control.IsVisible())
            return;
        const std::uint8_t own = control.GetPlasticity(); // of all that lies in it: asked once
        if (VoGetRatio(control, VoAxis::kHorizontal) > 0)
            plasticity |= own & kVoPlasticWidth;
        if (fillsVertically_ && VoGetRatio(control, VoAxis::kVertical) > 0)
            plasticity |= own & kVoPlasticHeight;
    });
    return plasticity;
}

void VoLayoutGrid::LoadXmlAttributes(const VoXMLItem& element) {
    VoLayout::LoadXmlAttributes(element);
    if (element.FindAttribute("columns"))
        SetColumnCount(element.GetInteger("columns", 1));
    if (element.FindAttribute("rows"))
        SetRowCount(element.GetInteger("rows", 0));
    fillsVertically_ = element.GetInteger("verticalfill", fillsVertically_) != 0;
}

void VoLayoutGrid::LoadControlXmlAttributes(VoControl& control, const VoXMLItem& element) {
    VoPoint& span = control.Hints().span;
    span.x = std::clamp(element.GetInteger("hspan", span.x), 1, kMostColumns);
    for (int i = 1; i < span.x; ++i)
        NextCell();
    span.y = std::clamp(element.GetInteger("vspan", span.y), 1, kMostRows);
}

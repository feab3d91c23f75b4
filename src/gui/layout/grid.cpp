#include "gui/layout/grid.h"

#include "gui/control/control.h"

#include <numeric>

namespace {

// Limits for XML descriptions. Larger numbers are typing errors and would use too much memory.
constexpr int kMaxColumns = 256;
constexpr int kMaxRows = 10'000;

/// Distributes pixels in proportion to stretch factors. Each share is computed from the remaining pixels, so
/// that the last share includes the rounding error.
class ExtentDistributor {
public:
    ExtentDistributor(std::int64_t amount, std::int64_t weight)
        : remainingAmount_(amount), remainingWeight_(weight) {}
    int GetShare(int weight) {
        return VoClampExtent(weight * remainingAmount_ / std::max<std::int64_t>(remainingWeight_, 1));
    }
    void Subtract(int share, int weight) {
        remainingAmount_ -= share;
        remainingWeight_ -= weight;
    }

private:
    std::int64_t remainingAmount_;
    std::int64_t remainingWeight_;
};

} // namespace

VoLayoutGrid::VoLayoutGrid(int columns, int rows) : columnCount_(std::clamp(columns, 1, kMaxColumns)) {
    SetRowCount(rows);
}

void VoLayoutGrid::AddRow() {
    if (GetRowCount() >= kMaxRows)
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
    control.GetLayoutHints().span.x = columnCount_;
    EndRow();
}

void VoLayoutGrid::SetCell(int column, int row, VoControl& control) {
    if (column < 0 || column >= columnCount_ || row < 0 || row >= GetRowCount())
        VoThrowIndexOutOfRange();
    // Remove controls by `RemoveFromCell`. `RemoveControl` would also delete a row that becomes empty, so
    // that `row` could refer to the wrong row.
    VoControl*& cell = rows_[row].cells[column];
    if (cell)
        RemoveFromCell(*cell);
    if (control.GetContainingLayout() == this)
        RemoveFromCell(control);
    AddControl(control);
    cell = &control;
    control.GetLayoutHints().span = {1, 1};
}

void VoLayoutGrid::SetColumnCount(int count) {
    columnCount_ = std::clamp(count, 1, kMaxColumns);
    for (Row& row : rows_) {
        for (std::size_t i = static_cast<std::size_t>(columnCount_); i < row.cells.size(); ++i)
            if (row.cells[i])
                VoLayout::RemoveControl(*row.cells[i]);
        row.cells.resize(static_cast<std::size_t>(columnCount_));
    }
    // If the current cell no longer exists, continue in the next row. Otherwise the next control could
    // replace an existing control.
    if (currentColumn_ >= columnCount_) {
        currentColumn_ = 0;
        ++currentRow_;
    }
}

void VoLayoutGrid::SetRowCount(int count) {
    count = std::clamp(count, 0, kMaxRows);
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

std::size_t VoLayoutGrid::RemoveFromCell(VoControl& control) {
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
    const std::size_t row = RemoveFromCell(control);
    if (row == rows_.size() ||
        std::ranges::any_of(rows_[row].cells, [](const VoControl* other) { return other != nullptr; }))
        return;
    rows_.erase(rows_.begin() + static_cast<std::ptrdiff_t>(row));
    // If the current row was deleted, continue in the first column of the next row.
    if (static_cast<std::size_t>(currentRow_) == row)
        currentColumn_ = 0;
    else if (static_cast<std::size_t>(currentRow_) > row)
        --currentRow_;
}

int VoLayoutGrid::GetColumnSpan(const VoControl& control, int column) const {
    return std::clamp(control.GetLayoutHints().span.x, 1, columnCount_ - column);
}

int VoLayoutGrid::GetRowSpan(const VoControl& control, int row) const {
    return std::clamp(control.GetLayoutHints().span.y, 1, GetRowCount() - row);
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
        row.hasOnlyWrappingControls = true;
        row.height = row.minHeight = row.stretchFactor = 0;
    }
    ForEachCell([&](const VoControl& control, int index, int) {
        if (!control.IsVisible() || GetRowSpan(control, index) > 1)
            return;
        Row& row = rows_[index];
        row.hasOnlyWrappingControls = row.hasOnlyWrappingControls && control.GetOptions().wrapsContent;
        row.height = std::max(row.height, getHeight(control));
        row.minHeight =
            std::max(row.minHeight, VoMeasureExtent(control, VoAxis::kVertical, VoSizeKind::kMinimal));
        row.stretchFactor = std::max(row.stretchFactor, VoGetStretchFactor(control, VoAxis::kVertical));
    });
}

void VoLayoutGrid::MeasureWrappingRows(const Columns& columns) {
    for (Row& row : rows_)
        if (row.hasOnlyWrappingControls)
            row.height = row.stretchFactor = 0;
    ForEachCell([&](VoControl& control, int index, int column) {
        Row& row = rows_[index];
        if (row.hasOnlyWrappingControls && control.IsVisible() && control.GetOptions().wrapsContent &&
            GetRowSpan(control, index) <= 1)
            row.height =
                std::max(row.height, control.ComputeAutoSize(VoAxis::kHorizontal,
                                                             GetCellWidth(columns, control, column)));
    });
}

void VoLayoutGrid::WidenColumns(Columns& allColumns, const VoControl& control, int firstColumn,
                                int width) const {
    const int span = GetColumnSpan(control, firstColumn);
    if (span <= 1)
        return;
    const auto columns =
        std::span(allColumns).subspan(static_cast<std::size_t>(firstColumn), static_cast<std::size_t>(span));
    width -= (span - 1) * GetSpacing();
    int total = 0, stretchSum = 0, fixed = 0;
    for (const Column& column : columns) {
        stretchSum += column.stretchFactor;
        if (column.stretchFactor == 0)
            fixed += column.width;
        // The check whether the control already fits only counts the columns up to and including the first
        // one that stretches.
        if (stretchSum == 0 || stretchSum == column.stretchFactor)
            total += column.width;
    }
    if (total >= width)
        return;
    if (stretchSum == 0) {
        const int share = (width - total) / static_cast<int>(columns.size());
        for (Column& column : columns)
            column.width += share;
        columns.front().width += width - total - share * static_cast<int>(columns.size());
        return;
    }
    const auto share = [&](const Column& column) { // rounded up, so that the columns together are wide enough
        return VoClampExtent((std::int64_t{column.stretchFactor} * (width - fixed) + stretchSum - 1) /
                             stretchSum);
    };
    for (Column& column : columns)
        if (column.stretchFactor > 0)
            column.width = std::max(column.width, share(column));
}

void VoLayoutGrid::DistributeHeight(int height, int spacing) {
    VoVector<Row*> stretchingRows;
    std::int64_t stretchSum = 0, free = std::int64_t{height} + spacing;
    for (Row& row : rows_) {
        if (row.stretchFactor > 0)
            stretchingRows.push_back(&row);
        else
            free -= row.height;
        stretchSum += row.stretchFactor;
        free -= row.stretchFactor > 0 || row.height > 0 ? spacing : 0;
    }
    // Rows whose minimal height exceeds their share get the minimal height first. The other rows share the
    // rest.
    const auto takeMinHeight = [&](Row* row) {
        if (row->stretchFactor * free >= row->minHeight * stretchSum)
            return false;
        row->height = row->minHeight;
        free -= row->minHeight;
        stretchSum -= row->stretchFactor;
        return true;
    };
    while (std::erase_if(stretchingRows, takeMinHeight) > 0)
        ;
    ExtentDistributor distributor(free, stretchSum);
    for (Row* row : stretchingRows) {
        row->height = distributor.GetShare(row->stretchFactor);
        distributor.Subtract(row->height, row->stretchFactor);
    }
}

void VoLayoutGrid::DistributeWidth(Columns& columns, int width) {
    std::int64_t stretchSum = 0, free = width;
    for (const Column& column : columns) {
        stretchSum += column.stretchFactor;
        if (column.stretchFactor == 0)
            free -= column.width;
    }
    ExtentDistributor distributor(free, stretchSum);
    for (Column& column : columns)
        if (column.stretchFactor > 0) {
            column.width = std::max(column.width, distributor.GetShare(column.stretchFactor));
            distributor.Subtract(column.width, column.stretchFactor);
        }
}

VoRect VoLayoutGrid::Arrange(VoControl&, VoRect area) {
    const int spacing = GetSpacing();
    MeasureRows([](const VoControl& control) {
        return control.GetCurrentSize().y + 2 * control.GetLayoutHints().margin.y;
    });
    if (fillsVertically_)
        DistributeHeight(area.GetHeight(), spacing);

    Columns columns(static_cast<std::size_t>(columnCount_));
    const auto measureWidth = [this](VoControl& control, int row) {
        return control.GetOptions().wrapsContent
                   ? control.ComputeAutoSize(VoAxis::kVertical, rows_[row].height)
                   : VoMeasureExtent(control, VoAxis::kHorizontal, VoSizeKind::kCurrent);
    };
    ForEachCell([&](VoControl& control, int row, int index) {
        if (rows_[row].hasOnlyWrappingControls || GetColumnSpan(control, index) > 1)
            return;
        Column& column = columns[index];
        const int stretchFactor = VoGetStretchFactor(control, VoAxis::kHorizontal);
        if (control.GetOptions().wrapsContent || stretchFactor == 0)
            column.width = std::max(column.width, measureWidth(control, row));
        else
            column.stretchFactor = std::max(column.stretchFactor, stretchFactor);
    });
    for (Column& column : columns)
        if (column.width == 0 && column.stretchFactor == 0)
            column.stretchFactor = 1;
    ForEachCell([&](VoControl& control, int row, int column) {
        if (VoGetStretchFactor(control, VoAxis::kHorizontal) == 0)
            WidenColumns(columns, control, column, measureWidth(control, row));
        else if (control.IsVisible())
            WidenColumns(columns, control, column,
                         VoMeasureExtent(control, VoAxis::kHorizontal, VoSizeKind::kMinimal));
    });
    DistributeWidth(columns, area.GetWidth() - (columnCount_ - 1) * spacing);
    MeasureWrappingRows(columns);
    if (fillsVertically_) // again, because the height of wrapped text is only known now
        DistributeHeight(area.GetHeight(), spacing);

    int y = area.top;
    for (std::size_t r = 0; r < rows_.size(); ++r) {
        if (rows_[r].height <= 0)
            continue;
        int x = area.left;
        for (std::size_t c = 0; c < columns.size(); ++c) {
            // Hidden controls keep their size until they are visible again.
            if (VoControl* control = rows_[r].cells[c]; control && control->IsVisible()) {
                VoPoint size = {GetCellWidth(columns, *control, static_cast<int>(c)), -spacing};
                for (int i = 0; i < GetRowSpan(*control, static_cast<int>(r)); ++i)
                    size.y += rows_[r + static_cast<std::size_t>(i)].height + spacing;
                control->PlaceInCell(VoMakeRectAt({x, y}, size));
            }
            x += columns[c].width + spacing;
        }
        y += rows_[r].height + spacing;
    }
    return {area.left, y, area.right, area.bottom};
}

void VoLayoutGrid::ComputeSize(VoControl& owner, VoLayoutRequirement& requirement, VoSizeKind kind) {
    const int spacing = GetSpacing();
    MeasureRows(
        [kind](const VoControl& control) { return VoMeasureExtent(control, VoAxis::kVertical, kind); });

    Columns columns(static_cast<std::size_t>(columnCount_));
    const bool hasOnlyWrappingRows = std::ranges::all_of(rows_, &Row::hasOnlyWrappingControls);
    bool isEmpty = true;
    ForEachCell([&](VoControl& control, int index, int columnIndex) {
        const Row& row = rows_[index];
        if (!control.IsVisible() || (row.hasOnlyWrappingControls && !hasOnlyWrappingRows))
            return;
        isEmpty = false;
        if (GetColumnSpan(control, columnIndex) > 1)
            return;
        Column& column = columns[columnIndex];
        if (control.GetOptions().wrapsContent && !hasOnlyWrappingRows) {
            column.width = std::max(column.width, control.ComputeAutoSize(VoAxis::kVertical, row.height));
        } else {
            column.width = std::max(column.width, VoMeasureExtent(control, VoAxis::kHorizontal, kind));
            column.stretchFactor =
                std::max(column.stretchFactor, VoGetStretchFactor(control, VoAxis::kHorizontal));
        }
    });
    if (isEmpty)
        return;
    ForEachCell([&](const VoControl& control, int row, int column) {
        const bool keepsWidth = VoGetStretchFactor(control, VoAxis::kHorizontal) == 0;
        if (control.IsVisible() && (hasOnlyWrappingRows || !rows_[row].hasOnlyWrappingControls))
            WidenColumns(
                columns, control, column,
                VoMeasureExtent(control, VoAxis::kHorizontal, keepsWidth ? kind : VoSizeKind::kMinimal));
    });

    // Makes the widths of the stretching columns proportional to their stretch factors without making any
    // column narrower.
    std::int64_t stretchSum = 0, total = 0;
    for (const Column& column : columns)
        stretchSum += column.stretchFactor;
    for (const Column& column : columns)
        if (column.stretchFactor > 0)
            total = std::max(total, column.width * stretchSum / column.stretchFactor);
    std::int64_t width = std::int64_t{columnCount_ - 1} * spacing;
    for (Column& column : columns) {
        if (column.stretchFactor > 0)
            column.width = VoClampExtent(column.stretchFactor * total / stretchSum);
        width += column.width;
    }
    if (hasOnlyWrappingRows) // the height of wrapped text is measured at the minimal client width
        DistributeWidth(columns,
                        owner.ScaleWidth(owner.GetMinimalClientSize().x) - (columnCount_ - 1) * spacing);
    MeasureWrappingRows(columns);

    std::int64_t height = -spacing;
    for (const Row& row : rows_)
        if (row.height > 0)
            height += row.height + spacing;
    height = std::max<std::int64_t>(height, 0);

    const int excess = requirement.AddStrip(VoAxis::kVertical, VoClampExtent(height) + spacing);
    requirement.trailingSpacingTopLeft = {0, std::min(excess, spacing)};
    requirement.trailingSpacingBottomRight.x = 0;
    requirement.RequireInnerExtent(VoAxis::kHorizontal, VoClampExtent(width));
}

std::uint8_t VoLayoutGrid::GetPlasticity() const {
    std::uint8_t plasticity = 0;
    ForEachCell([&](const VoControl& control, int, int) {
        if (!control.IsVisible())
            return;
        // Call `GetPlasticity` only once for each control, because it visits all descendants.
        const std::uint8_t controlPlasticity = control.GetPlasticity();
        if (VoGetStretchFactor(control, VoAxis::kHorizontal) > 0)
            plasticity |= controlPlasticity & kVoStretchWidth;
        if (fillsVertically_ && VoGetStretchFactor(control, VoAxis::kVertical) > 0)
            plasticity |= controlPlasticity & kVoStretchHeight;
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
    VoPoint& span = control.GetLayoutHints().span;
    span.x = std::clamp(element.GetInteger("hspan", span.x), 1, kMaxColumns);
    for (int i = 1; i < span.x; ++i)
        NextCell();
    span.y = std::clamp(element.GetInteger("vspan", span.y), 1, kMaxRows);
}

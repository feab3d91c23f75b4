/*
 * Arranges controls in a grid whose rows are all equally high. The Place methods store each
 * control's part in its span, and `ForEachCell` alone turns the order of the controls into rows
 * and columns. Measuring and arranging both run through it, so they agree on every cell.
 * `ComputeSize` has to run before `Arrange`, because it chooses the column count that `Arrange`
 * reads from `columnCount_`.
 */
#include "host/window/parameter_column_layout.h"

#include "gui/control/control.h"

void VoParameterColumnLayout::PlaceControl(VoControl& control, CellPart part) {
    AddControl(control);
    control.GetLayoutHints().span = {part, 1};
}

// The two must be added directly one after the other, because `ForEachCell` tells labels from
// values only by their alternation.
void VoParameterColumnLayout::PlaceLabeled(VoControl& label, VoControl& control) {
    PlaceControl(label, kLabelOrValue);
    PlaceControl(control, kLabelOrValue);
}

void VoParameterColumnLayout::PlaceUnlabeled(VoControl& control) {
    PlaceControl(control, kWholeCell);
}

void VoParameterColumnLayout::PlaceHeading(VoControl& heading) {
    PlaceControl(heading, kWholeRow);
}

// With two columns, a heading, a labeled pair, an unlabeled control and another heading get the
// cells (0,0), (1,0) twice, (1,1) and (2,0), which makes three rows.
template <class Visit>
int VoParameterColumnLayout::ForEachCell(int columnCount, Visit visit) const {
    int row = 0, column = 0;
    bool isLabel = true;
    for (VoControl* const control : GetControls()) {
        const int part = control->GetLayoutHints().span.x;
        // The row changes only when another control follows, so a full last row leaves no empty
        // row behind it.
        if (column == columnCount || (part == kWholeRow && column > 0)) {
            ++row;
            column = 0;
        }
        visit(*control, row, column, part == kLabelOrValue && isLabel);
        if (part == kLabelOrValue)
            isLabel = !isLabel;
        // A heading marks its row as full. After a label, `isLabel` is false, so the column stays
        // the same for the value.
        if (part == kWholeRow)
            column = columnCount;
        else if (isLabel)
            ++column;
    }
    return row + (column > 0);
}

VoParameterColumnLayout::Measurements VoParameterColumnLayout::MeasureColumns(int columnCount) const {
    const int spacing = GetSpacing();
    Measurements measurements{.columns = VoVector<Column>(static_cast<std::size_t>(columnCount))};
    measurements.rows =
        ForEachCell(columnCount, [&](const VoControl& control, int, int columnIndex, bool isLabel) {
            const int width = VoMeasureExtent(control, VoAxis::kHorizontal, VoSizeKind::kMinimal);
            const int height = VoMeasureExtent(control, VoAxis::kVertical, VoSizeKind::kMinimal);
            Column& column = measurements.columns[columnIndex];
            const int part = control.GetLayoutHints().span.x;
            int& widest = isLabel                 ? column.labelWidth
                          : part == kLabelOrValue ? column.valueWidth
                                                  : column.unlabeledWidth;
            // A heading extends over all columns, so its width must not widen the first one. Its
            // height still counts for the common row height.
            if (part != kWholeRow)
                widest = std::max(widest, width);
            measurements.rowHeight = std::max(measurements.rowHeight, height);
        });
    measurements.width = (columnCount - 1) * GetColumnSpacing();
    for (Column& column : measurements.columns) {
        // With a spacing of 4, a label of 50, a value of 100 and an unlabeled control of 120 give
        // max(120, 154) = 154.
        column.width = std::max(column.unlabeledWidth, column.labelWidth + spacing + column.valueWidth);
        measurements.width += column.width;
    }
    return measurements;
}

int VoParameterColumnLayout::ComputeColumnCount(const VoControl& owner) const {
    const VoControl& window = owner.GetWindow();
    VoStyle& style = owner.GetStyle();
    const int windowClientWidth = style.OuterToClientExtent(window, VoAxis::kHorizontal, window.GetSize().x);
    const int availableWidth = style.OuterToClientExtent(owner, VoAxis::kHorizontal, windowClientWidth);
    int count = 1; // columns that the longest row could fill
    // Without a column limit, only headings break rows, so the highest index gives the longest run
    // of cells between headings.
    ForEachCell(std::numeric_limits<int>::max(), [&](const VoControl&, int, int columnIndex, bool) {
        count = std::max(count, columnIndex + 1);
    });
    // Each attempt measures anew, because another count moves controls to other columns. A single
    // column is accepted even if it is too wide.
    while (count > 1 && MeasureColumns(count).width > availableWidth)
        --count;
    return count;
}

VoRect VoParameterColumnLayout::Arrange(VoControl&, VoRect area) {
    Measurements measurements = MeasureColumns(columnCount_);
    const int spacing = GetSpacing();
    int left = area.left, remainingWidth = area.GetWidth() - measurements.width,
        remainingColumns = columnCount_;
    for (Column& column : measurements.columns) {
        // Dividing by the columns still left loses no pixel to rounding: 10 extra pixels for three
        // columns become 3, 3 and 4.
        const int extraWidth = remainingWidth / remainingColumns--;
        remainingWidth -= extraWidth;
        column.width += extraWidth;
        column.left = left;
        left += column.width + GetColumnSpacing();
    }
    ForEachCell(columnCount_, [&](VoControl& control, int row, int columnIndex, bool isLabel) {
        const Column& column = measurements.columns[columnIndex];
        const int part = control.GetLayoutHints().span.x,
                  top = area.top + row * (measurements.rowHeight + spacing);
        // Right and bottom edges are inclusive, hence the -1.
        VoRect cell = {column.left, top, column.left + column.width - 1, top + measurements.rowHeight - 1};
        if (part == kWholeRow)
            cell.right = area.right;
        else if (isLabel)
            cell.right = cell.left + column.labelWidth - 1;
        else if (part == kLabelOrValue)
            cell.left += column.labelWidth + spacing;
        control.PlaceInCell(cell);
    });
    area.top += measurements.rows * (measurements.rowHeight + spacing);
    return area;
}

void VoParameterColumnLayout::ComputeSize(VoControl& owner, VoLayoutRequirement& requirement, VoSizeKind) {
    columnCount_ = ComputeColumnCount(owner);
    const Measurements measurements = MeasureColumns(columnCount_);
    // Only the width of one column is required, so that the window can become narrower than the
    // present columns need.
    requirement.RequireInnerExtent(VoAxis::kHorizontal, MeasureColumns(1).width);
    // Without rows, the term is minus one spacing, which the maximum turns into 0.
    requirement.RequireInnerExtent(
        VoAxis::kVertical,
        std::max(measurements.rows * (measurements.rowHeight + GetSpacing()) - GetSpacing(), 0));
}

std::uint8_t VoParameterColumnLayout::GetPlasticity() const {
    std::uint8_t plasticity = 0;
    for (const VoControl* control : GetControls())
        plasticity |= control->GetPlasticity() & kVoStretchWidth;
    return plasticity;
}

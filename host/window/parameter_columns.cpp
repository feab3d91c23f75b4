/*
 * Flows labeled pairs, lone controls and headings into as many columns as the window's width
 * allows. The order in which controls are added decides their places, which `ForEachPlace` derives
 * anew for counting, measuring and arranging. `ComputeSize` stores the count in `columns_`;
 * `Arrange` relies on it, and `IsOutdated` compares it with the count for the current width.
 */
#include "host/window/parameter_columns.h"

#include "gui/control/control.h"

void VoParameterColumns::PlacePart(VoControl& control, Part part) {
    AddControl(control);
    control.Hints().span = {part, 1};
}

void VoParameterColumns::PlaceLabeled(VoControl& label, VoControl& control) {
    PlacePart(label, kLabelOrValue);
    PlacePart(control, kLabelOrValue);
}

void VoParameterColumns::PlaceAlone(VoControl& control) {
    PlacePart(control, kWholeCell);
}

void VoParameterColumns::PlaceHeading(VoControl& heading) {
    PlacePart(heading, kWholeRow);
}

// Walks through the controls in the order they were added. `columns` must be at least 1. A label
// and its value are visited with the same row and column, and the column advances after the value.
template <class Visit>
int VoParameterColumns::ForEachPlace(int columns, Visit visit) const {
    int row = 0, column = 0;
    bool isLabel = true;
    for (VoControl* const control : GetControls()) {
        const int part = control->Hints().span.x;
        // A heading needs a new row only if the current one has been begun, so a heading at the
        // very top stays in row 0.
        if (column == columns || (part == kWholeRow && column > 0)) {
            ++row;
            column = 0;
        }
        visit(*control, row, column, part == kLabelOrValue && isLabel);
        if (part == kLabelOrValue)
            isLabel = !isLabel;
        if (part == kWholeRow)
            column = columns;
        else if (isLabel)
            ++column;
    }
    // Counts the last row if something has completed a cell in it. Without controls, the result is
    // 0.
    return row + (column > 0);
}

VoParameterColumns::Measure VoParameterColumns::MeasureColumns(int count) const {
    const int spacing = GetSpacing();
    Measure measure{.columns = VoVector<Column>(static_cast<std::size_t>(count))};
    measure.rows = ForEachPlace(count, [&](const VoControl& control, int, int place, bool isLabel) {
        const int width = VoMeasureExtent(control, VoAxis::kHorizontal, VoSizeKind::kMinimal);
        const int height = VoMeasureExtent(control, VoAxis::kVertical, VoSizeKind::kMinimal);
        Column& column = measure.columns[place];
        const int part = control.Hints().span.x;
        // For a heading, this selects `alone`, but the check below keeps its width out.
        int& widest = isLabel ? column.label : part == kLabelOrValue ? column.value : column.alone;
        if (part != kWholeRow)
            widest = std::max(widest, width);
        measure.rowHeight = std::max(measure.rowHeight, height);
    });
    // There are gaps only between columns: three columns have two.
    measure.width = (count - 1) * GetColumnSpacing();
    for (Column& column : measure.columns) {
        column.width = std::max(column.alone, column.label + spacing + column.value);
        measure.width += column.width;
    }
    return measure;
}

int VoParameterColumns::CountColumns(const VoControl& owner) const {
    const VoControl& window = owner.GetWindow();
    VoStyle& style = owner.GetStyle();
    // The width is derived from the window and not from the owner's own size, first without the
    // window's border and then without the owner's.
    const int inWindow = style.OuterToClientExtent(window, VoAxis::kHorizontal, window.GetSize().x);
    const int room = style.OuterToClientExtent(owner, VoAxis::kHorizontal, inWindow);
    int count = 1; // that any row could fill
    ForEachPlace(std::numeric_limits<int>::max(),
                 [&](const VoControl&, int, int place, bool) { count = std::max(count, place + 1); });
    // Tries smaller counts until the minimal widths fit, and stops at 1 in any case.
    while (count > 1 && MeasureColumns(count).width > room)
        --count;
    return count;
}

VoRect VoParameterColumns::Arrange(VoControl&, VoRect area) {
    Measure measure = MeasureColumns(columns_);
    const int spacing = GetSpacing();
    int left = area.left, free = area.GetWidth() - measure.width, count = columns_;
    for (Column& column : measure.columns) {
        // If the area is narrower than the measured width, `free` is negative and the columns
        // shrink. For -10 and three columns, the shares are -3, -3 and -4.
        const int share = free / count--;
        free -= share;
        column.width += share;
        column.left = left;
        left += column.width + GetColumnSpacing();
    }
    ForEachPlace(columns_, [&](VoControl& control, int row, int place, bool isLabel) {
        const Column& column = measure.columns[place];
        const int part = control.Hints().span.x, top = area.top + row * (measure.rowHeight + spacing);
        VoRect cell = {column.left, top, column.left + column.width - 1, top + measure.rowHeight - 1};
        // A lone control matches none of these cases and keeps the whole column. In a column 200
        // wide starting at 0, with a label width of 50 and a spacing of 4, the label gets 0 to 49
        // and the value 54 to 199.
        if (part == kWholeRow)
            cell.right = area.right;
        else if (isLabel)
            cell.right = cell.left + column.label - 1;
        else if (part == kLabelOrValue)
            cell.left += column.label + spacing;
        control.PlaceInCell(cell);
    });
    // The area that remains begins one spacing below the last row, or is unchanged if there are no
    // rows.
    area.top += measure.rows * (measure.rowHeight + spacing);
    return area;
}

void VoParameterColumns::ComputeSize(VoControl& owner, VoLayoutNeed& need, VoSizeKind) {
    columns_ = CountColumns(owner);
    const Measure measure = MeasureColumns(columns_);
    need.Require(VoAxis::kHorizontal, MeasureColumns(1).width);
    need.Require(VoAxis::kVertical,
                 std::max(measure.rows * (measure.rowHeight + GetSpacing()) - GetSpacing(), 0));
}

// Passes on only the width flag, which is set as soon as one control has it.
std::uint8_t VoParameterColumns::GetPlasticity() const {
    std::uint8_t plasticity = 0;
    for (const VoControl* control : GetControls())
        plasticity |= control->GetPlasticity() & kVoPlasticWidth;
    return plasticity;
}

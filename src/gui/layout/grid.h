#pragma once

#include "gui/layout/layout.h"

/// Rows and columns, filled like a page of text. Columns are as wide as their widest control that doesn't
/// stretch, and the others share the rest. Rows are as high as their highest control, and what is below them
/// goes to the next layout.
class VoLayoutGrid final : public VoLayout {
public:
    explicit VoLayoutGrid(int columns = 1, int rows = 0);

    void AddRow();
    /// Leaves a cell empty.
    void NextCell();
    /// The next control begins a row.
    void EndRow();
    /// Places a control that takes all columns.
    void PlaceRow(VoControl& control);
    /// A control that was in the cell leaves the grid.
    void SetCell(int column, int row, VoControl& control);
    void SetColumnCount(int count);
    void SetRowCount(int count);
    int GetRowCount() const { return static_cast<int>(rows_.size()); }
    /// Rows share the height, too.
    void SetVerticalFill(bool isOn) { fillsVertically_ = isOn; }

    void Place(VoControl& control) override;
    void RemoveControl(VoControl& control) override;
    VoRect Arrange(VoControl& owner, VoRect area) override;
    void ComputeSize(VoControl& owner, VoLayoutNeed& need, VoSizeKind kind) override;
    std::uint8_t GetPlasticity() const override;
    void LoadXmlAttributes(const VoXMLItem& element) override;
    void LoadControlXmlAttributes(VoControl& control, const VoXMLItem& element) override;

private:
    struct Row {
        VoVector<VoControl*> cells;
        int height = 0;
        int need = 0; ///< that no control in it can do without
        int weight = 0;
        bool isPlastic = true; ///< its height follows from the widths of its controls
    };
    struct Column {
        int width = 0;
        int weight = 0;
    };
    using Columns = VoVector<Column>;

    /// Answers the row that the control was in, and the number of rows when it had no cell.
    std::size_t EmptyCell(VoControl& control);
    int GetColumnSpan(const VoControl& control, int column) const;
    int GetRowSpan(const VoControl& control, int row) const;
    /// Of all the columns that the control spans, with the spacing between them.
    int GetCellWidth(const Columns& columns, const VoControl& control, int column) const;
    /// Calls `visit(control, row, column)` for every cell that holds a control.
    template <class Visit>
    void ForEachCell(Visit visit) const;

    template <class GetHeight>
    void MeasureRows(GetHeight getHeight);
    void MeasurePlasticRows(const Columns& columns);
    void ShareHeight(int height, int spacing);
    static void ShareWidth(Columns& columns, int width);
    /// Makes columns wide enough for a control that begins in the first one and spans more.
    void WidenColumns(Columns& all, const VoControl& control, int first, int width) const;

    int columnCount_;
    int currentColumn_ = 0;
    int currentRow_ = 0;
    bool fillsVertically_ = false;
    VoVector<Row> rows_;
};

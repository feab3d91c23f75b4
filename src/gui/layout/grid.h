#pragma once

#include "gui/layout/layout.h"

/// A layout that fills its cells row by row. A column is as wide as its widest control that doesn't stretch.
/// Columns with stretching controls share the remaining width. A row is as high as its highest control. The
/// next layout gets the area below the rows.
class VoLayoutGrid final : public VoLayout {
public:
    explicit VoLayoutGrid(int columns = 1, int rows = 0);

    void AddRow();
    /// Skips a cell.
    void NextCell();
    /// Skips the remaining cells of the row.
    void EndRow();
    /// Places a control that spans all columns.
    void PlaceRow(VoControl& control);
    /// Places a control in a cell. The previous control in this cell leaves the grid.
    void SetCell(int column, int row, VoControl& control);
    void SetColumnCount(int count);
    /// Adds or deletes rows at the end. Controls in deleted rows stay in the layout but are no longer placed.
    void SetRowCount(int count);
    int GetRowCount() const { return static_cast<int>(rows_.size()); }
    /// Sets whether the rows fill the whole height, in proportion to their stretch factors.
    void SetVerticalFill(bool isOn) { fillsVertically_ = isOn; }

    void Place(VoControl& control) override;
    void RemoveControl(VoControl& control) override;
    VoRect Arrange(VoControl& owner, VoRect area) override;
    void ComputeSize(VoControl& owner, VoLayoutRequirement& requirement, VoSizeKind kind) override;
    std::uint8_t GetPlasticity() const override;
    void LoadXmlAttributes(const VoXMLItem& element) override;
    void LoadControlXmlAttributes(VoControl& control, const VoXMLItem& element) override;

private:
    struct Row {
        VoVector<VoControl*> cells;
        int height = 0;
        int minHeight = 0;
        int stretchFactor = 0;
        bool hasOnlyWrappingControls = true; ///< if true, the row's height depends on the column widths
    };
    struct Column {
        int width = 0;
        int stretchFactor = 0;
    };
    using Columns = VoVector<Column>;

    /// Removes the control from its cell. Returns the row, or the number of rows if no cell contains the
    /// control.
    std::size_t RemoveFromCell(VoControl& control);
    int GetColumnSpan(const VoControl& control, int column) const;
    int GetRowSpan(const VoControl& control, int row) const;
    /// Returns the width of all columns that the control spans, including the spacing between them.
    int GetCellWidth(const Columns& columns, const VoControl& control, int column) const;
    /// Calls `visit(control, row, column)` for each cell that contains a control.
    template <class Visit>
    void ForEachCell(Visit visit) const;

    template <class GetHeight>
    void MeasureRows(GetHeight getHeight);
    void MeasureWrappingRows(const Columns& columns);
    void DistributeHeight(int height, int spacing);
    static void DistributeWidth(Columns& columns, int width);
    /// Widens the columns that a control spans until the control fits. Does nothing for controls in a single
    /// column.
    void WidenColumns(Columns& allColumns, const VoControl& control, int firstColumn, int width) const;

    int columnCount_;
    int currentColumn_ = 0;
    int currentRow_ = 0;
    bool fillsVertically_ = false;
    VoVector<Row> rows_;
};

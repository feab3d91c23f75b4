#pragma once

#include "gui/layout/layout.h"

/// A layout for controls with labels, in as many columns as fit into the window.
class VoParameterColumnLayout final : public VoLayout {
public:
    void PlaceLabeled(VoControl& label, VoControl& control);
    /// Places a control that has no label. The control also uses the space of the label.
    void PlaceUnlabeled(VoControl& control);
    /// Places a heading in a row of its own.
    void PlaceHeading(VoControl& heading);

    /// Returns whether the number of columns no longer fits, because the window was resized. The caller must
    /// then compute all sizes again.
    bool HasOutdatedColumnCount(const VoControl& owner) const {
        return ComputeColumnCount(owner) != columnCount_;
    }

    VoRect Arrange(VoControl& owner, VoRect area) override;
    void ComputeSize(VoControl& owner, VoLayoutRequirement& requirement, VoSizeKind kind) override;
    std::uint8_t GetPlasticity() const override;

private:
    /// How much of a row a control occupies. The value is stored in `span.x` of the control's layout hints.
    enum CellPart { kLabelOrValue = 1, kWholeCell, kWholeRow };
    struct Column {
        int labelWidth = 0, valueWidth = 0, unlabeledWidth = 0; ///< largest widths in this column
        int width = 0;
        int left = 0;
    };
    struct Measurements {
        VoVector<Column> columns;
        int rows = 0;
        int rowHeight = 0;
        int width = 0;
    };

    void PlaceControl(VoControl& control, CellPart part);
    Measurements MeasureColumns(int columnCount) const;
    int ComputeColumnCount(const VoControl& owner) const;
    /// Calls `visit(control, row, column, isLabel)` for each control and returns the number of rows.
    template <class Visit>
    int ForEachCell(int columnCount, Visit visit) const;
    int GetColumnSpacing() const { return 3 * GetSpacing(); }

    int columnCount_ = 1;
};

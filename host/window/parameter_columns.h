#pragma once

#include "gui/layout/layout.h"

/// Controls with their labels, in as many columns as the window is wide enough for.
class VoParameterColumns final : public VoLayout {
public:
    void PlaceLabeled(VoControl& label, VoControl& control);
    /// A control that takes the place of a label, too.
    void PlaceAlone(VoControl& control);
    /// The next control begins a row below it.
    void PlaceHeading(VoControl& heading);

    /// The window has got a width for which another number of columns is right: all sizes change.
    bool IsOutdated(const VoControl& owner) const { return CountColumns(owner) != columns_; }

    VoRect Arrange(VoControl& owner, VoRect area) override;
    void ComputeSize(VoControl& owner, VoLayoutNeed& need, VoSizeKind kind) override;
    std::uint8_t GetPlasticity() const override;

private:
    /// By its horizontal span.
    enum Part { kLabelOrValue = 1, kWholeCell, kWholeRow };
    struct Column {
        int label = 0, value = 0, alone = 0; ///< widths of the widest ones
        int width = 0;
        int left = 0;
    };
    struct Measure {
        VoVector<Column> columns;
        int rows = 0;
        int rowHeight = 0;
        int width = 0;
    };

    void PlacePart(VoControl& control, Part part);
    Measure MeasureColumns(int count) const;
    int CountColumns(const VoControl& owner) const;
    /// Calls `visit(control, row, column, isLabel)` and answers the number of rows.
    template <class Visit>
    int ForEachPlace(int columns, Visit visit) const;
    int GetColumnSpacing() const { return 3 * GetSpacing(); }

    int columns_ = 1;
};

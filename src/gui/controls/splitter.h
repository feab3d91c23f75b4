#pragma once

#include "gui/control/panel.h"

/// A grid of controls. The user resizes its rows and columns by dragging the bars between them.
class VoSplitter final : public VoPanel {
public:
    explicit VoSplitter(VoControl* parent, const VoString& name = {}, bool hasBackground = false);

    void SetGridSize(int columns, int rows);
    /// Puts a control into a cell, or clears the cell if `control` is null. The control's stretch factors set
    /// the initial proportions of the column and the row.
    void SetCellControl(int column, int row, VoControl* control);

    VoPoint ComputeMinimalSize() override;
    std::uint8_t GetPlasticity() const override;
    bool PlacesChildrenItself() const override { return true; }
    void Layout() override;
    void PaintContent(VoDrawer& drawer) const override;
    bool HasOwnHelp() const override { return true; }
    void GetHelpText(VoXMLItem& hint) const override;
    VoCursor GetCursor(VoPoint point) const override;
    bool OnInputEvent(const VoInputEvent& event) override;
    void LoadXmlAttributes(const VoXMLItem& element) override;
    bool SaveState(VoXMLItem& state) const override;
    void LoadState(const VoXMLItem& state) override;

private:
    static constexpr VoAxis kAxes[] = {VoAxis::kHorizontal, VoAxis::kVertical};

    int GetCellCount(VoAxis axis) const {
        return static_cast<int>(cellSizes_[static_cast<std::size_t>(axis)].size());
    }
    VoVector<int>& GetCellSizes(VoAxis axis) { return cellSizes_[static_cast<std::size_t>(axis)]; }
    const VoVector<int>& GetCellSizes(VoAxis axis) const {
        return cellSizes_[static_cast<std::size_t>(axis)];
    }
    VoVector<int>& GetPreferredSizes(VoAxis axis) { return preferredSizes_[static_cast<std::size_t>(axis)]; }
    int GetBarThickness(VoAxis axis) const;
    VoVector<int> GetMinimalCellSizes(VoAxis axis) const;
    VoControl* GetCellControl(int column, int row) const;
    /// Returns the range of pixels that a bar covers. Bar 0 is between the first two columns (or rows).
    VoRange GetBarRange(VoAxis axis, int bar) const;
    /// Returns the index of the vertical bar under a point as x, and the index of the horizontal bar as y. An
    /// index is -1 if there is no such bar. `offsetInBar` receives the distance of the point from the start
    /// of each bar.
    VoPoint HitTestBar(VoPoint point, VoPoint* offsetInBar = nullptr) const;
    bool DragBars(VoPoint point);

    VoVector<VoLink<VoControl>> cells_; ///< row by row
    VoVector<int> preferredSizes_[2];   ///< proportions of the cell sizes, set by the program or the user
    VoVector<int> cellSizes_[2];        ///< current widths of the columns and heights of the rows, in pixels
    VoPoint draggedBars_{-1, -1};       ///< indices of the bars that the user is dragging, or -1
    VoPoint dragOffset_;
};

/// Distributes `totalSize` among the columns (or rows) of a splitter in proportion to their sizes. Columns
/// that would be too small get the missing pixels from the others, if there is enough space.
void VoDistributeSplitterSizes(int totalSize, VoVector<int>& sizes, const VoVector<int>& minimalSizes);
/// Moves a bar, so that the column (or row) before the bar gets the size `newSize`. The column after the bar
/// shrinks or grows by the same amount. Both stay at least as large as their minimal sizes.
void VoMoveSplitterBar(std::size_t bar, int newSize, VoVector<int>& sizes, const VoVector<int>& minimalSizes);

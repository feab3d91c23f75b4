#pragma once

#include "gui/control/panel.h"

/// A grid whose rows and columns a person resizes by the bars between them. Each cell holds a control.
class VoSplitter final : public VoPanel {
public:
    explicit VoSplitter(VoControl* parent, const VoString& name = {}, bool hasBackground = false);

    void SetGridSize(int columns, int rows);
    /// The cell takes its share of the room from the control's layout ratio. Null empties it.
    void SetCellControl(int column, int row, VoControl* control);

    VoPoint ComputeMinimalSize() override;
    std::uint8_t GetPlasticity() const override;
    bool PlacesFreeChildren() const override { return true; }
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

    int GetCount(VoAxis axis) const {
        return static_cast<int>(sizes_[static_cast<std::size_t>(axis)].size());
    }
    VoVector<int>& GetSizes(VoAxis axis) { return sizes_[static_cast<std::size_t>(axis)]; }
    const VoVector<int>& GetSizes(VoAxis axis) const { return sizes_[static_cast<std::size_t>(axis)]; }
    VoVector<int>& GetShares(VoAxis axis) { return shares_[static_cast<std::size_t>(axis)]; }
    int GetBarSize(VoAxis axis) const;
    VoVector<int> GetMinima(VoAxis axis) const;
    VoControl* GetCellControl(int column, int row) const;
    /// The pixels behind a track that its bar takes.
    VoRange GetBar(VoAxis axis, int track) const;
    /// The bars under a point, -1 where there is none; and where within them it is.
    VoPoint HitTestBar(VoPoint point, VoPoint* grab = nullptr) const;
    bool Drag(VoPoint point);

    VoVector<VoLink<VoControl>> cells_; ///< row by row
    VoVector<int> shares_[2];           ///< as somebody has given them; every layout starts from these
    VoVector<int> sizes_[2];            ///< pixels
    VoPoint dragged_{-1, -1};           ///< the bars that follow the mouse
    VoPoint grab_;
};

/// Shares a length among tracks in proportion to their sizes, and lets those that are larger than their minimum
/// help out the others, if that is enough.
void VoDistributeSizes(int length, VoVector<int>& sizes, const VoVector<int>& minima);
/// Moves the end of a track, of which only the next one gives or takes.
void VoMoveTrackEnd(std::size_t track, int size, VoVector<int>& sizes, const VoVector<int>& minima);

#pragma once

#include "gui/control/caption_button.h"
#include "gui/editors/graph.h"
#include "plugins/effects/equalizer/equalizer.h"

#include <span>

/// Returns the color of a band, which marks it in the graph and beside its controls. These colors are dark,
/// and don't depend on the style.
VoColor VoGetBandColor(std::size_t bandIndex);
/// Returns `color` if it is light enough to be readable on the color of a band. Otherwise, returns the
/// inverted color.
VoColor VoGetReadableTextColor(VoColor color);

/// Shows the bands of an equalizer as points. The user drags a point horizontally to change the frequency,
/// and vertically to change the gain. The bars beside a point show how wide the band is, and their ends can
/// be dragged, too.
class VoEqualizerBandGraph final : public VoGraph {
public:
    /// Creates a graph that edits `bands` directly.
    explicit VoEqualizerBandGraph(VoEqualizerBands& bands) : bands_(bands) {}

    // The parameter of the following two events is the index of the band.
    VoItemEvent<int>& GetChangeEvent() { return changeEvent_; }
    /// Returns the event that is fired when the user clicks a point with the right button.
    VoItemEvent<int>& GetContextMenuEvent() { return contextMenuEvent_; }
    /// Ends a drag. Call this function after replacing the bands, because the user may be dragging one of
    /// them.
    void EndDrag() { dragTarget_ = DragTarget::kNone; }

    VoValueRange GetRangeX() const override;
    VoValueRange GetRangeY() const override;
    void Draw(const VoGraphEditor& editor, VoDrawer& drawer) const override;
    bool HandleMouse(VoGraphEditor& editor, const VoInputEvent& event) override;
    std::optional<VoStdCursor> GetCursor(const VoGraphEditor& editor, VoPoint point) const override;
    void GetHelpText(VoXMLItem& help) const override;
    bool SaveState(VoXMLItem& state) const override;
    void LoadState(const VoXMLItem& state) override;

private:
    enum class DragTarget { kNone, kPoint, kLeftEnd, kRightEnd };

    VoEqualizerBand& GetDraggedBand() { return bands_[draggedBand_]; }
    VoPointPrecise GetBandPosition(const VoGraphEditor& editor, const VoEqualizerBand& band) const;
    int FindBandPointAt(const VoGraphEditor& editor, VoPoint point) const;
    int FindWidthBarAt(const VoGraphEditor& editor, VoPoint point) const;
    void StartDrag(const VoGraphEditor& editor, VoPoint point);
    bool ContinueDrag(VoGraphEditor& editor, VoPoint point, bool isFine);
    void FireEventAndRepaint(VoGraphEditor& editor, VoItemEvent<int>& event, int band);

    VoEqualizerBands& bands_;
    VoItemEvent<int> changeEvent_;
    VoItemEvent<int> contextMenuEvent_;
    DragTarget dragTarget_ = DragTarget::kNone;
    int draggedBand_ = -1; ///< only valid during a drag
    int rightPressedBand_ = -1;
    VoPoint lastMousePoint_;
};

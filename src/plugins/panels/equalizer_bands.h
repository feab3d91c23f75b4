#pragma once

#include "gui/control/caption_button.h"
#include "gui/editors/graph.h"
#include "plugins/effects/equalizer/equalizer.h"

#include <span>

/// The colour of a band, in the graph and beside its controls: a dark one, and the same in every look.
VoColor VoGetBandColor(std::size_t band);
/// A colour of the look, or its opposite when only that can be read on a band's.
VoColor VoGetBandTextColor(VoColor color);

/// Bands of an equalizer as points to drag: sideways the frequency, upwards the gain. The ends of the bar beside a
/// point say how wide the band is.
class VoEqualizerBandGraph final : public VoGraph {
public:
    /// Edits the bands in place.
    explicit VoEqualizerBandGraph(VoEqualizerBands& bands) : bands_(bands) {}

    // Both events name the band.
    VoItemEvent<int>& GetChangeEvent() { return changed_; }
    /// A point was clicked with the right button.
    VoItemEvent<int>& GetMenuEvent() { return menuAsked_; }
    /// Other bands have taken the place of those that are being dragged.
    void EndDrag() { drag_ = Drag::kNone; }

    VoSpan GetRangeX() const override;
    VoSpan GetRangeY() const override;
    void Draw(const VoGraphEditor& editor, VoDrawer& drawer) const override;
    bool HandleMouse(VoGraphEditor& editor, const VoInputEvent& event) override;
    std::optional<VoStdCursor> GetCursor(const VoGraphEditor& editor, VoPoint point) const override;
    void GetHelpText(VoXMLItem& help) const override;
    bool SaveState(VoXMLItem& state) const override;
    void LoadState(const VoXMLItem& state) override;

private:
    enum class Drag { kNone, kPoint, kLeftEnd, kRightEnd };

    VoEqualizerBand& Active() { return bands_[active_]; }
    VoPointPrecise GetPlace(const VoGraphEditor& editor, const VoEqualizerBand& band) const;
    int FindPoint(const VoGraphEditor& editor, VoPoint point) const;
    int FindBar(const VoGraphEditor& editor, VoPoint point) const;
    void StartDrag(const VoGraphEditor& editor, VoPoint point);
    bool MovePoint(VoGraphEditor& editor, VoPoint point, bool isFine);
    void Notify(VoGraphEditor& editor, VoItemEvent<int>& event, int band);

    VoEqualizerBands& bands_;
    VoItemEvent<int> changed_;
    VoItemEvent<int> menuAsked_;
    Drag drag_ = Drag::kNone;
    int active_ = -1; ///< that is dragged
    int rightPressed_ = -1;
    VoPoint last_; ///< where the mouse was
};

#pragma once

#include "core/event/event.h"
#include "gui/editors/envelope_view.h"

#include <functional>
#include <limits>

class VoMenu;

/// An envelope that a person draws: points, how the curve bends between them, and how their corners are rounded.
///
/// The envelope belongs to the graph. Whoever plays it takes a copy when the change event comes, so that nobody
/// meets a half edited one.
class VoEnvelopeGraph final : public VoGraph {
public:
    VoEnvelopeGraph() = default;
    explicit VoEnvelopeGraph(const VoEnvelopeData& data) { SetData(data); }
    /// What a person is doing, and who listens, stays with each graph.
    VoEnvelopeGraph(const VoEnvelopeGraph& other);
    VoEnvelopeGraph& operator=(const VoEnvelopeGraph& other);

    const VoEnvelopeData& GetData() const { return data_; }
    /// Shows another envelope. A point that is being dragged is let go.
    void SetData(const VoEnvelopeData& data);
    /// A person has changed the envelope.
    VoNotifyEvent& GetChangeEvent() { return changed_; }

    // For the owner, before the graph is shown.
    bool notifiesAtOnce = true;     ///< else changes by the mouse are told when its button is released
    double baseline = 0;            ///< the value from which the area is filled
    std::uint8_t fillOpacity = 255; ///< less for what lies behind; 0 leaves only the line
    int leastPoints = 0;            ///< the mouse leaves so many
    int mostPoints = std::numeric_limits<int>::max();
    /// What stands beside a point while it is dragged, in place of the editor's texts for its values.
    std::function<VoString(const VoEnvelopePoint&)> getPointText;

    VoSpan GetRangeX() const override { return {data_.xMin, data_.xMax}; }
    VoSpan GetRangeY() const override { return {data_.yMin, data_.yMax}; }
    void Draw(const VoGraphEditor& editor, VoDrawer& drawer) const override;
    bool HandleMouse(VoGraphEditor& editor, const VoInputEvent& event) override;
    std::optional<VoStdCursor> GetCursor(const VoGraphEditor& editor, VoPoint point) const override;
    void GetHelpText(VoXMLItem& help) const override;
    bool SaveState(VoXMLItem& state) const override;
    void LoadState(const VoXMLItem& state) override;

private:
    enum class Drag {
        kNone,
        kSelection,
        kPoint,
        kPoints,
        kHandle,
        kSegment,
        kLeftSmoothing,
        kRightSmoothing,
        kCount
    };
    struct DragKind;
    static const DragKind kDragKinds[];
    struct Move {
        VoPointPrecise value; ///< under the mouse
        VoPoint pixels;       ///< since the last move
        bool isFine;          ///< Shift is held
        bool isWithControl;
    };

    VoEnvelopeView GetView(const VoGraphEditor& editor) const;
    VoEnvelopePoint& At(int index) { return data_.points[index]; }
    const VoEnvelopePoint& At(int index) const { return data_.points[index]; }
    int GetCount() const { return static_cast<int>(data_.points.size()); }
    VoVector<VoEnvelopePoint*> GetPoints(const VoVector<int>& indices);

    // Painting.
    void DrawPoints(const VoEnvelopeView& view, VoDrawer& drawer) const;
    void DrawHandles(const VoEnvelopeView& view, VoDrawer& drawer) const;
    VoRect GetSelectionRect(const VoEnvelopeView& view) const;

    // Everything that a person changes goes through here: puts the envelope in order, shows it and tells of it.
    void Edit(VoGraphEditor& editor, const std::function<void()>& change);
    void Notify();
    // Changes inside of it. Fixed points stay, and as many others as there must be.
    void Insert(VoPointPrecise place);
    void RemoveIf(const std::function<bool(int index)>& condition);
    /// Above and below the mouse, and wherever it has passed. What was painted where it came from stays.
    void RemoveColumns(const VoEnvelopeView& view, int from, int to);

    void SelectAll(bool isSelected);
    int CountSelected() const;
    VoVector<VoPointPrecise> GetPlaces() const;
    bool IsInSelection(const VoEnvelopePoint& point) const;

    // Input.
    bool Press(VoGraphEditor& editor, VoPoint point, const VoInputEvent& event);
    void StartDrag(VoGraphEditor& editor, VoPoint point, bool keepsSelection);
    bool MoveMouse(VoGraphEditor& editor, VoPoint point, const VoInputEvent& event);
    bool Release(VoGraphEditor& editor, bool keepsSelection);
    bool DoubleClick(VoGraphEditor& editor, VoPoint point);
    /// A point in place of all that lie above and below it.
    void Paint(VoGraphEditor& editor, VoPoint point, int formerColumn);
    /// Takes away what lies above and below the way of the mouse.
    void Wipe(VoGraphEditor& editor, int from, int to);
    bool TurnWheel(VoGraphEditor& editor, VoPoint point, int notches);
    bool PressKey(VoGraphEditor& editor, const VoInputEvent& event);
    void ShowMenu(VoGraphEditor& editor, VoPoint point);
    void FillPointMenu(VoMenu& menu, int index, bool isForPoint) const;
    void FillBackgroundMenu(VoMenu& menu, std::span<const VoEnvelopePoint* const> targets,
                            bool canInsert) const;

    // Drags: what each does, and what it says.
    void DragPoints(const Move& move);
    void DragHandle(const Move& move);
    void DragSegment(const Move& move);
    void DragSmoothing(const Move& move);
    VoString Describe(const VoGraphEditor& editor) const;
    VoString DescribeSelection(const VoGraphEditor& editor) const;
    VoString DescribePoint(const VoGraphEditor& editor) const;
    VoString DescribeHandle(const VoGraphEditor& editor) const;
    VoString DescribeSegment(const VoGraphEditor& editor) const;
    VoString DescribeSmoothing(const VoGraphEditor& editor) const;
    VoString GetPointText(const VoGraphEditor& editor, const VoEnvelopePoint& point) const;

    VoEnvelopeData data_;
    VoEnvelopeComputer curve_{data_};
    int version_ = 0; ///< counts the envelopes that the owner has set
    VoNotifyEvent changed_;
    bool hasChanged_ = false; ///< and nobody knows yet
    bool isButtonHeld_ = false;
    bool selectsAll_ = false; ///< Ctrl+A went down
    bool isWiping_ = false;   ///< the right button takes points away, and opens no menu

    // While the left button is held.
    Drag drag_ = Drag::kNone;
    int active_ = -1; ///< the point, or the one at which the segment begins
    VoPoint last_;    ///< where the mouse was
    /// Where the points would be if the range had no edge: on the way back they regain their distances.
    VoVector<VoPointPrecise> wanted_;
    VoPointPrecise anchor_; ///< corners of a selection
    VoPointPrecise corner_;
};

/// Draws an envelope over all of a picture, as small as it may be.
void VoDrawEnvelopePreview(const VoEnvelopeData& data, VoDrawer& drawer, VoBlendMode mode);

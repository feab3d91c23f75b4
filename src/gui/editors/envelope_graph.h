#pragma once

#include "core/event/event.h"
#include "gui/editors/envelope_view.h"

#include <functional>
#include <limits>

class VoMenu;

/// An envelope that the user draws by mouse. The user can edit its points, the curvature of the segments
/// between the points, and the smoothing of the corners at the points.
///
/// The graph owns the envelope. Code that plays sound uses a copy, which it updates after each change event.
/// So it never plays a half-edited envelope.
class VoEnvelopeGraph final : public VoGraph {
public:
    VoEnvelopeGraph() = default;
    explicit VoEnvelopeGraph(const VoEnvelopeData& data) { SetData(data); }
    /// Copies the envelope and the options, but neither event handlers nor the state of a drag.
    VoEnvelopeGraph(const VoEnvelopeGraph& other);
    VoEnvelopeGraph& operator=(const VoEnvelopeGraph& other);

    const VoEnvelopeData& GetData() const { return data_; }
    /// Replaces the envelope. If the user is dragging a point, the drag ends.
    void SetData(const VoEnvelopeData& data);
    /// Returns the event that is sent after the user has clicked the graph or changed the envelope.
    VoNotifyEvent& GetChangeEvent() { return changeEvent_; }

    // Options that the owner sets before the graph is shown

    /// If false, the change event is sent only when the mouse button is released.
    bool notifiesWhileDragging = true;
    double baseline = 0;            ///< the area between this value and the curve is filled
    std::uint8_t fillOpacity = 255; ///< lower for graphs in the background; 0 draws only the line
    int minPointCount = 0;          ///< the user can't reduce the number of points below this
    int maxPointCount = std::numeric_limits<int>::max();
    /// Formats the text beside a dragged point. If empty, the editor formats the values of the point.
    std::function<VoString(const VoEnvelopePoint&)> formatPoint;

    VoValueRange GetRangeX() const override { return {data_.xMin, data_.xMax}; }
    VoValueRange GetRangeY() const override { return {data_.yMin, data_.yMax}; }
    void Draw(const VoGraphEditor& editor, VoDrawer& drawer) const override;
    bool HandleMouse(VoGraphEditor& editor, const VoInputEvent& event) override;
    std::optional<VoStdCursor> GetCursor(const VoGraphEditor& editor, VoPoint point) const override;
    void GetHelpText(VoXMLItem& help) const override;
    bool SaveState(VoXMLItem& state) const override;
    void LoadState(const VoXMLItem& state) override;

private:
    enum class DragTarget {
        kNone,
        kSelection,
        kPoint,
        kPoints,
        kCurvatureHandle,
        kSegment,
        kLeftSmoothing,
        kRightSmoothing,
        kCount
    };
    struct DragBehavior;
    static const DragBehavior kDragBehaviors[];
    struct MouseMove {
        VoPointPrecise position; ///< position of the mouse, converted to x and y values of the envelope
        VoPoint pixelDelta;      ///< movement since the last mouse event
        bool isFine;             ///< Shift is held, so points move in small steps
        bool isControlHeld;
    };

    VoEnvelopeView CreateView(const VoGraphEditor& editor) const;
    VoEnvelopePoint& GetPoint(int index) { return data_.points[index]; }
    const VoEnvelopePoint& GetPoint(int index) const { return data_.points[index]; }
    int GetPointCount() const { return static_cast<int>(data_.points.size()); }
    VoVector<VoEnvelopePoint*> GetPoints(const VoVector<int>& indices);

    // Painting
    void DrawPoints(const VoEnvelopeView& view, VoDrawer& drawer) const;
    void DrawCurvatureHandles(const VoEnvelopeView& view, VoDrawer& drawer) const;
    VoRect GetSelectionRect(const VoEnvelopeView& view) const;

    /// Executes `edit`, which changes the envelope. Then sorts the points, repaints the editor and sends the
    /// change event.
    void ApplyEdit(VoGraphEditor& editor, const std::function<void()>& edit);
    void NotifyChanged();
    // Call `InsertPointAt` and `RemovePointsIf` only through `ApplyEdit`, which then updates the curve.
    void InsertPointAt(VoPointPrecise position);
    /// Removes the points for which `condition` returns true. But keeps at least `minPointCount` points, and
    /// all points with a fixed x or y value.
    void RemovePointsIf(const std::function<bool(int index)>& condition);

    void SetAllSelected(bool isSelected);
    int CountSelected() const;
    VoVector<VoPointPrecise> GetPointPositions() const;
    bool SelectionContains(const VoEnvelopePoint& point) const;

    // Input
    bool OnLeftPress(VoGraphEditor& editor, VoPoint point, const VoInputEvent& event);
    void StartDrag(VoGraphEditor& editor, VoPoint point, bool keepsSelection);
    bool OnMouseMove(VoGraphEditor& editor, VoPoint point, const VoInputEvent& event);
    bool OnLeftRelease(VoGraphEditor& editor, bool keepsSelection);
    bool OnDoubleClick(VoGraphEditor& editor, VoPoint point);
    /// Draws a point at the mouse. Removes the other points near the mouse, and the points that the mouse has
    /// passed since it was at `previousColumn`.
    void DrawPointsAt(VoGraphEditor& editor, VoPoint point, int previousColumn);
    /// Removes the points between and near two columns of pixels.
    void ErasePointsAt(VoGraphEditor& editor, int fromColumn, int toColumn);
    bool OnWheel(VoGraphEditor& editor, VoPoint point, int notches);
    bool OnKeyRelease(VoGraphEditor& editor, const VoInputEvent& event);
    void ShowContextMenu(VoGraphEditor& editor, VoPoint point);
    void FillPointOrSegmentMenu(VoMenu& menu, int index, bool isPoint) const;
    void FillBackgroundMenu(VoMenu& menu, std::span<const VoEnvelopePoint* const> targets,
                            bool canInsert) const;

    // Dragging, and the texts that are shown beside the mouse during a drag
    void DragPoints(const MouseMove& move);
    void DragCurvatureHandle(const MouseMove& move);
    void DragSegment(const MouseMove& move);
    void DragSmoothingBar(const MouseMove& move);
    VoString DescribeDrag(const VoGraphEditor& editor) const;
    VoString DescribeSelection(const VoGraphEditor& editor) const;
    VoString DescribePoint(const VoGraphEditor& editor) const;
    VoString DescribeCurvature(const VoGraphEditor& editor) const;
    VoString DescribeSegment(const VoGraphEditor& editor) const;
    VoString DescribeSmoothing(const VoGraphEditor& editor) const;
    VoString GetPointLabel(const VoGraphEditor& editor, const VoEnvelopePoint& point) const;

    VoEnvelopeData data_;
    VoEnvelopeComputer curve_{data_};
    int dataVersion_ = 0; ///< incremented whenever `SetData` replaces the envelope
    VoNotifyEvent changeEvent_;
    bool hasPendingChange_ = false; ///< the envelope has changed since the last change event
    bool isButtonHeld_ = false;
    bool isSelectAllPressed_ = false; ///< Ctrl+A was pressed and not released yet
    /// The column of pixels where the user started to draw a line. If the line starts at an edge of the
    /// graph, this column is a few pixels outside of the graph (see `OnLeftPress`).
    int drawingStart_ = 0;
    bool isErasing_ = false; ///< the right button erases points, so its release opens no menu

    // State of a drag with the left button
    DragTarget dragTarget_ = DragTarget::kNone;
    int activeIndex_ = -1;      ///< the dragged point, or the first point of the dragged segment
    VoPoint lastMousePosition_; ///< in pixels of the editor
    /// The positions that the dragged points would have without the limits of the value ranges. They restore
    /// the distances between the points when the user drags the points back into the graph.
    VoVector<VoPointPrecise> unclampedPositions_;
    VoPointPrecise selectionStart_; ///< corners of the selection rectangle, as x and y values of the envelope
    VoPointPrecise selectionEnd_;
};

/// Draws an envelope that fills the whole bitmap of the drawer.
void VoDrawEnvelopePreview(const VoEnvelopeData& data, VoDrawer& drawer, VoBlendMode mode);

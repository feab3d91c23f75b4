/*
 * Shows graphs in a common area with two axes that can be zoomed and scrolled, and distributes
 * input between view drags, the graphs, and the wheel and arrow keys. The zoomers hold the
 * authoritative view position; `SyncView` copies it to the axis states and informs the graphs.
 * Code that moves a zoomer with `VoNotify::kNo` must therefore call `SyncView` afterwards.
 * `Layout` derives `graphArea_` from the margins, and conversions between pixels and values depend
 * on both this area and the view. Graphs are held through links that become null when a graph is
 * destroyed, so each link is checked before use.
 */
#include "gui/editors/graph_editor.h"

#include "core/rounding.h"
#include "core/text/formatter.h"
#include "graphics/font.h"
#include "gui/controls/scroll_bar.h"
#include "gui/controls/zoomer.h"
#include "gui/description/attribute_bindings.h"
#include "gui/layout/corner.h"

namespace {

/// The user can zoom in until this fraction of an axis fills the view.
constexpr double kMinPageSize = 1e-8;

} // namespace

double VoGraphAxis::ToPixel(double value) const {
    constexpr double kMaxDistance = 1 << 16; // pixels; longer distances might not fit into an integer
    // The distance is negative on the vertical axis, whose first pixel is at the bottom. With a
    // visible range of 0 to 10 between pixels 100 and 300, the value 5 gives a distance of 100 and
    // thus pixel 200.
    const double distance = visibleRange_.GetFraction(value) * (lastPixel_ - firstPixel_);
    // NaN is the one value that differs from itself. It arises, for example, from 0 / 0 when the
    // visible range is empty, and `std::clamp` would pass it on to the integer conversion.
    return distance == distance ? firstPixel_ + std::clamp(distance, -kMaxDistance, kMaxDistance)
                                : firstPixel_;
}

VoGraphEditor::VoGraphEditor(VoControl* parent, const VoString& name) : VoControl(parent, name) {
    GetOptions().showsHover = false;
    auto& layout = AddLayout<VoLayoutCorner>();
    layout.GetEdgeLayout(VoSide::kRight).Place(AddZoomer(kY, "ZoomerY"));
    layout.GetEdgeLayout(VoSide::kBottom).Place(AddZoomer(kX, "ZoomerX"));
    ApplyStyleSize();
}

VoZoomer& VoGraphEditor::AddZoomer(VoAxis axis, const VoString& name) {
    VoZoomer& zoomer = Add<VoZoomer>(name, axis, 0.0, 1.0, unsigned{VoZoomer::kAllButtons}, kMinPageSize);
    // Runs when the zoomer reports a change. Changes made with `VoNotify::kNo` are followed by an
    // explicit `SyncView` instead, so that changing both axes updates the graphs once.
    zoomer.GetChangeEvent().Connect(*this, [this] { SyncView(); });
    GetAxisState(axis).zoomer = &zoomer;
    return zoomer;
}

// Graphs and axes

void VoGraphEditor::AddGraph(VoGraph& graph) {
    const VoGuiLock lock;
    // The ranges must be set before `SetViewTransform`, because the graph may ask the editor for
    // its axes there. Later graphs leave the ranges alone.
    if (graphs_.empty()) {
        GetAxisState(kX).range = graph.GetRangeX();
        GetAxisState(kY).range = graph.GetRangeY();
    }
    graphs_.push_back(&graph);
    graph.SetViewTransform(*this);
    Repaint();
}

void VoGraphEditor::SetRanges(const VoValueRange& x, const VoValueRange& y) {
    GetAxisState(kX).range = x;
    GetAxisState(kY).range = y;
    // A default range is 0 to 1 in fractions, so this shows the whole of both axes again.
    for (const VoAxis axis : kAxes)
        SetViewRange(axis, {});
    SyncView();
    // The new axis labels may need a wider left margin, and all aligned editors must have the same margin.
    for (VoGraphEditor* const editor : GetAlignedEditors())
        if (editor->GetMargins().left != editor->graphArea_.left - editor->GetControlRect().left)
            editor->UpdateLayout();
}

void VoGraphEditor::SetFormatter(VoAxis axis, Formatter formatter) {
    // An empty formatter restores the default one, taken from a new `AxisState`.
    GetAxisState(axis).formatter = formatter ? formatter : AxisState().formatter;
}

VoString VoGraphEditor::FormatValue(VoAxis axis, double value, int extraDecimals) const {
    return GetAxisState(axis).formatter(value, extraDecimals);
}

VoString VoGraphEditor::FormatPoint(double x, double y) const {
    return VoFormat("{0}\n{1}", FormatValue(kX, x), FormatValue(kY, y));
}

void VoGraphEditor::SetAxisRenderer(VoAxis axis, std::shared_ptr<const VoAxisRenderer> renderer) {
    GetAxisState(axis).renderer = std::move(renderer);
    Repaint();
}

void VoGraphEditor::SetLabelsVisible(VoAxis axis, bool areVisible) {
    // The labels take up part of the margins, so the graph area must be computed again; repainting
    // alone wouldn't move it.
    GetAxisState(axis).hasLabels = areVisible;
    UpdateLayout();
}

void VoGraphEditor::SetZoomerVisible(VoAxis axis, bool isVisible) {
    // Takes effect in `Layout`, which passes this flag to the zoomer.
    GetAxisState(axis).hasZoomer = isVisible;
    UpdateLayout();
}

// Zooming and scrolling

void VoGraphEditor::SetViewRange(VoAxis axis, const VoValueRange& viewRange) {
    // Position 0 of the vertical zoomer is at the top, but the vertical axis starts at the bottom.
    const double position = axis == kX ? viewRange.first : 1 - viewRange.last;
    // For example, the vertical view 0.2 to 0.5 becomes position 0.5 with page size 0.3. No
    // notification is sent, so the axis state keeps its old view until the caller runs `SyncView`.
    GetZoomer(axis).SetViewRange(0, 1, position, viewRange.GetExtent(), VoNotify::kNo);
}

void VoGraphEditor::SyncView() {
    const VoGuiLock lock;
    for (const VoAxis axis : kAxes) {
        const double first = GetZoomer(axis).GetPosition(), last = first + GetZoomer(axis).GetPageSize();
        // Reverses the flip in `SetViewRange`: vertical position 0.5 with page size 0.3 gives the
        // view 0.2 to 0.5 again.
        GetAxisState(axis).viewRange =
            axis == kX ? VoValueRange{first, last} : VoValueRange{1 - last, 1 - first};
    }
    // Begins after both axes are up to date, so that no graph sees the new view of one axis
    // together with the old view of the other.
    for (const VoLink<VoGraph>& graph : graphs_)
        if (graph)
            graph->SetViewTransform(*this);
    Repaint();
}

VoGraphAxis VoGraphEditor::GetAxis(VoAxis axis, const VoValueRange& range) const {
    // The view is stored in fractions. A range of 0 to 200 with the view 0.25 to 0.5 makes the
    // values 50 to 100 visible.
    const VoValueRange visible = range.GetSubrange(GetViewRange(axis));
    return axis == kX ? VoGraphAxis(visible, graphArea_.left, graphArea_.right)
                      : VoGraphAxis(visible, graphArea_.bottom, graphArea_.top);
}

VoPointPrecise VoGraphEditor::PixelToFractions(VoPoint pixel) const {
    // Without a range argument, `GetAxis` works in fractions of the whole axis, not in values.
    // These fractions can go straight to `SetViewRange`, and they keep their meaning when the view
    // changes.
    return {GetAxis(kX).ToValue(pixel.x), GetAxis(kY).ToValue(pixel.y)};
}

// Sizes

int VoGraphEditor::GetLabelWidth() const {
    constexpr int kMinWidth = 36, kGap = 3;
    const VoFont& font = GetStyle().GetFont(VoStdFont::kSmall, this, GetVisualState());
    // The labels measured below come from the whole range and not from the visible part, so
    // zooming and scrolling don't change the margin.
    int width = ScaleWidth(kMinWidth);
    // Measure the labels at both ends, and a label near the upper end, because "-0.89 dB" is wider than
    // "0.00 dB".
    for (const double fraction : {0.0, 0.95, 1.0})
        width = std::max(width, font.GetTextWidth(FormatValue(kY, GetRange(kY).Interpolate(fraction))) +
                                    ScaleWidth(kGap));
    return width;
}

VoVector<VoGraphEditor*> VoGraphEditor::GetAlignedEditors() const {
    VoVector<VoGraphEditor*> editors;
    if (!GetParent())
        return editors;
    // The result includes this editor itself if it is visible and has vertical labels.
    for (const auto& control : GetParent()->GetChildren())
        if (auto* const editor = dynamic_cast<VoGraphEditor*>(control.get());
            editor && editor->IsVisible() && editor->GetAxisState(kY).hasLabels)
            editors.push_back(editor);
    return editors;
}

VoRect VoGraphEditor::GetMargins() const {
    constexpr int kEdge = 5, kLabelHeight = 12;
    // Starts with the width of this editor, because `GetAlignedEditors` omits it while it is
    // hidden or has no parent. If two aligned editors need 40 and 52 pixels, both use 52.
    int labelWidth = GetAxisState(kY).hasLabels ? GetLabelWidth() : 0;
    if (labelWidth > 0)
        for (const VoGraphEditor* const editor : GetAlignedEditors())
            labelWidth = std::max(labelWidth, editor->GetLabelWidth());
    // The four members are distances from the edges of the control, not coordinates.
    return {labelWidth + ScaleWidth(kEdge), ScaleHeight(kEdge), ScaleWidth(kEdge),
            ScaleHeight(kEdge + (GetAxisState(kX).hasLabels ? kLabelHeight : 0))};
}

VoPoint VoGraphEditor::GetLabelSpacing() const {
    return {ScaleWidth(60), ScaleHeight(30)};
}

VoPoint VoGraphEditor::ComputeMinimalSize() {
    const VoRect margins = GetMargins();
    // Leaves room for one label interval on each axis besides the margins.
    return GetLabelSpacing() + VoPoint{margins.left + margins.right, margins.top + margins.bottom};
}

VoPoint VoGraphEditor::ComputePreferredSize() {
    return ComputeMinimalSize() + VoPoint{ScaleWidth(96), ScaleHeight(96)};
}

void VoGraphEditor::Layout() {
    // Visibility must be set before the base class arranges the children, since the control
    // rectangle read afterwards depends on that arrangement.
    for (const VoAxis axis : kAxes)
        GetZoomer(axis).SetVisible(GetAxisState(axis).hasZoomer);
    VoControl::Layout();
    const VoRect controlRect = GetControlRect(), margins = GetMargins();
    graphArea_ = {controlRect.left + margins.left, controlRect.top + margins.top,
                  controlRect.right - margins.right, controlRect.bottom - margins.bottom};
    // The view is unchanged, but the same values now lie at other pixels, so the graphs need a new
    // transform.
    for (const VoLink<VoGraph>& graph : graphs_)
        if (graph)
            graph->SetViewTransform(*this);
}

VoRect VoGraphEditor::GetFrameRect() const {
    return {graphArea_.left - 1, graphArea_.top - 1, graphArea_.right + 1, graphArea_.bottom + 1};
}

VoRect VoGraphEditor::GetInteractiveRect() const {
    const VoRect controlRect = GetControlRect();
    // Excludes the axis labels on the left and at the bottom, except for a narrow strip that keeps
    // items on the border of the graph area within reach.
    return {graphArea_.left - ScaleWidth(2), controlRect.top, controlRect.right,
            graphArea_.bottom + ScaleHeight(2)};
}

VoPoint VoGraphEditor::ClampToGraphArea(VoPoint point) const {
    return {std::clamp(point.x, graphArea_.left, graphArea_.right),
            std::clamp(point.y, graphArea_.top, graphArea_.bottom)};
}

// Input

bool VoGraphEditor::PreviewEvent(VoControl* child, const VoInputEvent& event) {
    if (event.kind == VoInputKind::kMouseMove && showsReadOut_)
        Repaint(); // moves the label beside the mouse, also over child controls
    return VoControl::PreviewEvent(child, event);
}

bool VoGraphEditor::OnInputEvent(const VoInputEvent& event) {
    // Handlers called below may destroy this editor. After each of them, `self` must be checked
    // before any member is used.
    const VoLink<VoGraphEditor> self(this);
    // While the latch claims the wheel, the graphs are skipped. A wheel movement that has begun to
    // zoom the view thus doesn't suddenly change a graph under the mouse.
    const bool continuesZoom = wheelLatch_.ConsumesWheel(event);
    UpdateGestureTarget(event);
    if (event.kind == VoInputKind::kMouseLeave && IsPressed(VoClick::kLeft)) {
        // Another control, for example a menu, now receives the mouse events. So the editor won't notice when
        // the button is released, and ends the drag here.
        VoInputEvent release = event;
        // The nested call sees a release instead of a leave event, so it doesn't recurse again.
        // The left button still counts as held, so `UpdateGestureTarget` keeps its decision and
        // the release goes to the same target as the drag.
        release.kind = VoInputKind::kLeftRelease;
        OnInputEvent(release);
    }
    if (self && event.kind == VoInputKind::kMouseLeave && showsReadOut_)
        Repaint(); // hides the label beside the mouse
    // View drags come before the graphs, so a press with Alt inside the graph area doesn't reach
    // them.
    if (!self || HandleViewDrag(event))
        return true;
    if (!graphArea_.IsEmpty() && (isGestureForGraphs_ || event.IsKeyEvent()) && !continuesZoom &&
        DispatchToGraphs(event)) {
        // The base class also receives mouse events that a graph has used, but not such key
        // events.
        if (self && !event.IsKeyEvent())
            VoControl::OnInputEvent(event);
        return true;
    }
    // `self` is tested first, because the last graph may have destroyed the editor and still
    // returned false.
    return !self || HandleWheelAndKeys(event) || VoControl::OnInputEvent(event);
}

/// Decides at the start of a mouse gesture whether the graphs receive it. Gestures that begin on the axis
/// labels don't reach the graphs.
void VoGraphEditor::UpdateGestureTarget(const VoInputEvent& event) {
    const bool isPress = event.IsPress() || event.IsDoubleClick();
    const int held = IsPressed(VoClick::kLeft) + IsPressed(VoClick::kRight) + IsPressed(VoClick::kMiddle);
    // A press already counts as held, so the first button gives 1, and mouse movement without
    // buttons gives 0. In both cases the target is chosen anew. Moving with one button held, or
    // pressing a second one, keeps the earlier choice, so a drag that leaves the area stays with
    // the graphs.
    if (event.IsMouseEvent() && held == (isPress ? 1 : 0))
        isGestureForGraphs_ = GetInteractiveRect().Contains(event.point);
}

/// Zooms an axis to the range that the user has dragged over. If the mouse has hardly moved along this axis,
/// the axis stays the same.
void VoGraphEditor::ZoomTo(VoAxis axis, double from, double to) {
    constexpr double kMaxClickDistance = 3.5; // pixels that the mouse may move during a click
    // Each axis is tested separately, so an almost horizontal drag zooms only the horizontal axis.
    // The direction doesn't matter: dragging from 0.8 to 0.3 gives the view 0.3 to 0.8.
    if (std::abs(GetAxis(axis).ToPixel(from) - GetAxis(axis).ToPixel(to)) >= kMaxClickDistance)
        SetViewRange(axis, {std::min(from, to), std::max(from, to)});
}

/// Handles drags that change the view: with Alt, the user zooms to a rectangle; with Alt and Ctrl, the view
/// moves with the mouse.
bool VoGraphEditor::HandleViewDrag(const VoInputEvent& event) {
    switch (event.kind) {
    case VoInputKind::kLeftPress:
    case VoInputKind::kLeftDoubleClick: // the second of two quick presses arrives as a double click
        if (!event.IsHeld(kVoAltHeld) || !graphArea_.Contains(event.point))
            return false;
        dragStart_ = dragEnd_ = PixelToFractions(event.point);
        // The mode is fixed at the press. Releasing Alt or Ctrl during the drag doesn't change it.
        dragMode_ = event.IsHeld(kVoControlHeld) ? DragMode::kPan : DragMode::kZoom;
        Repaint();
        return true;
    case VoInputKind::kLeftRelease:
        // Ends either kind of drag. Only a zoom uses up the release; after panning, it is passed
        // on like other input.
        if (std::exchange(dragMode_, DragMode::kNone) != DragMode::kZoom)
            return false;
        ZoomTo(kX, dragStart_.x, dragEnd_.x);
        ZoomTo(kY, dragStart_.y, dragEnd_.y);
        SyncView();
        return true;
    case VoInputKind::kMouseMove:
        if (dragMode_ == DragMode::kNone)
            return false;
        if (dragMode_ == DragMode::kZoom) {
            // Clamping keeps the rectangle within the visible part of the axes, so this drag can
            // only zoom in.
            dragEnd_ = PixelToFractions(ClampToGraphArea(event.point));
        } else {
            const auto shifted = [](const VoValueRange& range, double distance) {
                return VoValueRange{range.first + distance, range.last + distance};
            };
            // The view moves against the mouse. If the drag started at 0.4 and the mouse is now at
            // 0.5, the view 0.2 to 0.6 becomes 0.1 to 0.5, which puts 0.4 under the mouse again.
            const VoPointPrecise position = PixelToFractions(event.point);
            SetViewRange(kX, shifted(GetViewRange(kX), dragStart_.x - position.x));
            SetViewRange(kY, shifted(GetViewRange(kY), dragStart_.y - position.y));
            SyncView();
            // Measured again in the new view. The result differs from the old start if a zoomer
            // hasn't taken the whole shift, and the drag then continues from what is now under the
            // mouse.
            dragStart_ = PixelToFractions(event.point);
        }
        Repaint();
        return true;
    default:
        return false;
    }
}

bool VoGraphEditor::DispatchToGraphs(const VoInputEvent& event) {
    // A graph may open a menu. While it is open, any graph and this editor may be destroyed.
    const VoLink<VoGraphEditor> self(this);
    // Iterates over a copy, because `graphs_` disappears with the editor and a handler may also
    // change it.
    const VoVector<VoLink<VoGraph>> graphs = graphs_;
    // Graphs are asked in the order in which they were added, until one uses the event. A
    // destroyed editor also gives true, which stops further handling.
    for (const VoLink<VoGraph>& graph : graphs)
        if (!self || (graph && graph->isVisible && graph->acceptsInput && graph->HandleMouse(*this, event)))
            return true;
    return false;
}

bool VoGraphEditor::HandleWheelAndKeys(const VoInputEvent& event) {
    if (event.kind == VoInputKind::kWheel) {
        if (GetStyle().IsPointOnCaption(*this, event.point))
            return false; // over a caption, the wheel scrolls the parent
        wheelLatch_.Start(event);
        // Both axes zoom together without notification, followed by one `SyncView`.
        for (const VoAxis axis : kAxes)
            event.GetWheelNotches() >= 0 ? GetZoomer(axis).ZoomIn(VoNotify::kNo)
                                         : GetZoomer(axis).ZoomOut(VoNotify::kNo);
        SyncView();
        return true;
    }
    // Relies on the codes of the four arrow keys being consecutive, with left first and down last.
    if (event.kind != VoInputKind::kKeyDown || event.key < kVoKeyLeft || event.key > kVoKeyDown)
        return false;
    // Up is backward like left, because position 0 of the vertical zoomer is at the top.
    const bool isBackward = event.key == kVoKeyLeft || event.key == kVoKeyUp;
    GetZoomer(event.key == kVoKeyLeft || event.key == kVoKeyRight ? kX : kY)
        .ScrollByStep(isBackward ? -1 : 1);
    return true;
}

VoCursor VoGraphEditor::GetCursor(VoPoint point) const {
    if (dragMode_ != DragMode::kNone)
        return dragMode_ == DragMode::kPan ? VoStdCursor::kMove : VoStdCursor::kCross;
    // The first graph that names a cursor wins, and graphs that couldn't receive the mouse event
    // aren't asked.
    for (const VoLink<VoGraph>& graph : graphs_)
        if (graph && graph->isVisible && graph->acceptsInput && isGestureForGraphs_)
            if (const auto cursor = graph->GetCursor(*this, point))
                return *cursor;
    const std::uint8_t modifierKeys = VoGetWindowManager().GetModifierKeys();
    // Announces what a left press would start, with the same choice of keys as in
    // `HandleViewDrag`.
    if ((modifierKeys & kVoAltHeld) != 0)
        return (modifierKeys & kVoControlHeld) != 0 ? VoStdCursor::kMove : VoStdCursor::kCross;
    return VoControl::GetCursor(point);
}

// State and help

bool VoGraphEditor::SaveState(VoXMLItem& state) const {
    bool hasState = VoControl::SaveState(state);
    // The index in `graphs_` identifies a graph, so graphs must be added in the same order before
    // loading. A destroyed graph leaves a gap and doesn't renumber the others.
    for (std::size_t i = 0; i < graphs_.size(); ++i)
        if (graphs_[i] && graphs_[i]->SaveState(state.GetOrCreateSubItem(VoFormat("graph{0}", i))))
            hasState = true;
    return hasState;
}

void VoGraphEditor::LoadState(const VoXMLItem& state) {
    const VoGuiLock lock;
    VoControl::LoadState(state);
    for (std::size_t i = 0; i < graphs_.size(); ++i)
        if (const VoXMLItem* graphState = state.FindSubItem(VoFormat("graph{0}", i));
            graphState && graphs_[i])
            graphs_[i]->LoadState(*graphState);
    // Loading may have changed the zoomers or the graphs, so the view is read again and passed to
    // the graphs.
    SyncView();
}

void VoGraphEditor::GetHelpText(VoXMLItem& hint) const {
    VoControl::GetHelpText(hint);
    VoFillHelpText(
        hint, "Graph editor might show and edit multiple graphs at once.",
        {"Use <control>zoomers</control> below and on the right to zoom and move the view. Alternatively you "
         "can use <control>mouse wheel</control> or drag a rectangle using <control>left mouse button while "
         "holding Alt</control>. If this moves the window, hold <control>Shift</control>, too. Drag using "
         "<control>left mouse button while holding Alt and Ctrl</control> to scroll the view."});
    // Hidden graphs add their help, too, because `isVisible` isn't checked here.
    for (const VoLink<VoGraph>& graph : graphs_)
        if (graph)
            graph->GetHelpText(hint);
}

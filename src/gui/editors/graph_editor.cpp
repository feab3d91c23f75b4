#include "gui/editors/graph_editor.h"

#include "core/rounding.h"
#include "core/text/formatter.h"
#include "graphics/font.h"
#include "gui/controls/scroll_bar.h"
#include "gui/controls/zoomer.h"
#include "gui/description/members.h"
#include "gui/layout/corner.h"

namespace {

/// The smallest part that can be enlarged to the whole area.
constexpr double kLeastPage = 1e-8;

} // namespace

double VoGraphAxis::ToPixel(double value) const {
    // A few screens away, whatever the zoom.
    constexpr double kFarthest = 1 << 16;
    const double distance = visible_.ShareOf(value) * (lastPixel_ - firstPixel_);
    return distance == distance ? firstPixel_ + std::clamp(distance, -kFarthest, kFarthest) : firstPixel_;
}

VoGraphEditor::VoGraphEditor(VoControl* parent, const VoString& name) : VoControl(parent, name) {
    Options().showsHover = false;
    auto& layout = AddLayout<VoLayoutCorner>();
    layout.GetBand(VoSide::kRight).Place(AddZoomer(kY, "ZoomerY"));
    layout.GetBand(VoSide::kBottom).Place(AddZoomer(kX, "ZoomerX"));
    ApplyStyleSize();
}

VoZoomer& VoGraphEditor::AddZoomer(VoAxis axis, const VoString& name) {
    VoZoomer& zoomer = Add<VoZoomer>(name, axis, 0.0, 1.0, unsigned{VoZoomer::kAllButtons}, kLeastPage);
    zoomer.GetChangeEvent().Connect(*this, [this] { SyncView(); });
    GetScale(axis).zoomer = &zoomer;
    return zoomer;
}

// What is shown

void VoGraphEditor::AddGraph(VoGraph& graph) {
    const VoGuiLock lock;
    if (graphs_.empty()) {
        GetScale(kX).range = graph.GetRangeX();
        GetScale(kY).range = graph.GetRangeY();
    }
    graphs_.push_back(&graph);
    graph.SetViewTransform(*this);
    Repaint();
}

void VoGraphEditor::SetRanges(const VoSpan& x, const VoSpan& y) {
    GetScale(kX).range = x;
    GetScale(kY).range = y;
    for (const VoAxis axis : kAxes)
        SetView(axis, {});
    SyncView();
    // The new numbers may be longer.
    for (VoGraphEditor* const editor : GetColumn())
        if (editor->GetMargins().left != editor->area_.left - editor->GetControlRect().left)
            editor->UpdateLayout();
}

void VoGraphEditor::SetFormatter(VoAxis axis, Formatter formatter) {
    GetScale(axis).formatter = formatter ? formatter : Scale().formatter;
}

VoString VoGraphEditor::Format(VoAxis axis, double value, int moreDecimals) const {
    return GetScale(axis).formatter(value, moreDecimals);
}

VoString VoGraphEditor::FormatPoint(double x, double y) const {
    return VoFormat("{0}\n{1}", Format(kX, x), Format(kY, y));
}

void VoGraphEditor::SetAxisRenderer(VoAxis axis, std::shared_ptr<const VoAxisRenderer> renderer) {
    GetScale(axis).renderer = std::move(renderer);
    Repaint();
}

void VoGraphEditor::SetLabels(VoAxis axis, bool areShown) {
    GetScale(axis).hasLabels = areShown;
    UpdateLayout();
}

void VoGraphEditor::SetZoomer(VoAxis axis, bool isShown) {
    GetScale(axis).hasZoomer = isShown;
    UpdateLayout();
}

// The view. The zoomers keep it; the vertical one counts from the top.

void VoGraphEditor::SetView(VoAxis axis, const VoSpan& visible) {
    const double position = axis == kX ? visible.first : 1 - visible.last;
    GetZoomer(axis).SetViewRange(0, 1, position, visible.GetExtent(), VoNotify::kNo);
}

void VoGraphEditor::SyncView() {
    const VoGuiLock lock;
    for (const VoAxis axis : kAxes) {
        const double first = GetZoomer(axis).GetPosition(), last = first + GetZoomer(axis).GetPage();
        GetScale(axis).visible = axis == kX ? VoSpan{first, last} : VoSpan{1 - last, 1 - first};
    }
    for (const VoLink<VoGraph>& graph : graphs_)
        if (graph)
            graph->SetViewTransform(*this);
    Repaint();
}

VoGraphAxis VoGraphEditor::GetAxis(VoAxis axis, const VoSpan& range) const {
    const VoSpan visible = range.GetPart(GetVisible(axis));
    return axis == kX ? VoGraphAxis(visible, area_.left, area_.right)
                      : VoGraphAxis(visible, area_.bottom, area_.top);
}

VoPointPrecise VoGraphEditor::ToView(VoPoint point) const {
    return {GetAxis(kX).ToValue(point.x), GetAxis(kY).ToValue(point.y)};
}

// Sizes

int VoGraphEditor::GetLabelWidth() const {
    constexpr int kLeast = 36, kGap = 3;
    const VoFont& font = GetStyle().GetFont(VoStdFont::kSmall, this, GetVisualState());
    int width = ScaleWidth(kLeast);
    for (const double share : {0.0, 0.95, 1.0}) // the longest numbers are near the ends
        width = std::max(width, font.GetTextWidth(Format(kY, GetRange(kY).At(share))) + ScaleWidth(kGap));
    return width;
}

VoVector<VoGraphEditor*> VoGraphEditor::GetColumn() const {
    VoVector<VoGraphEditor*> column;
    if (!GetParent())
        return column;
    for (const auto& control : GetParent()->GetChildren())
        if (auto* const editor = dynamic_cast<VoGraphEditor*>(control.get());
            editor && editor->IsVisible() && editor->GetScale(kY).hasLabels)
            column.push_back(editor);
    return column;
}

VoRect VoGraphEditor::GetMargins() const {
    constexpr int kEdge = 5, kLabelHeight = 12;
    int labels = GetScale(kY).hasLabels ? GetLabelWidth() : 0;
    if (labels > 0)
        for (const VoGraphEditor* const editor : GetColumn())
            labels = std::max(labels, editor->GetLabelWidth());
    return {labels + ScaleWidth(kEdge), ScaleHeight(kEdge), ScaleWidth(kEdge),
            ScaleHeight(kEdge + (GetScale(kX).hasLabels ? kLabelHeight : 0))};
}

VoPoint VoGraphEditor::GetLabelDistance() const {
    return {ScaleWidth(60), ScaleHeight(30)};
}

VoPoint VoGraphEditor::ComputeMinimalSize() {
    const VoRect margins = GetMargins();
    return GetLabelDistance() + VoPoint{margins.left + margins.right, margins.top + margins.bottom};
}

VoPoint VoGraphEditor::ComputePreferredSize() {
    return ComputeMinimalSize() + VoPoint{ScaleWidth(96), ScaleHeight(96)};
}

void VoGraphEditor::Layout() {
    for (const VoAxis axis : kAxes)
        GetZoomer(axis).SetVisible(GetScale(axis).hasZoomer);
    VoControl::Layout();
    const VoRect whole = GetControlRect(), margins = GetMargins();
    area_ = {whole.left + margins.left, whole.top + margins.top, whole.right - margins.right,
             whole.bottom - margins.bottom};
    for (const VoLink<VoGraph>& graph : graphs_)
        if (graph)
            graph->SetViewTransform(*this);
}

VoRect VoGraphEditor::GetFrameRect() const {
    return {area_.left - 1, area_.top - 1, area_.right + 1, area_.bottom + 1};
}

VoRect VoGraphEditor::GetPointRect() const {
    const VoRect whole = GetControlRect();
    return {area_.left - ScaleWidth(2), whole.top, whole.right, area_.bottom + ScaleHeight(2)};
}

VoPoint VoGraphEditor::LimitToArea(VoPoint point) const {
    return {std::clamp(point.x, area_.left, area_.right), std::clamp(point.y, area_.top, area_.bottom)};
}

// Input

bool VoGraphEditor::PreviewEvent(VoControl* child, const VoInputEvent& event) {
    if (event.kind == VoInputKind::kMove && showsReadOut_)
        Repaint(); // also when a button over the graph gets the mouse
    return VoControl::PreviewEvent(child, event);
}

bool VoGraphEditor::OnInputEvent(const VoInputEvent& event) {
    const VoLink<VoGraphEditor> self(this);
    const bool zoomsOn = wheel_.Follow(event);
    TrackGesture(event);
    if (event.kind == VoInputKind::kLeave && IsPressed(VoClick::kLeft)) { // a menu gets the release
        VoInputEvent release = event;
        release.kind = VoInputKind::kRelease;
        OnInputEvent(release);
    }
    if (self && event.kind == VoInputKind::kLeave && showsReadOut_)
        Repaint(); // it goes with the mouse
    if (!self || HandleDrag(event))
        return true;
    if (!area_.IsEmpty() && (isForGraphs_ || event.IsKey()) && !zoomsOn && OfferToGraphs(event)) {
        if (self && !event.IsKey())
            VoControl::OnInputEvent(event);
        return true;
    }
    return !self || HandleView(event) || VoControl::OnInputEvent(event);
}

/// A gesture belongs to the graphs when it begins on them, and not on the numbers beside them.
void VoGraphEditor::TrackGesture(const VoInputEvent& event) {
    const bool isPress = event.IsPress() || event.IsDoubleClick();
    const int held = IsPressed(VoClick::kLeft) + IsPressed(VoClick::kRight) + IsPressed(VoClick::kMiddle);
    if (event.IsMouse() && held == (isPress ? 1 : 0))
        isForGraphs_ = GetPointRect().Contains(event.point);
}

/// An axis along which the mouse hasn't been dragged stays as it is.
void VoGraphEditor::Enlarge(VoAxis axis, double from, double to) {
    constexpr double kClickWay = 3.5; // pixels that a hand may move in a click
    if (std::abs(GetAxis(axis).ToPixel(from) - GetAxis(axis).ToPixel(to)) >= kClickWay)
        SetView(axis, {std::min(from, to), std::max(from, to)});
}

/// With Alt, a rectangle is enlarged; with Ctrl as well, the view follows the mouse.
bool VoGraphEditor::HandleDrag(const VoInputEvent& event) {
    switch (event.kind) {
    case VoInputKind::kPress:
    case VoInputKind::kDoubleClick: // the second of two quick strokes
        if (!event.IsHeld(kVoAltHeld) || !area_.Contains(event.point))
            return false;
        anchor_ = corner_ = ToView(event.point);
        drag_ = event.IsHeld(kVoControlHeld) ? Drag::kPan : Drag::kZoom;
        Repaint();
        return true;
    case VoInputKind::kRelease:
        if (std::exchange(drag_, Drag::kNone) != Drag::kZoom)
            return false;
        Enlarge(kX, anchor_.x, corner_.x);
        Enlarge(kY, anchor_.y, corner_.y);
        SyncView();
        return true;
    case VoInputKind::kMove:
        if (drag_ == Drag::kNone)
            return false;
        if (drag_ == Drag::kZoom) {
            corner_ = ToView(LimitToArea(event.point));
        } else {
            const auto moved = [](const VoSpan& span, double distance) {
                return VoSpan{span.first + distance, span.last + distance};
            };
            const VoPointPrecise place = ToView(event.point);
            SetView(kX, moved(GetVisible(kX), anchor_.x - place.x));
            SetView(kY, moved(GetVisible(kY), anchor_.y - place.y));
            SyncView();
            anchor_ = ToView(event.point);
        }
        Repaint();
        return true;
    default:
        return false;
    }
}

bool VoGraphEditor::OfferToGraphs(const VoInputEvent& event) {
    // A graph may open a menu, in which graphs and this editor may end.
    const VoLink<VoGraphEditor> self(this);
    const VoVector<VoLink<VoGraph>> graphs = graphs_;
    for (const VoLink<VoGraph>& graph : graphs)
        if (!self || (graph && graph->isShown && graph->takesInput && graph->HandleMouse(*this, event)))
            return true;
    return false;
}

bool VoGraphEditor::HandleView(const VoInputEvent& event) {
    if (event.kind == VoInputKind::kWheel) {
        if (GetStyle().IsPointOnCaption(*this, event.point))
            return false; // it moves all that the graph lies in
        wheel_.Keep(event);
        for (const VoAxis axis : kAxes)
            event.GetNotches() >= 0 ? GetZoomer(axis).ZoomIn(VoNotify::kNo)
                                    : GetZoomer(axis).ZoomOut(VoNotify::kNo);
        SyncView();
        return true;
    }
    if (event.kind != VoInputKind::kKeyDown || event.key < kVoKeyLeft || event.key > kVoKeyDown)
        return false;
    const bool isBack = event.key == kVoKeyLeft || event.key == kVoKeyUp;
    GetZoomer(event.key == kVoKeyLeft || event.key == kVoKeyRight ? kX : kY).Scroll(isBack ? -1 : 1);
    return true;
}

VoCursor VoGraphEditor::GetCursor(VoPoint point) const {
    if (drag_ != Drag::kNone)
        return drag_ == Drag::kPan ? VoStdCursor::kMove : VoStdCursor::kCross;
    for (const VoLink<VoGraph>& graph : graphs_)
        if (graph && graph->isShown && graph->takesInput && isForGraphs_)
            if (const auto cursor = graph->GetCursor(*this, point))
                return *cursor;
    const std::uint8_t keys = VoGetWindowManager().GetModifierKeys();
    if ((keys & kVoAltHeld) != 0)
        return (keys & kVoControlHeld) != 0 ? VoStdCursor::kMove : VoStdCursor::kCross;
    return VoControl::GetCursor(point);
}

// State and help

bool VoGraphEditor::SaveState(VoXMLItem& state) const {
    bool hasState = VoControl::SaveState(state);
    for (std::size_t i = 0; i < graphs_.size(); ++i)
        if (graphs_[i] && graphs_[i]->SaveState(state.GetOrCreateSubItem(VoFormat("graph{0}", i))))
            hasState = true;
    return hasState;
}

void VoGraphEditor::LoadState(const VoXMLItem& state) {
    const VoGuiLock lock;
    VoControl::LoadState(state);
    for (std::size_t i = 0; i < graphs_.size(); ++i)
        if (const VoXMLItem* own = state.FindSubItem(VoFormat("graph{0}", i)); own && graphs_[i])
            graphs_[i]->LoadState(*own);
    SyncView();
}

void VoGraphEditor::GetHelpText(VoXMLItem& hint) const {
    VoControl::GetHelpText(hint);
    VoFillHint(
        hint, "Graph editor might show and edit multiple graphs at once.",
        {"Use <control>zoomers</control> below and on the right to zoom and move the view. Alternatively you "
         "can use <control>mouse weheel</control> or drag a rectangle using <control>left mouse button while "
         "holding Alt</control>. Drag using <control>left mouse button while holding Alt and Ctrl</control> "
         "to scroll the view."});
    for (const VoLink<VoGraph>& graph : graphs_)
        if (graph)
            graph->GetHelpText(hint);
}

/*
 * Lets the user point a line from the center of a circle in the desired direction. Mouse input,
 * XML attributes, saved states and newly bound variables all pass through SetVector, which
 * normalizes the vector, stores it in the value source and repaints. Painting, the display text
 * and SaveState read the same value source, so a bound variable is edited in place.
 */
#include "gui/editors/vector_editor.h"

#include "core/text/formatter.h"
#include "data/text_scanner.h"
#include "graphics/blend_mode.h"
#include "gui/description/attribute_bindings.h"

#include <cmath>

namespace {

/// Parses texts such as "3,4" or "3;4".
VoPointPrecise ParseVector(const VoString& text) {
    VoPointPrecise vector;
    VoTextScanner scanner("{0},{1}", text);
    // The text doesn't match the pattern with a comma, so the semicolon is tried.
    if (scanner.GetCount() != 2)
        scanner = VoTextScanner("{0};{1}", text);
    scanner.Read(vector.x).Read(vector.y);
    return vector;
}

} // namespace

VoVector2DEditor::VoVector2DEditor(VoControl* parent, const VoString& name,
                                   const VoValueSource<VoPointPrecise>& vector)
    : VoControl(parent, name), vector_(vector) {
    GetLayoutHints().stretchFactor = {0, 0};
    GetLayoutHints().alignment = VoAlignment::kCenter;
    ApplyStyleSize();
}

void VoVector2DEditor::SetVector(VoPointPrecise vector) {
    const VoGuiLock lock;
    // For example, (3, 4) has the length 5 and becomes (0.6, 0.8). The test for a positive length
    // avoids a division by zero.
    const double length = std::hypot(vector.x, vector.y);
    *vector_ = length > 0 ? VoPointPrecise{vector.x / length, vector.y / length} : vector;
    Repaint();
}

void VoVector2DEditor::BindVector(VoPointPrecise& variable) {
    vector_ = VoValueSource<VoPointPrecise>::FromVariable(variable);
    // This writes the normalized vector back, so binding can already change the caller's variable.
    SetVector(variable);
}

VoPoint VoVector2DEditor::GetCenter() const {
    const VoRect& area = GetControlRect();
    return {(area.left + area.right) / 2, (area.top + area.bottom) / 2};
}

void VoVector2DEditor::SetFromPoint(VoPoint point) {
    // Only the direction of the offset matters, because SetVector discards its length. A click
    // exactly on the center gives a zero vector.
    const VoPoint offset = point - GetCenter();
    SetVector({static_cast<double>(offset.x), static_cast<double>(offset.y)});
    // SetVector doesn't notify by itself, so changes by other code or by LoadState don't take this
    // path.
    NotifyChange();
}

bool VoVector2DEditor::OnInputEvent(const VoInputEvent& event) {
    switch (event.kind) {
    case VoInputKind::kLeftPress:
    case VoInputKind::kLeftDoubleClick:
    case VoInputKind::kMouseMove:
        // Mouse movements count as dragging only while the left button is pressed, but they are
        // reported as handled in either case.
        if (IsPressed(VoClick::kLeft))
            SetFromPoint(event.point);
        return true;
    default:
        return VoControl::OnInputEvent(event);
    }
}

VoString VoVector2DEditor::GetDisplayText() const {
    return VoFormat("{0;.2},{1;.2}", GetVector().x, GetVector().y);
}

VoPoint VoVector2DEditor::ComputeMinimalSize() {
    return {ScaleWidth(64), ScaleHeight(64)};
}

void VoVector2DEditor::PaintContent(VoDrawer& drawer) const {
    const VoRect& area = GetControlRect();
    const VoPoint center = GetCenter();
    // The smaller side limits the circle. A control of 65 x 80 pixels gets a radius of 32.
    const int radius = (std::min(area.GetWidth(), area.GetHeight()) - 1) / 2;
    const VoColor color = drawer.GetStyleValue(VoStdColor::kShape);
    const VoColor ringColor = color.WithScaledAlpha(120);
    drawer.FillEllipse(center, 3, ringColor, VoBlendMode::kAlphablend);
    drawer.DrawEllipse(center, radius, ringColor, VoBlendMode::kAlphablend);
    drawer.MoveTo(center);
    // The vector has the length 1, so the line ends at the circle. The y coordinate isn't
    // inverted, because both the vector and the screen point down. A zero vector leaves the end at
    // the center.
    drawer.LineTo({static_cast<int>(center.x + GetVector().x * radius),
                   static_cast<int>(center.y + GetVector().y * radius)},
                  color, VoBlendMode::kAlphablend);
}

void VoVector2DEditor::GetHelpText(VoXMLItem& hint) const {
    VoControl::GetHelpText(hint);
    VoFillHelpText(hint, "Vector editor is a simple control used to specify a 2D vector.",
                   {"Click/drag using <control>left mouse button</control> to set the vector direction."});
}

void VoVector2DEditor::LoadXmlAttributes(const VoXMLItem& element) {
    VoControl::LoadXmlAttributes(element);
    if (const VoString* value = element.FindAttribute("value"))
        SetVector(ParseVector(*value));
}

bool VoVector2DEditor::SaveState(VoXMLItem& state) const {
    VoControl::SaveState(state);
    state.SetNumber("x", GetVector().x);
    state.SetNumber("y", GetVector().y);
    return true;
}

void VoVector2DEditor::LoadState(const VoXMLItem& state) {
    VoControl::LoadState(state);
    // A missing number falls back to the current component, and the pair is normalized afterwards.
    // If the vector is (1, 0) and the state contains only y = 1, the result is about (0.71, 0.71).
    SetVector({state.GetNumber("x", GetVector().x), state.GetNumber("y", GetVector().y)});
}

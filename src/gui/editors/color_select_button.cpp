/*
 * Shows a color as a filled rectangle and lets the user edit it in a modal window. While the
 * window is open, each change event of the editor passes through `SetColor` to the variable behind
 * `color_` and then to the listeners of the button. When the window closes, the final or the
 * previous color takes the same path. `SetColor` itself doesn't notify, so code that handles user
 * input must call `NotifyChange` afterwards.
 */
#include "gui/editors/color_select_button.h"

#include "graphics/blend_mode.h"
#include "graphics/color_text.h"
#include "graphics/icons.h"
#include "gui/dialogs/dialog_window.h"
#include "gui/editors/color_editor.h"
#include "gui/layout/stack.h"

namespace {

/// Adds the buttons "OK" and "Cancel" at the bottom of the window, below all other controls.
void AddOkCancelButtons(VoControl& window) {
    VoLayout& row = window.PrependLayout(std::make_unique<VoLayoutSide>(VoSide::kBottom));
    VoButton& ok = VoAddDialogButton(window, "buttonok", VoStdIcon::kOk, VoModalValue::kOk);
    ok.SetDefault();
    row.Place(ok);
    row.Place(VoAddDialogButton(window, "buttoncancel", VoStdIcon::kCancel, VoModalValue::kCancel));
}

} // namespace

VoColorSelectButton::VoColorSelectButton(VoControl* parent, const VoString& name,
                                         const VoValueSource<VoColor>& color)
    : VoButton(parent, name), color_(color) {
    ApplyStyleSize();
}

void VoColorSelectButton::SetColor(VoColor color) {
    const VoGuiLock lock;
    *color_ = color;
    Repaint();
}

void VoColorSelectButton::BindColor(VoColor* variable) {
    const VoGuiLock lock;
    // Without a variable, the new source starts with the current color, which is read before the
    // old source is replaced.
    color_ = variable ? VoValueSource<VoColor>::FromVariable(*variable) : VoValueSource<VoColor>(*color_);
    Repaint();
}

void VoColorSelectButton::Click(VoPoint point) {
    VoButton::Click(point);
    // A handler may destroy the button while the modal window is open. The link shows this after
    // `ShowModal`, before any member is used again.
    const VoLink<VoColorSelectButton> self = this;
    const VoColor previous = GetColor();
    VoColorEditor editor(nullptr, GetName() + "Editor");
    AddOkCancelButtons(editor);
    editor.InitializeWindow(this, VoTranslate("Select a color"));
    editor.SetControlType(VoControlType::kWindow);
    editor.SetCaptionType(VoCaptionType::kNormal);
    editor.SetColor(previous);
    // The handler is connected after the initial color is set, so that opening the window doesn't
    // report a change.
    editor.GetChangeEvent().Connect(*this, [this, &editor] {
        SetColor(editor.GetColor());
        NotifyChange();
    });
    const int result = editor.ShowModal();
    if (!self)
        return;
    const bool isAccepted = result == static_cast<int>(VoModalValue::kOk);
    // The user may have typed a number without pressing Enter. It must be applied before the color
    // is read below.
    if (isAccepted)
        editor.ApplyTypedColor();
    // After a cancel, listeners have already received the intermediate colors, so they must also
    // be notified of the restored one.
    SetColor(isAccepted ? editor.GetColor() : previous);
    NotifyChange();
}

void VoColorSelectButton::PaintContent(VoDrawer& drawer) const {
    constexpr int kMargin = 4;
    const VoColor frameColor = drawer.GetStyleValue(VoStdColor::kShape);
    const VoRect frameRect = VoInsetRect(GetClientRect(), kMargin);
    drawer.DrawRectangle(frameRect, frameColor, VoBlendMode::kAlphablend);
    // Takes the alpha of the frame instead of that of the color, so that even a fully transparent
    // color is visible.
    drawer.FillRectangle(VoInsetRect(frameRect, 1), GetColor().WithAlpha(frameColor.alpha),
                         VoBlendMode::kAlphablend);
}

// XML descriptions and saved states

void VoColorSelectButton::LoadXmlAttributes(const VoXMLItem& element) {
    VoButton::LoadXmlAttributes(element);
    LoadColor(element);
}

/// Saves the color, but no toggle state, because this button can't be toggled.
bool VoColorSelectButton::SaveState(VoXMLItem& state) const {
    VoControl::SaveState(state);
    state.SetAttribute("color", VoColorToHexText(GetColor()));
    return true;
}

void VoColorSelectButton::LoadState(const VoXMLItem& state) {
    VoControl::LoadState(state);
    LoadColor(state);
}

void VoColorSelectButton::LoadColor(const VoXMLItem& state) {
    // Without the attribute, the current color stays.
    if (const VoString* text = state.FindAttribute("color"))
        SetColor(VoColorFromHexText(*text));
}

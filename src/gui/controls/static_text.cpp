/*
 * Sets up passive text controls and puts such a label beside another control of a panel, where the
 * label does not stretch and the control takes the spare width.
 */
#include "gui/controls/static_text.h"

#include "gui/control/panel.h"
#include "gui/layout/grid.h"

VoStatic::VoStatic(VoControl* parent, const VoString& name, const VoContentDataRef& content, bool stretches)
    : VoControlContent(parent, name, content) {
    GetOptions().isTabStop = false;
    GetOptions().isPassive = true;
    SetControlType(VoControlType::kStatic);
    if (!stretches)
        GetLayoutHints().stretchFactor.x = 0;
    ApplyStyleSize();
}

VoStaticMultiLine::VoStaticMultiLine(VoControl* parent, const VoString& name, const VoString& text,
                                     std::uint8_t textFlags)
    : VoStatic(parent, name,
               VoContentDataRef(
                   {.text = text, .textFlags = static_cast<std::uint8_t>(textFlags & ~kVoTextSingleLine)}),
               true) {}

VoStatic& VoPanel::AddLabeledControl(const VoContentDataRef& label, VoControl& control) {
    const VoGuiLock lock;
    if (GetLayouts().empty())
        AddLayout<VoLayoutGrid>(2);
    // Both go into the panel's last layout, the label first, so a layout that the caller added
    // before this call is used instead of a new grid.
    VoLayout& layout = *GetLayouts().back();
    VoString name = control.GetName();
    // A control named "Gain" gets a label named "GainLabel".
    name.Append("Label");
    VoStatic& text = Add<VoStatic>(name, label);
    text.GetLayoutHints().stretchFactor = {0, 0};
    layout.Place(text);
    control.GetLayoutHints().stretchFactor.x = 100;
    control.SetLabel(&text);
    layout.Place(control);
    return text;
}

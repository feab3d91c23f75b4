/*
 * Lets the user change a value in steps or by picking a setting from a menu. Buttons and arrow
 * keys go through Step, while the wheel steps the value directly; both hand the result to
 * OnValueSetByUser. The menu sets the value by index and sends the notification itself. A switcher
 * can exist without a value, so GetValue() is tested before the value is used.
 */
#include "gui/controls/switcher.h"

#include "graphics/icons.h"
#include "gui/content/content_layout.h"
#include "gui/controls/button.h"
#include "gui/controls/menu.h"
#include "gui/description/attribute_bindings.h"
#include "gui/layout/stack.h"

VoSwitcher::VoSwitcher(VoControl* parent, const VoString& name, std::shared_ptr<VoValue> value)
    : VoControlValue(parent, name, std::move(value)) {
    SetControlType(VoControlType::kSwitcher);
    GetOptions().showsHover = true;
    GetLayoutHints().stretchFactor.y = 0;
    AddButton("Up", VoStdIcon::kUp, 1);
    AddButton("Down", VoStdIcon::kDown, -1);
    ApplyStyleSize();
}

void VoSwitcher::AddButton(const VoString& name, VoStdIcon icon, int step) {
    VoRepeaterButton& button = Add<VoRepeaterButton>(name, icon);
    button.SetControlType(VoControlType::kNoBackground);
    button.GetOptions().usesParentHelp = true;
    button.GetOptions().isTabStop = false;
    button.GetClickEvent().Connect(*this, [this, step] { Step(step); });
    AddLayout<VoLayoutSide>(VoSide::kRight).Place(button);
}

void VoSwitcher::Step(int step) {
    const VoGuiLock lock;
    if (GetValue())
        OnValueSetByUser(GetValue()->StepAccelerated(step, 0));
}

bool VoSwitcher::HasValueList() const {
    return GetValue() && !GetMaximum() && GetValue()->GetCount() > 0;
}

bool VoSwitcher::ShowValueMenu() {
    if (!HasValueList())
        return false;
    // The switcher may be gone or have another value once the modal menu closes. The link detects
    // the first case and must be tested before any member is used.
    const VoLink<VoSwitcher> self(this);
    VoMenu menu(this);
    // The command of each item is its index, so SetByIndex can take the chosen command as it is. A
    // negative command means that nothing was chosen.
    for (int i = 0; i < GetValue()->GetCount(); ++i)
        menu.AddItem(GetValue()->GetItemContent(i), i);
    menu.SetSelected(GetValue()->GetCurrentItemIndex(), VoNotify::kNo);
    if (GetValue()->GetColumnCount() > 0)
        menu.SetColumnCount(GetValue()->GetColumnCount());
    menu.ShowModal(this);
    if (!self || !HasValueList() || menu.GetChosenCommand() < 0)
        return false;
    const VoGuiLock lock;
    const bool hasChanged = GetValue()->SetByIndex(menu.GetChosenCommand());
    NotifyChange();
    Invalidate();
    UpdateLayout();
    return hasChanged;
}

VoPoint VoSwitcher::ComputeMinimalSize() {
    constexpr int kMaxMeasuredTexts = 100;
    VoPoint size = VoControlValue::ComputeMinimalSize();
    if (!GetValue() || GetMaximum())
        return size;
    const VoScopedDrawer drawer(*this);
    // At least two positions are measured, which keeps the divisor `last` above zero. A count of 5
    // gives last = 4 and the positions 0, 0.25, 0.5, 0.75 and 1; a count of 1000 gives last = 99,
    // so 100 evenly spaced positions.
    const int last = std::clamp(GetValue()->GetCount(), 2, kMaxMeasuredTexts) - 1;
    for (int i = 0; i <= last; ++i) {
        VoContentDataRef content = GetValue()->GetContentAtPosition(static_cast<double>(i) / last);
        content.Edit().borders = content_->borders;
        size = VoMax(size, VoMeasureContent(*content, *drawer));
    }
    return size;
}

bool VoSwitcher::OnInputEvent(const VoInputEvent& event) {
    switch (event.kind) {
    case VoInputKind::kLeftRelease:
        if (IsPointOnControl(event.point))
            ShowValueMenu();
        return true;
    case VoInputKind::kWheel:
        if (GetValue()) {
            const VoGuiLock lock;
            OnValueSetByUser(GetValue()->Step(event.GetWheelNotches()));
        }
        return true;
    case VoInputKind::kKeyDown:
        // Enter opens the menu only if there is a list, and a held key is consumed without opening
        // it again. Enter without a list goes to the base class, like other keys.
        if (event.key == kVoKeyUp || event.key == kVoKeyDown)
            Step(event.key == kVoKeyUp ? 1 : -1);
        else if (event.key != kVoKeyEnter || !HasValueList())
            return VoControlValue::OnInputEvent(event);
        else if (!event.isRepeat)
            ShowValueMenu();
        return true;
    default:
        return VoControlValue::OnInputEvent(event);
    }
}

VoCursor VoSwitcher::GetCursor(VoPoint point) const {
    return HasValueList() ? VoStdCursor::kLink : VoControlValue::GetCursor(point);
}

void VoSwitcher::GetHelpText(VoXMLItem& hint) const {
    VoControlValue::GetHelpText(hint);
    VoFillHelpText(
        hint,
        "Switcher is an alternative to tracker or knob controls, but it has only a limited set of values.",
        {"Click using <control>left mouse button</control> to get a list of all possible values. This "
         "function might be unavailable in certain applications.",
         "Use <control>up</control> and <control>down</control> arrow keys, <control>buttons</control> in "
         "the control or <control>mouse-wheel</control> to increase or decrease the value."});
}

#pragma once

#include "gui/control/content_control.h"

/// A button. The user clicks it with the mouse or with Enter. It can also be a switch, one of several choices
/// that share an integer variable, or a button that closes a dialog.
class VoButton : public VoControlContent {
public:
    explicit VoButton(VoControl* parent, const VoString& name = {},
                      const VoContentDataRef& content = VoContentDataRef());

    using VoControl::GetClickEvent;
    /// Posted for every click, by the mouse, the keyboard or the program.
    VoClickEvent& GetClickEvent() { return clickEvent_; }
    /// Clicks the button. `point` is relative to the button.
    virtual void Click(VoPoint point);

    /// Makes a click close the modal window that contains the button. `ShowModal` then returns `value`.
    void SetModalValue(VoModalValue value) { modalValue_ = value; }
    /// Makes Enter click this button when no control in the window uses the key.
    void SetDefault();

    // Switches
    void SetSwitchable(bool isSwitchable) { isSwitchable_ = isSwitchable; }
    bool IsSwitched() const;
    void SetSwitched(bool isSwitched);
    /// Sets the content that the button shows while it is switched on.
    void SetSwitchedContent(const VoContentDataRef& content);
    /// Uses `variable` as the state of the switch. Null ends the binding and keeps the current state.
    void BindSwitchState(bool* variable);
    /// Makes the button one of several choices that share `variable`. The button is switched on while
    /// `variable` has the value set by `SetSwitchedValue`.
    void BindSwitchValue(int* variable);
    void SetSwitchedValue(int value);
    /// Sets the value that the shared variable gets when this choice is switched off. A choice can only be
    /// switched off after `SetCanSwitchOff(true)`.
    void SetUnswitchedValue(int value);
    void SetCanSwitchOff(bool canSwitchOff) { canSwitchOff_ = canSwitchOff; }

    void LoadXmlAttributes(const VoXMLItem& element) override;
    bool SaveState(VoXMLItem& state) const override;
    void LoadState(const VoXMLItem& state) override;
    /// Returns a size that fits both the normal content and the content of the switched button.
    VoPoint ComputeMinimalSize() override;
    std::uint8_t GetVisualState() const override;
    VoControlDisplayState GetDisplayState() const override;
    void DrawByStyle(VoDrawer& drawer) const override;
    const VoContentDataRef& GetContent() const override;
    void OnContentChanged() override;
    VoCursor GetCursor(VoPoint) const override { return VoStdCursor::kLink; }
    bool OnInputEvent(const VoInputEvent& event) override;
    bool OnBorderMouseDown(const VoInputEvent& event) override;

protected:
    // `OnPress` and `OnRelease` are called when the user presses and releases the button, with the mouse or
    // with Enter.
    virtual void OnPress(VoPoint) {}
    /// `isClick` is true if the mouse was released over the button, or if Enter was pressed and released on
    /// the button.
    virtual void OnRelease(VoPoint point, bool isClick);
    bool IsHeldDown() const { return isHeldByMouse_ || isHeldByKey_; }

private:
    struct Members;

    bool OnEnterKey(const VoInputEvent& event);
    /// Releases the button without a click. Called when the button loses the mouse or the focus, because the
    /// release event may then go to another control. `isHeld` is `isHeldByMouse_` or `isHeldByKey_`.
    void CancelPress(bool& isHeld, VoPoint point);
    /// Repaints all buttons among the descendants of `parent` that share the variable of this button.
    void RepaintButtonsWithSameVariable(VoControl& parent) const;

    VoContentDataRef switchedContent_;
    bool hasSwitchedContent_ = false;
    VoModalValue modalValue_ = VoModalValue::kNone;
    bool isSwitchable_ = false;
    bool canSwitchOff_ = false;
    VoValueSource<bool> switchState_ = false;
    int* choiceVariable_ = nullptr;
    int switchedValue_ = 0;
    int unswitchedValue_ = -1;
    bool isHeldByMouse_ = false;
    bool isHeldByKey_ = false;
    VoClickEvent clickEvent_;
};

/// A button that clicks when it is pressed, and repeats the click faster and faster until it is released.
class VoRepeaterButton : public VoButton {
public:
    using VoButton::VoButton;

    void OnTimer() override;

protected:
    void OnPress(VoPoint point) override;
    void OnRelease(VoPoint point, bool isClick) override;

private:
    int repeatInterval_ = 0; ///< milliseconds; 0 while the button isn't pressed
};

#pragma once

#include "gui/control/content_control.h"

/// A button. A click is a mouse button released over it, or Enter. It may be a switch, one choice of several
/// that share an integer, or the answer to a dialog.
class VoButton : public VoControlContent {
public:
    explicit VoButton(VoControl* parent, const VoString& name = {},
                      const VoContentDataRef& content = VoContentDataRef());

    using VoControl::GetClickEvent;
    /// Posted for every click, however it came.
    VoClickEvent& GetClickEvent() { return clicked_; }
    /// At a point of the button.
    virtual void Click(VoPoint point);

    /// Ends the modal loop of the button's window with this result.
    void SetModalValue(VoModalValue value) { modalValue_ = value; }
    /// Enter clicks the button when no control in its window uses the key.
    void SetDefault();

    // Switches.
    void SetSwitchable(bool isSwitchable) { isSwitchable_ = isSwitchable; }
    bool IsSwitched() const;
    void SetSwitched(bool isSwitched);
    /// Shown while the button is switched.
    void SetSwitchedContent(const VoContentDataRef& content);
    /// Keeps the state in a variable; null takes it back, with its value.
    void BindSwitchState(bool* variable);
    /// One choice of several: switched while the variable has the button's value.
    void BindSwitchValue(int* variable);
    void SetSwitchedValue(int value);
    /// A click on the choice that is on gives the variable this value; otherwise it stays on.
    void SetUnswitchedValue(int value);
    void SetUnswitchable(bool isUnswitchable) { isUnswitchable_ = isUnswitchable; }

    void LoadXmlAttributes(const VoXMLItem& element) override;
    bool SaveState(VoXMLItem& state) const override;
    void LoadState(const VoXMLItem& state) override;
    /// That of the larger content, for those that have one for either state.
    VoPoint ComputeMinimalSize() override;
    std::uint8_t GetVisualState() const override;
    VoControlFace GetFace() const override;
    void DrawByStyle(VoDrawer& drawer) const override;
    const VoContentDataRef& GetContent() const override;
    void OnContentChanged() override;
    VoCursor GetCursor(VoPoint) const override { return VoStdCursor::kLink; }
    bool OnInputEvent(const VoInputEvent& event) override;
    bool OnBorderMouseDown(const VoInputEvent& event) override;

protected:
    // Mouse or Enter.
    virtual void OnPress(VoPoint) {}
    /// `isClick`: the mouse is still on the button, or Enter went down on it.
    virtual void OnRelease(VoPoint point, bool isClick);
    bool IsHeld() const { return isHeldByMouse_ || isHeldByKey_; }

private:
    struct Members;

    bool HandleEnter(const VoInputEvent& event);
    /// The mouse or the focus went elsewhere, and so will the release.
    void LetGo(bool& isHeld, VoPoint point);
    /// Those who share the integer show its new value.
    void RepaintChoices(VoControl& control) const;

    VoContentDataRef switchedContent_;
    bool hasSwitchedContent_ = false;
    VoModalValue modalValue_ = VoModalValue::kNone;
    bool isSwitchable_ = false;
    bool isUnswitchable_ = false;
    VoValueSource<bool> state_ = false;
    int* choice_ = nullptr;
    int switchedValue_ = 0;
    int unswitchedValue_ = -1;
    bool isHeldByMouse_ = false;
    bool isHeldByKey_ = false;
    VoClickEvent clicked_;
};

/// A button that clicks at once and then again and again, ever faster, until it is released.
class VoRepeaterButton : public VoButton {
public:
    using VoButton::VoButton;

    void OnTimer() override;

protected:
    void OnPress(VoPoint point) override;
    void OnRelease(VoPoint point, bool isClick) override;

private:
    int interval_ = 0; ///< milliseconds
};

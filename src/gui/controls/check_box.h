#pragma once

#include "graphics/style_metric.h"
#include "gui/control/content_control.h"

class VoCheckBoxGroup;

/// A check box with a text or an image beside it.
class VoCheckBox : public VoControlContent {
public:
    /// `state` contains a `VoCheckBoxState` as an integer. It may refer to a variable of the caller.
    explicit VoCheckBox(VoControl* parent, const VoString& name = {},
                        const VoContentDataRef& content = VoContentDataRef(),
                        const VoValueSource<int>& state = 0);
    ~VoCheckBox() override;

    VoCheckBoxState GetState() const;
    void SetState(VoCheckBoxState state);
    /// Uses `variable` as the state from now on, starting with its current value.
    void BindState(int& variable);
    /// Sets whether clicks can also choose the third state, `VoCheckBoxState::kGrayed`.
    void SetThreeState(bool isThreeState);
    /// Replaces the box by an icon. `color` is the color of the icon while the check box is on.
    void SetStateIcon(VoStdIcon icon, VoColor color);
    void Toggle();
    /// Sets a label whose clicks also toggle the check box.
    void SetLabel(VoControl* label) override;

    void LoadXmlAttributes(const VoXMLItem& element) override;
    bool SaveState(VoXMLItem& state) const override;
    void LoadState(const VoXMLItem& state) override;
    VoControlDisplayState GetDisplayState() const override;
    VoPoint ComputeMinimalSize() override;
    void AdjustClientArea(VoRect& control, VoRect& client) override;
    /// Returns the area that reacts to the mouse. Without a caption, this area ends where left-aligned
    /// content ends, so that the check box ignores clicks in the empty space to the right.
    VoRect GetHitTestRect() const override;
    VoCursor GetCursor(VoPoint) const override { return VoStdCursor::kLink; }
    bool OnInputEvent(const VoInputEvent& event) override;

private:
    struct Members;

    friend class VoCheckBoxGroup;

    void StoreState(int state);
    void LeaveGroup();
    int GetBoxWidth() const { return GetStyle().GetMetric(VoStyleMetric::kCheckBoxIconSize); }

    VoValueSource<int> state_;
    int defaultState_ = 0;
    bool isThreeState_ = false;
    std::optional<VoStdIcon> icon_;
    VoColor iconColor_{0xffffffff};
    VoCheckBoxGroup* group_ = nullptr;
};

/// A group of check boxes that work like radio buttons: a click switches one on and all others off.
class VoCheckBoxGroup {
public:
    VoCheckBoxGroup() = default;
    ~VoCheckBoxGroup() { Clear(); }
    VoCheckBoxGroup(const VoCheckBoxGroup&) = delete;
    VoCheckBoxGroup& operator=(const VoCheckBoxGroup&) = delete;

    void Add(VoCheckBox& member);
    void Clear();
    void Select(VoCheckBox& member);
    /// Returns null until the user, `Select` or `SetState` has changed a check box of the group.
    VoCheckBox* GetSelectedCheckBox() const { return selected_; }

private:
    friend class VoCheckBox;

    VoVector<VoCheckBox*> members_;
    VoLink<VoCheckBox> selected_;
};

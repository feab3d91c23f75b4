#pragma once

#include "graphics/style_metric.h"
#include "gui/control/content_control.h"

class VoCheckBoxGroup;

/// A box to tick, with a text or picture beside it.
class VoCheckBox : public VoControlContent {
public:
    /// The state is a `VoCheckBoxState`, and may be a variable of somebody else.
    explicit VoCheckBox(VoControl* parent, const VoString& name = {},
                        const VoContentDataRef& content = VoContentDataRef(),
                        const VoValueSource<int>& state = 0);
    ~VoCheckBox() override;

    VoCheckBoxState GetState() const;
    void SetState(VoCheckBoxState state);
    /// Keeps the state in a variable from now on.
    void BindState(int& variable);
    /// Clicks give the third state, too.
    void SetThreeState(bool isThreeState);
    /// An icon in place of the box, which has this colour while it is on.
    void SetStateIcon(VoStdIcon icon, VoColor color);
    void Toggle();
    /// Answers to the mouse, too.
    void SetLabel(VoControl* label) override;

    void LoadXmlAttributes(const VoXMLItem& element) override;
    bool SaveState(VoXMLItem& state) const override;
    void LoadState(const VoXMLItem& state) override;
    VoControlFace GetFace() const override;
    VoPoint ComputeMinimalSize() override;
    void AdjustClientArea(VoRect& control, VoRect& client) override;
    /// The box and what stands beside it, not the rest of a wide column.
    VoRect GetMouseRect() const override;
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

/// Check boxes of which exactly one is on: the one that was changed last.
class VoCheckBoxGroup {
public:
    VoCheckBoxGroup() = default;
    ~VoCheckBoxGroup() { Clear(); }
    VoCheckBoxGroup(const VoCheckBoxGroup&) = delete;
    VoCheckBoxGroup& operator=(const VoCheckBoxGroup&) = delete;

    void Add(VoCheckBox& member);
    void Clear();
    void Select(VoCheckBox& member);
    /// Null before the first choice.
    VoCheckBox* GetSelected() const { return selected_; }

private:
    friend class VoCheckBox;

    VoVector<VoCheckBox*> members_;
    VoLink<VoCheckBox> selected_;
};

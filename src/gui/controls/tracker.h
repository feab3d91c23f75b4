#pragma once

#include "gui/control/value_control.h"

/// A slim slider that shows its value as text: dragged, stepped by wheel and keys, or typed. With a maximum it
/// edits a range, whose lower end the left button moves and whose upper end the right one.
class VoTracker final : public VoControlValue {
public:
    explicit VoTracker(VoControl* parent, const VoString& name = {}, std::shared_ptr<VoValue> value = {},
                       std::shared_ptr<VoValue> maximum = {});

    /// Whether a click lets the value be typed.
    void SetTextEntry(bool isAllowed) { allowsTextEntry_ = isAllowed; }

    // These tell those who listen when they change something.
    enum class End { kValue, kMaximum };
    void StepValue(int steps, End end = End::kValue);
    /// Positions beyond 0 and 1 count as these.
    void SetNormalizedValue(double position, End end = End::kValue);
    void ResetValues();
    void TypeValue(End end = End::kValue);

    std::uint8_t GetPlasticity() const override { return kVoPlasticWidth; }
    bool HasOwnHelp() const override { return true; }
    void GetHelpText(VoXMLItem& hint) const override;
    VoCursor GetCursor(VoPoint point) const override;
    bool OnInputEvent(const VoInputEvent& event) override;

private:
    enum class Drag {
        kNone,
        kText, ///< on the number: a click so far
        kValue,
        kFine,
    };

    VoValue* GetEnd(End end) const { return end == End::kMaximum ? GetMaximum() : GetValue(); }
    /// Which end wheel, keys and fine drags work on.
    End GetSteppedEnd(const VoInputEvent& event) const;
    /// Which end a drag moves now that began with this one.
    End GetDraggedEnd(End end) const;
    void ShowMove(bool hasMoved);
    bool IsTextHit(const VoInputEvent& event) const;
    void StartFineDrag(const VoInputEvent& event);
    bool StartPull(const VoInputEvent& event, End end);
    bool Press(const VoInputEvent& event, End end);
    bool Release(const VoInputEvent& event, End end);
    bool Move(const VoInputEvent& event);
    bool PressKey(const VoInputEvent& event);
    void FollowPointer(const VoInputEvent& event, End end);
    double GetPositionsOf(int way) const;

    bool allowsTextEntry_ = true;
    Drag drag_ = Drag::kNone;
    bool havePassed_ = false;          ///< the ends, since the drag began: each is now where the other was
    VoPoint pressed_;                  ///< where the number was taken
    std::optional<double> pulledFrom_; ///< the value's position, while it is pulled by its number
    int lastY_ = 0; ///< of the pointer in the window, where a fine drag may move the tracker itself
};

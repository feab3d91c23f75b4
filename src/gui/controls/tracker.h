#pragma once

#include "gui/control/value_control.h"

/// A slider that displays its value as text. The user can drag it, step it with the wheel and the keyboard,
/// or type a value. If the constructor gets a `maximum`, the slider edits a range: the left mouse button
/// moves the lower end, and the right mouse button moves the upper end.
class VoTracker final : public VoControlValue {
public:
    explicit VoTracker(VoControl* parent, const VoString& name = {}, std::shared_ptr<VoValue> value = {},
                       std::shared_ptr<VoValue> maximum = {});

    /// Sets whether a click on the displayed text lets the user type a value.
    void SetTextEntryAllowed(bool isAllowed) { allowsTextEntry_ = isAllowed; }

    // These functions post the change event, unlike those of `VoValue`.
    enum class RangeEnd { kValue, kMaximum };
    void StepValue(int steps, RangeEnd end = RangeEnd::kValue);
    /// Clamps `normalized` to the range from 0 to 1.
    void SetNormalizedValue(double normalized, RangeEnd end = RangeEnd::kValue);
    void ResetValues();
    void EditValueAsText(RangeEnd end = RangeEnd::kValue);

    std::uint8_t GetPlasticity() const override { return kVoStretchWidth; }
    bool HasOwnHelp() const override { return true; }
    void GetHelpText(VoXMLItem& hint) const override;
    VoCursor GetCursor(VoPoint point) const override;
    bool OnInputEvent(const VoInputEvent& event) override;

private:
    enum class DragMode {
        kNone,
        kText, ///< the mouse was pressed on the displayed text and hasn't moved yet
        kValue,
        kFine, ///< a vertical drag that changes the value in small steps
    };

    VoValue* GetEndValue(RangeEnd end) const { return end == RangeEnd::kMaximum ? GetMaximum() : GetValue(); }
    /// Returns the end of the range that the wheel, the keyboard and fine drags change. This is the upper end
    /// while Ctrl is held, otherwise the lower end.
    RangeEnd GetRangeEndToStep(const VoInputEvent& event) const;
    /// Returns which end of the range a drag moves if it started with `end`. After the two ends have passed
    /// each other, the drag continues with the opposite end.
    RangeEnd GetDraggedEnd(RangeEnd end) const;
    void OnEndMoved(bool hasValueChanged);
    bool IsTextHit(const VoInputEvent& event) const;
    void StartFineDrag(const VoInputEvent& event);
    bool StartRelativeDrag(const VoInputEvent& event, RangeEnd end);
    bool OnMousePress(const VoInputEvent& event, RangeEnd end);
    bool OnMouseRelease(const VoInputEvent& event, RangeEnd end);
    bool OnMouseMove(const VoInputEvent& event);
    bool OnKeyDown(const VoInputEvent& event);
    void SetValueFromMouse(const VoInputEvent& event, RangeEnd end);
    double ConvertDistanceToNormalized(int distance) const;

    bool allowsTextEntry_ = true;
    DragMode dragMode_ = DragMode::kNone;
    bool areEndsSwapped_ = false; ///< the dragged end of the range has passed the other end during this drag
    VoPoint pressPoint_;          ///< the point where the mouse was pressed on the displayed text
    /// The normalized value at the start of a drag on the displayed text. Such a drag changes the value by
    /// the distance that the mouse moves.
    std::optional<double> relativeDragStart_;
    /// The previous y coordinate of the mouse during a fine drag. It is relative to the window, because the
    /// control may move when its value changes.
    int lastMouseY_ = 0;
};

#pragma once

#include "gui/control/control.h"

/// A bar whose thumb shows which part of something longer is in view. The style decides where its parts lie.
class VoScrollBar final : public VoControl {
public:
    explicit VoScrollBar(VoControl* parent, const VoString& name = {}, VoAxis axis = VoAxis::kVertical,
                         int minimum = 0, int maximum = 100, int position = 0, int page = 10,
                         int increase = 1);

    VoAxis GetAxis() const;
    void SetAxis(VoAxis axis);
    /// The position is the first unit in view, the page how many are, and the maximum the last unit of all.
    VoScrollRange GetRange() const { return {minimum_, maximum_, position_, page_}; }
    /// The bar is disabled while all is in view. It notifies whether or not anything is new.
    void SetRange(int minimum, int maximum, int position, int page, VoNotify notify);
    /// What a notch of the wheel or an arrow key moves.
    void SetIncrease(int increase) { increase_ = increase; }
    /// The position stays where the whole page lies within the range.
    void SetPosition(std::int64_t position, VoNotify notify);

    void ScrollBack(VoNotify notify) { SetPosition(std::int64_t{position_} - increase_, notify); }
    void ScrollForward(VoNotify notify) { SetPosition(std::int64_t{position_} + increase_, notify); }
    void PageBack(VoNotify notify) { SetPosition(std::int64_t{position_} - page_, notify); }
    void PageForward(VoNotify notify) { SetPosition(std::int64_t{position_} + page_, notify); }
    void ScrollToStart(VoNotify notify) { SetPosition(minimum_, notify); }
    void ScrollToEnd(VoNotify notify) { SetPosition(maximum_, notify); }

    VoControlFace GetFace() const override;
    VoString GetShownText() const override { return VoString::FromInt64(position_); }
    VoCursor GetCursor(VoPoint point) const override;
    bool OnInputEvent(const VoInputEvent& event) override;
    void LoadXmlAttributes(const VoXMLItem& element) override;
    bool SaveState(VoXMLItem& state) const override;
    void LoadState(const VoXMLItem& state) override;

private:
    struct Members;

    int LimitPosition(std::int64_t position) const;
    void TurnWheel(int delta);
    bool PressKey(std::uint32_t key);

    int minimum_;
    int maximum_;
    int position_;
    int page_;
    int increase_;
};

#pragma once

#include "gui/control/control.h"

/// A scroll bar. The style defines the positions of its parts.
class VoScrollBar final : public VoControl {
public:
    explicit VoScrollBar(VoControl* parent, const VoString& name = {}, VoAxis axis = VoAxis::kVertical,
                         int minimum = 0, int maximum = 100, int position = 0, int pageSize = 10,
                         int step = 1);

    VoAxis GetAxis() const;
    void SetAxis(VoAxis axis);
    /// Returns the range, the position and the page size, in units such as lines or pixels.
    VoScrollRange GetRange() const { return {minimum_, maximum_, position_, pageSize_}; }
    /// Sets the range, and disables the scroll bar if everything is visible. With `VoNotify::kYes`, posts the
    /// change event even if nothing has changed.
    void SetRange(int minimum, int maximum, int position, int pageSize, VoNotify notify);
    /// Sets by how many units a notch of the wheel or an arrow key scrolls.
    void SetStep(int step) { step_ = step; }
    /// Clamps `position`, so that the whole page stays within the range.
    void SetPosition(std::int64_t position, VoNotify notify);

    void ScrollBack(VoNotify notify) { SetPosition(std::int64_t{position_} - step_, notify); }
    void ScrollForward(VoNotify notify) { SetPosition(std::int64_t{position_} + step_, notify); }
    void PageBack(VoNotify notify) { SetPosition(std::int64_t{position_} - pageSize_, notify); }
    void PageForward(VoNotify notify) { SetPosition(std::int64_t{position_} + pageSize_, notify); }
    void ScrollToStart(VoNotify notify) { SetPosition(minimum_, notify); }
    void ScrollToEnd(VoNotify notify) { SetPosition(maximum_, notify); }

    VoControlDisplayState GetDisplayState() const override;
    VoString GetDisplayText() const override { return VoString::FromInt64(position_); }
    VoCursor GetCursor(VoPoint point) const override;
    bool OnInputEvent(const VoInputEvent& event) override;
    void LoadXmlAttributes(const VoXMLItem& element) override;
    bool SaveState(VoXMLItem& state) const override;
    void LoadState(const VoXMLItem& state) override;

private:
    struct Members;

    int ClampPosition(std::int64_t position) const;
    void ScrollByWheel(int delta);
    bool OnKeyDown(std::uint32_t key);

    int minimum_;
    int maximum_;
    int position_;
    int pageSize_;
    int step_;
};

#pragma once

#include "host/window/desktop.h"

#include <functional>
#include <vector>

/// What a person does while a menu or dialog is open, one thing after the other:
///
///     DesktopActions actions(desktop, {[&] { desktop.PressKey(kVoKeyEnter); }, …});
///     menu.ShowModal(&owner);
class DesktopActions final : public VoHostInput {
public:
    DesktopActions(VoHostDesktop& desktop, std::vector<std::function<void()>> actions)
        : desktop_(desktop), actions_(std::move(actions)) {
        desktop_.SetInput(this);
    }
    ~DesktopActions() override { desktop_.SetInput(nullptr); }

    bool HandleNext() override {
        if (next_ == actions_.size())
            return false;
        actions_[next_++]();
        return true;
    }

private:
    VoHostDesktop& desktop_;
    std::vector<std::function<void()>> actions_;
    std::size_t next_ = 0;
};

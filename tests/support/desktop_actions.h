#pragma once

#include "host/window/desktop.h"

#include <functional>
#include <vector>

/// Simulates user input while a menu or dialog is open. The actions are executed one after the other:
///
///     DesktopActions actions(desktop, {[&] { desktop.PressKey(kVoKeyEnter); }, …});
///     menu.ShowModal(&owner);
class DesktopActions final : public VoHostInputSource {
public:
    DesktopActions(VoHostDesktop& desktop, std::vector<std::function<void()>> actions)
        : desktop_(desktop), actions_(std::move(actions)) {
        desktop_.SetInputSource(this);
    }
    ~DesktopActions() override { desktop_.SetInputSource(nullptr); }

    bool HandleNextInput() override {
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

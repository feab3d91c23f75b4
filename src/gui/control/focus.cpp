#include "gui/control/window_data.h"

// The focus visits the control tree in depth-first order: a control, its children, then its next sibling.

VoControl* VoControl::GetNextInTree() const {
    if (!children_.empty())
        return children_.front().get();
    for (const VoControl* control = this; control->parent_; control = control->parent_) {
        const auto& siblings = control->parent_->children_;
        // A control whose constructor is still running isn't among the children of its parent yet.
        const auto position = std::find_if(siblings.begin(), siblings.end(),
                                           [&](const auto& sibling) { return sibling.get() == control; });
        if (position != siblings.end() && position + 1 != siblings.end())
            return position[1].get();
    }
    return window_;
}

VoControl* VoControl::GetPreviousInTree() const {
    const VoControl* control = this;
    if (parent_) {
        const auto& siblings = parent_->children_;
        const auto position = std::find_if(siblings.begin(), siblings.end(),
                                           [this](const auto& sibling) { return sibling.get() == this; });
        if (position == siblings.begin())
            return parent_;
        control = (position - 1)->get();
    }
    while (!control->children_.empty())
        control = control->children_.back().get();
    return const_cast<VoControl*>(control);
}

bool VoControl::CanTakeFocus() const {
    for (const VoControl* panel = parent_; panel; panel = panel->parent_)
        if (panel->isCollapsed_)
            return false;
    return options_.isTabStop && IsEnabledInTree() && (IsShowing() || !IsWindowVisible());
}

void VoControl::MoveFocus(VoControl* (VoControl::*getNeighbor)() const) {
    const VoGuiLock lock;
    VoControl* next = (this->*getNeighbor)();
    // The search ends when it gets back to this control. While the constructor of the control is running, the
    // control isn't part of the tree yet. Then the search ends at the second visit of the window.
    for (bool hasPassedWindow = false; next != this && !next->CanTakeFocus(); next = (next->*getNeighbor)())
        if (next == window_ && std::exchange(hasPassedWindow, true))
            return;
    next->SetFocus();
}

void VoControl::FocusNext() {
    MoveFocus(&VoControl::GetNextInTree);
}

void VoControl::FocusPrevious() {
    MoveFocus(&VoControl::GetPreviousInTree);
}

void VoControl::SetFocus() {
    const VoGuiLock lock;
    if (windowData_ && windowData_->hasNativeWindow && !windowData_->isActive)
        ActivateWindow();
    VoLink<VoControl>& focused = window_->windowData_->focused;
    if (focused == this || !CanTakeFocus())
        return;
    const VoLink<VoControl> previous = focused;
    focused = this;
    focusedChild_ = nullptr;
    for (VoControl* control = this; control->parent_; control = control->parent_)
        control->parent_->focusedChild_ = control;
    const VoLink<VoControl> self(this);
    if (previous)
        previous->DispatchEvent({.kind = VoInputKind::kFocusLost});
    if (self && HasFocus())
        DispatchEvent({.kind = VoInputKind::kFocusGained});
}

bool VoControl::HasFocus() const {
    return window_->windowData_->focused == this;
}

bool VoControl::IsOnFocusPath() const {
    if (!window_->windowData_->focused)
        return false;
    for (const VoControl* control = this; control->parent_; control = control->parent_)
        if (control->parent_->focusedChild_ != control)
            return false;
    return true;
}

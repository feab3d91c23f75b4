#include "gui/control/window_part.h"

// The focus moves through the tree as it is written down: a control, then its children, then what follows it.

VoControl* VoControl::GetNextInTree() const {
    if (!children_.empty())
        return children_.front().get();
    for (const VoControl* control = this; control->parent_; control = control->parent_) {
        const auto& siblings = control->parent_->children_;
        // A control that is still being made isn't among them yet.
        const auto place = std::find_if(siblings.begin(), siblings.end(),
                                        [&](const auto& sibling) { return sibling.get() == control; });
        if (place != siblings.end() && place + 1 != siblings.end())
            return place[1].get();
    }
    return window_;
}

VoControl* VoControl::GetPreviousInTree() const {
    const VoControl* control = this;
    if (parent_) {
        const auto& siblings = parent_->children_;
        const auto place = std::find_if(siblings.begin(), siblings.end(),
                                        [this](const auto& sibling) { return sibling.get() == this; });
        if (place == siblings.begin())
            return parent_;
        control = (place - 1)->get();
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

void VoControl::MoveFocus(VoControl* (VoControl::*step)() const) {
    const VoGuiLock lock;
    VoControl* next = (this->*step)();
    // Once round the tree: a control that is still being made isn't met again.
    for (bool hasPassedWindow = false; next != this && !next->CanTakeFocus(); next = (next->*step)())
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
    if (windowPart_ && windowPart_->hasNativeWindow && !windowPart_->isActive)
        ActivateWindow();
    VoLink<VoControl>& focused = window_->windowPart_->focused;
    if (focused == this || !CanTakeFocus())
        return;
    const VoLink<VoControl> old = focused;
    focused = this;
    focusedChild_ = nullptr;
    for (VoControl* control = this; control->parent_; control = control->parent_)
        control->parent_->focusedChild_ = control;
    const VoLink<VoControl> self(this);
    if (old)
        old->DispatchEvent({.kind = VoInputKind::kFocusLost});
    if (self && HasFocus())
        DispatchEvent({.kind = VoInputKind::kFocusGained});
}

bool VoControl::HasFocus() const {
    return window_->windowPart_->focused == this;
}

bool VoControl::IsOnFocusPath() const {
    if (!window_->windowPart_->focused)
        return false;
    for (const VoControl* control = this; control->parent_; control = control->parent_)
        if (control->parent_->focusedChild_ != control)
            return false;
    return true;
}

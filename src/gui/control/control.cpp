/*
 * Manages the tree of controls and their state: visibility, enabling, collapsing, captions and
 * help. A control without a parent is a window and owns the `WindowData`; its descendants reach it
 * through `window_`. Each control stores only its own flags, and `IsShowing` and `IsEnabledInTree`
 * combine them with those of the ancestors. The setters store the new value before they update
 * layout, focus or painting, because these steps depend on it.
 */
#include "gui/control/control.h"

#include "graphics/bitmap.h"
#include "gui/control/window_data.h"
#include "gui/layout/layout.h"

#include <atomic>

namespace {

VoString GenerateName() {
    // Atomic, so that controls created on different threads at the same time get different
    // numbers.
    static std::atomic<int> count = 0;
    return VoString::FromInt64(count++);
}

} // namespace

// The constructor doesn't add the control to the children of `parent`. That is left to the caller.
VoControl::VoControl(VoControl* parent, const VoString& name)
    : name_(name.IsEmpty() ? GenerateName() : name), parent_(parent),
      window_(parent ? parent->window_ : this) {
    if (!parent)
        windowData_ = std::make_unique<WindowData>();
}

VoControl::~VoControl() {
    const VoGuiLock lock;
    VoWindowsConfiguration* const windows = VoGetWindowsConfiguration();
    if (windowData_) {
        // Reads the last entry anew in each pass, so the loop ends only when every owned window
        // has left the list.
        while (!windowData_->ownedWindows.empty()) {
            VoControl& owned = *windowData_->ownedWindows.back();
            owned.SetOwner(nullptr);
            owned.Close();
        }
        if (windowData_->hasNativeWindow && IsWindowVisible())
            Hide();
    }
    StopTimer();
    if (HasMouseCapture())
        ReleaseMouseCapture();
    // Makes all links to this control null, so that no code called below can find it.
    ClearLinks();
    if (containingLayout_)
        containingLayout_->RemoveControl(*this);
    layouts_.clear();
    ReleaseStyleState();
    captionButtons_.clear();
    // Empties the member before the children are destroyed. Code that runs in their destructors
    // then finds no children here, instead of a list that is being cleared.
    std::exchange(children_, {}).clear();
    if (windowData_) {
        SetOwner(nullptr);
        if (windowData_->hasNativeWindow) {
            std::erase(windows->GetWindows(), this);
            windows->GetWindowManager()->DestroyNativeWindow(*this);
        }
    }
    // Comes last, because the steps above can still cause events that refer to this control.
    if (windows)
        windows->CancelEventsReferringTo(*this);
}

void VoControl::Remove(VoControl& child) {
    const VoGuiLock lock;
    const auto position = std::find_if(children_.begin(), children_.end(),
                                       [&](const auto& candidate) { return candidate.get() == &child; });
    if (position == children_.end())
        VoThrowIndexOutOfRange();
    // Must happen while the child still exists, since its rectangle is needed.
    if (child.isVisible_)
        RepaintRect(child.GetRect());
    // Keeps the child alive until it is out of the list. It is destroyed at the end of the method,
    // before the lock is released.
    const std::unique_ptr<VoControl> removed = std::move(*position);
    children_.erase(position);
}

// Searches depth first: a match below the first child is found before the second child is
// compared. The control itself isn't compared.
VoControl* VoControl::Find(const VoString& name) const {
    for (const auto& child : children_) {
        if (VoNamesMatch(child->name_, name))
            return child.get();
        if (VoControl* found = child->Find(name))
            return found;
    }
    return nullptr;
}

// Properties

void VoControl::SetVisible(bool isVisible) {
    if (isVisible_ == isVisible)
        return;
    const VoGuiLock lock;
    // Must be determined before the flag changes. Since the value does change here, a control that
    // was showing is now being hidden.
    const bool wasShowing = IsShowing();
    isVisible_ = isVisible;
    if (wasShowing)
        DispatchHiddenEvents();
    if (!isVisible)
        CancelMouseCaptureInSubtree();
    if (label_)
        label_->SetVisible(isVisible);
    // While updates are off, neither focus, layout nor painting is adjusted.
    if (!AreUpdatesEnabled())
        return;
    if (!isVisible && IsOnFocusPath())
        FocusNext();
    if (!parent_)
        Repaint();
    else if (!parent_->IsShowing())
        return;
    else if (IsPlacedByLayout())
        parent_->UpdateLayout();
    else {
        if (isVisible)
            LayoutRecursive(); // needed if the control has never been visible before
        parent_->RepaintRect(GetRect());
    }
}

/// Cancels the mouse capture if this control or a descendant has it, because a disabled or hidden control
/// must not react to a mouse button that is still held.
void VoControl::CancelMouseCaptureInSubtree() {
    if (!parent_ || parent_->capturedChild_ == this)
        CancelMouseCapture();
}

void VoControl::DispatchHiddenEvents() {
    if (hasStyleState_)
        GetStyle().GetControlState(*this).ControlHidden(*this);
    DispatchEvent({.kind = VoInputKind::kHidden});
    // Children that are hidden themselves are skipped with their whole subtree, as they weren't
    // showing before.
    for (const auto& child : children_)
        if (child->isVisible_)
            child->DispatchHiddenEvents();
}

bool VoControl::IsShowing() const {
    for (const VoControl* control = this; control; control = control->parent_)
        if (!control->isVisible_)
            return false;
    // A visible control without any area, for example 100 by 0, doesn't count as showing. Only its
    // own size is checked, not that of the ancestors.
    const VoPoint size = GetCurrentSize();
    return size.x > 0 && size.y > 0;
}

void VoControl::SetEnabled(bool isEnabled) {
    if (isEnabled_ == isEnabled)
        return;
    const VoGuiLock lock;
    const bool losesFocus = !isEnabled && parent_ && IsOnFocusPath();
    isEnabled_ = isEnabled;
    if (!isEnabled)
        CancelMouseCaptureInSubtree();
    Repaint();
    if (label_)
        label_->SetEnabled(isEnabled);
    // The focus moves on only after the flag is set, so `FocusNext` already finds this control
    // disabled.
    if (losesFocus)
        FocusNext();
}

bool VoControl::IsEnabledInTree() const {
    for (const VoControl* control = this; control; control = control->parent_)
        if (!control->isEnabled_)
            return false;
    return true;
}

void VoControl::SetCollapsed(bool isCollapsed) {
    if (isCollapsed_ == isCollapsed)
        return;
    const VoGuiLock lock;
    isCollapsed_ = isCollapsed;
    if (!AreUpdatesEnabled())
        return;
    // Collapsing has hidden the focused child, so move the focus to another control.
    if (isCollapsed && IsOnFocusPath() && !HasFocus())
        FocusNext();
    DispatchEvent({.kind = VoInputKind::kCollapsedChanged});
    if (parent_ && !isCollapsed) {
        ResetStyleSizes(); // the window may be too small for the expanded control
    } else if (parent_) {
        parent_->LayoutRecursive();
        parent_->Repaint();
    } else {
        UpdateLayout();
        if (windowData_->hasNativeWindow)
            VoGetWindowManager().ResizeWindow(*this, GetCurrentSize());
    }
}

void VoControl::SetControlType(VoControlType type) {
    type_ = type;
    Repaint();
}

void VoControl::SetFont(VoStdFont font) {
    font_ = font;
    Repaint();
}

void VoControl::SetCaption(const VoString& caption, VoCaptionType type) {
    if (caption_ == caption && captionType_ == type)
        return;
    const VoGuiLock lock;
    caption_ = caption;
    captionType_ = type;
    if (windowData_ && windowData_->hasNativeWindow)
        VoGetWindowManager().CaptionChanged(*this);
    UpdateLayout();
}

void VoControl::SetCaptionType(VoCaptionType type) {
    captionType_ = type;
    UpdateLayout();
}

void VoControl::SetShowHelp(bool showsHelpButton) {
    if (showsHelpButton_ == showsHelpButton)
        return;
    showsHelpButton_ = showsHelpButton;
    UpdateLayout();
}

VoCaptionButton& VoControl::AddCaptionButton(std::unique_ptr<VoCaptionButton> button) {
    captionButtons_.push_back(std::move(button));
    // The reference stays valid when more buttons are added, because the list holds pointers and
    // not the buttons themselves.
    return *captionButtons_.back();
}

void VoControl::SetClientControl(VoControl* child) {
    if (clientControl_ == child)
        return;
    // The previous client control loses its flag first, so at most one control is marked through
    // this parent. Null only removes the mark.
    if (clientControl_)
        clientControl_->isClientControl_ = false;
    clientControl_ = child;
    if (child)
        child->isClientControl_ = true;
}

void VoControl::GetHelpText(VoXMLItem& hint) const {
    if (!help_.IsEmpty())
        hint.SetAttribute("info", help_);
}

/// Shows the help button in the caption only if there is a help text.
void VoControl::UpdateHelpButtonFlag() {
    const auto hasHelpText = [](const auto& button) { return !button->GetText().IsEmpty(); };
    const auto childHasHelp = [](const auto& child) {
        // A visible child that merges its help into this control counts even if its own help text
        // is empty.
        return child->isVisible_ && (child->options_.mergesHelpIntoParent || !child->help_.IsEmpty());
    };
    // A control that merges its help into its parent ignores its caption buttons and children
    // here. Only its own help makes the button appear.
    showsHelpButton_ =
        !help_.IsEmpty() || HasOwnHelp() ||
        (!options_.mergesHelpIntoParent &&
         (std::ranges::any_of(captionButtons_, hasHelpText) || std::ranges::any_of(children_, childHasHelp)));
}

// Events

VoClickEvent& VoControl::GetClickEvent(VoClick click) {
    // The event object is created on the first request, so controls without listeners don't need
    // one.
    return GetOrCreate(clickEvents_[static_cast<std::size_t>(click)]);
}

void VoControl::NotifyChange() {
    // Nothing is fired without an event object or a windows configuration.
    if (changeEvent_)
        if (VoWindowsConfiguration* windows = VoGetWindowsConfiguration())
            changeEvent_->Fire(*windows, {nullptr, this});
}

#include "gui/control/control.h"

#include "graphics/bitmap.h"
#include "gui/control/window_part.h"
#include "gui/layout/layout.h"

#include <atomic>

namespace {

VoString MakeName() {
    static std::atomic<int> count = 0;
    return VoString::FromInt64(count++);
}

} // namespace

VoControl::VoControl(VoControl* parent, const VoString& name)
    : name_(name.IsEmpty() ? MakeName() : name), parent_(parent), window_(parent ? parent->window_ : this) {
    if (!parent)
        windowPart_ = std::make_unique<WindowPart>();
}

VoControl::~VoControl() {
    const VoGuiLock lock;
    VoWindowsConfiguration* const windows = VoGetWindowsConfiguration();
    if (windowPart_) {
        while (!windowPart_->ownedWindows.empty()) {
            VoControl& owned = *windowPart_->ownedWindows.back();
            owned.SetOwner(nullptr);
            owned.Close();
        }
        if (windowPart_->hasNativeWindow && IsWindowVisible())
            Hide();
    }
    StopTimer();
    if (HasMouseCapture())
        ReleaseMouseCapture();
    // From here on nobody finds the control by a link that was kept.
    ClearLinks();
    if (placingLayout_)
        placingLayout_->RemoveControl(*this);
    layouts_.clear();
    ReleaseStyle();
    captionButtons_.clear();
    std::exchange(children_, {}).clear();
    if (windowPart_) {
        SetOwner(nullptr);
        if (windowPart_->hasNativeWindow) {
            std::erase(windows->GetWindows(), this);
            windows->GetWindowManager()->DestroyNativeWindow(*this);
        }
    }
    if (windows)
        windows->WithdrawRecordsOf(*this);
}

void VoControl::Remove(VoControl& child) {
    const VoGuiLock lock;
    const auto place = std::find_if(children_.begin(), children_.end(),
                                    [&](const auto& candidate) { return candidate.get() == &child; });
    if (place == children_.end())
        VoThrowIndexOutOfRange();
    if (child.isVisible_)
        RepaintRect(child.GetRect());
    const std::unique_ptr<VoControl> removed = std::move(*place);
    children_.erase(place);
}

VoControl* VoControl::Find(const VoString& name) const {
    for (const auto& child : children_) {
        if (VoSameName(child->name_, name))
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
    const bool wasShowing = IsShowing();
    isVisible_ = isVisible;
    if (wasShowing)
        NotifyHidden();
    if (!isVisible)
        GiveMouseUp();
    if (label_)
        label_->SetVisible(isVisible);
    if (!IsLive())
        return;
    if (!isVisible && IsOnFocusPath())
        FocusNext();
    if (!parent_)
        Repaint();
    else if (!parent_->IsShowing())
        return;
    else if (IsPlaced())
        parent_->UpdateLayout();
    else {
        if (isVisible)
            LayoutRecursive(); // perhaps for the first time
        parent_->RepaintRect(GetRect());
    }
}

/// Who can't be used any more doesn't go on with what a held button began.
void VoControl::GiveMouseUp() {
    if (!parent_ || parent_->capturedChild_ == this)
        LetGoOfMouse();
}

void VoControl::NotifyHidden() {
    if (isLaidOut_)
        GetStyle().GetControlState(*this).ControlHidden(*this);
    DispatchEvent({.kind = VoInputKind::kHidden});
    for (const auto& child : children_)
        if (child->isVisible_)
            child->NotifyHidden();
}

bool VoControl::IsShowing() const {
    for (const VoControl* control = this; control; control = control->parent_)
        if (!control->isVisible_)
            return false;
    const VoPoint size = GetShownSize();
    return size.x > 0 && size.y > 0;
}

void VoControl::SetEnabled(bool isEnabled) {
    if (isEnabled_ == isEnabled)
        return;
    const VoGuiLock lock;
    const bool losesFocus = !isEnabled && parent_ && IsOnFocusPath();
    isEnabled_ = isEnabled;
    if (!isEnabled)
        GiveMouseUp();
    Repaint();
    if (label_)
        label_->SetEnabled(isEnabled);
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
    if (!IsLive())
        return;
    // Nobody sees what has the focus now.
    if (isCollapsed && IsOnFocusPath() && !HasFocus())
        FocusNext();
    DispatchEvent({.kind = VoInputKind::kCollapsed});
    if (parent_ && !isCollapsed) {
        ResetStyleSizes(); // the window may never have had room for it
    } else if (parent_) {
        parent_->LayoutRecursive();
        parent_->Repaint();
    } else {
        UpdateLayout();
        if (windowPart_->hasNativeWindow)
            VoGetWindowManager().ResizeWindow(*this, GetShownSize());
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
    if (windowPart_ && windowPart_->hasNativeWindow)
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
    return *captionButtons_.back();
}

void VoControl::SetClientControl(VoControl* child) {
    if (clientControl_ == child)
        return;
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

/// A caption has a help button only when there is something to tell.
void VoControl::UpdateHelpButtonFlag() {
    const auto buttonHelps = [](const auto& button) { return !button->GetText().IsEmpty(); };
    const auto childHelps = [](const auto& child) {
        return child->isVisible_ && (child->options_.countsAsHelp || !child->help_.IsEmpty());
    };
    showsHelpButton_ = !help_.IsEmpty() || HasOwnHelp() ||
                       (!options_.countsAsHelp && (std::ranges::any_of(captionButtons_, buttonHelps) ||
                                                   std::ranges::any_of(children_, childHelps)));
}

// Events

VoClickEvent& VoControl::GetClickEvent(VoClick click) {
    return Make(clicks_[static_cast<std::size_t>(click)]);
}

void VoControl::NotifyChange() {
    if (changed_)
        if (VoWindowsConfiguration* windows = VoGetWindowsConfiguration())
            changed_->Fire(*windows, {nullptr, this});
}

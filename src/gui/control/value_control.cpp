/*
 * Shows one value, or the range between two, as a single line of centred text. Construction,
 * layout, loading and user changes all lead to `Invalidate`, which puts the two ends of a range in
 * order and rebuilds the text from them. The values are shared pointers, so a swap or a load here
 * also affects other controls that share them.
 */
#include "gui/control/value_control.h"

#include "gui/control/value_factory.h"

VoControlValue::VoControlValue(VoControl* parent, const VoString& name, std::shared_ptr<VoValue> value,
                               std::shared_ptr<VoValue> maximum)
    : VoControlContent(parent, name), value_(std::move(value)), maximum_(std::move(maximum)) {
    VoControlValue::Invalidate();
}

VoControlDisplayState VoControlValue::GetDisplayState() const {
    if (!value_)
        return {};
    const double position = value_->GetNormalized();
    VoControlDisplayState displayState{.markedEnd = position, .zeroPosition = value_->GetZeroPosition()};
    if (maximum_) {
        // With a maximum, the first value becomes the start of the marked part: ends at 0.2 and
        // 0.6 mark 0.2 to 0.6, while a lone 0.2 only sets the end.
        displayState.markedStart = position;
        displayState.markedEnd = maximum_->GetNormalized();
    }
    return displayState;
}

void VoControlValue::Invalidate() {
    const VoGuiLock lock;
    VoString text = value_ ? value_->GetDisplayText() : VoString();
    if (value_ && maximum_) {
        const double first = value_->GetNormalized(), last = maximum_->GetNormalized();
        // Both positions were read before either is written, so ends at 0.8 and 0.3 become 0.3 and
        // 0.8.
        if (last < first) {
            value_->SetNormalized(last);
            maximum_->SetNormalized(first);
        }
        text = value_->GetDisplayText();
        text.Append(" .. ");
        text.Append(maximum_->GetDisplayText());
    }
    VoContentData& content = content_.Edit();
    content.text = text;
    content.textFlags = kVoTextCentered | kVoTextMiddle | kVoTextSingleLine;
    VoControlContent::Invalidate();
}

void VoControlValue::OnValueSetByUser(bool hasChanged) {
    if (!hasChanged)
        return;
    Invalidate();
    NotifyChange();
}

void VoControlValue::Layout() {
    VoControlContent::Layout();
    Invalidate();
}

void VoControlValue::LoadXmlAttributes(const VoXMLItem& element) {
    const VoGuiLock lock;
    VoControlContent::LoadXmlAttributes(element);
    if (const VoXMLItem* value = element.FindSubItem("value"))
        value_ = VoCreateValue(*value);
    if (const VoXMLItem* maximum = element.FindSubItem("maxvalue"))
        maximum_ = VoCreateValue(*maximum);
    Invalidate();
}

bool VoControlValue::SaveState(VoXMLItem& state) const {
    bool hasState = VoControlContent::SaveState(state);
    if (value_ && value_->Save(state))
        hasState = true;
    // The maximum goes into its own sub-item, because the first value is written directly into
    // `state`.
    if (maximum_ && maximum_->Save(state.GetOrCreateSubItem("MaxValue")))
        hasState = true;
    return hasState;
}

void VoControlValue::LoadState(const VoXMLItem& state) {
    const VoGuiLock lock;
    VoControlContent::LoadState(state);
    if (value_)
        value_->Load(state);
    if (maximum_) {
        const VoXMLItem* const maximum = state.FindSubItem("MaxValue");
        maximum_->Load(maximum ? *maximum : VoXMLItem());
    }
    Invalidate();
    // Handlers run last, so they find the text already rebuilt.
    GetStateLoadedCallback().CallHandlersNow({.sender = this});
}

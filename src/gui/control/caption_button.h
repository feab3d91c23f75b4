#pragma once

#include "core/event/event.h"
#include "data/content/content.h"
#include "data/values/value_source.h"
#include "data/xml/item.h"

class VoControl;

/// A click somewhere. The point lies in the window.
struct VoOnClickParams {
    VoEventTarget* dispatcher = nullptr;
    VoObject* sender = nullptr;
    std::int32_t x = 0;
    std::int32_t y = 0;

    bool Names(const VoObject& object) const { return sender == &object; }
};
using VoClickEvent = VoEvent<VoOnClickParams>;

/// Something happened to an item of the sender.
template <class Item>
struct VoOnItemParams {
    VoEventTarget* dispatcher = nullptr;
    VoObject* sender = nullptr;
    Item item = {};

    bool Names(const VoObject& object) const {
        if constexpr (std::is_convertible_v<Item, const VoObject*>)
            return sender == &object || item == &object;
        else
            return sender == &object;
    }
};
template <class Item>
using VoItemEvent = VoEvent<VoOnItemParams<Item>>;

/// A small button in the caption of a control, which the style shows there: copy, paste, presets, a switch for
/// all that the panel below does.
class VoCaptionButton : public VoObject {
public:
    /// A button that is no switch only clicks. The state may be a variable of somebody else.
    VoCaptionButton(const VoString& name, const VoContentDataRef& content, bool isSwitch = false,
                    const VoValueSource<bool>& state = false)
        : name_(name), content_(content), isSwitch_(isSwitch), state_(state) {}

    const VoString& GetName() const { return name_; }
    const VoContentData& GetContent() const { return *content_; }
    /// Rich text that says what the button does.
    const VoString& GetText() const { return text_; }
    void SetText(const VoString& text) { text_ = text; }
    /// A wider gap follows the button: it is the last one of a group.
    bool EndsGroup() const { return endsGroup_; }
    void SetEndsGroup(bool endsGroup) { endsGroup_ = endsGroup; }

    bool IsSwitched() const { return isSwitch_ && *state_; }
    /// What a click does: a switch changes its state; then the click event is posted for `control`.
    void Click(VoControl& control);
    VoItemEvent<VoCaptionButton*>& GetClickEvent() { return clicked_; }

    /// Only switches have a state to keep.
    void SaveState(VoXMLItem& state) const;
    void LoadState(const VoXMLItem& state);

private:
    VoString name_;
    VoContentDataRef content_;
    VoString text_;
    bool endsGroup_ = false;
    bool isSwitch_;
    VoValueSource<bool> state_;
    VoItemEvent<VoCaptionButton*> clicked_;
};

#pragma once

#include "core/event/event.h"
#include "data/content/content.h"
#include "data/values/value_source.h"
#include "data/xml/item.h"

class VoControl;

/// The parameters of a click event. `x` and `y` are in the coordinates of the window.
struct VoOnClickParams {
    VoEventTarget* dispatcher = nullptr;
    VoObject* sender = nullptr;
    std::int32_t x = 0;
    std::int32_t y = 0;

    bool RefersTo(const VoObject& object) const { return sender == &object; }
};
using VoClickEvent = VoEvent<VoOnClickParams>;

/// The parameters of an event about one item of a control, such as a list item that the user has checked.
template <class Item>
struct VoOnItemParams {
    VoEventTarget* dispatcher = nullptr;
    VoObject* sender = nullptr;
    Item item = {};

    bool RefersTo(const VoObject& object) const {
        if constexpr (std::is_convertible_v<Item, const VoObject*>)
            return sender == &object || item == &object;
        else
            return sender == &object;
    }
};
template <class Item>
using VoItemEvent = VoEvent<VoOnItemParams<Item>>;

/// A small button that the style shows in the caption of a control, for example "copy", "paste" or a switch
/// that turns the functions of a panel on and off.
class VoCaptionButton : public VoObject {
public:
    /// If `isSwitch` is true, each click toggles `state`, which can refer to a variable of another object.
    VoCaptionButton(const VoString& name, const VoContentDataRef& content, bool isSwitch = false,
                    const VoValueSource<bool>& state = false)
        : name_(name), content_(content), isSwitch_(isSwitch), state_(state) {}

    const VoString& GetName() const { return name_; }
    const VoContentData& GetContent() const { return *content_; }
    /// Returns rich text that describes what the button does.
    const VoString& GetText() const { return helpText_; }
    void SetText(const VoString& helpText) { helpText_ = helpText; }
    /// Returns whether the button is the last of a group. The style leaves a wider gap after such a button.
    bool IsLastInGroup() const { return isLastInGroup_; }
    void SetLastInGroup(bool isLastInGroup) { isLastInGroup_ = isLastInGroup; }

    bool IsSwitched() const { return isSwitch_ && *state_; }
    /// Toggles the state if the button is a switch, then posts the click event with `control` as its sender.
    void Click(VoControl& control);
    VoItemEvent<VoCaptionButton*>& GetClickEvent() { return clickEvent_; }

    /// Saves the state of a switch. Other buttons save nothing.
    void SaveState(VoXMLItem& state) const;
    void LoadState(const VoXMLItem& state);

private:
    VoString name_;
    VoContentDataRef content_;
    VoString helpText_;
    bool isLastInGroup_ = false;
    bool isSwitch_;
    VoValueSource<bool> state_;
    VoItemEvent<VoCaptionButton*> clickEvent_;
};

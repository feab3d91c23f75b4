#pragma once

#include "data/content/content.h"
#include "gui/control/enumerations.h"

/// An item of a list or a menu.
class VoListItem : public VoObject {
public:
    /// By which saved states find the item again; those without a name aren't kept.
    virtual VoString GetName() const = 0;
    virtual VoContentDataRef GetContent() const = 0;

    VoCheckBoxState check = VoCheckBoxState::kOff;
    bool isEnabled = true;   ///< can be checked and, in menus, chosen
    bool hasCheckBox = true; ///< if the list shows any
};

/// An item that shows a content, as descriptions make them.
class VoListBoxItem : public VoListItem {
public:
    explicit VoListBoxItem(const VoContentDataRef& content) : content_(content) {}

    VoString GetName() const override { return content_->GetText(); }
    VoContentDataRef GetContent() const override { return content_; }

private:
    VoContentDataRef content_;
};

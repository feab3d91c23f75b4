#pragma once

#include "data/content/content.h"
#include "gui/control/enumerations.h"

/// An item of a list or a menu.
class VoListItem : public VoObject {
public:
    /// Returns the name that identifies the item in a saved state. The state of items without a name isn't
    /// saved.
    virtual VoString GetName() const = 0;
    virtual VoContentDataRef GetContent() const = 0;

    VoCheckBoxState checkState = VoCheckBoxState::kOff;
    bool isEnabled = true; ///< the user can toggle the check box of the item and, in a menu, choose the item
    bool hasCheckBox = true; ///< only has an effect if the list or tree has check boxes
};

/// An item that displays text, an image or both. Lists create items of this type from XML descriptions.
class VoListBoxItem : public VoListItem {
public:
    explicit VoListBoxItem(const VoContentDataRef& content) : content_(content) {}

    VoString GetName() const override { return content_->GetText(); }
    VoContentDataRef GetContent() const override { return content_; }

private:
    VoContentDataRef content_;
};

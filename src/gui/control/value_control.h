#pragma once

#include "data/values/value.h"
#include "gui/control/content_control.h"

/// A control that displays a value or a range between two values, for example "20 Hz .. 441 Hz". Call
/// `Invalidate` after changing a value.
class VoControlValue : public VoControlContent {
public:
    /// Other controls may share the values. A control without values displays nothing.
    explicit VoControlValue(VoControl* parent, const VoString& name = {}, std::shared_ptr<VoValue> value = {},
                            std::shared_ptr<VoValue> maximum = {});

    VoValue* GetValue() const { return value_.get(); }
    /// Returns the upper end of the range, or null if the control displays a single value.
    VoValue* GetMaximum() const { return maximum_.get(); }

    VoControlDisplayState GetDisplayState() const override;
    void Invalidate() override;
    void Layout() override;
    void LoadXmlAttributes(const VoXMLItem& element) override;
    bool SaveState(VoXMLItem& state) const override;
    void LoadState(const VoXMLItem& state) override;

protected:
    /// Updates the display and posts the change event if `hasChanged` is true. Call this function after the
    /// user has set a value.
    void OnValueSetByUser(bool hasChanged);

private:
    std::shared_ptr<VoValue> value_;
    std::shared_ptr<VoValue> maximum_;
};

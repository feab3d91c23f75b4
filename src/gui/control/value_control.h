#pragma once

#include "data/values/value.h"
#include "gui/control/content_control.h"

/// A control that shows a value, or a range between two: "20 Hz .. 441 Hz". Whoever changes a value calls
/// `Invalidate`.
class VoControlValue : public VoControlContent {
public:
    /// The values may be shared with others that show them. A control without any shows nothing.
    explicit VoControlValue(VoControl* parent, const VoString& name = {}, std::shared_ptr<VoValue> value = {},
                            std::shared_ptr<VoValue> maximum = {});

    VoValue* GetValue() const { return value_.get(); }
    /// The upper end of the range; null when there is only one value.
    VoValue* GetMaximum() const { return maximum_.get(); }

    VoControlFace GetFace() const override;
    void Invalidate() override;
    void Layout() override;
    void LoadXmlAttributes(const VoXMLItem& element) override;
    bool SaveState(VoXMLItem& state) const override;
    void LoadState(const VoXMLItem& state) override;

protected:
    /// A person has set a value. Those who listen hear of it if it is another one.
    void ShowChange(bool hasChanged);

private:
    std::shared_ptr<VoValue> value_;
    std::shared_ptr<VoValue> maximum_;
};

#pragma once

#include "gui/control/control.h"

/// A progress bar that also displays its value as a percentage.
class VoProgressBar final : public VoControl {
public:
    explicit VoProgressBar(VoControl* parent, const VoString& name = {}, double minimum = 0,
                           double maximum = 100);

    void SetValue(double value);
    /// Returns 0 at the minimum and 1 at the maximum, and doesn't clamp values outside of the range. Returns
    /// 1 if the range is empty.
    double GetFraction() const;

    std::uint8_t GetPlasticity() const override { return kVoStretchWidth; }
    bool HasOwnHelp() const override { return true; }
    void GetHelpText(VoXMLItem& hint) const override;
    VoControlDisplayState GetDisplayState() const override;
    VoString GetDisplayText() const override;
    void PaintContent(VoDrawer& drawer) const override;
    void LoadXmlAttributes(const VoXMLItem& element) override;

private:
    struct Members;

    double minimum_;
    double maximum_;
    double value_;
};

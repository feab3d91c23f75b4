#pragma once

#include "gui/control/control.h"

/// Shows how far something has come, in percent.
class VoProgressBar final : public VoControl {
public:
    explicit VoProgressBar(VoControl* parent, const VoString& name = {}, double minimum = 0,
                           double maximum = 100);

    void SetValue(double value);
    /// 0 at the minimum, 1 at the maximum, and beyond that what it is. 1 without a range.
    double GetFraction() const;

    std::uint8_t GetPlasticity() const override { return kVoPlasticWidth; }
    bool HasOwnHelp() const override { return true; }
    void GetHelpText(VoXMLItem& hint) const override;
    VoControlFace GetFace() const override;
    VoString GetShownText() const override;
    void PaintContent(VoDrawer& drawer) const override;
    void LoadXmlAttributes(const VoXMLItem& element) override;

private:
    struct Members;

    double minimum_;
    double maximum_;
    double value_;
};

#pragma once

#include "gui/control/value_control.h"

class VoRepeaterButton;

/// Shows a value that has few of them, steps through these, and offers them all in a menu.
class VoSwitcher final : public VoControlValue {
public:
    explicit VoSwitcher(VoControl* parent, const VoString& name = {}, std::shared_ptr<VoValue> value = {});

    void StepUp() { Step(1); }
    void StepDown() { Step(-1); }
    /// Whether the value can be listed.
    bool HasValueList() const;
    /// True when another value was chosen.
    bool ShowValueMenu();

    /// Has room for every value.
    VoPoint ComputeMinimalSize() override;
    std::uint8_t GetPlasticity() const override { return kVoPlasticWidth; }
    bool HasOwnHelp() const override { return true; }
    void GetHelpText(VoXMLItem& hint) const override;
    VoCursor GetCursor(VoPoint point) const override;
    bool OnInputEvent(const VoInputEvent& event) override;

private:
    void AddButton(const VoString& name, VoStdIcon icon, int step);
    void Step(int step);
};

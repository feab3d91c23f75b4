#pragma once

#include "gui/control/value_control.h"

class VoRepeaterButton;

/// A control for a value that has only a few settings. Two buttons step through them, and a menu lists them
/// all.
class VoSwitcher final : public VoControlValue {
public:
    explicit VoSwitcher(VoControl* parent, const VoString& name = {}, std::shared_ptr<VoValue> value = {});

    void StepUp() { Step(1); }
    void StepDown() { Step(-1); }
    /// Returns whether a menu can list all settings of the value.
    bool HasValueList() const;
    /// Lets the user choose a setting from a menu. Returns whether the value has changed.
    bool ShowValueMenu();

    /// Returns a size that fits the text of every setting. If there are many settings, only a sample of the
    /// texts is measured.
    VoPoint ComputeMinimalSize() override;
    std::uint8_t GetPlasticity() const override { return kVoStretchWidth; }
    bool HasOwnHelp() const override { return true; }
    void GetHelpText(VoXMLItem& hint) const override;
    VoCursor GetCursor(VoPoint point) const override;
    bool OnInputEvent(const VoInputEvent& event) override;

private:
    void AddButton(const VoString& name, VoStdIcon icon, int step);
    void Step(int step);
};

#pragma once

#include "gui/controls/edit.h"

/// A text edit with a menu of predefined texts.
class VoComboEdit final : public VoEdit {
public:
    explicit VoComboEdit(VoControl* parent, const VoString& name = {}, const VoString& text = {});

    void SetItems(const VoStringList& texts) { texts_ = texts; }
    /// Opens the menu and waits until the user chooses a text or closes the menu. In the meantime any control
    /// may be destroyed, including this one.
    void OpenMenu();

    /// Returns a size that fits every predefined text.
    VoPoint ComputeMinimalSize() override;
    bool OnInputEvent(const VoInputEvent& event) override;
    void GetHelpText(VoXMLItem& hint) const override;
    void LoadXmlAttributes(const VoXMLItem& element) override;

private:
    VoStringList texts_;
};

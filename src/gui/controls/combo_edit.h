#pragma once

#include "gui/controls/edit.h"

/// An edit with a menu of ready texts.
class VoComboEdit final : public VoEdit {
public:
    explicit VoComboEdit(VoControl* parent, const VoString& name = {}, const VoString& text = {});

    void SetItems(const VoStringList& texts) { texts_ = texts; }
    /// Waits until a text is chosen or none. Any control may have ended meanwhile, this one included.
    void OpenMenu();

    /// Has room for every ready text.
    VoPoint ComputeMinimalSize() override;
    bool OnInputEvent(const VoInputEvent& event) override;
    void GetHelpText(VoXMLItem& hint) const override;
    void LoadXmlAttributes(const VoXMLItem& element) override;

private:
    VoStringList texts_;
};

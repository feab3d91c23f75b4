#include "gui/controls/combo_edit.h"

#include "graphics/icons.h"
#include "gui/controls/button.h"
#include "gui/controls/menu.h"
#include "gui/description/attribute_bindings.h"
#include "gui/layout/stack.h"

VoComboEdit::VoComboEdit(VoControl* parent, const VoString& name, const VoString& text)
    : VoEdit(parent, name, text) {
    VoButton& button = Add<VoButton>("Menu", VoStdIcon::kDown);
    button.SetControlType(VoControlType::kNoBackground);
    button.GetOptions().usesParentHelp = true;
    button.GetClickEvent().Connect(*this, [this] { OpenMenu(); });
    AddLayout<VoLayoutSide>(VoSide::kRight).Place(button);
}

void VoComboEdit::OpenMenu() {
    VoMenu menu(this);
    for (int index = 0; index < static_cast<int>(texts_.size()); ++index)
        menu.AddItem(texts_[index], index);
    const VoLink<VoControl> self(this);
    menu.ShowModal(this);
    if (!self || !menu.GetChosenItem())
        return;
    SetText(menu.GetChosenItem()->GetContent()->GetText());
    NotifyChange();
    SetFocus(); // the menu button had the focus
}

VoPoint VoComboEdit::ComputeMinimalSize() {
    VoPoint size = VoEdit::ComputeMinimalSize();
    const int caret = ScaleWidth(4); // width of the caret and of the space after it
    for (const VoString& text : texts_)
        size.x = std::max(size.x, GetFont().GetTextWidth(text) + caret);
    return VoClampSize(size);
}

bool VoComboEdit::OnInputEvent(const VoInputEvent& event) {
    if (!event.IsKeyDown(kVoKeyUp) && !event.IsKeyDown(kVoKeyDown))
        return VoEdit::OnInputEvent(event);
    OpenMenu();
    return true;
}

void VoComboEdit::GetHelpText(VoXMLItem& hint) const {
    VoEdit::GetHelpText(hint);
    VoFillHelpText(hint,
                   "Combo-edit control is editable like normal editor, however you can use button located on "
                   "the right side to show a menu containing predefined values.",
                   {"Use <control>Up or Down key</control> or click the button to show the menu."});
}

void VoComboEdit::LoadXmlAttributes(const VoXMLItem& element) {
    VoEdit::LoadXmlAttributes(element);
    VoStringList texts;
    if (const VoXMLItem* list = element.FindSubItem("items")) {
        VoXMLItemIterator items(*list, "item");
        while (const VoXMLItem* item = items.Next())
            texts.push_back(item->GetRequiredAttribute("text"));
    }
    SetItems(texts);
}

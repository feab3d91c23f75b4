#include "host/window/help_window.h"

#include "core/error/exception.h"
#include "core/text/formatter.h"
#include "core/text/translation.h"
#include "gui/content/stml.h"
#include "gui/controls/static_text.h"
#include "gui/layout/popup_rect.h"

namespace {

/// The help for a control as rich text, collected from the control, its caption buttons and its children.
class HelpText {
public:
    explicit HelpText(const VoControl& control) {
        VoXMLItem helpElement("help");
        control.GetHelpText(helpElement);
        AddParagraph(kParagraph, helpElement.GetAttribute("info"));
        if (!text_.IsEmpty() && helpElement.FindAttribute("control"))
            text_ += kSeparator;
        AddParagraph(kParagraph, helpElement.GetAttribute("control"));
        for (const VoXMLItem* usageElement : helpElement.GetSubItems())
            AddParagraph(kListItem, usageElement->GetText());
        for (const auto& button : control.GetCaptionButtons())
            AddParagraph(kListItem, button->GetText());
        AddChildren(control);
    }

    VoContentDataRef GetContent() const {
        VoContentData content;
        if (!text_.IsEmpty())
            VoSetRichText(content, kTextStyles + text_);
        return VoContentDataRef(content);
    }
    bool IsEmpty() const { return text_.IsEmpty(); }

private:
    static constexpr VoString kParagraph = "<left>{0}</left>", kListItem = "<li><left>{0}</left></li>",
                              kSeparator = "<hline alpha=60 hspace=0>";
    /// The text styles that highlight the names of controls, parameters and keys.
    static constexpr VoString kTextStyles = "<tagset name=name><b></tagset><tagset name=control><b></tagset>"
                                            "<tagset name=reference><i></tagset>";

    void AddParagraph(const VoString& format, VoString text) {
        if (text.IsEmpty())
            return;
        try {
            VoParseSTML(text, false);
        } catch (const VoException&) {
            text.ReplaceChar(u'<', "&lt;"); // shows invalid markup as plain text
        }
        text_ += VoFormat(format, text);
    }

    /// Adds the help of the visible children. Containers (`mergesHelpIntoParent`) also add the help of their
    /// own children.
    void AddChildren(const VoControl& control) {
        for (const auto& child : control.GetChildren()) {
            if (!child->IsVisible())
                continue;
            AddParagraph(kListItem, child->GetHelp());
            if (child->GetOptions().mergesHelpIntoParent)
                AddChildren(*child);
        }
    }

    VoString text_;
};

/// Returns the control's visible name: its caption or the text of its label.
VoString GetTitle(const VoControl& control) {
    if (!control.GetCaption().IsEmpty())
        return control.GetCaption();
    return control.GetLabel() ? control.GetLabel()->GetDisplayText() : VoTranslate("Help");
}

/// Returns the control's window. For a menu, returns the window that has opened it, because the menu closes
/// as soon as its help window becomes active.
VoControl& GetHelpOwner(VoControl& control) {
    VoControl& window = control.GetWindow();
    const bool isMenu = window.GetControlType() == VoControlType::kMenu;
    return isMenu && window.GetOwner() ? GetHelpOwner(*window.GetOwner()) : window;
}

/// Returns a position for a window beside the control, below it if possible.
VoPoint ComputePositionBeside(const VoControl& control, VoPoint size) {
    VoRect anchor = control.GetOwnRect() + control.GetPositionInWindow() + control.GetWindow().GetPosition();
    anchor.top -= control.ScaleHeight(4);
    anchor.bottom += control.ScaleHeight(4);
    const VoRect popupRect =
        VoComputePopupRect(anchor, size, VoAxis::kVertical, VoGetControlScreenWorkArea(&control));
    return {popupRect.left, popupRect.top};
}

} // namespace

std::unique_ptr<VoHostHelpWindow> VoHostHelpWindow::OpenFor(VoControl& control) {
    for (VoControl* candidate = &control; candidate; candidate = candidate->GetParent()) {
        if (candidate->GetOptions().usesParentHelp)
            continue;
        if (const HelpText text(*candidate); !text.IsEmpty())
            return std::make_unique<VoHostHelpWindow>(*candidate, text.GetContent());
    }
    return nullptr;
}

VoHostHelpWindow::VoHostHelpWindow(VoControl& control, const VoContentDataRef& text)
    : VoWindow(&GetHelpOwner(control), "help", GetTitle(control)),
      layout_(AddLayout<VoScrollingColumnLayout>()) {
    GetOptions().autoSaveState = false;
    GetOptions().startsCentered = false;
    GetOptions().opensHelpOnF1 = false;
    SetShowHelp(false);
    auto& content = Add<VoStatic>("text", text, true);
    content.GetOptions().adaptsToScreenShape = true;
    content.GetOptions().screenShapeFactor = 0.6;
    layout_.Place(content);
    Show();
    SetWindowPosition(ComputePositionBeside(control, GetCurrentSize()));
}

bool VoHostHelpWindow::OnInputEvent(const VoInputEvent& event) {
    // If the mouse hasn't moved, the user still holds the key that has opened this window. `event.isRepeat`
    // can't tell this, because SDL reports a new press when the keyboard focus moves to a new window.
    const bool hasMouseMoved = VoGetWindowManager().GetCursorScreenPosition() != initialMousePosition_;
    if (event.IsKeyDown(kVoKeyF1) && hasMouseMoved && !GetOwnRect().Contains(event.point))
        return ForwardEvent(*GetOwner(), event);
    return VoWindow::OnInputEvent(event);
}

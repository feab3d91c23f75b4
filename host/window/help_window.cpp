#include "host/window/help_window.h"

#include "core/error/exception.h"
#include "core/text/formatter.h"
#include "core/text/translation.h"
#include "gui/content/stml.h"
#include "gui/controls/static_text.h"
#include "gui/layout/place_beside.h"

namespace {

/// Collects what there is to tell about a control, as rich text.
class HelpText {
public:
    explicit HelpText(const VoControl& control) {
        VoXMLItem hint("help");
        control.GetHelpText(hint);
        Add(kParagraph, hint.GetAttribute("info"));
        if (!text_.IsEmpty() && hint.FindAttribute("control"))
            text_ += kRule;
        Add(kParagraph, hint.GetAttribute("control"));
        for (const VoXMLItem* way : hint.GetSubItems())
            Add(kListItem, way->GetText());
        for (const auto& button : control.GetCaptionButtons())
            Add(kListItem, button->GetText());
        AddChildren(control);
    }

    VoContentDataRef GetContent() const {
        VoContentData content;
        if (!text_.IsEmpty())
            VoSetMarkup(content, kTerms + text_);
        return VoContentDataRef(content);
    }
    bool IsEmpty() const { return text_.IsEmpty(); }

private:
    static constexpr VoString kParagraph = "<left>{0}</left>", kListItem = "<li><left>{0}</left></li>",
                              kRule = "<hline alpha=60 hspace=0>";
    /// How the names of controls, parameters and keys stand out.
    static constexpr VoString kTerms = "<tagset name=name><b></tagset><tagset name=control><b></tagset>"
                                       "<tagset name=reference><i></tagset>";

    void Add(const VoString& paragraph, VoString text) {
        if (text.IsEmpty())
            return;
        try {
            VoParseSTML(text, false);
        } catch (const VoException&) {
            text.ReplaceChar(u'<', "&lt;"); // a broken text can still be read
        }
        text_ += VoFormat(paragraph, text);
    }

    /// A panel tells about what it holds.
    void AddChildren(const VoControl& control) {
        for (const auto& child : control.GetChildren()) {
            if (!child->IsVisible())
                continue;
            Add(kListItem, child->GetHelp());
            if (child->Options().countsAsHelp)
                AddChildren(*child);
        }
    }

    VoString text_;
};

/// What the control is called on the screen.
VoString GetTitle(const VoControl& control) {
    if (!control.GetCaption().IsEmpty())
        return control.GetCaption();
    return control.GetLabel() ? control.GetLabel()->GetShownText() : VoTranslate("Help");
}

/// A menu is gone as soon as its help takes the activation.
VoControl& GetLastingWindow(VoControl& control) {
    VoControl& window = control.GetWindow();
    const bool isMenu = window.GetControlType() == VoControlType::kMenu;
    return isMenu && window.GetOwner() ? GetLastingWindow(*window.GetOwner()) : window;
}

/// Beside a control, below it if possible.
VoPoint GetPlaceBeside(const VoControl& control, VoPoint size) {
    VoRect around = control.GetOwnRect() + control.GetPositionInWindow() + control.GetWindow().GetPosition();
    around.top -= control.ScaleHeight(4);
    around.bottom += control.ScaleHeight(4);
    const VoRect place = VoPlaceBeside(around, size, VoAxis::kVertical, VoGetControlScreenWorkArea(&control));
    return {place.left, place.top};
}

} // namespace

std::unique_ptr<VoHostHelpWindow> VoHostHelpWindow::Open(VoControl& control) {
    for (VoControl* teller = &control; teller; teller = teller->GetParent()) {
        if (teller->Options().useParentHelp)
            continue;
        if (const HelpText text(*teller); !text.IsEmpty())
            return std::make_unique<VoHostHelpWindow>(*teller, text.GetContent());
    }
    return nullptr;
}

VoHostHelpWindow::VoHostHelpWindow(VoControl& control, const VoContentDataRef& text)
    : VoWindow(&GetLastingWindow(control), "help", GetTitle(control)) {
    Options().autoSaveState = false;
    Options().moveToScreenCenter = false;
    Options().asksForHelp = false;
    SetShowHelp(false);
    auto& content = Add<VoStatic>("text", text, true);
    content.Options().plasticAdaptSize = true;
    content.Options().layoutFactor = 0.6;
    SetClientControl(&content);
    Show();
    SetWindowPosition(GetPlaceBeside(control, GetShownSize()));
}

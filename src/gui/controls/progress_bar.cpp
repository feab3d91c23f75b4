#include "gui/controls/progress_bar.h"

#include "core/rounding.h"
#include "core/text/formatter.h"
#include "gui/content/content_layout.h"
#include "gui/description/attribute_bindings.h"

struct VoProgressBar::Members {
    static constexpr VoAttributeBinding<VoProgressBar> kAttributes[] = {
        {"vomin", &VoProgressBar::minimum_},
        {"vomax", &VoProgressBar::maximum_},
        {"value", &VoProgressBar::value_},
    };
};

VoProgressBar::VoProgressBar(VoControl* parent, const VoString& name, double minimum, double maximum)
    : VoControl(parent, name), minimum_(minimum), maximum_(maximum), value_(minimum) {
    SetControlType(VoControlType::kProgressBar);
    GetLayoutHints().stretchFactor.y = 0;
    GetOptions().isTabStop = false;
    GetOptions().isPassive = true;
    ApplyStyleSize();
}

void VoProgressBar::SetValue(double value) {
    if (value_ == value)
        return;
    value_ = value;
    Repaint();
}

double VoProgressBar::GetFraction() const {
    return minimum_ == maximum_ ? 1 : (value_ - minimum_) / (maximum_ - minimum_);
}

VoControlDisplayState VoProgressBar::GetDisplayState() const {
    return {.markedEnd = std::clamp(GetFraction(), 0.0, 1.0)};
}

VoString VoProgressBar::GetDisplayText() const {
    return VoFormat("{0}%", VoRound<int>(GetFraction() * 100));
}

void VoProgressBar::PaintContent(VoDrawer& drawer) const {
    const VoContentData percentage = {.text = GetDisplayText(),
                                      .textFlags = kVoTextCentered | kVoTextMiddle | kVoTextSingleLine};
    VoDrawContent(percentage, drawer, GetOwnRect());
}

void VoProgressBar::LoadXmlAttributes(const VoXMLItem& element) {
    VoControl::LoadXmlAttributes(element);
    VoReadAttributes(*this, element, Members::kAttributes);
}

void VoProgressBar::GetHelpText(VoXMLItem& hint) const {
    VoControl::GetHelpText(hint);
    VoFillHelpText(
        hint,
        "Progressbar shows state during a time consuming operation. The operation shall finish when the "
        "percentage reaches 100%.",
        {});
}

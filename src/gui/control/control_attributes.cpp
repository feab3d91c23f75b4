#include "gui/control/control.h"
#include "gui/description/attribute_bindings.h"
#include "gui/description/loader.h"

namespace {

using AttributeReader = void (*)(VoControl& control, const VoString& text);

template <bool VoControlOptions::*kOption>
constexpr AttributeReader kReadOption =
    [](VoControl& control, const VoString& text) { control.GetOptions().*kOption = text.ToInteger64() != 0; };

template <VoPoint VoLayoutHints::*kHint, VoAxis kAxis>
constexpr AttributeReader kReadLayoutHint = [](VoControl& control, const VoString& text) {
    VoGetComponent(control.GetLayoutHints().*kHint, kAxis) = VoClampExtent(text.ToInteger64());
};

template <VoPoint (VoControl::*kGet)() const, void (VoControl::*kSet)(VoPoint), VoAxis kAxis>
constexpr AttributeReader kReadExtent = [](VoControl& control, const VoString& text) {
    VoPoint value = (control.*kGet)();
    VoGetComponent(value, kAxis) = VoClampExtent(text.ToInteger64());
    (control.*kSet)(value);
};

constexpr VoAxis kX = VoAxis::kHorizontal, kY = VoAxis::kVertical;

/// The attributes are applied in this order, because some attributes override earlier ones. For example,
/// "captiontype" replaces the caption type that "caption" has set.
constexpr VoAttributeBinding<VoControl> kControlAttributes[] = {
    {"id", &VoControl::SetName},
    {"visible", &VoControl::SetVisible},
    {"controltype", [](VoControl& control,
                       const VoString& text) { control.SetControlType(VoParseEnum<VoControlType>(text)); }},
    {"enabled", &VoControl::SetEnabled},
    {"tabstop", kReadOption<&VoControlOptions::isTabStop>},
    {"font", [](VoControl& control, const VoString& text) { control.SetFont(VoParseEnum<VoStdFont>(text)); }},
    {"posx", kReadExtent<&VoControl::GetManualPosition, &VoControl::SetManualPosition, kX>},
    {"posy", kReadExtent<&VoControl::GetManualPosition, &VoControl::SetManualPosition, kY>},
    {"sizex",
     [](VoControl& control, const VoString& text) {
         control.SetExtentWithoutLayout(kX, VoClampExtent(text.ToInteger64()));
     }},
    {"sizey",
     [](VoControl& control, const VoString& text) {
         control.SetExtentWithoutLayout(kY, VoClampExtent(text.ToInteger64()));
     }},
    {"minclientsizex", kReadExtent<&VoControl::GetMinimalClientSize, &VoControl::SetMinimalClientSize, kX>},
    {"minclientsizey", kReadExtent<&VoControl::GetMinimalClientSize, &VoControl::SetMinimalClientSize, kY>},
    {"autodetectminimalsize", kReadOption<&VoControlOptions::autoDetectMinimalSize>},
    {"overlaycontrol", kReadOption<&VoControlOptions::isOverlay>},
    {"adaptsize", kReadOption<&VoControlOptions::adaptSize>},
    {"plastic", kReadOption<&VoControlOptions::wrapsContent>},
    {"plasticadaptsize", kReadOption<&VoControlOptions::adaptsToScreenShape>},
    {"collapsable", kReadOption<&VoControlOptions::isCollapsible>},
    {"collapsed",
     [](VoControl& control, const VoString& text) {
         control.GetOptions().startsCollapsed = text.ToInteger64() != 0;
         control.SetCollapsed(control.GetOptions().startsCollapsed);
     }},
    {"layoutratiox", kReadLayoutHint<&VoLayoutHints::stretchFactor, kX>},
    {"layoutratioy", kReadLayoutHint<&VoLayoutHints::stretchFactor, kY>},
    {"layoutborderx", kReadLayoutHint<&VoLayoutHints::margin, kX>},
    {"layoutbordery", kReadLayoutHint<&VoLayoutHints::margin, kY>},
    {"clientlayout",
     [](VoControl& control, const VoString& text) {
         if (text.ToInteger64() != 0 && control.GetParent())
             control.GetParent()->SetClientControl(&control);
     }},
    {"layoutplacement",
     [](VoControl& control, const VoString& text) {
         control.GetLayoutHints().alignment = VoParseAlignment(text);
     }},
    {"caption", [](VoControl& control, const VoString& text) { control.SetCaption(text); }},
    {"captiontype", [](VoControl& control,
                       const VoString& text) { control.SetCaptionType(VoParseEnum<VoCaptionType>(text)); }},
    {"help", &VoControl::SetHelp},
    {"useparenthelp", kReadOption<&VoControlOptions::usesParentHelp>},
    {"closeonescape", kReadOption<&VoControlOptions::closesOnEscape>},
    {"movetoscreencenter", kReadOption<&VoControlOptions::startsCentered>},
    {"autosavestate", kReadOption<&VoControlOptions::autoSaveState>},
    {"savewindowpossize", kReadOption<&VoControlOptions::savesWindowBounds>},
    {"enablesavestate", kReadOption<&VoControlOptions::savesState>},
    {"savesubcontrolstate", kReadOption<&VoControlOptions::savesChildStates>},
};

} // namespace

void VoControl::LoadXmlAttributes(const VoXMLItem& element) {
    VoReadAttributes(*this, element, kControlAttributes);
    // The attribute "showhelp" can request a help button but not remove it.
    if (element.GetInteger("showhelp", 1) != 0)
        SetShowHelp(true);
    VoCreateChildren(*this, element);
}

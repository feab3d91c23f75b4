#include "gui/control/control.h"
#include "gui/description/loader.h"
#include "gui/description/members.h"

namespace {

using ReadAttribute = void (*)(VoControl& control, const VoString& text);

template <bool VoControlOptions::*kOption>
constexpr ReadAttribute kFlag =
    [](VoControl& control, const VoString& text) { control.Options().*kOption = text.ToInteger64() != 0; };

template <VoPoint VoLayoutHints::*kHint, VoAxis kAxis>
constexpr ReadAttribute kLayoutHint = [](VoControl& control, const VoString& text) {
    VoAlong(control.Hints().*kHint, kAxis) = VoLimitExtent(text.ToInteger64());
};

template <VoPoint (VoControl::*kGet)() const, void (VoControl::*kSet)(VoPoint), VoAxis kAxis>
constexpr ReadAttribute kExtent = [](VoControl& control, const VoString& text) {
    VoPoint value = (control.*kGet)();
    VoAlong(value, kAxis) = VoLimitExtent(text.ToInteger64());
    (control.*kSet)(value);
};

constexpr VoAxis kX = VoAxis::kHorizontal, kY = VoAxis::kVertical;

/// In this order: later ones may override what earlier ones did.
constexpr VoMember<VoControl> kControlAttributes[] = {
    {"id", &VoControl::SetName},
    {"visible", &VoControl::SetVisible},
    {"controltype",
     [](VoControl& c, const VoString& text) { c.SetControlType(VoParse<VoControlType>(text)); }},
    {"enabled", &VoControl::SetEnabled},
    {"tabstop", kFlag<&VoControlOptions::isTabStop>},
    {"font", [](VoControl& c, const VoString& text) { c.SetFont(VoParse<VoStdFont>(text)); }},
    {"posx", kExtent<&VoControl::GetFreePosition, &VoControl::SetFreePosition, kX>},
    {"posy", kExtent<&VoControl::GetFreePosition, &VoControl::SetFreePosition, kY>},
    {"sizex",
     [](VoControl& c, const VoString& text) { c.StoreExtent(kX, VoLimitExtent(text.ToInteger64())); }},
    {"sizey",
     [](VoControl& c, const VoString& text) { c.StoreExtent(kY, VoLimitExtent(text.ToInteger64())); }},
    {"minclientsizex", kExtent<&VoControl::GetMinimalClientSize, &VoControl::SetMinimalClientSize, kX>},
    {"minclientsizey", kExtent<&VoControl::GetMinimalClientSize, &VoControl::SetMinimalClientSize, kY>},
    {"autodetectminimalsize", kFlag<&VoControlOptions::autoDetectMinimalSize>},
    {"overlaycontrol", kFlag<&VoControlOptions::isOverlay>},
    {"adaptsize", kFlag<&VoControlOptions::adaptSize>},
    {"plastic", kFlag<&VoControlOptions::isPlastic>},
    {"plasticadaptsize", kFlag<&VoControlOptions::plasticAdaptSize>},
    {"collapsable", kFlag<&VoControlOptions::isCollapsable>},
    {"collapsed",
     [](VoControl& c, const VoString& text) {
         c.Options().startsCollapsed = text.ToInteger64() != 0;
         c.SetCollapsed(c.Options().startsCollapsed);
     }},
    {"layoutratiox", kLayoutHint<&VoLayoutHints::ratio, kX>},
    {"layoutratioy", kLayoutHint<&VoLayoutHints::ratio, kY>},
    {"layoutborderx", kLayoutHint<&VoLayoutHints::border, kX>},
    {"layoutbordery", kLayoutHint<&VoLayoutHints::border, kY>},
    {"clientlayout",
     [](VoControl& c, const VoString& text) {
         if (text.ToInteger64() != 0 && c.GetParent())
             c.GetParent()->SetClientControl(&c);
     }},
    {"layoutplacement",
     [](VoControl& c, const VoString& text) { c.Hints().alignment = VoParseAlignment(text); }},
    {"caption", [](VoControl& c, const VoString& text) { c.SetCaption(text); }},
    {"captiontype",
     [](VoControl& c, const VoString& text) { c.SetCaptionType(VoParse<VoCaptionType>(text)); }},
    {"help", &VoControl::SetHelp},
    {"useparenthelp", kFlag<&VoControlOptions::useParentHelp>},
    {"closeonescape", kFlag<&VoControlOptions::closeOnEscape>},
    {"movetoscreencenter", kFlag<&VoControlOptions::moveToScreenCenter>},
    {"autosavestate", kFlag<&VoControlOptions::autoSaveState>},
    {"savewindowpossize", kFlag<&VoControlOptions::saveWindowPosSize>},
    {"enablesavestate", kFlag<&VoControlOptions::enableSaveState>},
    {"savesubcontrolstate", kFlag<&VoControlOptions::saveSubControlState>},
};

} // namespace

void VoControl::LoadXmlAttributes(const VoXMLItem& element) {
    VoReadMembers(*this, element, kControlAttributes);
    // An element can only ask for the help button, not refuse it.
    if (element.GetInteger("showhelp", 1) != 0)
        SetShowHelp(true);
    VoCreateChildren(*this, element);
}

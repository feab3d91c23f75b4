#pragma once

#include "core/text/translation.h"
#include "data/xml/item.h"
#include "gui/control/enumerations.h"

#include <algorithm>
#include <functional>
#include <initializer_list>
#include <span>
#include <variant>

/// A member of a control that its element in a description sets. A control has a table of them beside it:
///
///     static constexpr VoMember<VoScrollBar> kAttributes[] = {{"vomin", &VoScrollBar::minimum_}, …};
///
/// What does more than to set a variable is read through its setter, or through a function.
template <class Control>
struct VoMember {
    const char* name;
    std::variant<int Control::*, bool Control::*, double Control::*, VoString Control::*,
                 void (Control::*)(int), void (Control::*)(bool), void (Control::*)(const VoString&),
                 void (*)(Control& control, const VoString& text)>
        member;
};

/// A member that the saved state of a control keeps, in a table like the above. It is a variable: a setter
/// doesn't tell what there is to save.
template <class Control>
struct VoStateMember {
    const char* name;
    std::variant<int Control::*, bool Control::*, double Control::*, VoString Control::*> member;
};

/// Sets the members that the element names, in the order of the table.
template <class Control, class Member, std::size_t N>
void VoReadMembers(Control& control, const VoXMLItem& element, const Member (&members)[N]) {
    for (const Member& member : members) {
        const VoString* const text = element.FindAttribute(VoString::FromLiteral(member.name));
        if (!text)
            continue;
        const auto read = [&](auto target) {
            if constexpr (std::is_same_v<decltype(target), int Control::*>)
                control.*target = static_cast<int>(text->ToInteger64());
            else if constexpr (std::is_same_v<decltype(target), bool Control::*>)
                control.*target = text->ToInteger64() != 0;
            else if constexpr (std::is_same_v<decltype(target), double Control::*>)
                control.*target = text->ToDouble();
            else if constexpr (std::is_same_v<decltype(target), VoString Control::*>)
                control.*target = *text;
            else if constexpr (std::is_same_v<decltype(target), void (Control::*)(int)>)
                (control.*target)(static_cast<int>(text->ToInteger64()));
            else if constexpr (std::is_same_v<decltype(target), void (Control::*)(bool)>)
                (control.*target)(text->ToInteger64() != 0);
            else
                std::invoke(target, control, *text);
        };
        std::visit(read, member.member);
    }
}

/// Writes the members into the element, so that the above reads them back.
template <class Control, std::size_t N>
void VoWriteMembers(const Control& control, VoXMLItem& element, const VoStateMember<Control> (&members)[N]) {
    for (const VoStateMember<Control>& member : members) {
        const VoString name = VoString::FromLiteral(member.name);
        const auto write = [&](auto source) {
            if constexpr (std::is_same_v<decltype(source), double Control::*>)
                element.SetNumber(name, control.*source);
            else if constexpr (std::is_same_v<decltype(source), VoString Control::*>)
                element.SetAttribute(name, control.*source);
            else
                element.SetInteger(name, control.*source);
        };
        std::visit(write, member.member);
    }
}

/// A check state as documents keep it, whatever they say.
constexpr VoCheckBoxState VoReadCheckState(std::int64_t stored) {
    return static_cast<VoCheckBoxState>(std::min<std::int64_t>(stored & 3, 2));
}

/// Adds ways to use a control to a hint.
void VoAddHints(VoXMLItem& hint, std::initializer_list<const char*> items);
/// Fills a hint with what a kind of control is and how it is used.
void VoFillHint(VoXMLItem& hint, const char* control, std::initializer_list<const char*> items);

#pragma once

#include "core/text/translation.h"
#include "data/xml/item.h"
#include "gui/control/enumerations.h"

#include <algorithm>
#include <functional>
#include <initializer_list>
#include <span>
#include <variant>

/// Binds an attribute of an XML description to a member of a control. Each control has a table of bindings:
///
///     static constexpr VoAttributeBinding<VoScrollBar> kAttributes[] = {
///         {"vomin", &VoScrollBar::minimum_}, …};
///
/// If setting the variable isn't enough, the attribute is bound to a setter or another function.
template <class Control>
struct VoAttributeBinding {
    const char* name;
    std::variant<int Control::*, bool Control::*, double Control::*, VoString Control::*,
                 void (Control::*)(int), void (Control::*)(bool), void (Control::*)(const VoString&),
                 void (*)(Control& control, const VoString& text)>
        member;
};

/// Binds an attribute of the saved state to a variable of a control. Setters can't be used here, because the
/// value must also be read for saving.
template <class Control>
struct VoStateBinding {
    const char* name;
    std::variant<int Control::*, bool Control::*, double Control::*, VoString Control::*> member;
};

/// Reads the attributes of an element into the bound members, in the order of the table. Members whose
/// attribute is missing keep their values.
template <class Control, class Binding, std::size_t N>
void VoReadAttributes(Control& control, const VoXMLItem& element, const Binding (&bindings)[N]) {
    for (const Binding& binding : bindings) {
        const VoString* const text = element.FindAttribute(VoString::FromLiteral(binding.name));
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
        std::visit(read, binding.member);
    }
}

/// Saves the members as attributes that `VoReadAttributes` can load.
template <class Control, std::size_t N>
void VoWriteAttributes(const Control& control, VoXMLItem& element,
                       const VoStateBinding<Control> (&bindings)[N]) {
    for (const VoStateBinding<Control>& binding : bindings) {
        const VoString name = VoString::FromLiteral(binding.name);
        const auto write = [&](auto source) {
            if constexpr (std::is_same_v<decltype(source), double Control::*>)
                element.SetNumber(name, control.*source);
            else if constexpr (std::is_same_v<decltype(source), VoString Control::*>)
                element.SetAttribute(name, control.*source);
            else
                element.SetInteger(name, control.*source);
        };
        std::visit(write, binding.member);
    }
}

/// Converts a number from a document to a check state. Every number gives a valid state.
constexpr VoCheckBoxState VoToCheckState(std::int64_t stored) {
    return static_cast<VoCheckBoxState>(std::min<std::int64_t>(stored & 3, 2));
}

/// Adds sentences about the use of a control to its help.
void VoAddUsageHints(VoXMLItem& help, std::initializer_list<const char*> hints);
/// Fills the help of a control: what kind of control it is, and how to use it.
void VoFillHelpText(VoXMLItem& help, const char* controlKind, std::initializer_list<const char*> usageHints);

#pragma once

#include "data/xml/item.h"
#include "support/random_window.h"

/// Changes a document somewhere: an attribute, a text, or a whole element, which goes or comes twice.
template <std::size_t N>
void ChangeDocument(VoXMLItem& document, const char* const (&values)[N], Choices& choices) {
    VoXMLItem* parent = nullptr;
    VoXMLItem* item = &document;
    while (!item->GetSubItems().empty() && choices.Below(4) > 0) {
        parent = item;
        item = item->GetSubItems()[choices.Below(static_cast<int>(item->GetSubItems().size()))];
    }
    const VoString value = VoString::FromLiteral(choices.Of(values));
    const int count = static_cast<int>(item->GetAttributes().size());
    const int action = choices.Below(10);
    if (action == 0 && parent) {
        parent->RemoveSubItem(*item);
    } else if (action == 1 && parent) {
        VoXMLItem& twin = parent->AppendSubItem(item->GetName());
        for (const VoAttribute& attribute : item->GetAttributes())
            twin.SetAttribute(attribute.name, attribute.value);
    } else if (action == 2) {
        item->SetText(value);
    } else if (count > 0) {
        const VoString name = item->GetAttributes()[choices.Below(count)].name;
        action == 3 ? static_cast<void>(item->RemoveAttribute(name)) : item->SetAttribute(name, value);
    }
}

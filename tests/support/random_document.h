#pragma once

#include "data/xml/item.h"
#include "support/random_window.h"

/// Makes a random change to a document: sets or removes an attribute, sets a text, or removes or repeats an
/// element. `values` are the possible attribute values and texts.
template <std::size_t N>
void MutateDocument(VoXMLItem& document, const char* const (&values)[N], RandomChoices& choices) {
    VoXMLItem* parent = nullptr;
    VoXMLItem* item = &document;
    while (!item->GetSubItems().empty() && choices.PickBelow(4) > 0) {
        parent = item;
        item = item->GetSubItems()[choices.PickBelow(static_cast<int>(item->GetSubItems().size()))];
    }
    const VoString value = VoString::FromLiteral(choices.PickFrom(values));
    const int count = static_cast<int>(item->GetAttributes().size());
    const int action = choices.PickBelow(10);
    if (action == 0 && parent) {
        parent->RemoveSubItem(*item);
    } else if (action == 1 && parent) {
        VoXMLItem& copy = parent->AppendSubItem(item->GetName());
        for (const VoAttribute& attribute : item->GetAttributes())
            copy.SetAttribute(attribute.name, attribute.value);
    } else if (action == 2) {
        item->SetText(value);
    } else if (count > 0) {
        const VoString name = item->GetAttributes()[choices.PickBelow(count)].name;
        action == 3 ? static_cast<void>(item->RemoveAttribute(name)) : item->SetAttribute(name, value);
    }
}
